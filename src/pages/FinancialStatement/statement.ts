// Loads the financial report of a period, and defines the lines of the statement.
import { GetFinancialAjaxQuery, type FinancialReport } from '@/api/financial-statement'
import type { Period } from '@/api/home'
import { fetched } from '@/components/fetched'
import type { Line } from '@/components/charts/report'
import { onLateReturn } from '@/platform/page'
import { EnumPermissionNames } from '@/utils/permissions'
import { toRecord } from '@/utils/values'

export type Report = Partial<FinancialReport>

/** A period, with the index of its preset. -1: the operator has chosen the dates. */
export interface ChosenPeriod extends Period {
  preset: number
}

/** Loads the report for a period. While that is empty, nothing is loaded. */
export function useReport(period: Period | (() => Period)) {
  const report = fetched(
    async (asked: Period) => toRecord<FinancialReport>(await GetFinancialAjaxQuery(asked)),
    period,
    { needs: EnumPermissionNames.财务报表查询, when: ({ end }) => !!end },
  )
  onLateReturn(report.reload)
  return report
}

/** `withReduction` adds the random discounts, which are only shown to the manufacturer's own staff. */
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
