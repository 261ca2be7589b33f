// For financial reports. A page defines the lines of its report, `withAmounts` gets their amounts from the response,
// and `FinancialStatementChart` draws them. See `src/pages/FinancialStatement` for an example.
import { toCents } from '@/utils/money'

/** Defines a line of a report: its name, and how to get its amount from the response. */
export interface ReportLine<Report> {
  name: string
  amountOf: (report: Report) => number | undefined
}

/** A line with its amount. */
export interface LineAmount {
  name: string
  amount: number
  /** The formatted amount. */
  text: string
}

/** Gets the amounts of the lines from a report. Missing ones count as 0. */
export const withAmounts = <Report>(
  lines: ReportLine<Report>[],
  report: Report,
  format: (amount: number) => string,
): LineAmount[] =>
  lines.map(({ name, amountOf }) => {
    const amount = amountOf(report) || 0
    return { name, amount, text: format(amount) }
  })

/** The sum of the amounts in yuan. Each is rounded to cents first, so that the sum matches the amounts on the page. */
export const totalOf = (parts: LineAmount[]) =>
  toCents(parts.reduce((sum, { amount }) => sum + toCents(amount), 0))
