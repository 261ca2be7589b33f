import type { RenewTypeStatistics } from '@/api/renewal'
import { toCents, yuan } from '@/utils/money'

/** What was paid, and for how many devices. Amounts are rounded before they are added: the sum is that of the table. */
export function totalsOf(payList: RenewTypeStatistics[]) {
  const sum = (figure: (row: RenewTypeStatistics) => number) =>
    payList.reduce((total, row) => total + (figure(row) || 0), 0)
  return {
    amount: yuan(sum(({ total_money }) => toCents(total_money))),
    devices: sum(({ total_count }) => total_count),
  }
}
