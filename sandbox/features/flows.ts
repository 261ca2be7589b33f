// The capital flow: all money that a project receives or pays out.
import type { Project } from '../data'
import { entriesOf, paidTopUps, type Entry, type Query } from './books'
import { deductionsOf, endOf, isPaidDirectly, uses } from './orders'
import { numberOf, paymentOf } from './top-ups'

/** An entry of the capital flow. Money that only moves to or from a balance within the project isn't part of it. */
interface Flow {
  id: string
  create_at: string
  trade_type: string
  /**
   * The display name. The number of the channel is still available as `entry.channel`.
   */
  channel: string
  /** In yuan. Positive even if it was paid out. */
  money: number
  /**
   * The only sign of the direction, since `money` has none.
   */
  isIncome: boolean
  /**
   * The source of the flow, from which `detailOf` takes the resident, the operator and the fields
   * that only one kind of entry has.
   */
  entry: Entry
}

/**
 * Must contain each channel that an entry can have, because `flowOf` looks names up without a
 * fallback.
 */
const channelNames: Record<number, string> = {
  0: '余额',
  1: '人工',
  2: '支付宝',
  3: '微信',
  6: '农行',
  9: '优惠券',
}
/**
 * Refunds to the balance or as a coupon stay within the project, so `flowsOf` skips them.
 */
const leavesProject = ({ channel }: Entry) => channel !== 0 && channel !== 9

/**
 * Refunded coupons and deposits have negative amounts, so the sign is dropped by default: -20
 * becomes 20 with `isIncome` false. Orders pass their own amount, because only a part of their
 * price may be a flow.
 */
function flowOf(entry: Entry, trade_type: string, isIncome: boolean, money = Math.abs(entry.money)): Flow {
  const { id, create_at, channel } = entry
  return { id, create_at, trade_type, channel: channelNames[channel], money, isIncome, entry }
}

/**
 * Doesn't check whether the money leaves the project. `flowsOf` does that before the call, and
 * other callers have to decide it themselves.
 */
export const flowOfRefund = (refund: Entry<'refund'>) => flowOf(refund, '消费退款', false)

/**
 * Yields the flows lazily and grouped by kind, not by time across the kinds. A caller that needs
 * them in order of time has to sort them.
 */
export function* flowsOf(project: Project, query: Query): Generator<Flow> {
  for (const topUp of paidTopUps(project, query)) if (topUp.money > 0) yield flowOf(topUp, '充值', true)
  for (const coupon of entriesOf(project, 'coupon', query))
    yield coupon.money > 0 ? flowOf(coupon, '优惠券购买', true) : flowOf(coupon, '优惠券退款', false)
  // Orders paid from the balance are skipped, since that money already came in as a top-up. For
  // the others, only the part that was paid or withheld counts: with 3 yuan paid directly and 2
  // from a coupon, the flow is 3.
  for (const order of entriesOf(project, 'order', query)) {
    if (!isPaidDirectly(order)) continue
    const { deduct_from_pay, deduct_from_withhold } = deductionsOf(order)
    yield flowOf(order, '消费转账', true, deduct_from_pay + deduct_from_withhold)
  }
  for (const refund of entriesOf(project, 'refund', query))
    if (leavesProject(refund)) yield flowOfRefund(refund)
  for (const withdrawal of entriesOf(project, 'withdrawal', query))
    yield flowOf(withdrawal, withdrawal.isTransfer ? '提现转账' : '提现退款', false)
  for (const deposit of entriesOf(project, 'deposit', query))
    yield deposit.money > 0 ? flowOf(deposit, '押金', true) : flowOf(deposit, '退押', false)
  for (const cardReturn of entriesOf(project, 'cardReturn', query)) yield flowOf(cardReturn, '退卡', false)
}

/** The numbers by which an entry can be found: that of the order and, for a top-up, that of the payment. */
export function numbersOf(entry: Entry) {
  // The order matters, because `detailOf` reads the first as the number of the order and the
  // second as that of the payment. Other kinds have no second number.
  if (entry.kind === 'topUp') return [numberOf(entry), paymentOf(entry)]
  // A refund has the number of its order, so a search for that number matches both.
  if (entry.kind === 'refund') return [entry.order.id]
  // Coupon numbers have a prefix: the coupon with the id 12 is found as YHQ12.
  return [entry.kind === 'coupon' ? `YHQ${entry.id}` : entry.id]
}

const longCouponName = '新生入学洗浴、洗衣、饮水三合一优惠券（含国际交流中心）'

/** Returns the details of an entry. Most fields have Chinese names for display. */
export function detailOf({ trade_type, channel, money, isIncome, entry }: Flow) {
  const { id, create_at, resident, operator } = entry
  // A string with two decimals, so 5 is shown as 5.00.
  const amount = money.toFixed(2)
  const [number, payment] = numbersOf(entry)
  const person = { 姓名: resident.name, 手机号: resident.phone }
  const balance = { 账户余额: resident.balance }
  const handledBy = { 经办人: operator?.name ?? '' }
  // Common to all kinds. `amount` is that of the flow, so for an order it can be less than the
  // price.
  const head = { trade_type, title: isIncome ? '入账' : '出账', amount }
  // Only for deposits and returned cards, which are about the card itself.
  const card = { 云卡编号: resident.cloud_card_id, ext_user: { ...person, ...handledBy } }
  switch (entry.kind) {
    case 'topUp':
      return {
        ...head,
        订单号: number,
        充值时间: create_at,
        充值方式: channel,
        ext_user: { ...person, 楼栋信息: resident.place?.building.name ?? '', ...balance },
        ext_mgr: { 交易号: payment, ...handledBy },
      }
    // Sales and refunds of coupons are the same kind of entry, so `isIncome` decides which fields
    // follow.
    case 'coupon':
      return {
        ...head,
        券编号: number,
        券名称: longCouponName,
        券面额: amount,
        ext_user: {
          ...person,
          获取途径: '用户购买',
          使用范围: '洗浴、洗衣、饮水',
          使用期限: '领取后 90 天内有效',
        },
        ...(isIncome
          ? {
              支付方式: channel,
              支付时间: create_at,
              ext_info: { 赠品: '沐浴露 250ml', 赠品领取状态: '已领取', 赠品领取时间: create_at },
            }
          : {
              退款方式: channel,
              退款时间: create_at,
              ext_mgr: { 处理人: '刘会计', 处理备注: '用户未使用，申请退款' },
            }),
      }
    // Here, `channel` is the number of the channel, while 提现类型 has its name. Channel 1 is the
    // manual one and counts as offline.
    case 'withdrawal':
      return {
        ...head,
        channel: entry.channel,
        提现姓名: resident.name,
        提现账户: resident.alipay_account,
        提现时间: create_at,
        提现类型: channel,
        提现方式: entry.channel === 1 ? '线下提现' : '线上提现',
        ext_user: { ...person, 用户状态: '正常', ...balance },
        ext_mgr: { 处理时间: create_at, 处理人: operator?.name ?? '', 处理备注: '' },
        ext_info: entry.isTransfer
          ? { 商户订单号: id, 支付宝交易号: '', 退款金额: amount }
          : {
              原充值订单号: '',
              原支付宝交易号: `42000${id}`,
              充值金额: '50.00',
              退款金额: amount,
            },
      }
    case 'order':
    case 'refund': {
      // A refund shows the device, times, deductions and payment method of its order. Only the
      // head, with the amount, is about the refund itself.
      const order = entry.kind === 'refund' ? entry.order : entry
      const { device, seconds } = order
      const { deduct_from_balance, deduct_from_coupon } = deductionsOf(order)
      // The address joins the names of the building, floor and room, in the order in which they
      // are stored in `place`. It is empty for a device without a place.
      return {
        ...head,
        订单号: number,
        消费类型: uses[device.device_type].name,
        支付方式: channelNames[order.channel],
        创建时间: order.create_at,
        结算时间: endOf(order),
        ext_user: { ...person, 冻结金额: '5.00', 消费时长: `${seconds + 12}秒`, 消费渠道: '微信消费' },
        ext_money: {
          计费方式: '计量',
          余额扣费: deduct_from_balance,
          优惠券扣费: deduct_from_coupon,
          ...balance,
        },
        ext_device: {
          设备名称: device.device_name,
          设备编号: device.device_id,
          设备类型: `${uses[device.device_type].name}设备`,
          设备地址: Object.values(device.place ?? {})
            .map(({ name }) => name)
            .join(' / '),
        },
      }
    }
    case 'deposit':
      return {
        ...head,
        ...card,
        ...(isIncome ? { 支付时间: create_at, 支付方式: channel } : { 退押时间: create_at }),
      }
    // This `ext_user` replaces the one from `card` as a whole, so the person and the operator have
    // to be spread into it again.
    case 'cardReturn':
      return {
        ...head,
        ...card,
        退卡时间: create_at,
        ext_user: { ...card.ext_user, 退卡前余额: amount },
      }
  }
}

/** For tests: the details of a payment to a business partner. The projects of the sandbox have no such entries. */
export const payout = {
  trade_type: '分账支出',
  amount: '48.50',
  trade_no: 'FZ202603020000077',
  order_type: '充值分账',
  create_at: '2026-03-02 12:00:00',
  channel: '支付宝',
  account: '滨江水务有限公司',
  order_amount: '50.00',
}
