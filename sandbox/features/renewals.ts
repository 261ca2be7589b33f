// Renewing the data cards of devices on the mobile network. They expire once a year. The server creates orders for
// that, which operators pay.
import type {
  AbandonRenew,
  DownOrderDetail,
  GetExpiredStatistics,
  GetRenewListDetail,
  GetRenewOrderList,
  GetRenewOrderListActive,
  GetRenewOrderListHistory,
  GetRenewOrderStatus,
  GetRenewTypeStatistics,
  PostEndOrder,
  QueryOrderPayResult,
  RenewOrder,
} from '../../src/api/renewal'
import { answer, needs } from '../answer'
import { isEmpty, isQuiet, type Project } from '../data'
import { moment, optional, orEmpty, text, whole, word, type Values } from '../fields'
import { paginate, refuse } from '../protocol'
import { update, daysAgo, type Dice, guid, perProject, range, sum, sumMoney } from '../seed'
import { nowhere } from './buildings'
import { byType, devicesOf, networkOf, type Device } from './devices'

/** A data card that an order renews, and the device that it is in. */
interface Card {
  id: string
  device: Device
  /** 0: waiting, 3: renewal failed, 4: renewed, 9: abandoned. */
  status: number
  money: number
  expires: string
  done: string
  desc: string
}

interface Order {
  order_id: string
  expires: string
  pay_status: number
  cards: Card[]
}

const prices: Record<number, number> = { 0: 24, 2: 36.5, 3: 36.5, 5: 18.333 }
/** The names of device types, because the server returns them, too. */
const names: Record<number, string> = {
  0: '水控机',
  1: '零售机',
  2: '开水机',
  3: '洗衣机',
  4: '管线机',
  5: '吹风机',
  8: '洗鞋机',
  9: '烘干机',
  81: '机组监控',
}

/** Whether the project's cards expire next week. In one project they do, because all were bought together. */
const isDue = (project: Project) => project.projectname === '梅园学生公寓'

/** The end of the day that is `due` days from now. Orders and their cards always expire at the end of a day. */
const endOf = (due: number) => `${daysAgo(-due).slice(0, 10)} 23:59:59`

function cardsOf(dice: Dice, order_id: string, devices: Device[], due: number): Card[] {
  const isPast = due < 0
  return devices.map(device => {
    const abandoned = isPast && !dice(9)
    return {
      id: guid('card', order_id, `${device.device_id}`),
      device,
      status: isPast ? (abandoned ? 9 : 4) : dice(40) ? 0 : 3,
      money: prices[device.device_type] ?? 30,
      expires: endOf(due),
      done: isPast ? daysAgo(-due + 2 + dice(9)) : '',
      desc: abandoned ? '楼栋改造，设备停用' : '',
    }
  })
}

const ordersOf = perProject('renewals', (dice, project): Order[] => {
  if (isEmpty(project)) return []
  const devices = devicesOf(project).filter(({ device_id }) => [6, 64].includes(networkOf(device_id)))
  const due = isDue(project) ? 7 : 60
  const order = (nth: number, all: Device[], days: number, pay_status: number): Order => {
    const order_id = `XF${project.projectappid}${String(nth).padStart(6, '0')}`
    return { order_id, expires: endOf(days), pay_status, cards: cardsOf(dice, order_id, all, days) }
  }
  const past = range(1, 12).map(nth =>
    order(
      nth,
      devices.filter((_, at) => at % 12 === nth - 1),
      due - 30 * (14 - nth),
      1 + (nth % 2),
    ),
  )
  if (isQuiet(project)) return past
  const half = Math.ceil(devices.length / 2)
  const open = [order(13, devices.slice(0, half), due, 0), order(14, devices.slice(half), due + 2, 0)]
  // `credit` was renewed before it was paid. The last order was paid at the bank, and is waiting for its renewal.
  const credit = order(15, devices.slice(0, 3), due + 4, 0)
  for (const card of credit.cards) update(card, { status: 4, done: daysAgo(1) })
  return [...past, ...open, credit, order(16, devices.slice(3, 5), due + 5, 1)]
})

const orderOf = (project: Project, id: string) =>
  ordersOf(project).find(({ order_id }) => order_id === id) ?? refuse('订单不存在')

/** The status of an order depends on its cards. 0: waiting, 3: renewed, 4: abandoned. */
function statusOf({ cards }: Order) {
  const left = cards.filter(({ status }) => status !== 9)
  if (!left.length) return 4
  return left.every(({ status }) => status === 4) ? 3 : 0
}
const isOpen = (order: Order) => statusOf(order) === 0 || (statusOf(order) === 3 && !order.pay_status)

const kept = ({ cards }: Order) => cards.filter(({ status }) => status !== 9)
const moneyOf = (cards: Card[]) => sumMoney(cards, ({ money }) => money)

const toResponse = (order: Order): RenewOrder => ({
  order_id: order.order_id,
  expiration_time: order.expires,
  status: statusOf(order),
  pay_status: order.pay_status,
  detail_count: order.cards.length,
  scrap_count: order.cards.length - kept(order).length,
  renew_count: order.cards.filter(({ status }) => status === 4).length,
  total_money: moneyOf(kept(order)),
})

const paging = { page_index: whole, page_size: whole }
const orderQuery = { order_id: text, start_time: orEmpty(moment), end_time: orEmpty(moment) }

/** The orders that expire in a period, newest first. */
function ordersIn(project: Project, { order_id, start_time, end_time }: Values<typeof orderQuery>) {
  const isIn = ({ expiration_time }: RenewOrder) =>
    expiration_time >= start_time && (!end_time || expiration_time <= end_time)
  return ordersOf(project)
    .filter(order => order.order_id.includes(order_id) && isIn(toResponse(order)))
    .toReversed()
}

answer<typeof GetRenewOrderList>()(
  'renewOrderList',
  { order_id: text, status: text, ...paging },
  needs(171, ({ fields, project }) => {
    const found = ordersOf(project).filter(order => order.order_id.includes(fields.order_id))
    const total_decimal = moneyOf(found.flatMap(kept))
    return { ...paginate(found.toReversed(), fields, toResponse), total_decimal }
  }),
)

// Needs no permission, because the home page reminds all operators of these orders and opens this list.
answer<typeof GetRenewOrderListActive>()(
  'renewOrderListActive',
  { ...orderQuery, ...paging },
  ({ fields, project }) => {
    const found = ordersIn(project, fields).filter(isOpen)
    const waiting = found.filter(order => !order.pay_status && !statusOf(order)).flatMap(kept)
    const { rows } = paginate(found, fields, toResponse)
    return { rows, total_count: waiting.length, total_decimal: moneyOf(waiting) }
  },
)

const isPast = (order: Order) => !isOpen(order)
answer<typeof GetRenewOrderListHistory>()(
  'renewOrderListHistory',
  { ...orderQuery, ...paging },
  needs(170, ({ fields, project }) => paginate(ordersIn(project, fields).filter(isPast), fields, toResponse)),
)

const statusQuery = {
  order_id: optional(text),
  start_time: optional(orEmpty(moment)),
  end_time: optional(orEmpty(moment)),
  page_index: optional(whole),
  page_size: optional(whole),
}
answer<typeof GetRenewOrderStatus>()(
  'renewStatus',
  statusQuery,
  needs(170, ({ fields, project }) => {
    const { order_id = '', start_time = '', end_time = '' } = fields
    const cards = ordersIn(project, { order_id, start_time, end_time }).flatMap(order => order.cards)
    return [4, 9]
      .map(status => ({ status, total_count: cards.filter(card => card.status === status).length }))
      .filter(({ total_count }) => total_count)
  }),
)

const filters = {
  order_id: text,
  status: text,
  device_type: optional(orEmpty(whole)),
  search: optional(text),
  building_id: optional(text),
  floor_id: optional(text),
  room_id: optional(text),
  start_time: optional(word('')),
  end_time: optional(word('')),
}

function cardsIn(project: Project, fields: Values<typeof filters>) {
  const { order_id, status, device_type = -2, search, building_id, floor_id, room_id } = fields
  const orders = order_id ? [orderOf(project, order_id)] : ordersOf(project)
  return orders
    .toReversed()
    .flatMap(({ cards }) => cards)
    .filter(
      ({ device, ...card }) =>
        (!status || status.split(',').includes(`${card.status}`)) &&
        (device_type === -2 || device_type === '' || device.device_type === device_type) &&
        (!search || String(device.device_id).includes(search)) &&
        (!building_id || (device.place?.building.id ?? nowhere) === building_id) &&
        (!floor_id || device.place?.floor.id === floor_id) &&
        (!room_id || device.place?.room.id === room_id),
    )
}

function toDeviceRow({ id, device, status, expires, done, desc }: Card) {
  const { device_id, device_type, place } = device
  return {
    _id: id,
    id,
    device_id,
    type: device_type,
    device_type_name: names[device_type] ?? '',
    status,
    building_name: place?.building.name ?? '未分配',
    floor_name: place?.floor.name ?? '未分配',
    room_name: place?.room.name ?? '未分配',
    expenses_expiry_time: expires,
    heartbeat_time: daysAgo(device.status === 3 ? 4 : 0),
    exec_time: status === 4 ? done : undefined,
    scrap_time: status === 9 ? done : undefined,
    scrap_desc: status === 9 ? desc : undefined,
  }
}

answer<typeof GetRenewListDetail>()(
  'renewListDetail',
  { ...filters, ...paging },
  needs([170, 171], ({ fields, project }) => paginate(cardsIn(project, fields), fields, toDeviceRow)),
)

answer<typeof GetRenewTypeStatistics>()(
  'detailDeviceTypeStatistics',
  { ...filters, page_index: optional(whole), page_size: optional(whole) },
  needs([170, 171], ({ fields, project }) => {
    const cards = cardsIn(project, fields).map(card => ({ ...card, device_type: card.device.device_type }))
    return byType(cards, (device_type, alike) => ({
      device_type,
      total_count: alike.length,
      total_money: moneyOf(alike),
    }))
  }),
)

answer<typeof AbandonRenew>()(
  'abandonRenew',
  { status: word('9'), order_id: text, ids: text, detail_ids: text, desc: text },
  needs(172, ({ fields, project }) => {
    const { cards } = orderOf(project, fields.order_id)
    const ids = fields.detail_ids.split(',')
    if (fields.ids !== JSON.stringify(ids)) refuse('error_args', 'ids and detail_ids differ')
    const chosen = ids.map(id => cards.find(card => card.id === id) ?? refuse('设备不在订单中'))
    if (chosen.some(({ status }) => status === 4 || status === 9)) refuse('设备已续费或已放弃')
    for (const card of chosen) update(card, { status: 9, done: daysAgo(0), desc: fields.desc })
  }),
)

// ---- Paying

interface Payment {
  out_trade_no: string
  order: Order
  money: number
  /** How often the server will still answer "not paid" after the payment. */
  late: number
  paid?: string
}

/** All payments that were started, by their numbers. */
const payments = new Map<string, Payment>()

/** For tests: the payments that were made for an order. */
export const paidFor = (order_id: string) =>
  [...payments.values()].filter(({ order, paid }) => order.order_id === order_id && paid)

answer<typeof PostEndOrder>()(
  'endOrder',
  { order_id: text, pay_type: word('alipay') },
  needs(171, ({ fields, project }) => {
    const order = orderOf(project, fields.order_id)
    const out_trade_no = `${order.order_id}${guid('payment', crypto.randomUUID()).slice(0, 8)}`
    const money = moneyOf(kept(order))
    payments.set(out_trade_no, { out_trade_no, order, money, late: 0 })
    const OrderInfo = String(new URLSearchParams({ out_trade_no, total_amount: money.toFixed(2) }))
    return { OrderInfo, OutTradeNo: out_trade_no }
  }),
)

/** Marks a payment as paid. `late` is how often the project's server will still answer "not paid". */
export function pay(out_trade_no: string, late = 0) {
  const payment = payments.get(out_trade_no)
  if (payment) update(payment, { paid: daysAgo(0), late })
}

answer<typeof QueryOrderPayResult>()(
  'queryOrderPayResult',
  { order_id: text, out_trade_no: text },
  needs(171, ({ fields, project }) => {
    const order = orderOf(project, fields.order_id)
    const payment = payments.get(fields.out_trade_no)
    if (payment?.order !== order) return refuse('info_not_exist')
    if (!payment.paid || payment.late-- > 0) return { trade_status: 'wait', pay_time: '', trade_no: '' }
    order.pay_status = 2
    for (const card of kept(order)) update(card, { status: 4, done: payment.paid })
    return { trade_status: 'paid', pay_time: payment.paid, trade_no: `2027${payment.out_trade_no}` }
  }),
)

answer<typeof DownOrderDetail>()(
  'downOrderDetail',
  { order_id: text },
  needs([170, 171], ({ fields, project, origin }) => {
    const { order_id } = orderOf(project, fields.order_id)
    return `${origin}/sandbox/renewals/${project.projectappid}/${order_id}.csv`
  }),
)

/** Returns a CSV file with the devices of an order. */
export function fileOf(project: Project, order_id: string) {
  const rows = orderOf(project, order_id)
    .cards.map(toDeviceRow)
    .map(({ device_id, device_type_name, building_name, floor_name, room_name }) => [
      device_id,
      device_type_name,
      `${building_name}/${floor_name}/${room_name}`,
    ])
  return ['设备号,类型,地址', ...rows.map(row => row.join(','))].join('\r\n')
}

answer<typeof GetExpiredStatistics>()('expiredStatistics', {}, ({ project }) => {
  const soon = daysAgo(-30)
  const due = ordersOf(project).filter(order => order.expires < soon && isOpen(order) && !order.pay_status)
  const total_count = sum(due, order => kept(order).filter(({ status }) => status !== 4).length)
  const [first = ''] = due.map(order => order.expires).sort()
  return { total_count, expiration_time: total_count ? first : '' }
})
