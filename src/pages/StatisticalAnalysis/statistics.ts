// The requests for the statistics page. Each tab has a table of them below.
//
// To add a card:
// - Add its request to the table of the tab.
// - Write a function that converts the response for the chart, e.g. in repairs.ts.
// - Add a `StatisticCard`, `RingCard` or `LineCard` to the tab, e.g. in MaintainAnalysis.vue.
//
// The card has a filter, a loading state and an empty state. Set `--height` to the height that it usually has, so that
// the cards below don't move when the data arrives, and `full` to add a landscape view.
import type { PlaceIds } from '@/api/device'
import { GetConsumeOverview, GetConsumeTrend, GetNewStaffTrend, type Period } from '@/api/home'
import * as api from '@/api/statistics'
import { can, requirePermission } from '@/store/permission'
import { periodBefore, wholeDays } from '@/utils/periods'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList, toRecord } from '@/utils/values'

const { 水温分析, 流速分析 } = EnumPermissionNames

/** The filters of the page, or those of a card with its own. */
export interface Scope extends Period, PlaceIds {
  /** The index of the selected preset. -1: another period. */
  preset: number
  /** -1: all. */
  device_type: number
  /** How the consumption is measured: one of `BILLING_METHOD`. */
  chargeoption: number
  /** True if a card has set its own filters. */
  hasOwnFilters: boolean
}

export interface LoadStatistic<T = unknown> {
  (scope: Scope): Promise<T>
  /** Whether the page needs the statistic. Ignored if a card loads it with its own filters. */
  when?: (scope: Scope) => boolean
  /** Loads the same statistic for the previous period, for comparison. */
  loadPrevious?: (scope: Scope) => Promise<T>
}

// ---- The fields of the requests

const period = ({ start, end }: Scope) => ({ start, end })
const place = ({ building_id, floor_id, room_id }: Scope) =>
  building_id ? { building_id, floor_id, room_id } : {}
const deviceType = ({ device_type, hasOwnFilters }: Scope) =>
  device_type === -1 ? (hasOwnFilters ? '-1' : '') : device_type
const consumptionFields = (scope: Scope) => ({
  ...period(scope),
  ...place(scope),
  device_type: deviceType(scope),
})
const billingFields = (scope: Scope) => ({ ...consumptionFields(scope), chargeoption: scope.chargeoption })
/** The fields for the floors, rooms and devices, which the landscape view of the buildings loads. */
export const drillDownFields = (scope: Scope) => ({
  ...billingFields({ ...scope, hasOwnFilters: true }),
  charge_option: scope.chargeoption,
  isSelected: scope.hasOwnFilters || undefined,
})
const waterFields = (scope: Scope) =>
  ({
    ...period(scope),
    start_time: scope.start,
    end_time: scope.end,
    ...place(scope),
    device_type: 0,
  }) as const
const allConsumption = { consume_type: 'all' } as const
const dailyFields = (scope: Scope) => ({ ...period(scope), charge_option: 0, device_type: 0 }) as const

// ---- The format of the responses

const list =
  <In, Row>(call: (fields: In) => Promise<Row[]>, fields: (scope: Scope) => In) =>
  async (scope: Scope) =>
    toList<Row>(await call(fields(scope)))

const record =
  <In, T extends object>(call: (fields: In) => Promise<T | '[]'>, fields: (scope: Scope) => In) =>
  async (scope: Scope) =>
    toRecord<T>(await call(fields(scope)))

/** Adds a permission to a request. Without it, nothing is sent, and the card says so. */
const ifPermitted =
  <T>(code: number, load: LoadStatistic<T>): LoadStatistic<T> =>
  async scope => {
    requirePermission(code)
    return load(scope)
  }

/**
 * Compares a statistic with the previous period. With `code`, the page only does so if the operator has this
 * permission. A card with its own filters always does.
 */
const withComparison = <T extends object>(
  load: LoadStatistic<Partial<T>>,
  code?: number,
): LoadStatistic<Partial<T>> =>
  Object.assign(load, {
    loadPrevious: async (scope: Scope) =>
      code && !scope.hasOwnFilters && !can(code) ? {} : load({ ...scope, ...periodBefore(scope) }),
  })

const loadIf = <T>(when: LoadStatistic['when'], load: LoadStatistic<T>): LoadStatistic<T> =>
  Object.assign(load, { when })

/** Whether at least two whole days lie between start and end. A line of daily averages needs that. */
export const hasSeveralDays = ({ start, end }: Period) => wholeDays(start, end) > 1

// ---- The statistics of each tab, in the order of the requests

const consumption = {
  getBuildingConsumeStatistics: list(api.GetBuildingConsumeStatistics, billingFields),
  getConsumeOverview: record(GetConsumeOverview, scope => ({
    ...consumptionFields(scope),
    ...allConsumption,
  })),
  getConsumeList: list(GetConsumeTrend, scope => ({
    ...period(scope),
    ...place(scope),
    deviceType: deviceType(scope),
    ...allConsumption,
    business_mode: 5 as const,
  })),
  getConsumeActionSourceStatistics: list(api.GetConsumeActionSourceStatistics, consumptionFields),
  getStaffConsumeOverview: record(api.GetStaffConsumeOverview, scope => ({
    ...period(scope),
    device_type: deviceType(scope),
  })),
  getConsumeStatusDistribution: list(api.GetConsumeStatusDistribution, consumptionFields),
  getConsumePayChannelDistribution: list(api.GetConsumePayChannelDistribution, consumptionFields),
  getConsumeDeviceTypeStatistics: list(api.GetConsumeDeviceTypeStatistics, consumptionFields),
}

const residents = {
  getNewStaffTrend: record(GetNewStaffTrend, period),
  getBuildingStaffCountStatistics: list(api.GetBuildingStaffCountStatistics, period),
  // The card loads this itself, because it has its own period.
  getStaffOverview: loadIf(() => false, withComparison(record(api.GetStaffOverview, period))),
}

const temperature = {
  getWaterTemperatureStatistics: list(api.GetWaterTemperatureStatistics, scope => {
    const { device_type: deviceType, ...fields } = waterFields(scope)
    return { ...fields, deviceType, ...allConsumption, splitValue: 1 as const }
  }),
  getWaterTemperatureAverage: withComparison(record(api.GetWaterTemperatureAverage, waterFields), 水温分析),
  getTemperatureAverage: loadIf(
    hasSeveralDays,
    ifPermitted(水温分析, list(api.GetTemperatureAverage, dailyFields)),
  ),
}

const velocity = {
  getFlowVelocityAverage: withComparison(record(api.GetFlowVelocityAverage, waterFields), 流速分析),
  getFlowSpeedAverage: loadIf(
    hasSeveralDays,
    ifPermitted(流速分析, list(api.GetFlowSpeedAverage, dailyFields)),
  ),
  getFlowSpeedRange: ifPermitted(流速分析, list(api.GetFlowSpeedRange, dailyFields)),
}

const repairs = {
  getDamageSymptomRepairCountStatistics: list(api.GetDamageSymptomRepairCountStatistics, scope =>
    // The page always wants all device types, and omits the field for that.
    scope.hasOwnFilters ? { ...period(scope), device_type: scope.device_type } : period(scope),
  ),
  getRepairDamageSymptomStatistics: list(api.GetRepairDamageSymptomStatistics, period),
  getRepairProcessTimeStatistics: record(api.GetRepairProcessTimeStatistics, period),
  getDeviceRepairCountStatistics: list(api.GetDeviceRepairCountStatistics, period),
}

/** The index of each tab is also used in the page's address. */
const tabs: Record<string, LoadStatistic>[] = [consumption, residents, temperature, velocity, repairs]
export const statistics = { ...consumption, ...residents, ...temperature, ...velocity, ...repairs }

type Statistics = typeof statistics
export type Statistic = keyof Statistics
export type Answer<Name extends Statistic> = Awaited<ReturnType<Statistics[Name]>>

/** The names of the statistics that the page loads for a tab. */
export const statisticsOnTab = (tab: number, scope: Scope) =>
  (Object.keys(tabs[tab]) as Statistic[]).filter(name => tabs[tab][name].when?.(scope) ?? true)
