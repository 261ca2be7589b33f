// The data for the analysis of water temperatures and of flow rates. The same page shows both.
import dayjs from 'dayjs'
import type { Period } from '@/api/home'
import {
  GetBuildingFlowSpeeds,
  GetBuildingTemperatures,
  GetFlowSpeedRange,
  GetFlowSpeedTrend,
  GetFlowVelocityAverage,
  GetWaterTemperatureAverage,
  GetWaterTemperatureStatistics,
  type FlowVelocity,
} from '@/api/statistics'
import { periodOf, toTimes, wholeDays } from '@/utils/periods'
import { EnumPermissionNames } from '@/utils/permissions'
import { dayOf } from '@/utils/times'
import { fixed, toList, toRecord } from '@/utils/values'

/** Null or undefined if there was no water. */
type Reading = number | null | undefined

/** The average of a day or of a building. */
interface Mean {
  name: string
  value: Reading
}

interface Readings {
  /** In the order of the dials. */
  dials: Reading[]
  /** The daily averages, if the same endpoint returns them. */
  days?: Mean[]
}

interface Water {
  unit: string
  /** The titles of the cards. */
  titles: { dials: string; days: string; intervals: string; buildings: string }
  dials: string[]
  /** The end of the dials' scale. */
  maxValue: number
  read(period: Period): Promise<Readings>
  /** The name of the line in the chart. `readDays` loads its values, unless `read` returns them. */
  line: string
  readDays?(period: Period): Promise<Mean[]>
  /** The last interval has no upper limit. */
  intervals: { label: string; limit?: number }[]
  /** Returns the number of orders in small intervals, and where each interval ends. */
  readIntervals(period: Period): Promise<{ end: number; count: number }[]>
  /** The title of the column with the averages of buildings. */
  buildingColumn: string
  buildingPermissions: number[]
  readBuildings(period: Period): Promise<Mean[]>
}

const { 数据分析, 水温分析, 流速分析 } = EnumPermissionNames

export const temperature: Water = {
  unit: '℃',
  titles: {
    dials: '水温统计',
    days: '水温平均值统计',
    intervals: '水温区间统计',
    buildings: '楼栋平均水温统计',
  },
  dials: ['平均水温'],
  maxValue: 100,
  async read(period) {
    const reply = toRecord<Awaited<ReturnType<typeof GetWaterTemperatureAverage>>>(
      await GetWaterTemperatureAverage({ ...toTimes(period), device_type: 0 }),
    )
    const days = toList<{ date: string; avg_temperature: number }>(reply.data)
    return {
      dials: [reply.avg_water_temp],
      days: days.map(({ date, avg_temperature }) => ({ name: dayOf(date), value: avg_temperature })),
    }
  },
  line: '平均水温(℃)',
  intervals: [
    { label: '30℃以下', limit: 30 },
    { label: '30℃~35℃', limit: 35 },
    { label: '35℃~40℃', limit: 40 },
    { label: '40℃~45℃', limit: 45 },
    { label: '45℃以上' },
  ],
  async readIntervals(period) {
    const rows = await GetWaterTemperatureStatistics({
      ...toTimes(period),
      device_type: 0,
      splitValue: 1,
      consume_type: 'all',
    })
    return toList<(typeof rows)[0]>(rows).map(({ temperature, count }) => ({
      end: parseInt(String(temperature).split(' ℃ ~ ')[1]),
      count,
    }))
  },
  buildingColumn: '温度',
  buildingPermissions: [数据分析, 水温分析],
  async readBuildings(period) {
    const rows = await GetBuildingTemperatures({ ...period, charge_option: -1 })
    return toList<(typeof rows)[0]>(rows).map(({ name, water_temp }) => ({ name, value: water_temp }))
  },
}

export const velocity: Water = {
  unit: 'L/min',
  titles: {
    dials: '水流速统计',
    days: '流速平均值统计',
    intervals: '流速区间统计',
    buildings: '楼栋平均水流速统计',
  },
  dials: ['最高流速', '平均流速'],
  maxValue: 20,
  async read(period) {
    const { max_flow_velocity, avg_flow_velocity } = toRecord<FlowVelocity>(
      await GetFlowVelocityAverage({ ...toTimes(period), device_type: 0 }),
    )
    return { dials: [max_flow_velocity, avg_flow_velocity] }
  },
  line: '平均流速(L/min)',
  async readDays(period) {
    const rows = await GetFlowSpeedTrend({
      ...period,
      consume_type: 'all',
      deviceType: 0,
      charge_option: 0,
      business_mode: 2,
      building_id: '',
      floor_id: '',
      room_id: '',
    })
    return toList<(typeof rows)[0]>(rows).map(({ date_time, flow_speed }) => ({
      name: dayOf(date_time),
      value: flow_speed,
    }))
  },
  intervals: [
    { label: '4L/min以下', limit: 4 },
    { label: '4-6L/min', limit: 6 },
    { label: '6-8L/min', limit: 8 },
    { label: '8-10L/min', limit: 10 },
    { label: '10L/min以上' },
  ],
  async readIntervals(period) {
    const rows = await GetFlowSpeedRange({ ...period, device_type: 0, charge_option: 0 })
    return toList<(typeof rows)[0]>(rows).map(({ area, count }) => ({
      end: Number(String(area).split(' - ')[1]),
      count,
    }))
  },
  buildingColumn: '流速',
  buildingPermissions: [数据分析, 流速分析],
  async readBuildings(period) {
    const rows = await GetBuildingFlowSpeeds({ ...period })
    return toList<(typeof rows)[0]>(rows).map(({ name, flow_speed }) => ({ name, value: flow_speed }))
  },
}

/** The data for each route of the page. */
export const waters: { [route: string]: Water } = {
  dataAnalysisTemperature: temperature,
  dataAnalysisWater: velocity,
}

/** Rounds a value to one decimal, both for showing it and for comparing it. */
export const formatReading = (reading: Reading) => fixed(reading, 1)

/** The number of days in a period, counted from its start time. */
export const dayCountOf = ({ start, end }: Period) => wholeDays(start, end) + 1

/** Returns the period of the same length right before this one. */
export function previousPeriod(period: Period): Period {
  const move = (time: string) => dayjs(time).subtract(dayCountOf(period), 'day').format('YYYY-MM-DD HH:mm:ss')
  return { start: move(period.start), end: move(period.end) }
}

/** The label for the difference: "than yesterday" if the period is today, otherwise "than before". */
export const comparedToBeforeText = ({ start, end }: Period) =>
  [start, end].every(time => time.slice(0, 10) === periodOf(0).start.slice(0, 10)) ? '较昨日' : '较之前'

interface Bucket {
  label: string
  count: number
  /** In per cent, with at most one decimal. */
  share: number
  /** Whether no other interval has a larger share. */
  isMax: boolean
}

/** Adds up the orders in a few larger intervals. If a row has no valid end, it is counted in the last one. */
export function bucketsOf(
  intervals: Water['intervals'],
  rows: { end: number; count: number }[],
): { total: number; buckets: Bucket[] } {
  const counts = intervals.map(() => 0)
  for (const { end, count } of rows) {
    const index = intervals.findIndex(({ limit = Infinity }) => end <= limit)
    counts[index < 0 ? intervals.length - 1 : index] += count || 0
  }
  const total = counts.reduce((sum, count) => sum + count, 0)
  const shares = counts.map(count => (total ? Math.round((1000 * count) / total) / 10 : 0))
  const maxShare = Math.max(...shares)
  return {
    total,
    buckets: intervals.map(({ label }, index) => ({
      label,
      count: counts[index],
      share: shares[index],
      isMax: maxShare > 0 && shares[index] === maxShare,
    })),
  }
}
