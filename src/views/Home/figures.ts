// The figures on the home page: which ones the operator may see, their format, and what a tap opens.
import { computed, type Component } from 'vue'
import CashRefund from '~icons/mdi/cash-refund'
import CupWater from '~icons/mdi/cup-water'
import HairDryer from '~icons/mdi/hair-dryer'
import ReceiptText from '~icons/mdi/receipt-text'
import ShowerHead from '~icons/mdi/shower-head'
import Speedometer from '~icons/mdi/speedometer'
import Storefront from '~icons/mdi/storefront'
import Thermometer from '~icons/mdi/thermometer-water'
import TicketPercent from '~icons/mdi/ticket-percent'
import Wallet from '~icons/mdi/wallet'
import WalletPlus from '~icons/mdi/wallet-plus'
import WashingMachine from '~icons/mdi/washing-machine'
import type { Period } from '@/api/home'
import { UNKNOWN, type Figure } from '@/components/figures'
import { isMissing } from '@/components/record'
import { toWebViewPage } from '@/components/toWebViewPage'
import type { AsyncDataState } from '@/components/useAsyncData'
import { openPage } from '@/platform/pages'
import { can } from '@/store/permission'
import { EnumDeviceTypeIndex, laundryTypes, typeOptions, typesForServices } from '@/utils/devices'
import { formatValue } from '@/utils/money'
import { EnumPermissionNames } from '@/utils/permissions'
import { sumOf } from '@/utils/values'
import type { HomeData } from './home-data'

const { 用户信息查询, 用户提现查询, 财务报表查询 } = EnumPermissionNames
const { 用户现金券查询, 用户余额统计, 水温分析, 流速分析 } = EnumPermissionNames

export const openResidents = () => openPage('/pages/UserAdmin/UserAdmin')
export const openDevices = () => openPage('/pages/DeviceAdmin/DeviceAdmin')
export const openUnits = () => openPage('/pages/UnitMonitoring/UnitMonitoring')
export const openUnusualOrders = () => openPage('/pages/ConsumeUnusualOrder/ConsumeUnusualOrder')
/**
 * Returns the handler for a tap instead of opening the page right away. The flag travels as the
 * text "true" or "false".
 */
const openWorkOrders = (isRepair: boolean) => () =>
  openPage('/pages/WorkOrderSystem/WorkOrderSystem', { isSwitchOrderType: String(isRepair) })

type FormattedValue = Pick<Figure, 'value' | 'unit'>
/** Rounds to two decimals, as in 5.10. Whole numbers have none. */
function roundFigure(number: number): FormattedValue {
  // Rounding comes before the test for whole numbers: 3.004 becomes 3 and is shown without
  // decimals, while 5.096 becomes 5.1 and then "5.10".
  const value = Math.round(number * 100) / 100
  return { value: Number.isInteger(value) ? value : value.toFixed(2) }
}
/**
 * Makes a formatter for figureValue. With ℃, 23.456 becomes "23.46" and its unit; a negative value
 * keeps its number but loses the unit.
 */
const toDecimals = (unit: string) => (value: number) => ({
  value: value.toFixed(2),
  unit: value < 0 ? '' : unit,
})
/** Shortens a large number, with a unit such as 万. */
function shorten(number: number | undefined): FormattedValue {
  const { count, unit } = formatValue(number)
  return { value: count, unit }
}

/**
 * A missing permission leaves false in the list, from `can(...) && {...}`. Dropping those entries
 * lets the figures be written as one list in display order.
 */
const visibleFigures = (...figures: (Figure | false)[]) => figures.filter(figure => !!figure)

/** Formats a value from a response. Until that arrives, the value is undefined, and its place stays empty. */
function figureValue<T extends object>(
  { value, loading, isPrevious }: AsyncDataState<T>,
  field: keyof T,
  format: (value: number) => FormattedValue = roundFigure,
) {
  // Tested before loading, so a number that is already there stays visible while a new one is
  // fetched. 0 is a number and is shown; null or a number sent as text is treated as missing.
  const number = value?.[field]
  if (typeof number === 'number') return { ...format(number), isPrevious }
  return { value: loading ? undefined : UNKNOWN, isPrevious }
}

/**
 * Turns the answers into figures that are ready to show. Everything returned is computed, so the
 * figures follow the answers as they arrive, one by one. The period is only used when a tap opens
 * another page.
 */
export function useFigures(answers: HomeData, period: Period) {
  // Copies the period at the time of the tap, so the page gets the dates that are chosen then.
  const openTopUps = () => openPage('/pages/TopUp/TopUpOrder/TopUpOrder', { ...period })
  const consumption = computed(() => figureValue(answers.money, 'total_consume_money'))

  // The top-up and withdrawal figures share one answer and so fill in together, but each has its
  // own permission. In each entry, later properties win: what follows figureValue can replace its
  // value and unit.
  const money = computed(() =>
    visibleFigures(
      can(财务报表查询) && {
        label: '总充值(元)',
        ...figureValue(answers.money, 'total_recharge_money', shorten),
        icon: WalletPlus,
        color: '#5780fe',
        open: openTopUps,
      },
      can(财务报表查询) && {
        label: '总充值笔数',
        ...figureValue(answers.money, 'total_recharge_count', count => ({
          ...roundFigure(count),
          unit: count < 0 ? '' : '笔',
        })),
        icon: ReceiptText,
        color: '#16b8a6',
        open: openTopUps,
      },
      can(用户提现查询) && {
        label: '待提现金额(元)',
        ...figureValue(answers.money, 'total_wait_cash_refund_money', shorten),
        // If the amount couldn't be loaded, show 0.
        ...(answers.money.failure && shorten(0)),
        icon: CashRefund,
        color: '#f59331',
        open: () => openPage('/pages/DepositAdmin/DepositAdmin'),
      },
      can(用户现金券查询) && {
        label: '优惠劵余额(元)',
        value: UNKNOWN,
        icon: TicketPercent,
        color: '#f2664a',
      },
      can(用户信息查询) &&
        can(用户余额统计) && {
          label: '用户总余额(元)',
          ...figureValue(answers.balance, 'total_balance'),
          icon: Wallet,
          color: '#7a6ff0',
          open: openResidents,
        },
    ),
  )

  // Both averages keep two decimals even when whole, unlike the figures that use roundFigure.
  const water = computed(() =>
    visibleFigures(
      can(水温分析) && {
        label: '水控机水温统计',
        lead: '平均水温：',
        ...figureValue(answers.temperature, 'avg_water_temp', toDecimals('℃')),
        icon: Thermometer,
        color: '#f59331',
        open: () => toWebViewPage('水温分析', 'dataAnalysisTemperature', period),
      },
      can(流速分析) && {
        label: '水控机流速统计',
        lead: '平均流速：',
        ...figureValue(answers.velocity, 'avg_flow_velocity', toDecimals('L/min')),
        icon: Speedometer,
        color: '#16b8a6',
        open: () => toWebViewPage('流速分析', 'dataAnalysisWater', period),
      },
    ),
  )

  const registeredCount = computed(() => figureValue(answers.residents, 'total_count'))
  const residents = computed(() => {
    // total_count gets no default, because share must tell a missing total from a total of 0. The
    // other two counts as 0 are harmless: they only matter once the total is known.
    const { total_count, inactive_count = 0, consume_count = 0 } = answers.residents.value ?? {}
    // Registered users less the inactive ones. With 200 registered, 50 inactive and 30 consuming,
    // 150 are left: the first row shows 75.00 percent, the second 30 of 150, so 20.00.
    const atSchool = (total_count ?? 0) - inactive_count
    // Without a total, both rows show "--". A whole of 0 gives "0" instead of a division by zero.
    const share = (part: number, whole = 0) =>
      isMissing(total_count)
        ? { percent: '--', value: '--', unit: '' }
        : { percent: whole > 0 ? ((part / whole) * 100).toFixed(2) : '0', ...shorten(part) }
    // The rows have different bases: the first is a share of all registered users, the second a
    // share of the result of the first.
    return [
      { label: '在校用户', of: '占注册用户百分比', ...share(atSchool, total_count) },
      { label: '消费用户', of: '占在校用户百分比', ...share(consume_count, atSchool) },
    ]
  })

  const workOrders = computed(() => [
    {
      label: '报修未处理',
      ...figureValue(answers.workOrders, 'untreat_repair_count'),
      open: openWorkOrders(true),
    },
    {
      label: '投诉未处理',
      ...figureValue(answers.workOrders, 'untreat_complaint_count'),
      open: openWorkOrders(false),
    },
  ])

  // Built once, outside the computed list, since it depends on no answer. The first entry stands
  // for the laundry devices together, under the key -1.
  const alarmTypes = [{ name: '烘洗设备告警数', value: -1 }, ...typeOptions(laundryTypes, [3, 9])]
  // The value of an option is the key of its count in the alarms. A type without an entry shows 0,
  // and so does every type until the answer arrives.
  const troubles = computed(() =>
    alarmTypes.map(({ name: label, value: device_type }) => ({
      label,
      value: answers.alarms.value?.[device_type] ?? 0,
      // Passes on the same key that the count was read with, so the page opens for the type that
      // was tapped.
      open: () => openPage('/pages/DeviceMonitoring/DeviceMonitoring', { device_type }),
    })),
  )

  const states = computed(() => {
    // The defaults keep all four states in place, with 0, before there is an answer. Unlike
    // figureValue, this doesn't distinguish loading from a count of 0.
    const {
      run_count = 0,
      free_count = 0,
      offline_count = 0,
      maintain_count = 0,
    } = answers.devices.value ?? {}
    return [
      { label: '消费中', value: run_count, color: '#f7b501' },
      { label: '空闲', value: free_count, color: '#6dd401' },
      { label: '离线', value: offline_count, color: '#999999' },
      // Without these, the numbers wouldn't add up to the total.
      { label: '维护', value: maintain_count, color: '#5780fe' },
    ]
  })

  const serviceGroups: { label: string; types: number[]; icon: Component }[] = [
    { label: '吹风', types: typesForServices('blower'), icon: HairDryer },
    { label: '零售', types: typesForServices('retail'), icon: Storefront },
    { label: '烘洗', types: laundryTypes, icon: WashingMachine },
    { label: '淋浴', types: typesForServices('bath'), icon: ShowerHead },
    { label: '饮水', types: typesForServices('drinking'), icon: CupWater },
  ]
  // Adds up the device types of each group: rows with 12 and 5 devices give 17. Groups without
  // devices are left out, so the list is empty until the answer arrives. A type that is listed in
  // two groups would count in both.
  const types = computed(() =>
    serviceGroups
      .map(({ types, ...figure }) => {
        // includes compares without conversion, so device_type must be a number here, as in the
        // lists of the groups.
        const matchingTypes =
          answers.deviceTypes.value?.filter(({ device_type }) => types.includes(device_type)) ?? []
        return {
          ...figure,
          value: sumOf(matchingTypes, ({ device_total_count }) => device_total_count),
        }
      })
      .filter(({ value }) => value > 0),
  )

  const { 机组监控 } = EnumDeviceTypeIndex
  const units = computed(() => {
    // Takes the first row of this type and doesn't add up several. Without such a row, all three
    // counts are 0.
    const all = answers.deviceTypes.value?.find(({ device_type }) => device_type === 机组监控)
    return [
      { label: '在线', value: all?.device_online_count ?? 0, color: '#0061ff' },
      { label: '离线', value: all?.device_offline_count ?? 0, color: '#666666' },
      { label: '预警', value: all?.device_early_warning_count ?? 0, color: '#fc3d3d' },
    ]
  })

  return {
    consumption,
    money,
    water,
    registeredCount,
    residents,
    workOrders,
    troubles,
    states,
    types,
    units,
  }
}
