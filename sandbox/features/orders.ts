// Consumption orders: their records, refunds, and ending or restarting them.
import type { GetStaffRefundRecord } from '../../src/api/resident'
import type {
  ConsumeForceStart,
  ConsumeRefund,
  ConsumeRefundDetail,
  FinishConsume,
  GetConsumeRecordById,
} from '../../src/api/order'
import { answer, needs, type Caller } from '../answer'
import { userId, type Project } from '../data'
import { dateTime, integer, matching, oneOf, optional, text } from '../fields'
import { addSeconds, daysAgo, exactYuan, noise } from '../seed'
import { paginate, refuse } from '../protocol'
import { changeEntry, entriesOf, findEntry, newestFirst, writeEntry, type Order } from './books'
import { placeFields } from './buildings'
import { rowOf } from './device-records'
import { isLaundry, type Device } from './devices'
import { usualOrder } from './past-entries'
import { residentOf, staffOf } from './residents'

/** What residents use each device type for, and how that is charged. For the codes, see `ConsumeRecord`. */
export const uses: Record<number, { consume_type: string; name: string; charge_option: number }> = {
  0: { consume_type: 'bath', name: '洗浴', charge_option: 0 },
  1: { consume_type: 'retail', name: '零售', charge_option: 2 },
  2: { consume_type: 'drinking', name: '饮水', charge_option: 0 },
  3: { consume_type: 'laundry', name: '洗衣', charge_option: 2 },
  4: { consume_type: 'drinking', name: '饮水', charge_option: 0 },
  5: { consume_type: 'blower', name: '吹风', charge_option: 1 },
  8: { consume_type: 'shoe', name: '洗鞋', charge_option: 2 },
  9: { consume_type: 'dryer', name: '烘干', charge_option: 2 },
}

/** Pulses per litre. */
const unit_value = 400

/**
 * The `seconds` of a generated order that is still running are those elapsed so far, so this is
 * its real end only once it has ended.
 */
export const endOf = ({ create_at, seconds }: Order) => addSeconds(create_at, seconds)

/** How an order was paid. The parts add up to its amount. */
export function deductionsOf({ money, coupon = 0, channel, isWithheld }: Order) {
  // At most one of the other three parts gets the rest. Of 4.20 yuan with a coupon of 1 yuan and
  // channel 3, 3.20 are paid directly, or withheld if `isWithheld` is set. With channel 0,
  // `isWithheld` has no effect.
  const rest = exactYuan(money - coupon)
  return {
    deduct_from_coupon: coupon,
    deduct_from_balance: channel ? 0 : rest,
    deduct_from_pay: channel && !isWithheld ? rest : 0,
    deduct_from_withhold: channel && isWithheld ? rest : 0,
  }
}

/** Whether an order was paid directly, rather than from the balance. */
export const isPaidDirectly = ({ channel, status }: Order) =>
  !!channel && (status === 'finished' || status === 'refund')

/**
 * Throws for a device type that is missing in `uses`, so a new type must be added there first.
 */
export const tradeNameOf = ({ device_type }: Device) =>
  device_type === 1 ? '洗衣液 500ml' : `${uses[device_type].name}消费`
/** How orders on this device are started. */
export const sourceOf = ({ device_id }: Device) => [2, 1, 11, 4][Math.floor(4 * noise(device_id, 43))]

/**
 * An order that waits for payment has ended, too: the device is done with it.
 */
const hasEnded = ({ status }: Order) => status !== 'consuming' && status !== 'cancled'
/**
 * 1 to 3, and the same for all ended orders on a device: device 7 gives 1 + 7 % 3 = 2.
 */
export const settleTypeOf = (order: Order) => (hasEnded(order) ? 1 + (order.device.device_id % 3) : undefined)

/** The steps of a washing machine or dryer as one text, with the number and the time of each. */
function processOf({ create_at, seconds, status, device }: Order) {
  const steps = device.device_type === 9 ? ['设备启动', '烘干中', '已完成'] : ['设备启动', '洗涤中', '已完成']
  // The steps are spread evenly over the duration: after 2400 seconds in total, they are dated 0,
  // 1200 and 2400 seconds from the start. A running order shows two steps, and a cancelled one has
  // an empty log.
  const stepCount = status === 'cancled' ? 0 : status === 'consuming' ? 2 : 3
  return steps
    .slice(0, stepCount)
    .map((step, index) => `0${index + 1} ${addSeconds(create_at, (index * seconds) / 2)},${step}`)
    .join(';')
}

/** Returns an order in the format of the server. */
export function recordOf(project: Project, order: Order) {
  const { id, device, resident, create_at, status, money, seconds, litres, channel, reduction } = order
  const { device_id, device_type } = device
  const { consume_type, charge_option } = uses[device_type]
  const { port_count, group_name, net_type } = rowOf(project, device)
  // Depends on the device and not on the order, so details drawn from it are alike for all orders
  // on one device.
  const random = (seed: number) => noise(device_id, seed)
  const isEnded = hasEnded(order)
  // Two ports share each amount 60 to 40, rounded to three decimals: 50 litres become 30 and 20.
  const hasPorts = port_count > 1
  /** The value for one port. Undefined if the device has only one. */
  const partOf = (total: number, part: number) =>
    hasPorts ? Math.round(1000 * part * total) / 1000 : undefined
  // The unit depends on the device. Dryers give minutes, so 3000 seconds become 50, and other
  // laundry devices a number from 1 to 4. The rest is picked by `charge_option`: pulses (42.5
  // litres make 17000), seconds, or a single use.
  const consume_value = isLaundry(device)
    ? device_type === 9
      ? Math.round(seconds / 60)
      : 1 + (device_id % 4)
    : [Math.round(litres * unit_value), seconds, 1][charge_option]
  // Litres per minute: 20 litres in 240 seconds make 5. An order of 0 seconds gets 0 instead of a
  // division by zero.
  const velocity = seconds && (litres * 60) / seconds
  const staff = staffOf(project, resident)
  /** The amount that is reserved when the order starts. What the resident doesn't use is paid back. */
  const reservedMoney = device_type === 0 ? 5 : usualOrder(device).money
  // Times of ending stay empty until the order has ended. `refund_money` is the unused part of the
  // reserved amount, not a refund by an operator: 5 yuan reserved and 1.90 spent leave 3.10, and
  // an order that costs more than was reserved leaves 0.
  return {
    id,
    order_id: id,
    consume_type,
    status,
    create_at,
    end_at: isEnded ? endOf(order) : '',
    receive_at: isEnded ? addSeconds(create_at, seconds + 3) : '',
    trade_name: tradeNameOf(device),
    is_checked: random(41) > 0.7 ? 1 : 0,
    remarks: random(42) > 0.9 ? [{ created_time: create_at, content: '用户来电：水温忽高忽低' }] : null,
    process_log: isLaundry(device) ? processOf(order) : null,
    device_id,
    device_name: device.device_name,
    device_type,
    device_model: { 3: 'KR-WP6-5', 8: 'HAIER-SXQ1UB智慧洗鞋机' }[device_type] ?? 'DEFAULT',
    device_group_name: group_name,
    net_type,
    device_port_count: hasPorts ? 2 : 0,
    port_name: 1 + (device_id % 2),
    ...placeFields(device.place),
    device_settle_type: settleTypeOf(order),
    source: sourceOf(device),
    staff_id: staff.id,
    staff_name: staff.name,
    mobile_phone: staff.phone,
    staff_group_name: staff.group_name,
    cloud_card_id: staff.cloud_card_id,
    balance: staff.balance,
    charge_option,
    consume_value,
    unit_value,
    consume_value_1: partOf(consume_value, 0.6),
    consume_value_2: partOf(consume_value, 0.4),
    consume_value_3: undefined,
    consume_value_4: undefined,
    water_volume_1: partOf(litres, 0.6),
    water_volume_2: partOf(litres, 0.4),
    water_volume_3: undefined,
    water_volume_4: undefined,
    water_velocity_1: partOf(velocity, 0.6),
    water_velocity_2: partOf(velocity, 0.4),
    water_velocity_3: undefined,
    water_velocity_4: undefined,
    keep_time: seconds && seconds + 12,
    consume_timing: seconds,
    consume_timing_1: partOf(seconds, 0.6),
    consume_timing_2: partOf(seconds, 0.4),
    consume_timing_3: undefined,
    consume_timing_4: undefined,
    water_temp: order.temperature,
    temp_level: device_type === 9 ? 2 + (device_id % 3) : 0,
    energy_consumption: order.joules,
    min_current: random(44) > 0.85 ? 180 : 260,
    max_current: random(45) > 0.8 ? 0 : random(45) > 0.75 ? 430 : 310,
    min_voltage: random(46) > 0.95 ? 10.1 : 11.8,
    max_voltage: random(47) > 0.8 ? 0 : 12.4,
    consume_money: money,
    charge_money: reservedMoney,
    refund_money: isEnded ? Math.max(0, exactYuan(reservedMoney - money)) : 0,
    rebate_money: 0,
    ...deductionsOf(order),
    use_coupon: order.coupon ? 1 : 0,
    use_pay: 0,
    use_withhold: order.isWithheld ? 1 : 0,
    pay_channel: channel,
    pay_trade_status: isPaidDirectly(order) ? 'TRADE_SUCCESS' : channel ? 'WAIT_BUYER_PAY' : '',
    pay_trade_type: channel && random(48) > 0.5 ? 'BranchCard' : '',
    deduct_record: reduction
      ? [
          { channel: 2, desc: '', money: exactYuan(money - reduction) },
          { channel: 2, desc: '随机立减', money: reduction },
        ]
      : null,
  }
}

/**
 * Refuses unknown ids here, so that callers can use the order without checking it.
 */
const findOrder = (project: Project, id: string) =>
  findEntry(project, 'order', id) ?? refuse('error_order_id')

answer<typeof GetConsumeRecordById>()(
  'getconsumerecordbyid',
  { orderid: text },
  needs(30, ({ fields, project }) => recordOf(project, findOrder(project, fields.orderid))),
)

// ---- Refunds

/** Refunds an order. `channel` is where the money goes: back the way it was paid, to the balance, or into a coupon. */
export function refundOrder(
  call: Pick<Caller, 'project' | 'operator'>,
  order: Order,
  money: number,
  channel: number,
  remark = '',
) {
  // Neither status nor amount is checked here, so callers must do that first.
  const { resident, device } = order
  // `refundedMoney` must be stored even for a full refund. `pastRefunds` generates a refund for
  // each refunded order without it, and the statistics would take the whole amount as refunded.
  changeEntry(call.project, order, { status: 'refund', refundedMoney: money })
  return writeEntry(call, { kind: 'refund', resident, device, money, channel, order, remark })
}

/**
 * Marks refunds that went into a coupon. `refundRecordOf` recognises them by this number alone, so
 * it must differ from the channels by which orders are paid.
 */
const COUPON = 9

answer<typeof ConsumeRefund>()(
  'returncash',
  {
    order_id: text,
    device_Id: integer,
    create_at: dateTime,
    create_by: text,
    user_name: text,
    refund_money: matching(/^(\d+\.?\d*|\.\d+)$/),
    refund_desc: matching(/\S/),
    refund_type: oneOf('balance', 'coupon'),
    device_type: optional(integer),
  },
  needs(31, call => {
    const { fields, project, operator } = call
    const order = findOrder(project, fields.order_id)
    // The pattern allows digits with at most one point, such as "3", "3." or ".5", but no sign or
    // exponent, so this is never NaN or negative.
    const money = Number(fields.refund_money)
    // The app sends the operator's id along, and it must match the caller who is signed in.
    if (fields.create_by !== userId(operator.phone, project))
      refuse('error_args', 'create_by is not the operator')
    if (fields.device_Id !== order.device.device_id || fields.create_at !== order.create_at)
      refuse('error_args', 'device_Id or create_at belongs to another order')
    // This also prevents a second refund, even after a partial one, because the first sets the
    // status to `refund`.
    if (order.status !== 'finished') refuse('该订单状态不支持退款')
    // The limits themselves are allowed: 0.01 yuan and the full amount of the order.
    if (money < 0.01 || money > order.money)
      refuse('error_args', 'refund_money is 0, or higher than the amount of the order')
    // For `balance`, the money goes back the way it was paid, which for a directly paid order
    // isn't the balance. The record still shows `balance` as its type.
    const channel = fields.refund_type === 'coupon' ? COUPON : order.channel
    refundOrder(call, order, money, channel, fields.refund_desc)
    return recordOf(project, order)
  }),
)

/** Returns a refund in the format of the server. */
export const refundRecordOf = ({ id, create_at, resident, money, channel, order, ...refund }: Refund) => ({
  id,
  order_id: order.id,
  staff_name: resident.name,
  mobile_phone: resident.phone,
  refund_value: money,
  balance: resident.balance,
  create_at,
  create_by_name: refund.operator?.name ?? '',
  Description: refund.remark,
  refund_type: channel === COUPON ? 'coupon' : 'balance',
})
/**
 * The entry that `refundOf` finds, without the `undefined` of a search that finds nothing.
 */
type Refund = NonNullable<ReturnType<typeof refundOf>>

function refundOf(project: Project, id: string) {
  const { create_at: start, resident } = findOrder(project, id)
  // A refund is never older than its order, and a generated one has the very same time, so the
  // search starts at that second. Limiting it to the resident leaves fewer entries to go through.
  for (const refund of entriesOf(project, 'refund', { start, end: daysAgo(0), resident }))
    if (refund.order.id === id) return refund
}

answer<typeof ConsumeRefundDetail>()('consumerefunddetail', { order_id: text }, ({ fields, project }) => {
  // `rows` is a single record here, not a list. For an order without a refund it is undefined,
  // while an unknown order is refused.
  const refund = refundOf(project, fields.order_id)
  return { rows: refund && refundRecordOf(refund) }
})

answer<typeof GetStaffRefundRecord>()(
  'staffrefundrecord',
  { staff_id: text, start: dateTime, end: dateTime, page_index: integer, page_size: integer },
  needs(149, ({ fields, project }) => {
    const resident = residentOf(project, fields.staff_id)
    // The fields also carry `start` and `end`, which limit the refunds to the period. Sorting must
    // come before paging, or the pages would not follow each other by date.
    const refunds = newestFirst(entriesOf(project, 'refund', { ...fields, resident }))
    const { rows, total_count: count } = paginate(refunds, fields, ({ id, create_at, money }) => ({
      id,
      trade_type: '消费退款',
      trade_name: undefined,
      amount: money,
      create_at,
    }))
    return { rows, count }
  }),
)

// ---- Ending and restarting

answer<typeof FinishConsume>()('finishedconsume', { orderId: text }, ({ fields, project }) => {
  const order = findOrder(project, fields.orderId)
  // Running, cancelled and unpaid orders may be finished. Settled ones may not, as their amounts
  // would be overwritten.
  if (order.status === 'refund' || order.status === 'finished') refuse('该订单已结算')
  // A generated order that is still running has no amount or consumption yet, so it gets what is
  // usual for its device. Its duration remains the time that has passed up to now.
  const { money, litres, joules, temperature } = usualOrder(order.device)
  // Store all fields of the order. Otherwise, the rest would still be generated on each read: the duration would go on
  // increasing, and the payment method could change.
  changeEntry(project, order, { ...order, status: 'finished', money, litres, joules, temperature })
  // The device has a state of its own, which changing the order entry doesn't cover. Restarting
  // sets it to 2.
  order.device.consume_status = 1
})

answer<typeof ConsumeForceStart>()('consumeforcestart', { order_id: text }, ({ fields, project }) => {
  const order = findOrder(project, fields.order_id)
  // All checks come before the first change, so a refused request leaves both device and order as
  // they were.
  if (!isLaundry(order.device)) refuse('error_args', 'only washers and dryers can be started')
  // Any status other than 0 counts as offline.
  if (order.device.status) refuse('设备离线')
  order.device.consume_status = 2
  changeEntry(project, order, { isHandled: true })
})
