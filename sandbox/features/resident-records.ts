// What single residents have used, and got back. Every order of a device belongs to one of those who live near it.
import dayjs from 'dayjs'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { moment, text, whole } from '../fields'
import { noise } from '../seed'
import { page } from '../wire'
import { daysIn, orderOf, timesOn } from './consumption'
import { devicesOf, type Device } from './devices'
import { residentOf, residentsOf, type Resident } from './residents'

/** By device type: what is used there, by those of the same place, and what the price counts. */
const uses: Record<number, [consume_type: string, name: string, place: Place, charge_option: number]> = {
  0: ['bath', '洗浴', 'room', 0],
  1: ['retail', '零售', 'building', 2],
  2: ['drinking', '饮水', 'floor', 0],
  3: ['laundry', '洗衣', 'floor', 2],
  4: ['drinking', '饮水', 'building', 0],
  5: ['blower', '吹风', 'room', 1],
  8: ['shoe', '洗鞋', 'building', 2],
  9: ['dryer', '烘干', 'floor', 1],
}
/**
 * These are also the keys of a resident's and a device's `place`, which `isNear` uses to pick the
 * level to compare.
 */
type Place = 'room' | 'floor' | 'building'

/**
 * Compares the two places at the level given in `uses`. A device of type 2 serves its whole floor,
 * one of type 0 only its room. The result is false for a type that isn't in `uses`, and for a
 * device or a resident without a place.
 */
function isNear({ device_type, place }: Device, resident: Resident) {
  const near = uses[device_type]?.[2]
  return !!near && !!place && resident.place?.[near].id === place[near].id
}

/** Pulses for a litre. */
const unit_value = 400

/**
 * Orders aren't stored but computed anew on each call, so the same device and day must give the
 * same orders each time. The device type has to be in `uses`, or taking its entry apart throws.
 * Both callers make sure of that first.
 */
function ordersAt(project: Project, device: Device, start: string, end: string) {
  const { device_id, device_type } = device
  const [consume_type, , , charge_option] = uses[device_type]
  const { fen, seconds, litres, warmth } = orderOf(device)
  // Those who sleep use nothing.
  const users = residentsOf(project).filter(each => each.active_status !== 2 && isNear(device, each))
  // Whole days are generated first and cut to the period at the end. This way, the position of an
  // order within its day, and with it the id, doesn't depend on the period asked for.
  const orders = daysIn(start, end).flatMap(({ date, ...day }) =>
    timesOn(device, { date, ...day }).map((second, nth) => {
      // `refundEntry` gets the device back out of this id, so its layout is fixed: five digits for
      // the day, then the device, then two digits for the position. With day 20500, device 731 and
      // position 4, it is '2050073104'.
      const id = `${day.number}${device_id}${String(nth).padStart(2, '0')}`
      // The day is multiplied by 100 to make room for the position, so orders of different days
      // don't share a draw as long as a day has at most 100 of them. `at` separates the draws
      // within one order.
      const luck = (at: number) => noise(device_id + at, -day.number * 100 - nth)
      // If nobody lives near the device, `users` is empty and `resident` is undefined. The order
      // exists nevertheless.
      return {
        resident: users[Math.floor(luck(0) * users.length)],
        id,
        order_id: date.replaceAll('-', '') + id.slice(5),
        consume_type,
        status: luck(1) < 0.03 ? 'refund' : 'finished',
        create_at: dayjs(date).add(second, 'second').format('YYYY-MM-DD HH:mm:ss'),
        device_id,
        device_type,
        consume_money: fen / 100,
        keep_time: seconds + 12,
        charge_option,
        consume_value: Math.round(litres * unit_value),
        unit_value,
        consume_timing: seconds,
        water_temp: litres ? warmth : 0,
      }
    }),
  )
  // The times are compared as text, which works because all have the same format with the largest
  // unit first. The last condition hides today's orders that are still to come.
  const now = dayjs().format('YYYY-MM-DD HH:mm:ss')
  return orders.filter(({ create_at }) => create_at >= start && create_at <= end && create_at <= now)
}

/** What the capital flow tells of an order that was paid back. */
export function refundEntry(project: Project, id: string, create_at: string) {
  // Cuts the day and the position off the id: '2050073104' leaves '731'.
  const device = devicesOf(project).find(({ device_id }) => id.slice(5, -2) === String(device_id))
  if (!device || !uses[device.device_type]) return undefined
  // A period of a single second is enough to compute the order again. The id then picks it, in
  // case another one falls into the same second.
  const order = ordersAt(project, device, create_at, create_at).find(each => each.id === id)
  if (order?.status !== 'refund') return undefined
  return {
    trade_type: '消费退款',
    title: '出账',
    amount: order.consume_money.toFixed(2),
    订单号: order.order_id,
    消费类型: uses[device.device_type][1],
    支付方式: '余额',
    创建时间: create_at,
    结算时间: dayjs(create_at).add(order.keep_time, 'second').format('YYYY-MM-DD HH:mm:ss'),
    ext_user: {
      姓名: order.resident?.name,
      手机号: order.resident?.phone,
      消费时长: `${order.keep_time}秒`,
    },
    ext_device: { 设备名称: device.device_name, 设备编号: device.device_id },
  }
}

/**
 * `start` and `end` must have the format of `create_at`, because they are compared with it as
 * text.
 */
interface Query {
  staff_id: string
  start: string
  end: string
}

/** Newest first. */
function ordersOf(project: Project, { staff_id, start, end }: Query) {
  // Orders refer to residents as objects, so the comparison below needs the very object from the
  // list, not a copy. The first filter only saves work, as an order never goes to someone who
  // isn't near the device. `resident` is then set to undefined to keep the whole object out of the
  // rows. The balance is the present one, not that after the order.
  const resident = residentOf(project, staff_id)
  return devicesOf(project)
    .filter(device => isNear(device, resident))
    .flatMap(device => ordersAt(project, device, start, end))
    .filter(order => order.resident === resident)
    .map(order => ({ ...order, resident: undefined, balance: resident.balance }))
    .sort((a, b) => b.create_at.localeCompare(a.create_at))
}

/**
 * Both lists take the same fields: `ordersOf` uses the first three, `page` the rest.
 */
const period = { staff_id: text, start: moment, end: moment, page_index: whole, page_size: whole }

answer(
  'getstaffconsumerecord',
  period,
  needs(30, ({ fields, project }) => {
    // The count covers the whole period, not just the page.
    const { rows, total_count: count } = page(ordersOf(project, fields), fields)
    return { rows, count }
  }),
)

answer(
  'staffrefundrecord',
  period,
  needs(149, ({ fields, project }) => {
    // Filtered before paging, so that pages are full and the count is that of the refunds alone. A
    // refund carries the time of its order.
    const refunds = ordersOf(project, fields)
      .filter(({ status }) => status === 'refund')
      .map(({ id, create_at, consume_money: amount }) => ({ id, trade_type: '消费退款', amount, create_at }))
    const { rows, total_count: count } = page(refunds, fields)
    return { rows, count }
  }),
)
