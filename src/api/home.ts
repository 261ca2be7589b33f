// The figures of the home page. Several of them also stand on the pages of their own features.
import { call } from './call'

/** Times as "2024-03-31 08:30:00". */
export interface Period {
  start: string
  end: string
}

export interface HomeContent {
  work_order: { untreat_repair_count: number; untreat_complaint_count: number }
}

/** What was consumed on one day; money in yuan. */
export interface ConsumeDay {
  date_time: string
  money: number
  count: number
}

/** Money in yuan. */
export interface FinancialOverview {
  total_consume_money: number
  total_recharge_money: number
  total_recharge_count: number
  /** Withdrawals that wait to be paid out. */
  total_wait_cash_refund_money: number
}

export interface StaffCounts {
  total_count: number
  /** Those who have left. */
  inactive_count: number
  consume_count: number
}

export const GetHomeContent = call<{ user_role: 'admin' | 'operate' }, HomeContent>('gethomecontent')

export const GetFinancialOverview = call<Period, FinancialOverview>('financialOverview')

export const GetStaffAnalysisBalance = call<object, { total_balance: number }>('staffAnalysisBalance')

export const GetStaffAnalysisCount = call<{ status: '0,1'; page_index: 1; page_size: 1 }, StaffCounts>(
  'staffAnalysisCount',
)

export const GetConsumetrend = call<
  Period & { deviceType: number; business_mode: 5; consume_type: 'all' },
  ConsumeDay[]
>('getconsumetrend')

export const GetConsumeOverview = call<
  Period & {
    consume_type: 'all'
    building_id: string
    floor_id: string
    room_id: string
    device_type?: string
  },
  Record<'consume_count' | 'consume_money' | 'consume_refund_count' | 'consume_refund_money', number>
>('getconsumeoverview')

export const GetRechargeOverview = call<Period, { recharge_money: number; recharge_count: number }>(
  'getrechargeoverview',
)

/** New and active residents, by day or month. */
export const GetNewStaffrend = call<
  Period,
  { new_staff_trend: { count: number }[]; active_staff_trend: { time: string; count: number }[] }
>('getnewstafftrend')
