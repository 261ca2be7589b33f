import type { CashFlowEntry } from '@/api/cash-flow'
import { flowIcon } from '@/components/flow-icons'
import type { RecordCard } from '@/components/record'

/** Their amounts come without a sign. */
const paidOut = ['提现退款', '提现转账', '优惠券退款', '退卡', '退押', '消费退款']

/** An entry of the capital flow, as its list shows it. */
export function flowCard({ trade_type, channel, create_at, staff_phone, amount }: CashFlowEntry): RecordCard {
  const isOut = paidOut.includes(trade_type)
  return {
    title: trade_type,
    icon: flowIcon(trade_type),
    status: { text: `${isOut ? '-' : ''}${amount} 元`, color: isOut ? 'var(--red)' : undefined },
    rows: [
      { label: '交易渠道', value: channel },
      { label: '支付时间', value: create_at },
      { label: '账户信息', value: staff_phone },
    ],
  }
}
