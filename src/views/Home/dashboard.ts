// What the home page asks of the project, and what it was answered.
import { computed, reactive, ref, watch } from 'vue'
import { load } from '@/api/act'
import {
  everyDevice,
  GetDeviceOverviewStatistics,
  GetDeviceStatistics,
  type DeviceStatusCounts,
  type DeviceTypeCounts,
} from '@/api/device'
import {
  GetConsumetrend,
  GetFinancialOverview,
  GetHomeContent,
  GetStaffAnalysisBalance,
  GetStaffAnalysisCount,
  type ConsumeDay,
  type FinancialOverview,
  type HomeContent,
  type StaffCounts,
} from '@/api/home'
import { GetFlowVelocityAverage, GetWaterTemperatureAverage } from '@/api/statistics'
import { on } from '@/platform/events'
import { appShown, usePage } from '@/platform/page'
import { useRootStore } from '@/store'
import { useConsumPandect } from '@/store/consum-pandect'
import { useDeviceAlarm } from '@/store/device-alarm'
import { can } from '@/store/permission'
import { periodOf, wholeDays } from '@/utils/periods'
import { EnumPermissionNames } from '@/utils/permissions'
import { newest } from '@/utils/timing'
import { toList, toRecord } from '@/utils/values'

const { 用户信息查询, 设备查询, 报修查询, 财务报表查询, 数据分析 } = EnumPermissionNames
const { 用户数量统计, 用户余额统计, 消费分析, 水温分析, 流速分析 } = EnumPermissionNames

interface Question {
  may: () => boolean
  ask: () => Promise<unknown>
  /** The answer belongs to the period: that of another one must not stay. */
  ofPeriod?: boolean
  /** Nobody hears of a failure. */
  silent?: boolean
}

/**
 * Holds the state behind the home page. Nothing here watches preset or period, so whoever changes
 * them must call getAllData to get matching answers.
 */
export function useDashboard() {
  const root = useRootStore()
  const alarms = useDeviceAlarm()
  const orders = useConsumPandect()

  /** One of the usual periods; -1: the operator's own. */
  const preset = ref(0)
  // Empty until the first getAllData fills it in. With a preset of 0 or more it is overwritten on
  // each run, so the operator's own dates only survive with -1.
  const period = reactive({ start: '', end: '' })
  const days = computed(() => wholeDays(period.start, period.end))
  // A function, so that each request reads the period of that moment.
  const ofWater = () => ({ start_time: period.start, end_time: period.end, device_type: '0' })

  const questions = {
    money: {
      may: () => can(财务报表查询),
      ask: () => GetFinancialOverview({ ...period }).then(toRecord<FinancialOverview>),
      ofPeriod: true,
    },
    trend: {
      // Without a whole day in the period there is no trend to ask for, and getAllData then
      // removes an earlier one.
      may: () => (can(数据分析) || can(消费分析)) && days.value >= 1,
      ask: () =>
        GetConsumetrend({ deviceType: -1, ...period, business_mode: 5, consume_type: 'all' }).then(
          toList<ConsumeDay>,
        ),
      ofPeriod: true,
    },
    temperature: {
      may: () => can(水温分析),
      ask: () => GetWaterTemperatureAverage(ofWater()).then(toRecord<{ avg_water_temp: number }>),
      ofPeriod: true,
    },
    velocity: {
      may: () => can(流速分析),
      ask: () => GetFlowVelocityAverage(ofWater()).then(toRecord<{ avg_flow_velocity: number }>),
      ofPeriod: true,
    },
    balance: {
      may: () => can(用户信息查询) && can(用户余额统计),
      ask: () => GetStaffAnalysisBalance().then(toRecord<{ total_balance: number }>),
      silent: true,
    },
    residents: {
      may: () => can(用户信息查询) && can(用户数量统计),
      ask: () =>
        GetStaffAnalysisCount({ status: '0,1', page_index: 1, page_size: 1 }).then(toRecord<StaffCounts>),
      silent: true,
    },
    workOrders: {
      may: () => can(报修查询),
      // The counts are nested in work_order. The second toRecord turns a missing one into an empty
      // record, so readers needn't check for it.
      ask: () =>
        GetHomeContent({ user_role: root.authority === 1 ? 'admin' : 'operate' })
          .then(toRecord<HomeContent>)
          .then(({ work_order }) => toRecord<HomeContent['work_order']>(work_order)),
    },
    devices: {
      may: () => can(设备查询),
      ask: () => GetDeviceStatistics(everyDevice).then(toRecord<DeviceStatusCounts>),
    },
    deviceTypes: {
      may: () => true,
      ask: () => GetDeviceOverviewStatistics().then(toList<DeviceTypeCounts>),
    },
  }
  type Topic = keyof typeof questions
  // Derived from the return types of ask, so a new question gets the type of its answer without
  // further changes.
  type Answers = { [T in Topic]?: Awaited<ReturnType<(typeof questions)[T]['ask']>> }
  const topics = Object.keys(questions) as Topic[]

  // A topic without an answer has no key at all. isFormer tests with "in", so answers must be
  // deleted rather than set to undefined.
  const answers = reactive<Answers>({})
  /** The periods that the answers belong to. */
  const periods: { [T in Topic]?: string } = {}
  // The key by which answers are matched to periods. It changes as soon as either end does.
  const chosen = () => period.start + period.end
  const waiting = reactive(new Set<Topic>())
  /** Something could not be had. */
  const failed = ref(false)
  let askedAt = 0
  const begin = newest()

  /** Asks everything at once. Only the period chosen last is answered. */
  async function getAllData() {
    // Must come before the first await: it makes all earlier runs outdated, so that a slow answer
    // for last week can't replace that for today.
    const isNewest = begin()
    // "今天" may be another day by now.
    if (preset.value >= 0) Object.assign(period, periodOf(preset.value))
    const asked = chosen()
    // Set when asking, not when answered, so a failed run also counts for the ten minutes below.
    askedAt = Date.now()
    failed.value = false
    async function find(topic: Topic) {
      const { may, ask, ofPeriod, silent }: Question = questions[topic]
      if (!may()) {
        // An earlier run may have put the topic here, and will leave without removing it because
        // it is no longer the newest.
        waiting.delete(topic)
        return void delete answers[topic]
      }
      waiting.add(topic)
      const { ok, value } = await load(ask, { silent })
      // Leaves waiting untouched too, since by now the topic is there on behalf of the newer run.
      if (!isNewest()) return
      waiting.delete(topic)
      if (ok) {
        // The compiler can't tell which type of answer goes with a topic that is only known at run
        // time, hence the cast.
        answers[topic] = value as never
        periods[topic] = asked
        return
      }
      failed.value = true
      // A failure keeps an answer for the same period, and one that depends on no period. Only
      // figures that would appear under the wrong dates are removed.
      if (ofPeriod && periods[topic] !== asked) delete answers[topic]
    }
    // These two and the store calls below decide when counted turns true. The other topics start
    // at the same time, but counted doesn't wait for them.
    const counts: Topic[] = ['devices', 'deviceTypes']
    const counting = Promise.all([
      ...counts.map(find),
      orders.countUnusualOrders({ page_index: -1, page_size: -1 }),
      alarms.FindDeviceAlarmCountByDeviceType(),
    ]).then(() => (counted.value = true))
    await Promise.all([counting, ...topics.filter(topic => !counts.includes(topic)).map(find)])
  }

  /** False until it is known which devices and troubles there are. */
  const counted = ref(false)

  /** The answer is that of another period, until the new one comes. */
  const isFormer = (topic: Topic) =>
    waiting.has(topic) &&
    topic in answers &&
    !!(questions[topic] as Question).ofPeriod &&
    periods[topic] !== chosen()

  // Who comes back after a while, or from a change to the devices, finds the figures of now.
  on('changed device', () => (askedAt = 0))
  const { seen } = usePage()
  // Runs only when visibility changes: a changed device sets askedAt to 0, but the figures are
  // asked again when the page is next shown, not at once.
  watch(
    () => seen.value && appShown.value,
    here => void (here && Date.now() - askedAt > 10 * 60_000 && getAllData()),
  )

  return { preset, period, days, answers, waiting, failed, isFormer, counted, getAllData }
}

export type Dashboard = ReturnType<typeof useDashboard>
