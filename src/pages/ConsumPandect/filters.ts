// The filters for the list of consumption orders: the tabs on the page, and the sheet of "筛选".
import type { Paging } from '@/api/call'
import { GetStaffConsumeRecord } from '@/api/order'
import { load } from '@/api/run-call'
import { limitFilter, type Filter } from '@/components/filters'
import { useUserGroups } from '@/components/residents/useUserGroups'
import { passes } from '@/platform/feedback'
import { useDeviceAdmin } from '@/store/device-admin'
import { checkPermission } from '@/store/permission'
import { isPlainText } from '@/utils/checks'
import {
  allTypesOption,
  DEVTYPE_DATA_ALL,
  NETTYPE_DATA_CONSUME,
  typeOptions,
  typesForServices,
  type Service,
} from '@/utils/devices'
import { options, toOptions, type Option } from '@/utils/options'
import { BILLING_METHOD, CONSUME_CHANNEL, EnumConsumeOrderType, SETTLE_TYPE } from '@/utils/orders'
import { EnumPermissionNames } from '@/utils/permissions'

/**
 * The code for "all" is '' here but -1 for `states`. Each matches the starting value of its field
 * in `initialQuery`.
 */
export const kinds = options(EnumConsumeOrderType, {
  all: '',
  codes: ['bath', 'drinking', 'blower', 'laundry', 'shoe', 'dryer', 'retail'],
})

/**
 * JavaScript enumerates integer keys in ascending order, so the object alone can't put 消费中 before
 * 已生成. The list of codes can.
 */
export const states = options(
  { 0: '已生成', 1: '消费中', 2: '已结算', 3: '已取消', 4: '已退款', 5: '准备支付', 6: '等待支付' },
  { all: -1, codes: [1, 0, 2, 3, 4, 5, 6] },
)

/**
 * Returns a new object each time, so that the array of payment methods is not shared between
 * queries. "No restriction" is '' for some fields and -1 for others. A new field also becomes part
 * of `Query`, of the request and of `checkFilters`.
 */
export const initialQuery = () => ({
  start: '',
  end: '',
  consume_type: '' as Service | '',
  status: -1,
  device_id: '',
  building_id: '',
  floor_id: '',
  room_id: '',
  staff_name: '',
  phone: '',
  min_consume_time: '',
  max_consume_time: '',
  min_temperature: '',
  max_temperature: '',
  min_consume_money: '',
  max_consume_money: '',
  order_id: '',
  trade_name: '',
  device_settle_type: '' as number | '',
  charge_option: -1,
  net_type: '' as number | '',
  source: -1,
  device_type: -1,
  device_group_id: -1,
  staff_group_id: '',
  payment_methods: [] as string[],
})
type Query = ReturnType<typeof initialQuery>

/**
 * The payment methods are sent as one text: ['balance', 'coupon'] becomes 'balance,coupon', and an
 * empty selection becomes ''. The fixed fields follow the spread, so they would win over a query
 * field of the same name.
 */
export const loadOrders = ({ payment_methods, ...fields }: Query & Paging) =>
  GetStaffConsumeRecord({
    ...fields,
    payment_methods: payment_methods.join(),
    isCount: true,
    device_name: '',
    cloud_card_id: '',
    zcard_methods: -1,
    min_consume_value: '',
    max_consume_value: '',
  })

type Field = keyof Query
/**
 * `as const` keeps `kind` as the literal 'text' instead of widening it to string.
 */
const text = (title: string, field: Field, inputmode?: 'numeric' | 'tel') =>
  ({ title, kind: 'text', field, inputmode }) as const

/** For some fields, the server only accepts an empty text as "all". */
const emptyForAll = ([{ name }, ...rows]: Option[]) => [{ name, value: '' }, ...rows]

export function useFilters(): Filter<Query>[] {
  const devices = useDeviceAdmin()
  const userGroups = useUserGroups({ lazy: true })

  /** Loads the groups of the selected device type. */
  async function loadDeviceGroups({ device_type }: Query) {
    // Groups are loaded per device type, so there is nothing to ask for while the type is still
    // -1. The result is true only if a type is selected, the permission is there and the loading
    // succeeds.
    if (!passes([device_type !== -1, '请先选择设备类型'])) return false
    if (!(await checkPermission(EnumPermissionNames.设备分组查询))) return false
    return (await load(() => devices.GetListDeviceGroup(device_type), { busy: '加载中...' })).ok
  }

  // `beforeOpen` loads what the `options` function of the same filter reads, and `dependsOn` names
  // the field that the choices are derived from.
  return [
    text('姓名', 'staff_name'),
    text('手机号', 'phone', 'tel'),
    text('设备号', 'device_id', 'numeric'),
    { title: '设备地址', kind: 'building', field: ['building_id', 'floor_id', 'room_id'], unplaced: true },
    limitFilter('最低使用时长', 'min_consume_time', '秒'),
    limitFilter('最高使用时长', 'max_consume_time', '秒'),
    limitFilter('最低水温', 'min_temperature', '℃'),
    limitFilter('最高水温', 'max_temperature', '℃'),
    limitFilter('最低消费金额', 'min_consume_money', '元'),
    limitFilter('最高消费金额', 'max_consume_money', '元'),
    { title: '订单号', kind: 'text', field: 'order_id', code: true },
    text('交易名称', 'trade_name'),
    {
      title: '结算类型',
      kind: 'select',
      field: 'device_settle_type',
      options: emptyForAll(SETTLE_TYPE),
    },
    { title: '计费类型', kind: 'select', field: 'charge_option', options: BILLING_METHOD },
    { title: '网络类型', kind: 'select', field: 'net_type', options: emptyForAll(NETTYPE_DATA_CONSUME) },
    { title: '消费渠道', kind: 'select', field: 'source', options: CONSUME_CHANNEL },
    {
      title: '设备类型',
      kind: 'select',
      field: 'device_type',
      // With a service selected, only the device types for that service are offered, after the
      // entry for all types. Without one, the complete list is used.
      options: ({ consume_type }) =>
        consume_type ? [allTypesOption, ...typeOptions(typesForServices(consume_type))] : DEVTYPE_DATA_ALL,
      dependsOn: 'consume_type',
    },
    {
      title: '设备分组',
      kind: 'select',
      field: 'device_group_id',
      // Read from the store at the time of the call, because `loadDeviceGroups` fetches the groups
      // later than this list of filters is built.
      options: ({ device_type }) => [
        { name: '全部', value: -1 },
        ...toOptions(devices.deviceGroupInfo[device_type]),
      ],
      beforeOpen: loadDeviceGroups,
      dependsOn: 'device_type',
    },
    {
      title: '用户分组',
      kind: 'select',
      field: 'staff_group_id',
      // A function for the same reason: the user groups are loaded lazily. "All" is '' here,
      // unlike the -1 for device groups.
      options: () => [{ name: '全部', value: '' }, ...toOptions(userGroups.rows)],
      beforeOpen: userGroups.ready,
    },
    {
      title: '支付方式',
      kind: 'checkbox',
      field: 'payment_methods',
      options: [
        { name: '余额', value: 'balance' },
        { name: '优惠券', value: 'coupon' },
        { name: '即时支付', value: 'pay' },
        { name: '免密支付', value: 'withhold' },
      ],
    },
  ]
}

/**
 * The limits must be numbers. An empty one passes, because Number('') is 0, while '1.2.3' gives
 * NaN and fails. Other values are checked as text, so -1 becomes '-1' and an array is joined with
 * commas.
 */
const isWrong = ([field, value]: [string, unknown]) =>
  /^(min|max)_/.test(field) ? Number.isNaN(Number(value)) : !isPlainText(String(value))

/**
 * Gives one message for the whole draft, whichever field is wrong, and undefined if it can be
 * used.
 */
export const checkFilters = (draft: Query) =>
  Object.entries(draft).some(isWrong) ? '请输入正确的查询条件' : undefined
