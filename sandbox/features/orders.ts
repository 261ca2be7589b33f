// The orders of residents: what they have used, what went wrong, and what they got back.
import dayjs from 'dayjs'
import { answer, needs, type Caller } from '../answer'
import { isQuiet, type Project } from '../data'
import { moment, text, whole } from '../fields'
import { daysAgo, perProject, some, sumMoney } from '../seed'
import { page } from '../wire'
import { changeEntry, entriesOf, entryOf, newestFirst, writeEntry, type Order } from './books'
import { placeFields } from './buildings'
import { devicesOf, isLaundry } from './devices'
import { residentOf } from './residents'

/** By device type: what is used there, and what the price counts. */
const uses: Record<number, [consume_type: string, name: string, charge_option: number]> = {
  0: ['bath', '洗浴', 0],
  1: ['retail', '零售', 2],
  2: ['drinking', '饮水', 0],
  3: ['laundry', '洗衣', 2],
  4: ['drinking', '饮水', 0],
  5: ['blower', '吹风', 1],
  8: ['shoe', '洗鞋', 2],
  9: ['dryer', '烘干', 1],
}

/** Pulses for a litre. */
const unit_value = 400

/** An order as the server tells of it. */
function recordOf({ id, device: { device_id, device_type }, ...order }: Order) {
  const [consume_type, , charge_option] = uses[device_type]
  return {
    id,
    order_id: id,
    consume_type,
    status: order.status,
    create_at: order.create_at,
    device_id,
    device_type,
    consume_money: order.money,
    balance: order.resident.balance,
    keep_time: order.seconds + 12,
    charge_option,
    consume_value: Math.round(order.litres * unit_value),
    unit_value,
    consume_timing: order.seconds,
    water_temp: order.warmth,
  }
}

const endOf = ({ create_at, seconds }: Order) =>
  dayjs(create_at).add(seconds, 'second').format('YYYY-MM-DD HH:mm:ss')

const ofResident = { staff_id: text, start: moment, end: moment, page_index: whole, page_size: whole }

answer(
  'getstaffconsumerecord',
  ofResident,
  needs(30, ({ fields, project }) => {
    const resident = residentOf(project, fields.staff_id)
    const orders = newestFirst(entriesOf(project, 'order', { ...fields, resident }))
    const { rows, total_count: count } = page(orders, fields, recordOf)
    return { rows, count }
  }),
)

answer(
  'staffrefundrecord',
  ofResident,
  needs(149, ({ fields, project }) => {
    const resident = residentOf(project, fields.staff_id)
    const refunds = newestFirst(entriesOf(project, 'refund', { ...fields, resident }))
    const { rows, total_count: count } = page(refunds, fields, ({ id, create_at, money }) => ({
      id,
      trade_type: '消费退款',
      amount: money,
      create_at,
    }))
    return { rows, count }
  }),
)

/** Pays an order back, to the balance or the way it was paid. */
export function refundOrder(
  call: Pick<Caller, 'project' | 'operator'>,
  order: Order,
  money: number,
  channel: number,
) {
  const { resident, device } = order
  changeEntry(call.project, order, { status: 'refund' })
  return writeEntry(call, { kind: 'refund', resident, device, money, channel, order })
}

/** What the capital flow tells of an order that was paid back. */
export function refundDetail(project: Project, id: string) {
  const refund = entryOf(project, 'refund', id)
  if (!refund) return undefined
  const { order, resident } = refund
  const { device } = order
  return {
    trade_type: '消费退款',
    title: '出账',
    amount: refund.money.toFixed(2),
    订单号: order.id,
    消费类型: uses[device.device_type][1],
    支付方式: { 0: '余额', 2: '支付宝', 3: '微信' }[order.channel],
    创建时间: order.create_at,
    结算时间: endOf(order),
    ext_user: { 姓名: resident.name, 手机号: resident.phone, 消费时长: `${order.seconds + 12}秒` },
    ext_device: { 设备名称: device.device_name, 设备编号: device.device_id },
  }
}

const remarks = ['进水超时', '门锁故障，衣物未取出', '排水异常', '设备启动后断电']

/** The last orders of some washers and dryers. */
const unusualOrdersOf = perProject('unusual orders', (dice, project) => {
  const devices = new Set(some(dice, isQuiet(project) ? 0 : 5, devicesOf(project).filter(isLaundry)))
  const lastOf = [...devices].flatMap(device => {
    const period = { start: daysAgo(4), end: daysAgo(0), devices: [device] }
    return newestFirst(entriesOf(project, 'order', period)).slice(0, 1)
  })
  return lastOf.map((order, at) => ({ order, remarks: remarks[at % remarks.length] }))
})

answer('listconsumeunusualorder', { page_index: whole, page_size: whole }, ({ fields, project }) => {
  const unusual = unusualOrdersOf(project)
  const { rows, total_count: count } = page(unusual, fields, ({ order, remarks }) => ({
    ...recordOf(order),
    staff_phone: order.resident.phone,
    ...placeFields(order.device.place),
    finished_time: endOf(order),
    remarks,
  }))
  return { rows, count, total_money: sumMoney(unusual, ({ order }) => order.money) }
})
