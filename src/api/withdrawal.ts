// Residents who want money of their balance back apply for it, and operators answer. Money is in yuan.
import { call, type Paging } from './call'
import type { Period } from './home'

export interface WithdrawApply {
  id: string
  staff_name?: string
  phone?: string
  staff_status: number
  balance: number
  refund_money: number
  /** 1: waits, 2: paid, 3: refused, 4: called back. */
  status: number
  /** How it was answered. */
  type: number
  /** 1: as a transfer, 2: out of earlier top-ups. */
  refund_method: number | null
  /** Where the money goes. */
  alipay_account?: string
  alipay_account_real_name?: string
  create_at: string
  finish_at?: string
  finish_by_name?: string
  finish_desc?: string
  /** JSON text: the top-ups that were paid back, `RefundEntry`s. */
  refund_info?: string | null
}

/** A top-up, and what was paid back out of it. */
export interface RefundEntry {
  /** 2: Alipay, 3: WeChat; else a bank. */
  refund_channel: number
  order_id: string
  out_trade_no?: string
  buyer_logon_id?: string
  out_merchant_id?: string
  recharge_value: number | string
  refund_money: number | string
}

const apply = {
  staff_status: Number,
  balance: Number,
  refund_money: Number,
  status: Number,
  type: Number,
  refund_method: Number,
}

/** Both empty: whenever it was. */
export interface Times {
  start_time: string
  end_time: string
}

/** -1 stands for all. */
export interface WithdrawFilters extends Times {
  status: number
  type: number
  refund_method?: number
  staff_name: string
  phone: string
}

/** Each application counts in one of the members; `pend` holds those that wait. */
export type WithdrawData = Record<string, { total_money: number; total_count: number } | undefined>

export const GetDepositData = call<Times, WithdrawData>('getDepositData', {
  numbers: { total_money: Number, total_count: Number },
})
export const GetDepositList = call<WithdrawFilters & Paging, { rows: WithdrawApply[]; count: number }>(
  'getDepositList',
  { numbers: { ...apply, count: Number } },
)
export const GetDepositListDetail = call<{ id: string }, WithdrawApply>('getDepositListDetail', {
  numbers: apply,
})

/** What was paid out, day by day. */
export const GetWithdrawStatistics = call<
  Period,
  { FinishDate: string; TotalRefundMoney: number; TotalCount: number }[]
>('withdrawStatstics', { numbers: { TotalRefundMoney: Number, TotalCount: Number } })

/** What an operator answers. */
export interface WithdrawAnswer {
  id: string
  /** 2: granted, 3: refused. */
  status: 2 | 3
  /** 1: paid by hand, 2: sent back the way it came, 4: refused. */
  type: 1 | 2 | 4
  desc: string
  systemUserId: string
}

export const DepositApplyResult = call<WithdrawAnswer>('depositApplyResult')
