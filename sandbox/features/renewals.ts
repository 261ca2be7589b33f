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
import { dateTime, integer, oneOf, optional, orEmpty, text, type Values } from '../fields'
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
  /**
   * Text with the date first and a fixed width, so that comparing strings compares times.
   */
  expiresAt: string
  /**
   * When the card was renewed or abandoned, whichever the status says. Empty until then.
   */
  doneAt: string
  /**
   * The reason for abandoning the card, otherwise empty.
   */
  desc: string
}

/**
 * Stores no status, because statusOf derives it from the cards. Changing a card is therefore
 * enough to move its order on.
 */
interface Order {
  order_id: string
  expiresAt: string
  /**
   * 0 means unpaid. Both 1 and 2 count as paid, since the code here only tests for zero.
   */
  pay_status: number
  cards: Card[]
}

/**
 * Prices by device type. A type that isn't listed costs 30, which cardsOf fills in.
 */
const prices: Record<number, number> = { 0: 24, 2: 36.5, 3: 36.5, 5: 18.333 }
/** The names of device types, because the server returns them, too. */
const typeNames: Record<number, string> = {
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

/** The end of the day that is `daysLeft` days from now. Orders and their cards always expire at the end of a day. */
const endOf = (daysLeft: number) => `${daysAgo(-daysLeft).slice(0, 10)} 23:59:59`

/**
 * Creates one card for each device. A negative daysLeft gives settled cards, which are renewed (4)
 * or abandoned (9). Otherwise they still wait (0) or have failed (3), with no doneAt.
 */
function cardsOf(dice: Dice, order_id: string, devices: Device[], daysLeft: number): Card[] {
  const isPast = daysLeft < 0
  return devices.map(device => {
    // Kept in a variable because status and desc have to agree: only an abandoned card gets a
    // reason.
    const isAbandoned = isPast && !dice(9)
    return {
      id: guid('card', order_id, `${device.device_id}`),
      device,
      status: isPast ? (isAbandoned ? 9 : 4) : dice(40) ? 0 : 3,
      money: prices[device.device_type] ?? 30,
      expiresAt: endOf(daysLeft),
      doneAt: isPast ? daysAgo(-daysLeft + 2 + dice(9)) : '',
      desc: isAbandoned ? '楼栋改造，设备停用' : '',
    }
  })
}

const ordersOf = perProject('renewals', (dice, project): Order[] => {
  if (isEmpty(project)) return []
  const devices = devicesOf(project).filter(({ device_id }) => [6, 64].includes(networkOf(device_id)))
  const dueInDays = isDue(project) ? 7 : 60
  const order = (nth: number, all: Device[], daysLeft: number, pay_status: number): Order => {
    // Pads the number to six digits, so order 13 ends in 000013.
    const order_id = `XF${project.projectappid}${String(nth).padStart(6, '0')}`
    return { order_id, expiresAt: endOf(daysLeft), pay_status, cards: cardsOf(dice, order_id, all, daysLeft) }
  }
  // Deals the devices out in turn: order 1 gets those at positions 0, 12, 24 and so on. Expiry
  // dates are 30 days apart. With dueInDays 60, order 1 has 60 - 30 * 13 = -330 days left and
  // order 11 has -30. The pay_status alternates between 2 and 1, so none of these is unpaid.
  const pastOrders = range(1, 12).map(nth =>
    order(
      nth,
      devices.filter((_, at) => at % 12 === nth - 1),
      dueInDays - 30 * (14 - nth),
      1 + (nth % 2),
    ),
  )
  if (isQuiet(project)) return pastOrders
  // Rounds up, so 7 devices are split into 4 and 3, and each device is in exactly one of the two
  // open orders.
  const half = Math.ceil(devices.length / 2)
  const openOrders = [
    order(13, devices.slice(0, half), dueInDays, 0),
    order(14, devices.slice(half), dueInDays + 2, 0),
  ]
  // `unpaidOrder` was renewed before it was paid. The last order was paid at the bank, and is waiting for its renewal.
  const unpaidOrder = order(15, devices.slice(0, 3), dueInDays + 4, 0)
  // Only the cards change. As pay_status stays 0, statusOf gives 3 and isOpen still holds for this
  // order.
  for (const card of unpaidOrder.cards) update(card, { status: 4, doneAt: daysAgo(1) })
  // Lists reverse this array to show the newest first, so the orders have to stay in ascending
  // order.
  return [...pastOrders, ...openOrders, unpaidOrder, order(16, devices.slice(3, 5), dueInDays + 5, 1)]
})

const orderOf = (project: Project, id: string) =>
  ordersOf(project).find(({ order_id }) => order_id === id) ?? refuse('订单不存在')

/** The status of an order depends on its cards. 0: waiting, 3: renewed, 4: abandoned. */
function statusOf({ cards }: Order) {
  // Abandoned cards don't hold up an order: statuses 4 and 9 give 3 (renewed), while 4 and 0 give
  // 0. A failed card (3) also keeps the order waiting.
  const remaining = cards.filter(({ status }) => status !== 9)
  // Has to come before the check with every, which is true for an empty list and would report a
  // fully abandoned order as renewed.
  if (!remaining.length) return 4
  return remaining.every(({ status }) => status === 4) ? 3 : 0
}
/**
 * A renewed order stays open until it is paid. An abandoned one is closed even if it was never
 * paid.
 */
const isOpen = (order: Order) => statusOf(order) === 0 || (statusOf(order) === 3 && !order.pay_status)

const remainingCards = ({ cards }: Order) => cards.filter(({ status }) => status !== 9)
const moneyOf = (cards: Card[]) => sumMoney(cards, ({ money }) => money)

/**
 * Converts a stored order to the shape of the API, with counts and money computed afresh each
 * time. Cards with statuses 4, 9 and 0 give detail_count 3, scrap_count 1 and renew_count 1, and
 * total_money leaves out the abandoned card.
 */
const toResponse = (order: Order): RenewOrder => ({
  order_id: order.order_id,
  expiration_time: order.expiresAt,
  status: statusOf(order),
  pay_status: order.pay_status,
  detail_count: order.cards.length,
  scrap_count: order.cards.length - remainingCards(order).length,
  renew_count: order.cards.filter(({ status }) => status === 4).length,
  total_money: moneyOf(remainingCards(order)),
})

const paging = { page_index: integer, page_size: integer }
const orderQuery = { order_id: text, start_time: orEmpty(dateTime), end_time: orEmpty(dateTime) }

/** The orders that expire in a period, newest first. */
function ordersIn(project: Project, { order_id, start_time, end_time }: Values<typeof orderQuery>) {
  // An empty start_time sorts before any date and so sets no limit. An empty end_time would
  // exclude everything, which is why it has a test of its own.
  const isIn = ({ expiration_time }: RenewOrder) =>
    expiration_time >= start_time && (!end_time || expiration_time <= end_time)
  // toReversed makes a copy. Reversing in place would flip the stored orders with every request.
  return ordersOf(project)
    .filter(order => order.order_id.includes(order_id) && isIn(toResponse(order)))
    .toReversed()
}

answer<typeof GetRenewOrderList>()(
  'renewOrderList',
  { order_id: text, status: text, ...paging },
  needs(171, ({ fields, project }) => {
    const found = ordersOf(project).filter(order => order.order_id.includes(fields.order_id))
    // Sums up all orders found, not just those on the requested page.
    const total_decimal = moneyOf(found.flatMap(remainingCards))
    return { ...paginate(found.toReversed(), fields, toResponse), total_decimal }
  }),
)

// Needs no permission, because the home page reminds all operators of these orders and opens this list.
answer<typeof GetRenewOrderListActive>()(
  'renewOrderListActive',
  { ...orderQuery, ...paging },
  ({ fields, project }) => {
    const found = ordersIn(project, fields).filter(isOpen)
    // The totals cover less than the rows: total_count counts cards, not orders, and only in
    // orders that are both unpaid and still waiting. An order that was renewed before its payment
    // is listed but adds nothing here.
    const waiting = found.filter(order => !order.pay_status && !statusOf(order)).flatMap(remainingCards)
    const { rows } = paginate(found, fields, toResponse)
    return { rows, total_count: waiting.length, total_decimal: moneyOf(waiting) }
  },
)

/**
 * The exact opposite of isOpen, so that an order is either in the active list or in the history,
 * never in both.
 */
const isPast = (order: Order) => !isOpen(order)
answer<typeof GetRenewOrderListHistory>()(
  'renewOrderListHistory',
  { ...orderQuery, ...paging },
  needs(170, ({ fields, project }) => paginate(ordersIn(project, fields).filter(isPast), fields, toResponse)),
)

const statusQuery = {
  order_id: optional(text),
  start_time: optional(orEmpty(dateTime)),
  end_time: optional(orEmpty(dateTime)),
  page_index: optional(integer),
  page_size: optional(integer),
}
answer<typeof GetRenewOrderStatus>()(
  'renewStatus',
  statusQuery,
  needs(170, ({ fields, project }) => {
    // ordersIn expects strings. An empty one sets no limit in any of the three fields.
    const { order_id = '', start_time = '', end_time = '' } = fields
    const cards = ordersIn(project, { order_id, start_time, end_time }).flatMap(order => order.cards)
    // Counts only renewed and abandoned cards, and leaves out a status that no card has.
    return [4, 9]
      .map(status => ({ status, total_count: cards.filter(card => card.status === status).length }))
      .filter(({ total_count }) => total_count)
  }),
)

const filters = {
  order_id: text,
  status: text,
  device_type: optional(orEmpty(integer)),
  search: optional(text),
  building_id: optional(text),
  floor_id: optional(text),
  room_id: optional(text),
  start_time: optional(oneOf('')),
  end_time: optional(oneOf('')),
}

/**
 * With an order_id, only that exact order is searched, and an unknown one is refused. Otherwise
 * the cards of all orders are searched, newest order first. The status may be a list such as
 * "0,3". Devices without a place are found under the building id `nowhere`, but never by a floor
 * or room.
 */
function cardsIn(project: Project, fields: Values<typeof filters>) {
  // Both -2 and an empty device_type stand for all types. Testing for a falsy value wouldn't do,
  // because 0 is a real type.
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

/**
 * Also supplies the columns for fileOf. The card has just one doneAt, which becomes exec_time or
 * scrap_time depending on its status. The heartbeat depends on the status of the device, which is
 * separate from that of the card.
 */
function toDeviceRow({ id, device, status, expiresAt, doneAt, desc }: Card) {
  const { device_id, device_type, place } = device
  return {
    _id: id,
    id,
    device_id,
    type: device_type,
    device_type_name: typeNames[device_type] ?? '',
    status,
    building_name: place?.building.name ?? '未分配',
    floor_name: place?.floor.name ?? '未分配',
    room_name: place?.room.name ?? '未分配',
    expenses_expiry_time: expiresAt,
    heartbeat_time: daysAgo(device.status === 3 ? 4 : 0),
    exec_time: status === 4 ? doneAt : undefined,
    scrap_time: status === 9 ? doneAt : undefined,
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
  { ...filters, page_index: optional(integer), page_size: optional(integer) },
  needs([170, 171], ({ fields, project }) => {
    // Copies the type from the device to the card itself, where byType can group by it. The result
    // covers all matching cards, whatever page is asked for.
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
  { status: oneOf('9'), order_id: text, ids: text, detail_ids: text, desc: text },
  needs(172, ({ fields, project }) => {
    const { cards } = orderOf(project, fields.order_id)
    const ids = fields.detail_ids.split(',')
    // Both fields must hold the same ids in the same order: detail_ids "a,b" needs ids to be
    // ["a","b"] as JSON without spaces.
    if (fields.ids !== JSON.stringify(ids)) refuse('error_args', 'ids and detail_ids differ')
    // All ids are looked up and checked before the first card changes, so a refused request
    // abandons nothing.
    const selectedCards = ids.map(id => cards.find(card => card.id === id) ?? refuse('设备不在订单中'))
    // Only waiting and failed cards can be abandoned.
    if (selectedCards.some(({ status }) => status === 4 || status === 9)) refuse('设备已续费或已放弃')
    for (const card of selectedCards) update(card, { status: 9, doneAt: daysAgo(0), desc: fields.desc })
  }),
)

// ---- Paying

interface Payment {
  out_trade_no: string
  order: Order
  /**
   * The amount when the payment was started. Abandoning cards later doesn't change it.
   */
  money: number
  /** How often the server will still answer "not paid" after the payment. */
  notPaidAnswers: number
  /**
   * Missing until pay is called.
   */
  paidAt?: string
}

/** All payments that were started, by their numbers. */
const payments = new Map<string, Payment>()

/** For tests: the payments that were made for an order. */
export const paidFor = (order_id: string) =>
  [...payments.values()].filter(({ order, paidAt }) => order.order_id === order_id && paidAt)

answer<typeof PostEndOrder>()(
  'endOrder',
  { order_id: text, pay_type: oneOf('alipay') },
  needs(171, ({ fields, project }) => {
    const order = orderOf(project, fields.order_id)
    // The random part gives each attempt its own number, so one order can have several payments.
    const out_trade_no = `${order.order_id}${guid('payment', crypto.randomUUID()).slice(0, 8)}`
    const money = moneyOf(remainingCards(order))
    payments.set(out_trade_no, { out_trade_no, order, money, notPaidAnswers: 0 })
    // Encoded like a URL query, with two decimals: cards for 24 and 36.5 give total_amount=60.50.
    const OrderInfo = String(new URLSearchParams({ out_trade_no, total_amount: money.toFixed(2) }))
    return { OrderInfo, OutTradeNo: out_trade_no }
  }),
)

/** Marks a payment as paid. `notPaidAnswers` is how often the project's server will still answer "not paid". */
export function pay(out_trade_no: string, notPaidAnswers = 0) {
  const payment = payments.get(out_trade_no)
  // Ignores an unknown number. The order itself stays unpaid until queryOrderPayResult is called.
  if (payment) update(payment, { paidAt: daysAgo(0), notPaidAnswers })
}

answer<typeof QueryOrderPayResult>()(
  'queryOrderPayResult',
  { order_id: text, out_trade_no: text },
  needs(171, ({ fields, project }) => {
    const order = orderOf(project, fields.order_id)
    const payment = payments.get(fields.out_trade_no)
    // Compares the order objects themselves. This refuses an unknown number, where payment is
    // undefined, as well as a payment for another order. It matters because the map holds the
    // payments of all projects.
    if (payment?.order !== order) return refuse('info_not_exist')
    // The counter only goes down once paidAt is set. Starting from 2, the first two queries answer
    // "wait" and lower it to 0, and the third answers "paid".
    if (!payment.paidAt || payment.notPaidAnswers-- > 0)
      return { trade_status: 'wait', pay_time: '', trade_no: '' }
    // This query is what settles the order, not the payment itself. Asking again writes the same
    // values, and cards that were abandoned in the meantime keep their status.
    order.pay_status = 2
    for (const card of remainingCards(order)) update(card, { status: 4, doneAt: payment.paidAt })
    return { trade_status: 'paid', pay_time: payment.paidAt, trade_no: `2027${payment.out_trade_no}` }
  }),
)

answer<typeof DownOrderDetail>()(
  'downOrderDetail',
  { order_id: text },
  needs([170, 171], ({ fields, project, origin }) => {
    // Looks the order up first, so that no link is given for an order that this project doesn't
    // have.
    const { order_id } = orderOf(project, fields.order_id)
    return `${origin}/sandbox/renewals/${project.projectappid}/${order_id}.csv`
  }),
)

/** Returns a CSV file with the devices of an order. */
export function fileOf(project: Project, order_id: string) {
  // Includes abandoned cards, too. A device without a place gets the fallback names of toDeviceRow
  // in its address.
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
  // Orders are compared with this as text. One with 7 days left counts, one with 60 doesn't, and
  // an unpaid open order that is already overdue counts as well.
  const inThirtyDays = daysAgo(-30)
  const expiringOrders = ordersOf(project).filter(
    order => order.expiresAt < inThirtyDays && isOpen(order) && !order.pay_status,
  )
  // Counts cards that still need renewal. An order that was renewed but not paid passes the filter
  // above, yet adds 0.
  const total_count = sum(
    expiringOrders,
    order => remainingCards(order).filter(({ status }) => status !== 4).length,
  )
  // Sorting as text puts the earliest time first. The default covers an empty list.
  const [firstExpiry = ''] = expiringOrders.map(order => order.expiresAt).sort()
  // If no card is left to renew, the time is empty even when unpaid orders were found.
  return { total_count, expiration_time: total_count ? firstExpiry : '' }
})
