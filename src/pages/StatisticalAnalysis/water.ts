// Prepares the data for the cards about the temperature and the flow rate of the water.
import { changeOf, type Figure } from '@/components/figures'
import Speedometer from '~icons/mdi/speedometer'
import SpeedometerMedium from '~icons/mdi/speedometer-medium'
import Thermometer from '~icons/mdi/thermometer'
import { monthAndDay } from '@/utils/times'
import type { Answer, Scope } from './statistics'

type Reading = number | null | undefined

/** Rounds a value as it is displayed, so that two values that look the same have no difference. */
const round = (reading: Reading) => (typeof reading === 'number' ? Number(reading.toFixed(2)) : undefined)

/**
 * A value with its change since the previous period. That is called "yesterday" only if the page itself shows today.
 */
function figureOf(now: Reading, before: Reading, unit: string, { preset, hasOwnFilters }: Scope) {
  return {
    value: (round(now) ?? 0).toFixed(2),
    unit,
    change: changeOf(round(now), round(before), {
      than: preset === 0 && !hasOwnFilters ? '较昨日' : '较之前',
      write: change => Math.max(-999.99, Math.min(999.99, change)).toFixed(2) + unit,
    }),
  }
}

type Temperature = Answer<'getWaterTemperatureAverage'>
export const temperatureFigures = (now: Temperature, query: Scope, before: Temperature = {}): Figure[] => [
  {
    label: '平均水温',
    icon: Thermometer,
    ...figureOf(now.avg_water_temp, before.avg_water_temp, '℃', query),
  },
]

type Velocity = Answer<'getFlowVelocityAverage'>
export const velocityFigures = (now: Velocity, query: Scope, before: Velocity = {}): Figure[] => [
  {
    label: '最高流速',
    icon: Speedometer,
    ...figureOf(now.max_flow_velocity, before.max_flow_velocity, 'L/min', query),
  },
  {
    label: '平均流速',
    icon: SpeedometerMedium,
    ...figureOf(now.avg_flow_velocity, before.avg_flow_velocity, 'L/min', query),
  },
]

/** A line with a point for each row. Undefined if there are no rows. */
const lineOf = <Row>(
  name: string,
  rows: Row[],
  label: (row: Row) => string,
  value: (row: Row) => number | null,
) => (rows.length ? { xAxis: rows.map(label), chartData: [{ name, data: rows.map(value) }] } : undefined)

const dayOf = ({ date_time }: { date_time: string }) => monthAndDay(date_time)
const countOf = ({ count }: { count: number }) => count

// If no water was used on a day, its average is missing or 0. The line then has a gap.
export const temperatureDays = (days: Answer<'getTemperatureAverage'>) =>
  lineOf('', days, dayOf, ({ water_temp }) => water_temp || null)
export const velocityDays = (days: Answer<'getFlowSpeedAverage'>) =>
  lineOf('流速', days, dayOf, ({ flow_speed }) => flow_speed || null)

export const temperatureIntervals = (rows: Answer<'getWaterTemperatureStatistics'>) =>
  lineOf('', rows, ({ temperature }) => temperature, countOf)
export const velocityIntervals = (rows: Answer<'getFlowSpeedRange'>) =>
  lineOf('订单量', rows, ({ area }) => area, countOf)
