import type { RenewTypeStatistics } from '@/api/renewal'
import { toCents, yuan } from '@/utils/money'
import { sumOf } from '@/utils/values'

/** What was paid, and for how many devices. Amounts are rounded before they are added: the sum is that of the table. */
export const totalsOf = (payList: RenewTypeStatistics[]) => ({
  amount: yuan(sumOf(payList, ({ total_money }) => toCents(total_money))),
  devices: sumOf(payList, ({ total_count }) => total_count),
})
