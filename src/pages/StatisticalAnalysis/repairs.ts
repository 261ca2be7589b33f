// Prepares the data for the cards about repairs.
import type { DeviceRepairs, RepairDay, RepairTimes, SymptomCount } from '@/api/statistics'
import { monthAndDay } from '@/utils/times'
import { sumOf, toList } from '@/utils/values'
import { ringOf } from './charts'

/** The repairs by day as bars, the last day first. */
export function repairTrend(rows: RepairDay[]) {
  const days = [...rows].reverse()
  return days.some(({ repair_count }) => repair_count)
    ? {
        yData: days.map(({ date }) => monthAndDay(date)),
        chartData: [{ name: '报修次数', data: days.map(({ repair_count }) => repair_count) }],
      }
    : undefined
}

/** Undefined if there are no devices, or if the server returns them without the number of repairs. */
export const repairedDevices = (rows: DeviceRepairs[]) =>
  rows[0]?.repair_count === undefined ? undefined : rows

export const repairsOf = (rows: DeviceRepairs[]) => sumOf(rows, ({ repair_count }) => repair_count)

export const symptomRing = (rows: SymptomCount[]) =>
  ringOf(rows.map(({ damage_symptom, count }) => ({ name: damage_symptom, count })))

/** The average time of a repair, in days. */
export const averageTime = ({ avg_time }: Partial<RepairTimes>) =>
  Number(avg_time) ? (Number(avg_time) / 86_400).toFixed(2) : '0'

/** The names of the special values of `day`. Some servers send numbers for them, others words. */
const states: Partial<Record<string, string>> = {
  0: '未处理',
  untreat: '未处理',
  handling: '处理中',
  100: '大于10天',
}

/**
 * The name of a range. `day` is its upper limit in days. It starts at the upper limit of the previous one, `before`.
 */
function nameOf(day: string, before: number) {
  if (states[day]) return states[day]
  if (day.endsWith('+')) return `大于${day.slice(0, -1)}天`
  if (isNaN(parseInt(day))) return ''
  return isNaN(before) ? `小于等于${day}天` : `${before}天 ~ ${day}天`
}

export function processingRing({ process_time }: Partial<RepairTimes>) {
  const parts = toList<RepairTimes['process_time'][number]>(process_time)
  const days = parts.map(({ day }) => String(day).trim())
  return ringOf(parts.map(({ count }, at) => ({ name: nameOf(days[at], parseInt(days[at - 1])), count })))
}
