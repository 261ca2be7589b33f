import type { RenewTypeStatistics } from '@/api/renewal'
import { toCents, yuan } from '@/utils/money'
import { sumOf } from '@/utils/values'

/**
 * Returns the amount that was paid, and the number of devices. Rounds the prices before adding them, so that the sum
 * matches the table.
 */
export const receiptTotals = (payList: RenewTypeStatistics[]) => ({
  amount: yuan(sumOf(payList, ({ total_money }) => toCents(total_money))),
  devices: sumOf(payList, ({ total_count }) => total_count),
})
