// The list of consumption orders, with all its filters.
import type { GetStaffConsumeRecord } from '../../src/api/order'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { dateTime, flag, integer, number, oneOf, optional, orEmpty, text, type Values } from '../fields'
import { paginate, refuse } from '../protocol'
import { sumMoney } from '../seed'
import { entriesOf, newestFirst, type Order } from './books'
import { rowOf } from './device-records'
import { devicesAt, devicesOf, networkOf, type Device } from './devices'
import { deductionsOf, recordOf, settleTypeOf, sourceOf, tradeNameOf, uses } from './orders'
import { residentOf } from './residents'

/**
 * Finds the consumption orders that pass a set of filters, and returns one page of them with
 * totals. The work goes from coarse to fine: place and device filters first pick devices, then the
 * orders of the period are fetched for these devices and perhaps one resident, and finally each
 * order is checked against the remaining filters. The totals cover all orders found, while only
 * the rows are cut to the page. Each parser here accepts a missing value, and the last two also an
 * empty text.
 */
const optionalText = optional(text)
const optionalInteger = optional(integer)
const optionalCode = optional(orEmpty(integer))
const optionalLimit = optional(orEmpty(number))

const filters = {
  order_id: optionalText,
  consume_type: optional(oneOf('', 'pay', ...Object.values(uses).map(use => use.consume_type))),
  status: optionalInteger,
  source: optionalInteger,
  charge_option: optionalInteger,
  trade_name: optionalText,
  staff_id: optionalText,
  staff_name: optionalText,
  phone: optionalText,
  staff_group_id: optionalText,
  cloud_card_id: optionalText,
  device_id: optionalText,
  device_name: optionalText,
  device_type: optionalInteger,
  device_group_id: optionalInteger,
  device_settle_type: optionalCode,
  net_type: optionalCode,
  building_id: optionalText,
  floor_id: optionalText,
  room_id: optionalText,
  payment_methods: optionalText,
  min_consume_time: optionalLimit,
  max_consume_time: optionalLimit,
  min_temperature: optionalLimit,
  max_temperature: optionalLimit,
  min_consume_money: optionalLimit,
  max_consume_money: optionalLimit,
}
type OrderFilters = Values<typeof filters>

/** Whether a value passes a filter. If the filter is missing, empty or -1, every value does. */
const passes = (filter: string | number | undefined, value?: string | number) =>
  filter === undefined || filter === '' || filter === -1 || filter === value
/**
 * Both limits are included, and a missing or empty one leaves that side open. Unlike in passes, -1
 * is an ordinary number here: a maximum of -1 rejects a value of 0.
 */
const between = (value: number, min: number | '' = '', max: number | '' = '') =>
  (min === '' || value >= min) && (max === '' || value <= max)

/**
 * The first check has to stay in front, because later ones read fields of the entry in uses, which
 * would throw for a device type that has none. Names are matched by part of the text, the other
 * filters by the whole value. The device number is turned into text because its filter is text and
 * passes compares strictly.
 */
const isDeviceMatch = (project: Project, device: Device, query: OrderFilters) =>
  !!uses[device.device_type] &&
  tradeNameOf(device).includes(query.trade_name ?? '') &&
  passes(query.device_id, String(device.device_id)) &&
  device.device_name.includes(query.device_name ?? '') &&
  passes(query.device_type, device.device_type) &&
  passes(query.consume_type, uses[device.device_type].consume_type) &&
  passes(query.charge_option, uses[device.device_type].charge_option) &&
  passes(query.source, sourceOf(device)) &&
  passes(query.net_type, networkOf(device.device_id)) &&
  (passes(query.device_group_id) || query.device_group_id === rowOf(project, device).group_id)

/**
 * The position is the code that the status filter uses: 2 finds finished orders, 4 refunded ones.
 * Reordering the list would change what a query finds.
 */
const states = ['created', 'consuming', 'finished', 'cancled', 'refund', 'prepare_pay', 'waiting_pay']

/**
 * The names complete the field names deduct_from_... that are read from an order's deductions, so
 * they have to match these.
 */
const paymentMethods = ['balance', 'coupon', 'pay', 'withhold'] as const
function paymentMethodsOf({ payment_methods = '' }: OrderFilters) {
  const names = payment_methods ? payment_methods.split(',') : []
  return names.map(
    name => paymentMethods.find(method => method === name) ?? refuse('error_args', `no way to pay: ${name}`),
  )
}

/** Returns a function that checks an order against all filters that aren't about its device. */
function createOrderFilter(query: OrderFilters) {
  // Parsed once for the whole query, and before any order is checked. An unknown name is thus
  // refused even if there are no orders. Several names widen the search: "balance,coupon" finds an
  // order to which either contributed more than 0.
  const methods = paymentMethodsOf(query)
  return (order: Order) => {
    const { resident, seconds, temperature, money } = order
    return (
      passes(query.order_id, order.id) &&
      passes(query.status, states.indexOf(order.status)) &&
      resident.phone.includes(query.phone ?? '') &&
      resident.name.includes(query.staff_name ?? '') &&
      passes(query.staff_group_id, resident.group_id) &&
      passes(query.cloud_card_id, resident.cloud_card_id) &&
      passes(query.device_settle_type, settleTypeOf(order)) &&
      between(seconds, query.min_consume_time, query.max_consume_time) &&
      between(temperature, query.min_temperature, query.max_temperature) &&
      between(money, query.min_consume_money, query.max_consume_money) &&
      (!methods.length || methods.some(method => deductionsOf(order)[`deduct_from_${method}`] > 0))
    )
  }
}

answer<typeof GetStaffConsumeRecord>()(
  'getstaffconsumerecord',
  {
    ...filters,
    start: dateTime,
    end: dateTime,
    page_index: integer,
    page_size: integer,
    isCount: optional(flag),
    // The app never filters by these: it sends -1 for "all", or an empty text.
    zcard_methods: optional(oneOf('-1')),
    min_consume_value: optional(oneOf('')),
    max_consume_value: optional(oneOf('')),
  },
  needs(30, ({ fields, project }) => {
    const { start, end, staff_id } = fields
    // The resident filter takes effect here and not in createOrderFilter. An empty staff_id means
    // all residents.
    const resident = staff_id ? residentOf(project, staff_id) : undefined
    const found = devicesAt(project, fields).filter(device => isDeviceMatch(project, device, fields))
    // If all devices match, don't filter by device: orders on devices that have left the project count, too.
    const devices = found.length < devicesOf(project).length ? found : undefined
    const orders: Order[] = []
    const isMatch = createOrderFilter(fields)
    // The period, resident and devices are left to entriesOf, so isMatch doesn't check them again.
    for (const order of entriesOf(project, 'order', { start, end, resident, devices }))
      if (isMatch(order)) orders.push(order)

    const { rows, total_count: count } = paginate(newestFirst(orders), fields, order =>
      recordOf(project, order),
    )
    // Taken from all matching orders, not from the page. An order without a refundedMoney counts
    // as refunded in full: of 10 yuan with 4 refunded, 4 are added, and without that field 10. The
    // total of all orders still contains the full 10 in both cases.
    const refunded = orders.filter(({ status }) => status === 'refund')
    return {
      rows,
      count,
      totaldeclmal: sumMoney(orders, ({ money }) => money),
      refund_money: sumMoney(refunded, ({ money, refundedMoney = money }) => refundedMoney),
      refund_count: refunded.length,
    }
  }),
)
