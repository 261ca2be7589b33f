// What the financial statement is made of.
import type { FinancialReport } from '@/api/financial-statement'
import type { Line } from '@/components/report'

/** One of the usual periods by its position, or with -1 the operator's own. */
export interface ChosenPeriod {
  preset: number
  start: string
  end: string
}

export type Report = Partial<FinancialReport>

/** The random reduction is for the maker's own people. */
export const income = (withReduction: boolean): Line<Report>[] => [
  { name: '总充值金额(元)', of: report => report.TotalRechargeValue },
  { name: '优惠券出售总额(元)', of: report => report.TotalCashCouponMoney },
  { name: '即时支付总额(元)', of: report => report.TotalInstantPaymentMoney },
  { name: '免密支付金额(元)', of: report => report.TotalInstantWithholdMoney },
  { name: '押金总额(元)', of: report => report.TotalDeposit },
  ...(withReduction
    ? [{ name: '随机立减券总额(元)', of: (report: Report) => report.random_reduction_money }]
    : []),
]

export const expenditure: Line<Report>[] = [
  { name: '优惠券退款总额(元)', of: report => report.TotalCashCouponRefundMoney },
  { name: '已提现总额(元)', of: report => report.TotalCashRefund },
  { name: '退卡总额(元)', of: report => report.TotalRefundMoney },
  { name: '退还押金总额(元)', of: report => report.TotalRefundDeposit },
]
