// What the project's orders add up to.
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { moment, whole, word } from '../fields'
import { sum } from '../seed'
import { consumptionOf } from './consumption'
import { devicesOf } from './devices'
import { usageOf } from './usage'

answer(
  'getconsumetrend',
  { deviceType: word('-1'), start: moment, end: moment, business_mode: word('5'), consume_type: word('all') },
  needs([64, 200], ({ fields, project }) =>
    consumptionOf(project, fields.start, fields.end).map(({ date, count, money }) => ({
      date_time: `${date} 00:00:00`,
      count,
      money,
    })),
  ),
)

/** The devices of one type, or of all, that were used in a period. */
const used = (project: Project, type: number, start: string, end: string) =>
  usageOf(
    devicesOf(project).filter(({ device_type }) => type === -1 || device_type === type),
    start,
    end,
  ).filter(({ consume_count }) => consume_count)

// Three of ten orders are paid for at once, the others from the resident's balance.
answer(
  'consumepaychanneldistribution',
  { start: moment, end: moment, device_type: whole },
  ({ fields: { start, end, device_type }, project }) => {
    const orders = sum(used(project, device_type, start, end), row => row.consume_count)
    const atOnce = Math.round(orders * 0.3)
    const channels = [orders - atOnce, atOnce].map((count, pay_channel) => ({ pay_channel, count }))
    return channels.filter(({ count }) => count)
  },
)

const averageFields = { start_time: moment, end_time: moment, device_type: whole }

answer(
  'watertemperatureaverage',
  averageFields,
  needs(201, ({ fields: { start_time, end_time, device_type }, project }) => {
    const rows = used(project, device_type, start_time, end_time)
    if (!rows.length) return { max_water_temp: null, avg_water_temp: null, min_water_temp: null }
    const warmths = rows.map(({ warmth }) => warmth)
    return {
      max_water_temp: Math.max(...warmths),
      avg_water_temp: sum(rows, row => row.warmth * row.consume_count) / sum(rows, row => row.consume_count),
      min_water_temp: Math.min(...warmths),
    }
  }),
)

answer(
  'flowvelocityaverage',
  averageFields,
  needs(202, ({ fields: { start_time, end_time, device_type }, project }) => {
    const rows = used(project, device_type, start_time, end_time)
    if (!rows.length) return []
    const velocities = rows.map(row => (row.total_consume_water * 60) / row.total_consume_time)
    return {
      max_flow_velocity: Math.max(...velocities),
      avg_flow_velocity:
        (sum(rows, row => row.total_consume_water) * 60) / sum(rows, row => row.total_consume_time),
      min_flow_velocity: Math.min(...velocities),
    }
  }),
)
