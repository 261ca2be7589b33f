// Statistics of water temperatures and flow rates.
import type {
  GetBuildingFlowSpeeds,
  GetBuildingTemperatures,
  GetFlowSpeedAverage,
  GetFlowSpeedRange,
  GetFlowVelocityAverage,
  GetTemperatureAverage,
  GetWaterTemperatureAverage,
  GetWaterTemperatureStatistics,
} from '../../src/api/statistics'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { dateTime, integer, oneOf, optional, orEmpty, text, type Values } from '../fields'
import { refuse } from '../protocol'
import { range, sum } from '../seed'
import { buildingsOf } from './buildings'
import { sumsOf, type Total } from './order-sums'

/**
 * Turns the sums of the orders into averages, ranges and distributions of water temperature and
 * flow rate. The requests in the first part can be limited to a place and work on maps from a
 * measured value to its orders, while most of those in the second part combine the totals of days
 * or buildings. Both leave out orders without water, which would otherwise pull the results
 * towards zero. Means are weighted by the number of orders, so a rare value or a small group
 * counts for less.
 */
const period = { start: dateTime, end: dateTime }
const timePeriod = { start_time: dateTime, end_time: dateTime }
const place = { building_id: optional(text), floor_id: optional(text), room_id: optional(text) }

const averageQuery = {
  start: optional(dateTime),
  end: optional(dateTime),
  ...timePeriod,
  ...place,
  device_type: orEmpty(integer),
}

/**
 * The app sends the period as `start_time` and `end_time`, and mostly as `start` and `end`, too. Rejects the request if
 * they differ.
 */
function sumsOfWater(project: Project, fields: Values<typeof averageQuery>) {
  // A missing start or end takes the value of its counterpart, so only a value that was sent and
  // differs leads to a refusal.
  const { start_time, end_time, start = start_time, end = end_time } = fields
  if (start !== start_time || end !== end_time)
    refuse('error_args', 'start and end differ from start_time and end_time')
  return sumsOf(project, { ...fields, start, end })
}

/** The number of orders for each value. Orders without water are left out. */
const valuesOf = (totals: Map<number, Total>) =>
  [...totals].filter(([value]) => value).map(([value, { count }]) => ({ value, count }))

function spreadOf(totals: Map<number, Total>) {
  const values = valuesOf(totals)
  // Without values, the minimum would be Infinity and the average NaN, so the callers get
  // undefined and choose their own empty answer.
  if (!values.length) return undefined
  const distinctValues = values.map(({ value }) => value)
  const count = sum(values, value => value.count)
  // Weighted by orders: two at 38 and one at 41 give (76 + 41) / 3 = 39, not the 39.5 halfway
  // between the values.
  const avg = sum(values, value => value.value * value.count) / count
  return { min: Math.min(...distinctValues), avg, max: Math.max(...distinctValues) }
}

answer<typeof GetWaterTemperatureAverage>()(
  'watertemperatureaverage',
  averageQuery,
  needs([64, 201], ({ fields, project }) => {
    const sums = sumsOfWater(project, fields)
    // Without water in the period, the three values are null and the list of days is empty.
    const { min = null, avg = null, max = null } = spreadOf(sums.temperature) ?? {}
    // Both helpers are constants declared further down. They can be used here because the handler
    // runs only after the module has been loaded.
    const data = daysWithWater(sums).map(([date, day]) => ({
      date,
      avg_temperature: averageTemperature(day),
    }))
    return { max_water_temp: max, avg_water_temp: avg, min_water_temp: min, data }
  }),
)

answer<typeof GetFlowVelocityAverage>()(
  'flowvelocityaverage',
  averageQuery,
  needs([64, 202], ({ fields, project }) => {
    const spread = spreadOf(sumsOfWater(project, fields).speed)
    // Here the empty answer is the text [], not an object with null values.
    if (!spread) return '[]'
    return { max_flow_velocity: spread.max, avg_flow_velocity: spread.avg, min_flow_velocity: spread.min }
  }),
)

/** Groups the orders by whole numbers, from the lowest to the highest value. Numbers without orders are included. */
function intervalsOf(totals: Map<number, Total>) {
  // Rounded down, so 38.2 and 38.9 both belong to the interval from 38 to 39. A value of exactly
  // 39 belongs to the next one.
  const values = valuesOf(totals).map(({ value, count }) => ({ from: Math.floor(value), count }))
  // Has to precede the range, as the minimum and maximum of no values are infinite.
  if (!values.length) return []
  const starts = values.map(({ from }) => from)
  // With two orders at 38.2, one at 38.9 and one at 40.5, the counts are 3 from 38, 0 from 39 and
  // 1 from 40. The empty interval keeps the scale without gaps.
  return range(Math.min(...starts), Math.max(...starts)).map(start => ({
    from: start,
    to: start + 1,
    count: sum(values, ({ from, count }) => (from === start ? count : 0)),
  }))
}

// Whichever of the two names is used, it can only be 0, so the handler sets the device type
// itself. The interval width is likewise fixed at 1.
answer<typeof GetWaterTemperatureStatistics>()(
  'watertemperaturestatistics',
  {
    start: optional(dateTime),
    end: optional(dateTime),
    ...timePeriod,
    ...place,
    consume_type: oneOf('all'),
    // The app uses one of these two names.
    deviceType: optional(oneOf('0')),
    device_type: optional(oneOf('0')),
    splitValue: oneOf('1'),
  },
  needs(64, ({ fields, project }) =>
    intervalsOf(sumsOfWater(project, { ...fields, device_type: 0 }).temperature).map(
      ({ from, to, count }) => ({
        temperature: `${from} ℃ ~ ${to} ℃`,
        count,
      }),
    ),
  ),
)

// ---- For the whole project, whichever place is selected

const dailyQuery = { ...period, charge_option: oneOf('0'), device_type: oneOf('0') }

/** The days on which there were orders with water. */
const daysWithWater = ({ day }: ReturnType<typeof sumsOf>) =>
  [...day].sort().filter(([, { ordersWithWater }]) => ordersWithWater)

/** The average of each day on which there were orders with water. */
const averagePerDay = (project: Project, query: Values<typeof period>, meanOf: (day: Total) => number) =>
  daysWithWater(sumsOf(project, { ...query, device_type: 0 })).map(([date, total]) => ({
    date_time: date.replaceAll('-', ''),
    mean: meanOf(total),
  }))

/** The average of each building in which there were orders with water. */
const averagePerBuilding = (
  project: Project,
  query: Values<typeof period>,
  meanOf: (total: Total) => number,
) =>
  buildingsOf(project).flatMap(building => {
    // The sums are requested separately for each building. Any of their groupings that covers all
    // orders would do for the totals, and the one by status is used.
    const { status } = sumsOf(project, { ...query, building_id: building.id, device_type: 0 })
    const totals = [...status.values()]
    const ordersWithWater = sum(totals, total => total.ordersWithWater)
    // Multiplying each mean by its number of orders restores the sum. Three orders with a mean of
    // 38 and one with 42 give (114 + 42) / 4 = 39. A status without water is skipped, since its
    // mean would be a division by zero.
    const all = sum(totals, total => (total.ordersWithWater ? meanOf(total) * total.ordersWithWater : 0))
    // The empty array drops a building without water, instead of showing it with a mean of 0.
    return ordersWithWater ? [{ name: building.name, mean: all / ordersWithWater }] : []
  })

/**
 * These two divide without a check, so callers have to rule out totals that have no orders with
 * water.
 */
const averageTemperature = ({ temperature, ordersWithWater }: Total) => temperature / ordersWithWater
const averageSpeed = ({ speed, ordersWithWater }: Total) => speed / ordersWithWater

// The shared helper returns a neutral mean, which is renamed here to the field of this answer.
answer<typeof GetBuildingTemperatures>()(
  'buildingTemperatures',
  { ...period, charge_option: oneOf('-1') },
  needs(201, ({ fields, project }) =>
    averagePerBuilding(project, fields, averageTemperature).map(({ name, mean }) => ({
      name,
      water_temp: mean,
    })),
  ),
)
answer<typeof GetBuildingFlowSpeeds>()(
  'buildingFlowSpeeds',
  period,
  needs(202, ({ fields, project }) =>
    averagePerBuilding(project, fields, averageSpeed).map(({ name, mean }) => ({ name, flow_speed: mean })),
  ),
)

// Days without water are missing from the answer, and the dates are sent without hyphens.
answer<typeof GetTemperatureAverage>()(
  'getTemperatureAverage',
  dailyQuery,
  needs(201, ({ fields, project }) =>
    averagePerDay(project, fields, averageTemperature).map(({ date_time, mean }) => ({
      date_time,
      water_temp: mean,
    })),
  ),
)

answer<typeof GetFlowSpeedAverage>()(
  'getFlowSpeedAverage',
  dailyQuery,
  needs(202, ({ fields, project }) =>
    averagePerDay(project, fields, averageSpeed).map(({ date_time, mean }) => ({
      date_time,
      flow_speed: mean,
    })),
  ),
)

// The number 0 has to come after the spread fields, because it replaces the text 0 of the request.
answer<typeof GetFlowSpeedRange>()(
  'getFlowSpeedRange',
  dailyQuery,
  needs([64, 202], ({ fields, project }) =>
    intervalsOf(sumsOf(project, { ...fields, device_type: 0 }).speed).map(({ from, to, count }) => ({
      area: `${from} - ${to}`,
      count,
    })),
  ),
)
