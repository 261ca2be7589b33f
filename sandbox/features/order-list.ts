// The list of consumption orders, with all its filters.
import type { GetStaffConsumeRecord } from '../../src/api/order'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { flag, moment, number, optional, orEmpty, text, whole, word, type Values } from '../fields'
import { paginate, refuse } from '../protocol'
import { sumMoney } from '../seed'
import { entriesOf, newestFirst, type Order } from './books'
import { rowOf } from './device-records'
import { devicesAt, devicesOf, networkOf, type Device } from './devices'
import { deductionsOf, recordOf, settleTypeOf, sourceOf, tradeNameOf, uses } from './orders'
import { residentOf } from './residents'

const some = optional(text)
const code = optional(whole)
const codeOrAll = optional(orEmpty(whole))
const bound = optional(orEmpty(number))

const filters = {
  order_id: some,
  consume_type: optional(word('', 'pay', ...Object.values(uses).map(([type]) => type))),
  status: code,
  source: code,
  charge_option: code,
  trade_name: some,
  staff_id: some,
  staff_name: some,
  phone: some,
  staff_group_id: some,
  cloud_card_id: some,
  device_id: some,
  device_name: some,
  device_type: code,
  device_group_id: code,
  device_settle_type: codeOrAll,
  net_type: codeOrAll,
  building_id: some,
  floor_id: some,
  room_id: some,
  payment_methods: some,
  min_consume_time: bound,
  max_consume_time: bound,
  min_temperature: bound,
  max_temperature: bound,
  min_consume_money: bound,
  max_consume_money: bound,
}
type OrderFilters = Values<typeof filters>

/** Whether a value passes a filter. If the filter is missing, empty or -1, every value does. */
const is = (asked: string | number | undefined, value?: string | number) =>
  asked === undefined || asked === '' || asked === -1 || asked === value
const between = (value: number, least: number | '' = '', most: number | '' = '') =>
  (least === '' || value >= least) && (most === '' || value <= most)

const isDeviceOf = (project: Project, device: Device, asked: OrderFilters) =>
  !!uses[device.device_type] &&
  tradeNameOf(device).includes(asked.trade_name ?? '') &&
  is(asked.device_id, String(device.device_id)) &&
  device.device_name.includes(asked.device_name ?? '') &&
  is(asked.device_type, device.device_type) &&
  is(asked.consume_type, uses[device.device_type][0]) &&
  is(asked.charge_option, uses[device.device_type][2]) &&
  is(asked.source, sourceOf(device)) &&
  is(asked.net_type, networkOf(device.device_id)) &&
  (is(asked.device_group_id) || asked.device_group_id === rowOf(project, device).group_id)

const states = ['created', 'consuming', 'finished', 'cancled', 'refund', 'prepare_pay', 'waiting_pay']

const ways = ['balance', 'coupon', 'pay', 'withhold'] as const
function waysOf({ payment_methods = '' }: OrderFilters) {
  const named = payment_methods ? payment_methods.split(',') : []
  return named.map(name => ways.find(way => way === name) ?? refuse('error_args', `no way to pay: ${name}`))
}

/** Returns a function that checks an order against all filters that aren't about its device. */
function matching(asked: OrderFilters) {
  const paid = waysOf(asked)
  return (order: Order) => {
    const { resident, seconds, temperature, money } = order
    return (
      is(asked.order_id, order.id) &&
      is(asked.status, states.indexOf(order.status)) &&
      resident.phone.includes(asked.phone ?? '') &&
      resident.name.includes(asked.staff_name ?? '') &&
      is(asked.staff_group_id, resident.group_id) &&
      is(asked.cloud_card_id, resident.cloud_card_id) &&
      is(asked.device_settle_type, settleTypeOf(order)) &&
      between(seconds, asked.min_consume_time, asked.max_consume_time) &&
      between(temperature, asked.min_temperature, asked.max_temperature) &&
      between(money, asked.min_consume_money, asked.max_consume_money) &&
      (!paid.length || paid.some(way => deductionsOf(order)[`deduct_from_${way}`] > 0))
    )
  }
}

answer<typeof GetStaffConsumeRecord>()(
  'getstaffconsumerecord',
  {
    ...filters,
    start: moment,
    end: moment,
    page_index: whole,
    page_size: whole,
    isCount: optional(flag),
    // The app never filters by these: it sends -1 for "all", or an empty text.
    zcard_methods: optional(word('-1')),
    min_consume_value: optional(word('')),
    max_consume_value: optional(word('')),
  },
  needs(30, ({ fields, project }) => {
    const { start, end, staff_id } = fields
    const resident = staff_id ? residentOf(project, staff_id) : undefined
    const found = devicesAt(project, fields).filter(device => isDeviceOf(project, device, fields))
    // If all devices match, don't filter by device: orders on devices that have left the project count, too.
    const devices = found.length < devicesOf(project).length ? found : undefined
    const orders: Order[] = []
    const isMatch = matching(fields)
    for (const order of entriesOf(project, 'order', { start, end, resident, devices }))
      if (isMatch(order)) orders.push(order)

    const { rows, total_count: count } = paginate(newestFirst(orders), fields, order =>
      recordOf(project, order),
    )
    const refunded = orders.filter(({ status }) => status === 'refund')
    return {
      rows,
      count,
      totaldeclmal: sumMoney(orders, ({ money }) => money),
      refund_money: sumMoney(refunded, ({ money, refunded = money }) => refunded),
      refund_count: refunded.length,
    }
  }),
)
