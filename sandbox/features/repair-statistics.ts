// Statistics of repairs: how many there were, what was wrong, and how long they took.
import type {
  GetDamageSymptomRepairCountStatistics,
  GetDeviceRepairCountStatistics,
  GetRepairDamageSymptomStatistics,
  GetRepairProcessTimeStatistics,
} from '../../src/api/statistics'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { dateTime, integer, optional } from '../fields'
import { datesIn, sum } from '../seed'
import { secondsTaken } from './work-order-records'
import { workOrdersOf, type WorkOrder } from './work-orders'

const period = { start: dateTime, end: dateTime }

const repairsOf = (project: Project, { start, end }: { start: string; end: string }) =>
  workOrdersOf(project).filter(
    ({ order_type, create_at }) => !order_type && create_at >= start && create_at <= end,
  )

/** Returns each different value with its count, the most frequent one first. */
function countValues<Value>(values: Value[]) {
  const counts = new Map<Value, number>()
  for (const value of values) counts.set(value, (counts.get(value) ?? 0) + 1)
  return [...counts].sort(([, one], [, other]) => other - one)
}

answer<typeof GetDamageSymptomRepairCountStatistics>()(
  'damagesymptomrepaircountstatistics',
  { ...period, device_type: optional(integer) },
  needs(64, ({ fields: { device_type = -1, ...fields }, project }) => {
    const repairs = repairsOf(project, fields).filter(
      repair => device_type === -1 || repair.device_type === device_type,
    )
    const counts = new Map(countValues(repairs.map(({ create_at }) => create_at.slice(0, 10))))
    return datesIn(fields).map(date => ({ date, repair_count: counts.get(date) ?? 0 }))
  }),
)

// The server returns these counts as text. There is also a row for reports that aren't about a device.
answer<typeof GetDeviceRepairCountStatistics>()(
  'devicerepaircountstatistics',
  period,
  needs(64, ({ fields, project }) => {
    const repairs = repairsOf(project, fields)
    return countValues(repairs.map(({ device_addr }) => device_addr)).map(([device_addr, count]) => {
      const { device_type, building_name, floor_name, room_name } = repairs.find(
        repair => repair.device_addr === device_addr,
      )!
      const address = `${building_name}/${floor_name}/${room_name}`
      return { device_type, device_addr, address, repair_count: String(count) }
    })
  }),
)

/** The faults that a report names. The text isn't parsed as JSON, because it can be cut off. */
const symptomsOf = ({ damage_status }: WorkOrder) =>
  [...damage_status.matchAll(/"([^"]+)"?/g)].map(([, name]) => name)

answer<typeof GetRepairDamageSymptomStatistics>()(
  'repairdamagesymptomstatistics',
  period,
  needs(64, ({ fields, project }) =>
    countValues(repairsOf(project, fields).flatMap(symptomsOf)).map(([damage_symptom, count]) => ({
      damage_symptom,
      count,
    })),
  ),
)

/** The upper limits of the groups, in days. */
const bounds = [1, 3, 7, 10]

answer<typeof GetRepairProcessTimeStatistics>()(
  'repairprocesstimestatistics',
  period,
  needs(64, ({ fields, project }) => {
    const repairs = repairsOf(project, fields)
    const times = repairs.flatMap(repair => secondsTaken(project, repair) ?? [])
    const countWithStatus = (state: string) => repairs.filter(({ status }) => status === state).length
    const countWithin = (from: number, to: number) =>
      times.filter(seconds => seconds > from * 86_400 && seconds <= to * 86_400).length
    return {
      avg_time: times.length && Math.round(sum(times, seconds => seconds) / times.length),
      process_time: [
        { day: 'untreat', count: countWithStatus('untreat') },
        { day: 'handling', count: countWithStatus('handling') },
        ...bounds.map((bound, at) => ({
          day: String(bound),
          count: countWithin(bounds[at - 1] ?? -1, bound),
        })),
        { day: '10+', count: countWithin(10, Infinity) },
      ],
    }
  }),
)
