// The statistics that the project's server can be asked for, and which of them each tab of the page shows.
import type { PlaceIds } from '@/api/device'
import { GetConsumeOverview, GetConsumetrend, GetNewStaffrend, type Period } from '@/api/home'
import * as api from '@/api/statistics'
import { can, need } from '@/store/permission'
import { periodBefore, wholeDays } from '@/utils/periods'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList, toRecord } from '@/utils/values'

const { 水温分析, 流速分析 } = EnumPermissionNames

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
    need(code)
    return ask(scope)
  }

/** The same of the period before. The page's own comparison asks for a permission of its own: without it there is none. */
const before =
  <T extends object>(ask: (scope: Scope) => Promise<Partial<T>>, code?: number) =>
  async (scope: Scope): Promise<Partial<T>> =>
    code && !scope.own && !can(code) ? {} : ask({ ...scope, ...periodBefore(scope) })

const staffOverView = record(api.GetStaffOverView, period)
const waterTemperature = record(api.GetWaterTemperatureAverage, ofWater)
const flowVelocity = record(api.GetFlowVelocityAverage, ofWater)

export const statistics = {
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
export const tabs: ((scope: Scope) => Statistic[])[] = [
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
