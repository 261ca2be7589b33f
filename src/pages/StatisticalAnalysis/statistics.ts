// What the cards ask the project's server for: a row each, in the table of their tab. A new card takes such a row; a pure
// function from the answer to what is drawn, say in repairs.ts; and a `StatisticCard`, `RingCard` or `LineCard` on its tab, say
// in MaintainAnalysis.vue. Its own filter, what it says where there is nothing and its place until the answer comes are there
// with it: `--height` says how high that is, and `full` adds a landscape view.
import type { PlaceIds } from '@/api/device'
import { GetConsumeOverview, GetConsumeTrend, GetNewStaffTrend, type Period } from '@/api/home'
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
  /** How the consumption is measured: one of `BILLING_METHOD`. */
  chargeoption: number
  own: boolean
}

interface Ask<T = unknown> {
  (scope: Scope): Promise<T>
  /** The page asks only where this holds; a card's own filter always does. */
  when?: (scope: Scope) => boolean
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
  <In, T extends object>(call: (fields: In) => Promise<T | '[]'>, fields: (scope: Scope) => In) =>
  async (scope: Scope) =>
    toRecord<T>(await call(fields(scope)))

/** Without this permission nothing is sent, and the card says so. */
const quietly =
  <T>(code: number, ask: Ask<T>): Ask<T> =>
  async scope => {
    need(code)
    return ask(scope)
  }

/** The same of the period before. The page's own comparison asks for a permission of its own: without it there is none. */
const before =
  <T extends object>(ask: Ask<Partial<T>>, code?: number): Ask<Partial<T>> =>
  async scope =>
    code && !scope.own && !can(code) ? {} : ask({ ...scope, ...periodBefore(scope) })

const only = <T>(when: Ask['when'], ask: Ask<T>): Ask<T> =>
  Object.assign((scope: Scope) => ask(scope), { when })

/** Daily averages make a line from two whole days on. */
export const hasDays = ({ start, end }: Period) => wholeDays(start, end) > 1

const staffOverview = record(api.GetStaffOverview, period)
const waterTemperature = record(api.GetWaterTemperatureAverage, ofWater)
const flowVelocity = record(api.GetFlowVelocityAverage, ofWater)

// ---- What each tab asks for, in this order

const consumption = {
  getBuildingConsumeStatistics: list(api.GetBuildingConsumeStatistics, charged),
  getConsumeOverview: record(GetConsumeOverview, scope => ({ ...consumed(scope), ...everyKind })),
  getConsumeList: list(GetConsumeTrend, scope => ({
    ...period(scope),
    ...place(scope),
    deviceType: deviceType(scope),
    ...everyKind,
    business_mode: 5 as const,
  })),
  getConsumeActionSourceStatistics: list(api.GetConsumeActionSourceStatistics, consumed),
  getStaffConsumeOverview: record(api.GetStaffConsumeOverview, scope => ({
    ...period(scope),
    device_type: deviceType(scope),
  })),
  getConsumeStatusDistribution: list(api.GetConsumeStatusDistribution, consumed),
  getConsumePayChannelDistribution: list(api.GetConsumePayChannelDistribution, consumed),
  getConsumeDeviceTypeStatistics: list(api.GetConsumeDeviceTypeStatistics, consumed),
}

const residents = {
  getNewStaffTrend: record(GetNewStaffTrend, period),
  getBuildingStaffCountStatistics: list(api.GetBuildingStaffCountStatistics, period),
  // Their card asks by itself, for a period of its own.
  getStaffOverview: only(() => false, staffOverview),
  getContrastStaffOverview: only(() => false, before(staffOverview)),
}

const temperature = {
  getWaterTemperatureStatistics: list(api.GetWaterTemperatureStatistics, scope => {
    const { device_type: deviceType, ...fields } = ofWater(scope)
    return { ...fields, deviceType, ...everyKind, splitValue: 1 as const }
  }),
  getWaterTemperatureAverage: waterTemperature,
  getTemperatureAverage: only(hasDays, quietly(水温分析, list(api.GetTemperatureAverage, daily))),
  getContrastWaterTemperatureAverage: before(waterTemperature, 水温分析),
}

const velocity = {
  getFlowVelocityAverage: flowVelocity,
  getFlowSpeedAverage: only(hasDays, quietly(流速分析, list(api.GetFlowSpeedAverage, daily))),
  getFlowSpeedRange: quietly(流速分析, list(api.GetFlowSpeedRange, daily)),
  getContrastFlowVelocityAverage: before(flowVelocity, 流速分析),
}

const repairs = {
  getDamageSymptomRepairCountStatistics: list(api.GetDamageSymptomRepairCountStatistics, scope =>
    // The page itself asks for all types without naming them.
    scope.own ? { ...period(scope), device_type: scope.device_type } : period(scope),
  ),
  getRepairDamageSymptomStatistics: list(api.GetRepairDamageSymptomStatistics, period),
  getRepairProcessTimeStatistics: record(api.GetRepairProcessTimeStatistics, period),
  getDeviceRepairCountStatistics: list(api.GetDeviceRepairCountStatistics, period),
}

/** By their numbers in the page's address. */
const tabs: Record<string, Ask>[] = [consumption, residents, temperature, velocity, repairs]
export const statistics = { ...consumption, ...residents, ...temperature, ...velocity, ...repairs }

type Statistics = typeof statistics
export type Statistic = keyof Statistics
export type Answer<Name extends Statistic> = Awaited<ReturnType<Statistics[Name]>>

/** What the page asks for on a tab. */
export const askedOn = (tab: number, scope: Scope) =>
  (Object.keys(tabs[tab]) as Statistic[]).filter(name => tabs[tab][name].when?.(scope) ?? true)
