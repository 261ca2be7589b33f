// The statistics on the home page. Some are also shown on other pages.
import { call, type NumberFields } from './call'
import type { PlaceIds } from './device'

/** Times look like "2024-03-31 08:30:00". */
export interface Period {
  start: string
  end: string
}

export interface HomeContent {
  work_order: { untreat_repair_count: number; untreat_complaint_count: number }
}

/** The consumption on one day. Money is in yuan. */
export interface ConsumeDay {
  date_time: string
  money: number
  count: number
}

const finances = {
  total_consume_money: Number,
  total_recharge_money: Number,
  total_recharge_count: Number,
  /** Withdrawals that still have to be paid out. */
  total_wait_cash_refund_money: Number,
}
/** Money in yuan. */
export type FinancialOverview = NumberFields<typeof finances>

const staff = {
  total_count: Number,
  /** Residents who have left. */
  inactive_count: Number,
  consume_count: Number,
}
export type StaffCounts = NumberFields<typeof staff>

export const GetHomeContent = call<{ user_role: 'admin' | 'operate' }, HomeContent>('gethomecontent', {
  numbers: { untreat_repair_count: Number, untreat_complaint_count: Number },
})

export const GetFinancialOverview = call<Period, FinancialOverview>('financialOverview', {
  numbers: finances,
})

export const GetStaffAnalysisBalance = call<object, { total_balance: number }>('staffAnalysisBalance', {
  numbers: { total_balance: Number },
})

export const GetStaffAnalysisCount = call<{ status: '0,1'; page_index: 1; page_size: 1 }, StaffCounts>(
  'staffAnalysisCount',
  { numbers: staff },
)

export const GetConsumeTrend = call<
  Period & Partial<PlaceIds> & { deviceType: number | string; business_mode: 5; consume_type: 'all' },
  ConsumeDay[]
>('getconsumetrend', { numbers: { money: Number, count: Number } })

/** The consumption on some services only. `consume_types` contains their codes, separated by commas. */
export const GetConsumeDays = call<
  Period & { consume_types: string; business_mode: 5 },
  (ConsumeDay & { refund_money: number })[]
>('getconsumetrend', { numbers: { money: Number, count: Number, refund_money: Number } })

const consumption = {
  consume_count: Number,
  consume_money: Number,
  consume_refund_money: Number,
}
export type ConsumeOverview = NumberFields<typeof consumption>
export const GetConsumeOverview = call<
  Period & Partial<PlaceIds> & { consume_type: 'all'; device_type: number | string },
  ConsumeOverview
>('getconsumeoverview', { numbers: consumption })

export const GetRechargeOverview = call<Period, { recharge_money: number; recharge_count: number }>(
  'getrechargeoverview',
  { numbers: { recharge_money: Number, recharge_count: Number } },
)

/** The number of newly registered and of consuming residents, day by day. */
export interface StaffTrend {
  new_staff_trend: { count: number }[]
  active_staff_trend: { time: string; count: number }[]
}
export const GetNewStaffTrend = call<Period, StaffTrend>('getnewstafftrend', { numbers: { count: Number } })
