import { GetRenewOrderStatus } from '@/api/renewal'
import { toList } from '@/utils/values'

/** How many devices are in each state, by its code: 4 renewed, 9 abandoned. */
export async function countStates(query: Parameters<typeof GetRenewOrderStatus>[0]) {
  const counts = toList<{ status: number; total_count: number }>(await GetRenewOrderStatus(query))
  return Object.fromEntries(counts.map(({ status, total_count }) => [status, total_count])) as {
    [status: number]: number | undefined
  }
}
