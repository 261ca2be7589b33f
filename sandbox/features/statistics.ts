// What the project's orders add up to.
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { moment, whole, word } from '../fields'
import { entriesOf, tally, type Order } from './books'
import { devicesOf } from './devices'

// Summarises a project's orders within a period. The trend passes the request's fields straight to
// entriesOf, while the other handlers go through ordersOf, which narrows by device type. The
// orders are then either grouped with tally or reduced by spreadOf to a least, mean and greatest
// value.
answer(
  'getconsumetrend',
  { deviceType: word('-1'), start: moment, end: moment, business_mode: word('5'), consume_type: word('all') },
  needs([64, 200], ({ fields, project }) => {
    const days = tally(entriesOf(project, 'order', fields), ({ create_at }) => create_at.slice(0, 10))
    // Without a comparator, sort compares the pairs as text. Each text begins with the day at a
    // fixed width, so the result is in order of time.
    return [...days].sort().map(([day, total]) => ({ date_time: `${day} 00:00:00`, ...total }))
  }),
)

/** The orders of one type of devices, or of all. */
function ordersOf(project: Project, type: number, start: string, end: string) {
  const alike = devicesOf(project).filter(({ device_type }) => device_type === type)
  // Type -1 passes undefined, which means no restriction. A type without devices passes an empty
  // list instead, so the two cases must stay distinct.
  return entriesOf(project, 'order', { start, end, devices: type === -1 ? undefined : alike })
}

answer(
  'consumepaychanneldistribution',
  { start: moment, end: moment, device_type: whole },
  ({ fields: { start, end, device_type }, project }) => {
    // 0: from the balance, 1: at once.
    const channels = tally(ordersOf(project, device_type, start, end), ({ channel }) => (channel ? 1 : 0))
    return [...channels].map(([pay_channel, { count }]) => ({ pay_channel, count }))
  },
)

const averageFields = { start_time: moment, end_time: moment, device_type: whole }

/** Of the orders that gave water: the least, the mean and the greatest of something. */
function spreadOf(orders: Iterable<Order>, of: (order: Order) => number) {
  const spread = { min: Infinity, avg: 0, max: 0 }
  let count = 0
  for (const order of orders) {
    // Orders without water would distort the temperature and could make the flow meaningless.
    if (!order.litres) continue
    const value = of(order)
    spread.min = Math.min(spread.min, value)
    // Keeps a running mean: after 40, a value of 50 moves it by 10 / 2 to 45. The increment must
    // come before the division, and the count also decides whether there is a result.
    spread.avg += (value - spread.avg) / ++count
    spread.max = Math.max(spread.max, value)
  }
  return count ? spread : undefined
}

answer(
  'watertemperatureaverage',
  averageFields,
  needs(201, ({ fields: { start_time, end_time, device_type }, project }) => {
    const orders = ordersOf(project, device_type, start_time, end_time)
    // If no order gave water, the empty object lets the defaults turn all three values into null.
    const { min = null, avg = null, max = null } = spreadOf(orders, ({ warmth }) => warmth) ?? {}
    return { max_water_temp: max, avg_water_temp: avg, min_water_temp: min }
  }),
)

answer(
  'flowvelocityaverage',
  averageFields,
  needs(202, ({ fields: { start_time, end_time, device_type }, project }) => {
    const orders = ordersOf(project, device_type, start_time, end_time)
    // Litres per minute: 12 litres in 90 seconds give 8.
    const spread = spreadOf(orders, ({ litres, seconds }) => (litres * 60) / seconds)
    // Unlike the temperatures, an empty result is answered with an empty list here.
    if (!spread) return []
    return { max_flow_velocity: spread.max, avg_flow_velocity: spread.avg, min_flow_velocity: spread.min }
  }),
)
