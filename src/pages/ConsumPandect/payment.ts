// How a consumption order was paid.
import type { ConsumeRecord, Deduction } from '@/api/order'
import type { InfoRow, RecordIcon } from '@/components/record'
import { EnumConsumeOrderStatus, EnumConsumeDeductChannel } from '@/utils/orders'
import { fixed, toList } from '@/utils/values'

/** The payment services, by `pay_channel`. */
const payChannels: Record<number, { name: string; icon: RecordIcon } | undefined> = {
  2: { name: '支付宝', icon: 'alipay' },
  3: { name: '微信', icon: 'wechat' },
  6: { name: '农行', icon: 'bank' },
}

/** Whether a payment service was used, and the payment has succeeded. */
const isPaid = ({ deduct_from_pay = 0, deduct_from_withhold = 0, use_pay = 0, ...order }: ConsumeRecord) =>
  deduct_from_pay + deduct_from_withhold + use_pay > 0 && order.pay_trade_status === 'TRADE_SUCCESS'

export const paidBy = (order: ConsumeRecord) => (isPaid(order) ? payChannels[order.pay_channel!] : undefined)

const part = (name: string, money: number) => `${name}:${fixed(money, 4)}元`

/**
 * Describes the parts of the payment: "(余额:0.5000元; 支付宝:1.0000元)". Empty if the order isn't paid yet, or if the parts
 * contradict each other.
 */
export function paymentText(order: ConsumeRecord) {
  const { deduct_from_balance: balance = 0, deduct_from_coupon: coupon = 0 } = order
  const paidAmount = (order.deduct_from_pay ?? 0) + (order.deduct_from_withhold ?? 0)
  const usesCoupon = order.use_coupon === 1
  const channel = paidBy(order)
  if ((paidAmount > 0 && !channel) || (usesCoupon ? coupon <= 0 : coupon > 0 && paidAmount <= 0)) return ''
  const parts = [
    (balance > 0 || !usesCoupon || paidAmount <= 0) && part('余额', balance),
    usesCoupon && part('优惠劵', coupon),
    paidAmount > 0 && part(channel!.name, paidAmount),
  ]
  return `(${parts.filter(Boolean).join('; ')})`
}

/** For an order that was paid by branch card: "免密" (without a password) or "记账" (entered for later payment). */
export const branchCard = ({ pay_trade_type, use_withhold }: ConsumeRecord) =>
  pay_trade_type === 'BranchCard' && use_withhold !== ''
    ? EnumConsumeOrderStatus[String(use_withhold)]
    : undefined

/** Whether an operator has checked the order. */
export const isChecked = ({ is_checked = 0 }: ConsumeRecord) => [1, 2].includes(is_checked)

const reductions = ['随机立减', '抵扣']

export const deductionsOf = ({ deduct_record }: ConsumeRecord) => toList<Deduction>(deduct_record)

/** Lists all deductions with their source and amount. */
export const deductRows = (order: ConsumeRecord): InfoRow[] =>
  deductionsOf(order).flatMap(({ channel, desc, money }) => [
    {
      label: '扣款方式：',
      value: (EnumConsumeDeductChannel[channel] ?? '') + (reductions.includes(desc) ? `(${desc})` : ''),
      icon: channel === 2 ? paidBy(order)?.icon : undefined,
    },
    { label: '扣款金额：', value: money },
  ])
