// What the statistics page asks the project's server: a table of statistics, and which of them each tab shows.
import { inject, provide, reactive, ref, type InjectionKey } from 'vue'
import { Failure } from '@/api/failure'
import { GetConsumeOverview, GetConsumetrend, GetNewStaffrend, type Period } from '@/api/home'
import type { PlaceIds } from '@/api/device'
import * as api from '@/api/statistics'
import { fetched } from '@/components/fetched'
import { onLateReturn } from '@/platform/page'
import { useDeviceAdmin } from '@/store/device-admin'
import { can, PermissionInterceptor } from '@/store/permission'
import { places, placesAt, scopeText } from '@/utils/buildings'
import { EnumDeviceType, metersWater } from '@/utils/devices'
import { options } from '@/utils/options'
import { periodBefore, periodOf, wholeDays } from '@/utils/periods'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList, toRecord } from '@/utils/values'

const { 数据分析, 水温分析, 流速分析 } = EnumPermissionNames

/** What is asked for: by the page, or by a card that has a filter of its own. */
export interface Scope extends Period, PlaceIds {
  /** The position of the preset; -1: another period. */
  preset: number
  /** -1: all. */
  device_type: number
  /** How the consumption is measured: one of `BILLINGMETHOD`. */
  chargeoption: number
  own: boolean
}

/** "3号楼/全部"; nothing where it is about all buildings. */
export function placeOf({ building_id, floor_id, room_id }: PlaceIds) {
  const buildings = places(useDeviceAdmin().buildingInfo, { all: true })
  return building_id ? scopeText(placesAt(buildings, [building_id, floor_id, room_id])) : ''
}

// ---- How it is written

const period = ({ start, end }: Scope) => ({ start, end })
const place = ({ building_id, floor_id, room_id }: Scope) =>
  building_id ? { building_id, floor_id, room_id } : {}
const deviceType = ({ device_type, own }: Scope) => (device_type === -1 ? (own ? '-1' : '') : device_type)
const consumed = (scope: Scope) => ({ ...period(scope), ...place(scope), device_type: deviceType(scope) })
const charged = (scope: Scope) => ({ ...consumed(scope), chargeoption: scope.chargeoption })
/** The same for what stands in the buildings, which the landscape view asks for. */
export const inBuildings = (scope: Scope) => ({
  ...charged({ ...scope, own: true }),
  charge_option: scope.chargeoption,
  isSelected: scope.own || undefined,
})
const ofWater = (scope: Scope) =>
  ({
    ...period(scope),
    start_time: scope.start,
    end_time: scope.end,
    ...place(scope),
    device_type: 0,
  }) as const
const everyKind = { consume_type: 'all' } as const
const daily = (scope: Scope) => ({ ...period(scope), charge_option: 0, device_type: 0 }) as const

// ---- What it is read as

const list =
  <In, Row>(call: (fields: In) => Promise<Row[]>, fields: (scope: Scope) => In) =>
  async (scope: Scope) =>
    toList<Row>(await call(fields(scope)))

const record =
  <In, T extends object>(call: (fields: In) => Promise<T>, fields: (scope: Scope) => In) =>
  async (scope: Scope) =>
    toRecord<T>(await call(fields(scope)))

/** Without this permission nothing is sent, and the card says so. */
const quietly =
  <T>(code: number, ask: (scope: Scope) => Promise<T>) =>
  async (scope: Scope) => {
    if (!can(code)) throw new Failure('权限不足', 'refused')
    return ask(scope)
  }

/** The same of the period before. The page's own comparison asks for a permission of its own: without it there is none. */
const before =
  <T extends object>(ask: (scope: Scope) => Promise<Partial<T>>, code?: number) =>
  async (scope: Scope): Promise<Partial<T>> =>
    code && !scope.own && !(await PermissionInterceptor(code))
      ? {}
      : ask({ ...scope, ...periodBefore(scope) })

const staffOverView = record(api.GetStaffOverView, period)
const waterTemperature = record(api.GetWaterTemperatureAverage, ofWater)
const flowVelocity = record(api.GetFlowVelocityAverage, ofWater)

const statistics = {
  getBuildingConsumeStatistics: list(api.GetBuildingConsumeStatistics, charged),
  getConsumeOverview: record(GetConsumeOverview, scope => ({ ...consumed(scope), ...everyKind })),
  getConsumeList: list(GetConsumetrend, scope => ({
    ...period(scope),
    ...place(scope),
    deviceType: deviceType(scope),
    ...everyKind,
    business_mode: 5 as const,
  })),
  getConsumeActionSourceStatistics: list(api.GetConsumeActionSourceStatistics, consumed),
  getConsumeActionSourceStatisticsByMoney: list(api.GetConsumeActionSourceStatistics, consumed),
  getStaffConsumeOverView: record(api.GetStaffConsumeOverView, scope => ({
    ...period(scope),
    device_type: deviceType(scope),
  })),
  getConsumeStatusdistriBution: list(api.GetConsumeStatusdistriBution, consumed),
  getConsumePayChanneldistriBution: list(api.GetConsumePayChanneldistriBution, consumed),
  getConsumeDeviceTypeStatistics: list(api.GetConsumeDeviceTypeStatistics, consumed),
  getConsumeDeviceTypeStatisticsByMoney: list(api.GetConsumeDeviceTypeStatistics, consumed),

  getNewStaffrend: record(GetNewStaffrend, period),
  getBuildingStaffCountStatistics: list(api.GetBuildingStaffCountStatistics, period),
  getStaffOverView: staffOverView,
  getContrastStaffOverView: before(staffOverView),

  getWaterTemperatureStatistics: list(api.GetWaterTemperatureStatistics, scope => {
    const { device_type: deviceType, ...fields } = ofWater(scope)
    return { ...fields, deviceType, ...everyKind, splitValue: 1 as const }
  }),
  GetWaterTemperatureAverage: waterTemperature,
  getContrastWaterTemperatureAverage: before(waterTemperature, 水温分析),
  getTemperatureAverage: quietly(水温分析, list(api.GetTemperatureAverage, daily)),
  GetFlowVelocityAverage: flowVelocity,
  GetContrastFlowVelocityAverage: before(flowVelocity, 流速分析),
  getFlowSpeedAverage: quietly(流速分析, list(api.GetFlowSpeedAverage, daily)),
  getFlowSpeedRange: quietly(流速分析, list(api.GetFlowSpeedRange, daily)),

  getDamageSymptomRepairCountStatistics: list(api.GetDamageSymptomRepairCountStatistics, scope =>
    // The page itself asks for all types without naming them.
    scope.own ? { ...period(scope), device_type: scope.device_type } : period(scope),
  ),
  getRepairDamageSymptomStatistics: list(api.GetRepairDamageSymptomStatistics, period),
  getRepairProcessTimeStatistics: record(api.GetRepairProcessTimeStatistics, period),
  DeviceRepairCountStatistics: list(api.DeviceRepairCountStatistics, period),
}

type Statistics = typeof statistics
export type Statistic = keyof Statistics
export type Answer<Name extends Statistic> = Awaited<ReturnType<Statistics[Name]>>

/** Daily averages make a line from two whole days on. */
export const hasDays = ({ start, end }: Period) => wholeDays(start, end) > 1

/** What each tab asks for. */
const tabs: ((scope: Scope) => Statistic[])[] = [
  () => [
    'getBuildingConsumeStatistics',
    'getConsumeOverview',
    'getConsumeList',
    'getConsumeActionSourceStatistics',
    'getConsumeActionSourceStatisticsByMoney',
    'getStaffConsumeOverView',
    'getConsumeStatusdistriBution',
    'getConsumePayChanneldistriBution',
    'getConsumeDeviceTypeStatistics',
    'getConsumeDeviceTypeStatisticsByMoney',
  ],
  () => ['getNewStaffrend', 'getBuildingStaffCountStatistics'],
  scope => [
    'getWaterTemperatureStatistics',
    'GetWaterTemperatureAverage',
    ...(hasDays(scope) ? (['getTemperatureAverage'] as const) : []),
    'getContrastWaterTemperatureAverage',
  ],
  scope => [
    'GetFlowVelocityAverage',
    ...(hasDays(scope) ? (['getFlowSpeedAverage'] as const) : []),
    'getFlowSpeedRange',
    'GetContrastFlowVelocityAverage',
  ],
  () => [
    'getDamageSymptomRepairCountStatistics',
    'getRepairDamageSymptomStatistics',
    'getRepairProcessTimeStatistics',
    'DeviceRepairCountStatistics',
  ],
]

const everything: Omit<Scope, keyof Period> = {
  preset: -1,
  building_id: '',
  floor_id: '',
  room_id: '',
  device_type: -1,
  chargeoption: 0,
  own: false,
}

/** One statistic, once it is asked for. What answers another question is never shown. */
export function useStatistic<Name extends Statistic>(name: Name) {
  const query = reactive<Scope>({ start: '', end: '', ...everything })
  const answer = fetched(statistics[name] as (scope: Scope) => Promise<Answer<Name>>, query, {
    gate: 数据分析,
    when: () => !!query.start,
    strict: true,
  })
  return Object.assign(answer, {
    ask(scope: Scope) {
      Object.assign(query, scope)
      return answer.reload()
    },
  })
}

/** The types of devices, in the order in which the page names them. */
export const machinesList = options(EnumDeviceType, { all: -1, codes: [0, 1, 2, 4, 5, 3, 8, 9] })

/** What devices of a type charge for: litres, seconds or times. */
const chargeOf = (type: number) => (type === -1 || metersWater(type) ? 0 : type === 5 ? 1 : 2)

/** What the page asks for, and what it was told. Its cards find it with `useStatisticsPage`. */
export function provideStatistics(indexTab: number) {
  const tab = ref(indexTab)
  const scope = reactive<Scope>({ ...everything, preset: 0, ...periodOf(0) })
  const names = Object.keys(statistics) as Statistic[]
  const answers = Object.fromEntries(names.map(name => [name, useStatistic(name)])) as {
    [Name in Statistic]: ReturnType<typeof useStatistic<Name>>
  }
  /** Each one ends what the cards have asked for by themselves. */
  const reloads = ref(0)

  function reload() {
    // "今天" may be another day by now.
    if (scope.preset >= 0) Object.assign(scope, periodOf(scope.preset))
    // Only the first tab is about one type of devices.
    const asked = { ...scope, device_type: tab.value ? -1 : scope.device_type }
    // From the first tab, the next one is there before anybody looks at it.
    const ahead: Statistic[] =
      reloads.value || tab.value ? [] : ['getBuildingStaffCountStatistics', 'getNewStaffrend']
    reloads.value++
    return Promise.all([...tabs[tab.value](asked), ...ahead].map(name => answers[name].ask(asked)))
  }

  /** The same with the measure that belongs to the type of devices, whatever was chosen for the buildings. */
  function restart() {
    scope.chargeoption = chargeOf(scope.device_type)
    return reload()
  }

  function chooseTab(index: number) {
    if (index === tab.value) return
    tab.value = index
    Object.assign(scope, { building_id: '', floor_id: '', room_id: '' })
    void restart()
  }

  onLateReturn(() => tabs[tab.value](scope).forEach(name => answers[name].refresh()))
  void reload()

  const page = { tab, scope, answers, reloads, reload, restart, chooseTab }
  provide(PAGE, page)
  return page
}

const PAGE: InjectionKey<ReturnType<typeof provideStatistics>> = Symbol('statistics')
export const useStatisticsPage = () => inject(PAGE)!
