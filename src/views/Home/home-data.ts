// Loads the data for the home page. Its parts load independently, and each can be reloaded.
import { computed, reactive, ref, watch } from 'vue'
import { countAlarms } from '@/api/alarm'
import {
  allDevicesQuery,
  GetDeviceOverviewStatistics,
  GetDeviceStatistics,
  type DeviceStatusCounts,
  type DeviceTypeCounts,
} from '@/api/device'
import {
  GetFinancialOverview,
  GetHomeContent,
  GetStaffAnalysisBalance,
  GetStaffAnalysisCount,
  type FinancialOverview,
  type HomeContent,
  type StaffCounts,
} from '@/api/home'
import { countUnusualOrders } from '@/api/order'
import { GetFlowVelocityAverage, GetWaterTemperatureAverage } from '@/api/statistics'
import { consumeTrend } from '@/components/charts/consume-trend'
import { useAsyncData } from '@/components/useAsyncData'
import { onLateReturn } from '@/platform/page'
import { useRootStore } from '@/store'
import { can } from '@/store/permission'
import { periodOf, wholeDays } from '@/utils/periods'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList, toRecord } from '@/utils/values'

const { 用户信息查询, 设备查询, 报修查询, 财务报表查询 } = EnumPermissionNames
const { 用户数量统计, 用户余额统计, 水温分析, 流速分析 } = EnumPermissionNames

/**
 * Each call makes its own period, answers and watcher, so the page should call it once and share
 * the result.
 */
export function useHomeData() {
  const root = useRootStore()

  /** The index of the selected preset. -1: another period. */
  const preset = ref(0)
  // Has to be changed in place, as `reload` does: the queries and the watcher below hold this very
  // object.
  const period = reactive(periodOf(0))
  const days = computed(() => wholeDays(period.start, period.end))
  // Called inside the loaders, so the fields are built anew from the query of each load.
  const waterQuery = ({ start, end }: typeof period) => ({
    start_time: start,
    end_time: end,
    device_type: '0',
  })

  // `reload` and the watcher go through all entries, so a new one is included without further
  // changes, but it must offer both `reload` and `refresh`.
  const answers = {
    money: useAsyncData(
      async query => toRecord<FinancialOverview>(await GetFinancialOverview(query)),
      period,
      {
        when: () => can(财务报表查询),
        topic: ['resident', 'withdrawal'],
      },
    ),
    trend: consumeTrend(period),
    temperature: useAsyncData(
      async query =>
        toRecord<{ avg_water_temp: number | null }>(await GetWaterTemperatureAverage(waterQuery(query))),
      period,
      { when: () => can(水温分析) },
    ),
    velocity: useAsyncData(
      async query => toRecord<{ avg_flow_velocity: number }>(await GetFlowVelocityAverage(waterQuery(query))),
      period,
      { when: () => can(流速分析) },
    ),
    balance: useAsyncData(
      async () => toRecord<{ total_balance: number }>(await GetStaffAnalysisBalance()),
      {},
      { when: () => can([用户信息查询, 用户余额统计]), topic: ['resident', 'card'] },
    ),
    residents: useAsyncData(
      async query => toRecord<StaffCounts>(await GetStaffAnalysisCount(query)),
      { status: '0,1', page_index: 1, page_size: 1 } as const,
      { when: () => can([用户信息查询, 用户数量统计]), topic: 'resident' },
    ),
    workOrders: useAsyncData(
      async query =>
        toRecord<HomeContent['work_order']>(toRecord<HomeContent>(await GetHomeContent(query)).work_order),
      {
        // A getter, so that the role is read from the store whenever the query is read. A plain
        // property would keep the role from the setup. Authority 1 gives 'admin', and any other
        // value, also a missing one, gives 'operate'.
        get user_role() {
          return root.authority === 1 ? ('admin' as const) : ('operate' as const)
        },
      },
      { when: () => can(报修查询), topic: 'work order' },
    ),
    unusual: useAsyncData(countUnusualOrders, {}, { topic: 'order' }),
    alarms: useAsyncData(countAlarms, {}, { topic: 'device' }),
    devices: useAsyncData(
      async query => toRecord<DeviceStatusCounts>(await GetDeviceStatistics(query)),
      allDevicesQuery,
      { when: () => can(设备查询), topic: 'device' },
    ),
    deviceTypes: useAsyncData(
      async () => toList<DeviceTypeCounts>(await GetDeviceOverviewStatistics()),
      {},
      { topic: 'device' },
    ),
  }

  // With preset 0, the period is first set to `periodOf(0)` again; with -1, the dates stay as they
  // are.
  function reload() {
    // "今天" may stand for another day than when it was selected.
    if (preset.value >= 0) Object.assign(period, periodOf(preset.value))
    return Promise.all(Object.values(answers).map(answer => answer.reload()))
  }

  // Another period reloads everything, also the figures that don't depend on it.
  watch(period, () => Object.values(answers).forEach(answer => answer.refresh()))
  // Passes the whole `reload`, not just the reloads of the answers, because the dates of a preset
  // must be worked out again first.
  onLateReturn(reload)

  // Setting `preset` alone loads nothing, because only `period` is watched. Whoever sets other
  // dates by hand must also set `preset` to -1, or the next `reload` would replace them with the
  // preset's dates.
  return { preset, period, days, answers, reload }
}

export type HomeData = ReturnType<typeof useHomeData>['answers']
