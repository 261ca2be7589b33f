// For financial reports. A page defines the lines of its report, `partsOf` gets their amounts from the response, and
// `FinancialStatementChart` draws them. See `src/pages/FinancialStatement` for an example.
import { toCents } from '@/utils/money'

/** Defines a line of a report: its name, and how to get its amount from the response. */
export interface Line<Report> {
  name: string
  of: (report: Report) => number | undefined
}

/** A line with its amount. */
export interface Part {
  name: string
  amount: number
  /** The formatted amount. */
  text: string
}

/** Gets the amounts of the lines from a report. Missing ones count as 0. */
export const partsOf = <Report>(
  lines: Line<Report>[],
  report: Report,
  write: (amount: number) => string,
): Part[] =>
  lines.map(({ name, of }) => {
    const amount = of(report) || 0
    return { name, amount, text: write(amount) }
  })

/** The sum of the amounts in yuan. Each is rounded to cents first, so that the sum matches the amounts on the page. */
export const totalOf = (parts: Part[]) => toCents(parts.reduce((sum, { amount }) => sum + toCents(amount), 0))
