// How much the devices of a project are used. Whatever is told of its orders is added up from here, so it all agrees.
import dayjs, { type Dayjs } from 'dayjs'
import type { Project } from '../data'
import { noise, range, sum } from '../seed'
import { devicesOf, type Device } from './devices'

interface Habit {
  orders: number
  fen: number
  seconds: number
  /** Litres a minute, at least. */
  flow?: number
  watts?: number
}

/** By device type: orders on a usual day, and what one costs and takes. */
const habits: Record<number, Habit> = {
  0: { orders: 2.4, fen: 190, seconds: 640, flow: 5 },
  1: { orders: 14, fen: 420, seconds: 20 },
  2: { orders: 22, fen: 20, seconds: 25, flow: 1.5, watts: 6000 },
  3: { orders: 5, fen: 350, seconds: 2400 },
  4: { orders: 40, fen: 12, seconds: 15, flow: 1.8 },
  5: { orders: 1.3, fen: 40, seconds: 300, watts: 1400 },
  8: { orders: 2.5, fen: 500, seconds: 1800 },
  9: { orders: 3.5, fen: 400, seconds: 3000 },
}

/** The usual order of a device: each costs and gives a little more or less than others of its type. */
export function orderOf({ device_id, device_type }: Device) {
  const { fen = 0, seconds = 0, flow = 0, watts = 0 } = habits[device_type] ?? {}
  const about = (value: number, at: number) => Math.round(value * (0.75 + noise(device_id, -at) / 2))
  const time = about(seconds, 1)
  return {
    fen: about(fen, 3),
    seconds: time,
    // Showers give 5 to 8 litres a minute, of 38 to 46 °C.
    litres: (time / 60) * flow * (1 + 0.6 * noise(device_id, -2)),
    joules: time * watts,
    warmth: 38 + Math.round(80 * noise(device_id, -4)) / 10,
  }
}

/** A day, or what a period takes of it: the parts of its orders that come before the beginning and before the end. */
interface Day {
  date: string
  number: number
  busy: number
  from: number
  to: number
}

// Few at night, most before bedtime.
const hours = [1, 0, 0, 0, 0, 2, 6, 7, 3, 2, 3, 6, 7, 3, 2, 3, 5, 7, 6, 8, 10, 12, 10, 5]
const allHours = sum(hours, weight => weight)

function partBefore(seconds: number) {
  const passed = (hour: number) => Math.min(1, Math.max(0, seconds / 3600 - hour))
  return sum([...hours.entries()], ([hour, weight]) => weight * passed(hour)) / allHours
}

/** Many go home at weekends, winter and cold spells want hot water, and in every ninth week there are exams. */
function busyness(day: Dayjs, number: number) {
  const weekend = day.day() % 6 === 0 ? 0.78 : 1
  const winter = 1 + 0.12 * Math.cos((2 * Math.PI * number) / 365.25)
  const cold = 1 + 0.09 * Math.sin(number / 3.1)
  const exams = Math.floor(number / 7) % 9 ? 1 : 0.86
  return weekend * winter * cold * exams * (0.96 + 0.08 * noise(number, 0))
}

/** The days of a period, as far as they have passed. */
export function daysIn(start: string, end: string): Day[] {
  const first = dayjs(start)
  const last = dayjs(Math.min(dayjs(end).valueOf(), Date.now()))
  if (!(first <= last)) return []
  const firstDay = first.startOf('day')
  const count = last.diff(firstDay, 'day')
  return range(0, count).map(at => {
    const day = firstDay.add(at, 'day')
    const number = day.diff('1970-01-01', 'day')
    return {
      date: day.format('YYYY-MM-DD'),
      number,
      busy: busyness(day, number),
      from: at ? 0 : partBefore(first.diff(day, 'second')),
      // The last second belongs to the period.
      to: at < count ? 1 : partBefore(last.diff(day, 'second') + 1),
    }
  })
}

function wholeDay({ device_id, device_type }: Device, { number, busy }: Day) {
  const usual = habits[device_type]?.orders ?? 0
  const luck = noise(device_id, number)
  return { luck, orders: Math.floor(usual * busy * (0.5 + luck) + noise(number, device_id)) }
}

/** How many orders a device had. Parts of a day add up to the day. */
export function ordersOn(device: Device, day: Day) {
  const { luck, orders } = wholeDay(device, day)
  return Math.floor(orders * day.to + luck) - Math.floor(orders * day.from + luck)
}

/** When the orders of a whole day come, in seconds. */
export function timesOn(device: Device, day: Day) {
  const { luck, orders } = wholeDay(device, day)
  return range(1, orders).map(nth => {
    let left = ((nth - luck) / orders) * allHours
    const hour = hours.findIndex(weight => (left -= weight) <= 0)
    return Math.floor(3600 * (hour + 1 + left / hours[hour]))
  })
}

/** The days of a period that had orders. */
export function consumptionOf(project: Project, start: string, end: string) {
  const devices = devicesOf(project).map(device => ({ device, fen: orderOf(device).fen }))
  const days = daysIn(start, end).map(day => {
    let [count, fen] = [0, 0]
    for (const each of devices) {
      const orders = ordersOn(each.device, day)
      count += orders
      fen += orders * each.fen
    }
    return { date: day.date, number: day.number, count, money: fen / 100 }
  })
  return days.filter(({ count }) => count)
}
