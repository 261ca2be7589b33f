// The entries of the capital flow, as shown by the app and by the dashboard.
import type { CashFlowEntry } from '@/api/cash-flow'
import { toCents } from '@/utils/money'
import { totalFigure, type Figure } from './figures'
import { isMissing, withUnit } from './record'

/** An id can occur more than once, but not with the same time. */
export const flowKey = ({ id, create_at }: CashFlowEntry) => `${id} ${create_at}`

const expenseTypes = ['提现退款', '提现转账', '优惠券退款', '退卡', '退押', '消费退款']

/** Adds the sign, which the servers leave out. With `withPlus` set, income gets a "+". */
export function flowAmount({ trade_type, amount }: CashFlowEntry, withPlus = false) {
  const text = withUnit(amount, ' 元', String)
  if (isMissing(amount)) return { text }
  if (expenseTypes.includes(trade_type)) return { text: '-' + text, color: 'var(--red)' }
  // A profit share has left the project, so it must not look like income.
  if (!withPlus || trade_type === '分账支出') return { text }
  return { text: '+' + text, color: 'var(--green)' }
}

type FlowList = Parameters<typeof totalFigure>[0] & {
  reply: { income?: number; income_count?: number; expenditure?: number; expenditure_count?: number }
}

/** Total income and expenses, and the number of entries. */
export function flowTotals(list: FlowList): Figure[] {
  const total = totalFigure(list)
  const isEmpty = list.finished && !list.rows.length
  const figure = (name: string, color: string, money = 0, count = isEmpty ? 0 : undefined) => ({
    ...total(isMissing(count) ? name : `${name} ${count} 笔`, toCents(money) || 0, color),
    unit: '元',
  })
  const { income, income_count, expenditure, expenditure_count } = list.reply
  return [
    figure('收入', 'var(--green)', income, income_count),
    figure('支出', 'var(--red)', expenditure, expenditure_count),
  ]
}
