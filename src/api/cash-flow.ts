import { call } from './call'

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
