// Withdrawals: residents apply for a refund of their balance, and operators approve or reject it. Money is in yuan.
import { call, type Paging } from './call'
import type { Period } from './home'

export interface WithdrawApply {
  id: string
  staff_name?: string
  phone?: string
  staff_status: number
  balance: number
  refund_money: number
  /** 1: waiting, 2: paid, 3: rejected, 4: cancelled. */
  status: number
  /** How the operator answered. */
  type: number
  /** 1: paid by transfer, 2: refunded from earlier top-ups. */
  refund_method: number | null
  /** The account that receives the money. */
  alipay_account?: string
  alipay_account_real_name?: string
  create_at: string
  finish_at?: string
  finish_by_name?: string
  finish_desc?: string
  /** The refunded top-ups: a list of `RefundEntry` as JSON text. */
  refund_info?: string | null
}

/** A top-up, and how much of it was refunded. */
export interface RefundEntry {
  /** 2: Alipay, 3: WeChat. Anything else: a bank. */
  refund_channel: number
  order_id: string
  out_trade_no?: string
  buyer_logon_id?: string
  out_merchant_id?: string
  recharge_value: number | string
  refund_money: number | string
}

const application = {
  staff_status: Number,
  balance: Number,
  refund_money: Number,
  status: Number,
  type: Number,
  refund_method: Number,
}

/** If both are empty, there is no limit. */
export interface Times {
  start_time: string
  end_time: string
}

/** -1 means all. */
export interface WithdrawFilters extends Times {
  status: number
  type: number
  refund_method?: number
  staff_name: string
  phone: string
}

/** The totals by status. Each application is only counted in one of them; `pend` contains those that are waiting. */
export type WithdrawData = Record<string, { total_money: number; total_count: number } | undefined>

export const GetDepositData = call<Times, WithdrawData>('getDepositData', {
  numbers: { total_money: Number, total_count: Number },
})
export const GetDepositList = call<WithdrawFilters & Paging, { rows: WithdrawApply[]; count: number }>(
  'getDepositList',
  { numbers: { ...application, count: Number } },
)
export const GetDepositListDetail = call<{ id: string }, WithdrawApply>('getDepositListDetail', {
  numbers: application,
})

/** The amounts paid out on each day. */
export const GetWithdrawStatistics = call<
  Period,
  { FinishDate: string; TotalRefundMoney: number; TotalCount: number }[]
>('withdrawStatstics', { numbers: { TotalRefundMoney: Number, TotalCount: Number } })

/** An operator's answer to an application. */
export interface WithdrawAnswer {
  id: string
  /** 2: approved, 3: rejected. */
  status: 2 | 3
  /** 1: paid by hand, 2: refunded the way it was paid, 4: rejected. */
  type: 1 | 2 | 4
  desc: string
  systemUserId: string
}

export const DepositApplyResult = call<WithdrawAnswer>('depositApplyResult')
