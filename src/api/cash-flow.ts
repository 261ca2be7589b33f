// The capital flow: all payments to and from residents, and their totals.
import { call, type Paging } from './call'

/**
 * An entry of the capital flow. Most fields have Chinese names for display, and some are grouped in objects such as
 * `ext_user`. Which ones exist depends on `trade_type`.
 */
export interface CashFlowEntryDetail {
  trade_type: string
  title?: string
  /** In yuan. */
  amount: number | string
  [field: string]: unknown
}

/** `date` is the `create_at` of the entry in the list. */
export const GetCashFlowDetail = call<{ id: string; date: string }, CashFlowEntryDetail>('cashFlowDetail')

export interface ChannelAmount {
  /** "微信", "支付宝" … */
  name: string
  value: number
}

/** The totals of a period, in yuan. */
export interface CashFlowOverview {
  on_line: {
    total_income: number
    total_expenditure: number
    items_income: ChannelAmount[]
    items_expenditure: ChannelAmount[]
  }
}

/** `range` contains the start and the end, separated by "~", with or without spaces. */
export const GetCashFlow = call<{ range: string }, CashFlowOverview | '[]'>('cashFlow', {
  numbers: { total_income: Number, total_expenditure: Number, value: Number },
})

export interface CashFlowEntry {
  id: string | number
  trade_type: string
  channel: string
  /** In yuan. Positive even if it was paid out. */
  amount: number
  create_at: string
  staff_phone: string
}

interface CashFlowFilters {
  /** A time, or a whole day. */
  start_time: string
  end_time: string
  /** Both filters take the displayed name. Empty: all. */
  trade_type: string
  channel: string
  trade_no_or_out_trade_no: string
  line_type: '线上' | ''
  /** "入账" (income) or "出账" (expenses). Empty: both. */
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
