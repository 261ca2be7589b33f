// Loads the financial data of a project: the report of a period, and the figures of each day.
import { GetFinancialAjaxQuery, type FinancialReport } from '@/api/financial-statement'
import { GetConsumeDays, type Period } from '@/api/home'
import { GetRechargeTrend } from '@/api/recharge'
import { GetWithdrawStatistics } from '@/api/withdrawal'
import { typesForServices } from '@/utils/devices'
import { toCents } from '@/utils/money'
import type { Option } from '@/utils/options'
import { sumOf, toList, toRecord } from '@/utils/values'

/** The services that residents pay for, with their codes on the server and the device types that provide them. */
export const services: (Option<number> & { types: number[] })[] = [
  { name: '洗浴', value: 1, types: typesForServices('bath') },
  { name: '洗衣', value: 2, types: typesForServices('laundry') },
  { name: '饮水', value: 0, types: typesForServices('drinking') },
  { name: '吹风', value: 5, types: typesForServices('blower') },
  { name: '洗鞋', value: 6, types: typesForServices('shoe') },
  { name: '烘干', value: 7, types: typesForServices('dryer') },
  { name: '零售', value: 8, types: typesForServices('retail') },
]
export const codesOf = (selection: typeof services) => selection.map(({ value }) => value)
export const allServiceCodes = codesOf(services).sort()

/** The figures of a day. Money is in yuan. */
export interface Day {
  date_time: string
  money?: number
  count?: number
  refund_money?: number
}

export const readReport = async (period: Period) =>
  toRecord<FinancialReport>(await GetFinancialAjaxQuery(period))

/** Loads the consumption of each day. `codes` selects the services. */
export const readConsumption = async (period: Period, codes = allServiceCodes) =>
  toList<Day>(await GetConsumeDays({ ...period, consume_types: codes.join(), business_mode: 5 }))

export const readTopUps = async (period: Period) => toList<Day>(await GetRechargeTrend(period))

export async function readWithdrawals(period: Period) {
  const days = await GetWithdrawStatistics(period)
  return toList<(typeof days)[0]>(days).map(({ FinishDate, TotalRefundMoney, TotalCount }): Day => ({
    date_time: FinishDate,
    money: TotalRefundMoney,
    count: TotalCount,
  }))
}

type Report = Partial<FinancialReport>

export function consumptionShares({ consume_record, random_reduction_money }: Report) {
  const record = toRecord<FinancialReport['consume_record']>(consume_record)
  return {
    total: toCents(record.total_money ?? 0),
    parts: [
      { name: '余额消费', amount: record.total_from_balance },
      { name: '免密消费', amount: record.total_from_withhold },
      { name: '优惠劵消费', amount: record.total_from_coupon },
      { name: '即时支付消费', amount: record.total_from_pay },
      { name: '随机立减', amount: random_reduction_money },
    ],
  }
}

export function expenseShares(report: Report) {
  const parts = [
    { name: '余额退款', amount: report.TotalCashRefund },
    { name: '优惠劵退款', amount: report.TotalCashCouponRefundMoney },
    { name: '退卡', amount: report.TotalRefundMoney },
    { name: '退押金', amount: report.TotalRefundDeposit },
    // Some servers return expenses as negative amounts.
  ].map(({ name, amount }) => ({ name, amount: amount && Math.abs(amount) }))
  return { total: toCents(sumOf(parts, ({ amount }) => amount)), parts }
}
