// Reports are tables of lines, each a name and the figure behind it. `partsOf` reads them, and `FinancialStatementChart`
// draws them as a ring or as bars. `src/pages/FinancialStatement` is the one to look at.
import { toCents } from '@/utils/money'

/** What is told of a report: a name, and the figure behind it. */
export interface Line<Report> {
  name: string
  of: (report: Report) => number | undefined
}

/** A line as it is drawn. */
export interface Part {
  name: string
  amount: number
  /** Stands behind the name. */
  text: string
}

/** What a report lacks counts as 0. */
export const partsOf = <Report>(
  lines: Line<Report>[],
  report: Report,
  write: (amount: number) => string,
): Part[] =>
  lines.map(({ name, of }) => {
    const amount = of(report) || 0
    return { name, amount, text: write(amount) }
  })

/** In yuan, to the cent, as the parts are. */
export const totalOf = (parts: Part[]) => toCents(parts.reduce((sum, { amount }) => sum + toCents(amount), 0))
