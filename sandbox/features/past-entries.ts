// Generates the past entries in the books: what residents have done by themselves. They follow from the seed, and new
// ones appear as time passes.
import dayjs, { type Dayjs } from 'dayjs'
import { operatorOf, phones, type Project } from '../data'
import { daysAgo, noise, perProject, range, sum } from '../seed'
import type { Entry, Order, Query } from './books'
import { cardEventsOf } from './cards'
import { devicesOf, type Device } from './devices'
import { residentsOf, type Resident } from './residents'

interface Habit {
  /** The device is used by those who live in the same room, on the same floor or in the same building. */
  near: 'room' | 'floor' | 'building'
  /** The average number per day. */
  orders: number
  fen: number
  seconds: number
  /** The minimum, in litres per minute. */
  flow?: number
  watts?: number
}

/** For each device type: who uses it, how often, and what an order costs and consumes. */
const habits: Record<number, Habit | undefined> = {
  0: { near: 'room', orders: 2.4, fen: 190, seconds: 640, flow: 5 },
  1: { near: 'building', orders: 14, fen: 420, seconds: 20 },
  2: { near: 'floor', orders: 22, fen: 20, seconds: 25, flow: 1.5, watts: 6000 },
  3: { near: 'floor', orders: 5, fen: 350, seconds: 2400 },
  4: { near: 'building', orders: 40, fen: 12, seconds: 15, flow: 1.8 },
  5: { near: 'room', orders: 1.3, fen: 40, seconds: 300, watts: 1400 },
  8: { near: 'building', orders: 2.5, fen: 500, seconds: 1800 },
  9: { near: 'floor', orders: 3.5, fen: 400, seconds: 3000 },
}

/** The price and the consumption of orders on a device. They differ slightly between devices of the same type. */
export function usualOrder({ device_id, device_type }: Device) {
  const { fen = 0, seconds = 0, flow = 0, watts = 0 } = habits[device_type] ?? {}
  const vary = (value: number, at: number) => Math.round(value * (0.75 + noise(device_id, -at) / 2))
  const time = vary(seconds, 1)
  return {
    money: vary(fen, 3) / 100,
    seconds: time,
    // For showers, this makes 5 to 8 litres per minute, at 38 to 46 °C.
    litres: (time / 60) * flow * (1 + 0.6 * noise(device_id, -2)),
    joules: time * watts,
    temperature: flow && 38 + Math.round(80 * noise(device_id, -4)) / 10,
  }
}

/**
 * The residents who use each device. This is determined only once. So residents who move later keep their past orders,
 * and new residents and devices have none.
 */
const usersOf = perProject('users', (_, project) => {
  const yesterday = daysAgo(1)
  // Inactive residents don't use any devices.
  const residents = residentsOf(project).filter(
    ({ active_status, create_at }) => active_status !== 2 && create_at < yesterday,
  )
  const residentsByPlace = new Map<string | undefined, Resident[]>()
  for (const resident of residents) {
    for (const { id } of Object.values(resident.place ?? {})) {
      const neighbours = residentsByPlace.get(id) ?? []
      neighbours.push(resident)
      residentsByPlace.set(id, neighbours)
    }
  }

  const usersByDevice = new Map<Device, Resident[]>()
  for (const device of devicesOf(project)) {
    const habit = habits[device.device_type]
    if (habit && !device.createat)
      usersByDevice.set(device, residentsByPlace.get(device.place?.[habit.near].id) ?? residents)
  }
  return { residents, usersByDevice }
})

// The share of orders in each hour of the day: few at night, most before bedtime.
const hours = [1, 0, 0, 0, 0, 2, 6, 7, 3, 2, 3, 6, 7, 3, 2, 3, 5, 7, 6, 8, 10, 12, 10, 5]
const allHours = sum(hours, weight => weight)

/** The second of the day at which this part of the day's orders has been made. */
function secondAt(part: number) {
  let remaining = part * allHours
  let hour = 0
  while (remaining > hours[hour]) remaining -= hours[hour++]
  return Math.min(86_399, Math.floor(3600 * (hour + remaining / hours[hour])))
}

const twoDigits = range(0, 99).map(number => String(number).padStart(2, '0'))
const timeAt = (second: number) =>
  `${twoDigits[Math.floor(second / 3600)]}:${twoDigits[Math.floor(second / 60) % 60]}:${twoDigits[second % 60]}`

/**
 * How busy a day is. On weekends many residents go home, in winter and on cold days they use more hot water, and every
 * ninth week there are exams.
 */
function busyness(day: Dayjs, number: number) {
  const weekend = day.day() % 6 === 0 ? 0.78 : 1
  const winter = 1 + 0.12 * Math.cos((2 * Math.PI * number) / 365.25)
  const cold = 1 + 0.09 * Math.sin(number / 3.1)
  const exams = Math.floor(number / 7) % 9 ? 1 : 0.86
  return weekend * winter * cold * exams * (0.96 + 0.08 * noise(number, 0))
}

/** The days of a period, up to now. `from` and `to` are the first and last second of the day that belong to it. */
function daysIn({ start, end }: Query) {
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
      from: at ? 0 : first.diff(day, 'second'),
      to: at < count ? 86_399 : last.diff(day, 'second'),
      now: dayjs().diff(day, 'second'),
    }
  })
}

/**
 * The status of an order that ends in `secondsLeft` seconds. Some orders are cancelled before they start, and a few are paid
 * late.
 */
function statusOf(statusRandom: number, paymentRandom: number, secondsLeft: number) {
  if (statusRandom > 0.995) return 'cancled'
  if (secondsLeft > 0) return 'consuming'
  if (statusRandom < 0.03) return 'refund'
  return paymentRandom > 0.7 && statusRandom > 0.9 && secondsLeft > -600 ? 'waiting_pay' : 'finished'
}

/**
 * How an order is paid. Three out of ten are paid directly, some of these without a password. A few are paid with
 * coupons.
 */
function paymentOf(paymentRandom: number, money: number) {
  return {
    channel: paymentRandom < 0.7 ? 0 : paymentRandom < 0.85 ? 3 : 2,
    coupon: paymentRandom < 0.02 ? money : paymentRandom < 0.07 ? Math.floor(money * 50) / 100 : 0,
    isWithheld: paymentRandom > 0.94,
    reduction: paymentRandom > 0.84 && paymentRandom < 0.85 ? Math.min(0.1, money) : 0,
  }
}

/** The number of orders on a device on this day. `about` is the average. */
const countOn = (device_id: number, day: number, about: number) =>
  Math.floor(about * (0.5 + noise(device_id, day)) + noise(day, device_id))

/** The second of the day at which an order begins. */
const beginningOf = (device_id: number, day: number, nth: number, count: number) =>
  secondAt((nth + 1 - noise(device_id, day)) / count)

/** Whether one of the orders on a device is running now. */
export function isInUse(device: Device) {
  const { device_id, device_type } = device
  const { orders = 0 } = habits[device_type] ?? {}
  const { seconds } = usualOrder(device)
  return daysIn({ start: daysAgo(1), end: daysAgo(0) }).some(({ number, busy, now }) => {
    const count = countOn(device_id, number, orders * busy)
    return range(0, count - 1).some(nth => {
      const second = beginningOf(device_id, number, nth, count)
      return second <= now && now < second + seconds
    })
  })
}

export function* pastOrders(project: Project, query: Query): Generator<Order> {
  const { usersByDevice } = usersOf(project)
  const { resident: onlyResident, devices = [...usersByDevice.keys()] } = query
  const usedDevices = devices.flatMap(device => {
    const users = usersByDevice.get(device)
    return users && (!onlyResident || users.includes(onlyResident))
      ? { device, users, usual: usualOrder(device), perDay: habits[device.device_type]!.orders }
      : []
  })
  for (const { date, number, busy, from, to, now } of daysIn(query)) {
    const idStart = date.replaceAll('-', '')
    for (const { device, users, usual, perDay } of usedDevices) {
      const { device_id } = device
      const count = countOn(device_id, number, perDay * busy)
      for (let nth = 0; nth < count; nth++) {
        const second = beginningOf(device_id, number, nth, count)
        if (second < from || second > to) continue
        const at = -number * 100 - nth
        const resident = users[Math.floor(noise(device_id, at) * users.length)]
        if (onlyResident && resident !== onlyResident) continue
        const paymentRandom = noise(device_id + 2, at)
        const secondsLeft = usual.seconds - (now - second)
        const status = statusOf(noise(device_id + 1, at), paymentRandom, secondsLeft)
        const hasEnded = status !== 'cancled' && status !== 'consuming'
        const { channel, coupon, isWithheld, reduction } = paymentOf(paymentRandom, usual.money)
        yield {
          kind: 'order',
          id: `${idStart}${device_id}${twoDigits[nth]}`,
          create_at: `${date} ${timeAt(second)}`,
          resident,
          device,
          status,
          // Each field checks `hasEnded` itself, because spreading an object would take several times as long.
          channel: hasEnded ? channel : 0,
          money: hasEnded ? usual.money : 0,
          coupon: hasEnded ? coupon : 0,
          isWithheld,
          reduction: hasEnded ? reduction : 0,
          seconds: hasEnded ? usual.seconds : status === 'cancled' ? 0 : now - second,
          litres: hasEnded ? usual.litres : 0,
          joules: hasEnded ? usual.joules : 0,
          temperature: hasEnded ? usual.temperature : 0,
        }
      }
    }
  }
}

/** Yields the refunds of past orders. The residents were charged although the device hadn't started. */
export function* pastRefunds(orders: Iterable<Order>): Generator<Entry<'refund'>> {
  for (const order of orders) {
    const { id, create_at, resident, device, status, refundedMoney, money, channel } = order
    // If an operator has refunded the order later, that refund is stored in the books.
    if (status === 'refund' && refundedMoney === undefined)
      yield {
        kind: 'refund',
        id: `${id}0`,
        create_at,
        resident,
        device,
        money,
        channel,
        order,
        operator: operatorOf(phones.manager),
        remark: '设备未启动，已核实',
      }
  }
}

const amounts = [10, 20, 30, 50, 50, 100]
const channels = [3, 3, 3, 3, 2, 2, 2, 6, 6, 1]

/**
 * Yields past top-ups. About every four weeks, a resident tops up a round amount, which is slightly more than they use.
 */
export function* pastTopUps(project: Project, query: Query): Generator<Entry<'topUp'>> {
  const residents = usersOf(project).residents.filter(each => !query.resident || each === query.resident)
  for (const { date, number, busy, from, to } of daysIn(query)) {
    for (const resident of residents) {
      const random = (at: number) => noise(resident.number + at * 100_000, -number)
      if (random(0) > 0.038 * busy) continue
      const second = secondAt(random(1))
      if (second < from || second > to) continue
      const channel = channels[Math.floor(random(2) * channels.length)]
      yield {
        kind: 'topUp',
        id: date.replaceAll('-', '') + String(resident.number).padStart(5, '0'),
        create_at: `${date} ${timeAt(second)}`,
        resident,
        money: amounts[Math.floor(random(3) * amounts.length)],
        channel,
        operator: channel === 1 ? operatorOf(phones.manager) : undefined,
        // Some residents change their mind before or after paying.
        status: channel === 1 || random(4) > 0.05 ? 0 : random(4) > 0.02 ? 12 : 11,
      }
    }
  }
}

const prices = [9.9, 19.9, 29.9]

/** Yields the past sales of coupons. One in ten is returned immediately, and refunded. */
export function* pastCoupons(project: Project, query: Query): Generator<Entry<'coupon'>> {
  const residents = usersOf(project).residents.filter(each => !query.resident || each === query.resident)
  for (const { date, number, from, to } of daysIn(query)) {
    for (const resident of residents) {
      const random = (at: number) => noise(resident.number + at * 100_000, -number)
      const second = secondAt(random(5))
      if (random(6) > 0.01 || second < from || second > to) continue
      const sale: Entry<'coupon'> = {
        kind: 'coupon',
        id: date.replaceAll('-', '') + '7' + String(resident.number).padStart(5, '0'),
        create_at: `${date} ${timeAt(second)}`,
        resident,
        money: prices[Math.floor(random(7) * prices.length)],
        channel: random(9) < 0.7 ? 3 : 2,
        isReturned: random(8) < 0.1,
      }
      yield sale
      if (sale.isReturned) yield { ...sale, id: sale.id + '0', money: -sale.money }
    }
  }
}

/**
 * The money for cards in the generated history: deposits that were paid or paid back, and balances that were paid back.
 * Later ones are stored in the books.
 */
const cardMoney = perProject('card money', (_, project) => {
  const deposits: Entry<'deposit'>[] = []
  const returns: Entry<'cardReturn'>[] = []
  const common = (create_at: string, resident: Resident) => ({
    id: create_at.replace(/\D/g, '') + String(resident.number).padStart(5, '0'),
    create_at,
    resident,
    operator: operatorOf(phones.manager),
    channel: 1,
  })
  for (const { isGenerated, kind, deposit, refund, create_at, resident } of cardEventsOf(project)) {
    if (!isGenerated) continue
    const entry = common(create_at, resident)
    if (kind === 'return') {
      deposits.push({ ...entry, kind: 'deposit', money: -deposit, withCard: true })
      returns.push({ ...entry, id: entry.id + '0', kind: 'cardReturn', money: refund })
    } else deposits.push({ ...entry, kind: 'deposit', money: deposit })
  }
  // Some residents who pay without a card got their deposit back.
  for (const resident of residentsOf(project)) {
    const { number, cloud_card_id, card_deposit } = resident
    if (!cloud_card_id && !card_deposit && number % 4 === 1)
      deposits.push({ ...common(daysAgo(number % 40), resident), kind: 'deposit', money: -20 })
  }
  return { deposits, returns }
})

const inPeriod = <E extends Entry>(entries: E[], { start, end, resident }: Query) =>
  entries.filter(
    ({ money, create_at, resident: entryResident }) =>
      money && create_at >= start && create_at <= end && (!resident || entryResident === resident),
  )

export const pastDeposits = (project: Project, query: Query) => inPeriod(cardMoney(project).deposits, query)
export const pastCardReturns = (project: Project, query: Query) => inPeriod(cardMoney(project).returns, query)
