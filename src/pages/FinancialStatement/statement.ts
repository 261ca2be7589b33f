// Loads the financial report of a period, and defines the lines of the statement.
import { GetFinancialAjaxQuery, type FinancialReport } from '@/api/financial-statement'
import type { Period } from '@/api/home'
import { useAsyncData } from '@/components/useAsyncData'
import type { ReportLine } from '@/components/charts/report'
import { onLateReturn } from '@/platform/page'
import { EnumPermissionNames } from '@/utils/permissions'
import { toRecord } from '@/utils/values'

export type Report = Partial<FinancialReport>

/** A period, with the index of its preset. -1: the operator has chosen the dates. */
export interface PeriodWithPreset extends Period {
  preset: number
}

/** Loads the report for a period. While that is empty, nothing is loaded. */
export function useReport(period: Period | (() => Period)) {
  const report = useAsyncData(
    async (query: Period) => toRecord<FinancialReport>(await GetFinancialAjaxQuery(query)),
    period,
    { needs: EnumPermissionNames.财务报表查询, when: ({ end }) => !!end },
  )
  onLateReturn(report.reload)
  return report
}

/** `withReduction` adds the random discounts, which are only shown to the manufacturer's own staff. */
export const income = (withReduction: boolean): ReportLine<Report>[] => [
  { name: '总充值金额(元)', amountOf: report => report.TotalRechargeValue },
  { name: '优惠券出售总额(元)', amountOf: report => report.TotalCashCouponMoney },
  { name: '即时支付总额(元)', amountOf: report => report.TotalInstantPaymentMoney },
  { name: '免密支付金额(元)', amountOf: report => report.TotalInstantWithholdMoney },
  { name: '押金总额(元)', amountOf: report => report.TotalDeposit },
  ...(withReduction
    ? [{ name: '随机立减券总额(元)', amountOf: (report: Report) => report.random_reduction_money }]
    : []),
]

export const expenditure: ReportLine<Report>[] = [
  { name: '优惠券退款总额(元)', amountOf: report => report.TotalCashCouponRefundMoney },
  { name: '已提现总额(元)', amountOf: report => report.TotalCashRefund },
  { name: '退卡总额(元)', amountOf: report => report.TotalRefundMoney },
  { name: '退还押金总额(元)', amountOf: report => report.TotalRefundDeposit },
]
