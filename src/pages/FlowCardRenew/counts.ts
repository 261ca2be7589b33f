import { GetRenewOrderStatus } from '@/api/renewal'
import { toList } from '@/utils/values'

/** Returns the number of devices in each state. 4: renewed, 9: abandoned. */
export async function countStates(query: Parameters<typeof GetRenewOrderStatus>[0]) {
  const counts = toList<{ status: number; total_count: number }>(await GetRenewOrderStatus(query))
  return Object.fromEntries(counts.map(({ status, total_count }) => [status, total_count])) as {
    [status: number]: number | undefined
  }
}
