import type { CashFlowEntry } from '@/api/cash-flow'
import { flowAmount } from '@/components/flow-entries'
import { flowIcon } from '@/components/flow-icons'
import type { RecordCard } from '@/components/record'

/** The card for an entry in the list of the capital flow. */
export const flowCard = (entry: CashFlowEntry): RecordCard => ({
  title: entry.trade_type,
  icon: flowIcon(entry.trade_type),
  status: flowAmount(entry),
  rows: [
    { label: '交易渠道', value: entry.channel },
    { label: '支付时间', value: entry.create_at },
    { label: '账户信息', value: entry.staff_phone },
  ],
})
