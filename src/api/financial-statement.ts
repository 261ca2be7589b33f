// The financial report of a period, and the revenue of each day.
import { call, type NumberFields } from './call'
import type { Period } from './home'

const totals = {
  TotalIncome: Number,
  /** Negative if more was deducted from balances than was topped up. */
  TotalRechargeValue: Number,
  TotalCashCouponMoney: Number,
  TotalInstantPaymentMoney: Number,
  TotalInstantWithholdMoney: Number,
  TotalDeposit: Number,
  random_reduction_money: Number,
  TotalCashCouponRefundMoney: Number,
  TotalCashRefund: Number,
  TotalRefundMoney: Number,
  TotalRefundDeposit: Number,
  TotalWaitCashRefund: Number,
  /** The number of orders. */
  TotalConsumeCount: Number,
}
const topUps = { alipay: Number, wechat: Number, abc: Number, artificial: Number }
const coupons = {
  alipay_pay_money: Number,
  alipay_applet_pay_money: Number,
  wechat_pay_money: Number,
  wechat_applet_pay_money: Number,
  bank_card_pay_money: Number,
  artificial_pay_money: Number,
}
const consumption = {
  total_money: Number,
  total_from_balance: Number,
  total_from_coupon: Number,
  total_from_pay: Number,
  total_from_withhold: Number,
  total_money_by_bathing: Number,
  total_money_by_drinking: Number,
  total_money_by_blowing: Number,
  total_money_by_washing: Number,
  total_money_by_shoe: Number,
  total_money_by_dryer: Number,
  total_money_by_retail: Number,
  total_finished_count: Number,
  total_refund_count: Number,
  total_waiting_pay_count: Number,
  total_prepare_pay_count: Number,
}

/** The income, expenses and orders of a project during a period. Money is in yuan. */
export interface FinancialReport extends NumberFields<typeof totals> {
  RechargeAmount: NumberFields<typeof topUps>
  cash_coupon: NumberFields<typeof coupons>
  consume_record: NumberFields<typeof consumption>
}

export const GetFinancialAjaxQuery = call<Period, FinancialReport>('financialajaxquery', {
  numbers: { ...totals, ...topUps, ...coupons, ...consumption },
})

/** The figures of one day. Money is in yuan. */
export interface DailyRevenueRow {
  date: string
  income: number
  /** A negative number. */
  disburse: number
}

export const GetDailyRevenue = call<Period, DailyRevenueRow[]>('dailyRevenue', {
  numbers: { income: Number, disburse: Number },
})
