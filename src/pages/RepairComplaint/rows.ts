// The open reports of a project by the type of their devices, as rows.
import type { RepairTypeCount } from '@/api/work-order'
import { EnumDeviceType } from '@/utils/devices'
import { sumOf } from '@/utils/values'

/** The first row adds up all types, also those that have none of their own. */
export const ALL = -1
const types = [ALL, 0, 2, 4, 5, 3, 8, 9, 1, 62, 7]

/** `folded` leaves out where nothing waits, but never all of them. */
export function rowsOf(counts: RepairTypeCount[], folded: boolean) {
  const rows = types.map(device_type => {
    const alike = device_type === ALL ? counts : counts.filter(count => count.device_type === device_type)
    return {
      device_type,
      name: EnumDeviceType[device_type],
      untreat: sumOf(alike, ({ untreat }) => untreat),
      handling: sumOf(alike, ({ handling }) => handling),
    }
  })
  const waiting = rows.filter(({ untreat, handling }) => untreat || handling)
  if (!folded) return rows
  return waiting.length ? waiting : rows.slice(0, 1)
}
