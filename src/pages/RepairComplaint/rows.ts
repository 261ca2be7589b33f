// The rows of the page: the number of open work orders for each device type.
import type { RepairTypeCount } from '@/api/work-order'
import { EnumDeviceType } from '@/utils/devices'
import { sumOf } from '@/utils/values'

/** The device type of the first row, which is the sum of all types, including those without a row. */
export const ALL = -1
const types = [ALL, 0, 2, 4, 5, 3, 8, 9, 1, 62, 7]

/** With `isFolded`, omits device types without open work orders. If there are none at all, the first row remains. */
export function rowsOf(counts: RepairTypeCount[], isFolded: boolean) {
  const rows = types.map(device_type => {
    const sameType = device_type === ALL ? counts : counts.filter(count => count.device_type === device_type)
    return {
      device_type,
      name: EnumDeviceType[device_type],
      untreat: sumOf(sameType, ({ untreat }) => untreat),
      handling: sumOf(sameType, ({ handling }) => handling),
    }
  })
  const rowsWithOrders = rows.filter(({ untreat, handling }) => untreat || handling)
  if (!isFolded) return rows
  return rowsWithOrders.length ? rowsWithOrders : rows.slice(0, 1)
}
