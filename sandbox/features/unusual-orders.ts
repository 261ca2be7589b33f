// Orders on washing machines and dryers that went wrong, until an operator has dealt with them.
import type { IgnoreConsumeUnusualOrder, ListConsumeUnusualOrder } from '../../src/api/order'
import { answer } from '../answer'
import { isLarge, isQuiet, type Project } from '../data'
import { integer, oneOf, optional, orEmpty, text } from '../fields'
import { paginate, refuse } from '../protocol'
import { daysAgo, perProject, sample, sumMoney } from '../seed'
import { changeEntry, entriesOf, newestFirst, type Order } from './books'
import { placeFields } from './buildings'
import { devicesOf, isLaundry } from './devices'
import { endOf, uses } from './orders'

/**
 * Picks a few laundry machines per project, marks the last finished order of each as faulty, and
 * answers the requests that list these orders or set one aside. The faults and the query that
 * found them are kept per project, while the orders themselves are read again on each call. An
 * order therefore leaves the list as soon as it is refunded or marked as handled, although its
 * fault stays in the map. Listing and ignoring both go through the same filter, so they agree on
 * what is still open.
 */
const faultTexts = ['进水超时', '门锁故障，衣物未取出', '排水异常', '设备启动后断电']

/**
 * The faults of the unusual orders, by the ids of the orders. In the sample data, these are the last finished orders of
 * some machines.
 */
const faultsOf = perProject('unusual orders', (dice, project) => {
  // The count is the number of machines drawn, not of faults, as a machine without a finished
  // order adds none.
  const count = isQuiet(project) ? 0 : isLarge(project) ? 30 : 5
  // A machine drawn twice counts once.
  const devices = [...new Set(sample(dice, count, devicesOf(project).filter(isLaundry)))]
  const period = { start: daysAgo(4), end: daysAgo(0) }
  const ids = devices.flatMap(device => {
    const orders = newestFirst(entriesOf(project, 'order', { ...period, devices: [device] }))
    // The empty array makes flatMap skip a machine that has no finished order in the period.
    return orders.find(({ status }) => status === 'finished')?.id ?? []
  })
  // The query is stored with the faults so that later reads cover the same period and machines.
  // The texts repeat after four, so the fifth order gets the first text again.
  return { query: { ...period, devices }, faults: new Map(ids.map((id, at) => [id, faultTexts[at % 4]])) }
})

/** The unusual orders that nobody has dealt with yet, in their current state. */
export function unusualOrdersOf(project: Project) {
  const { query, faults } = faultsOf(project)
  return newestFirst(entriesOf(project, 'order', query)).filter(
    ({ id, status, isHandled }) => faults.has(id) && status !== 'refund' && !isHandled,
  )
}

answer<typeof ListConsumeUnusualOrder>()(
  'listconsumeunusualorder',
  {
    order_id: optional(text),
    staff_name: optional(text),
    staff_phone: optional(text),
    device_id: optional(text),
    device_type: optional(orEmpty(integer)),
    consume_type: optional(text),
    page_index: integer,
    page_size: integer,
  },
  ({ fields, project }) => {
    const { order_id, staff_name = '', staff_phone = '', device_id, device_type, consume_type } = fields
    const { faults } = faultsOf(project)
    // An empty name or phone is part of every text and so filters nothing. For the device type, a
    // missing value, an empty text and -1 all stand for no filter, because 0 has to remain a type
    // that can be searched.
    const found = unusualOrdersOf(project).filter(
      ({ id, resident, device }) =>
        (!order_id || id === order_id) &&
        resident.name.includes(staff_name) &&
        resident.phone.includes(staff_phone) &&
        (!device_id || String(device.device_id) === device_id) &&
        ([undefined, '', -1].includes(device_type) || device.device_type === device_type) &&
        (!consume_type || uses[device.device_type].consume_type === consume_type),
    )
    const toResponse = (order: Order) => ({
      order_id: order.id,
      device_id: order.device.device_id,
      device_type: order.device.device_type,
      staff_phone: order.resident.phone,
      ...placeFields(order.device.place),
      finished_time: endOf(order),
      remarks: faults.get(order.id) ?? '',
    })
    const { rows, total_count: count } = paginate(found, fields, toResponse)
    // The money is summed over all orders found, not just those on the page.
    return { rows, count, total_money: sumMoney(found, ({ money }) => money) }
  },
)

answer<typeof IgnoreConsumeUnusualOrder>()(
  'ignoreconsumeunusualorder',
  { order_id: text, remarks: oneOf('') },
  ({ fields, project }) => {
    // Only open orders are searched, so a second request for the same order is refused.
    const order = unusualOrdersOf(project).find(({ id }) => id === fields.order_id)
    if (!order) return refuse('该订单已处理')
    changeEntry(project, order, { isHandled: true })
  },
)
