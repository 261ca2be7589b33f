import { call, type Paging } from './call'

/**
 * One entry of the capital flow. Most of its fields go by the names that people read, some of them in blocks such as
 * `ext_user`; which there are depends on `trade_type`.
 */
export interface CashFlowEntryDetail {
  trade_type: string
  title?: string
  /** In yuan. */
  amount: number | string
  [field: string]: unknown
}

/** `date` is the entry's `create_at`, as the list gave it. */
export const GetCashFlowDetail = call<{ id: string; date: string }, CashFlowEntryDetail>('cashFlowDetail')

export interface ChannelAmount {
  /** "微信", "支付宝" … */
  name: string
  value: number
}

/** Of a period, in yuan. */
export interface CashFlowOverview {
  on_line: {
    total_income: number
    total_expenditure: number
    items_income: ChannelAmount[]
    items_expenditure: ChannelAmount[]
  }
}

/** The two ends of a `range` stand around a "~", with or without blanks. */
export const GetCashFlow = call<{ range: string }, CashFlowOverview | '[]'>('cashFlow', {
  numbers: { total_income: Number, total_expenditure: Number, value: Number },
})

export interface CashFlowEntry {
  id: string | number
  trade_type: string
  channel: string
  /** In yuan, above 0 also where it was paid out. */
  amount: number
  create_at: string
  staff_phone: string
}

interface CashFlowFilters {
  /** Times, or days that count whole. */
  start_time: string
  end_time: string
  /** Both by their names; empty for all. */
  trade_type: string
  channel: string
  trade_no_or_out_trade_no: string
  line_type: '线上' | ''
  /** "入账" or "出账"; empty for both. */
  direction?: string
}

export const GetCashFlowList = call<
  CashFlowFilters & Paging,
  | {
      rows: CashFlowEntry[]
      income: number
      income_count: number
      expenditure: number
      expenditure_count: number
    }
  | '[]'
>('cashFlowList', {
  numbers: {
    amount: Number,
    income: Number,
    income_count: Number,
    expenditure: Number,
    expenditure_count: Number,
  },
})
