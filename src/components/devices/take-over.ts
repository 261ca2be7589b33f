// For the `patch` of a list of devices: what was done with one on its own page shows there, too, and its row stays where
// it was.
import type { DeviceRow } from '@/api/device'

/** `stays`: whether the device, as it is now, still belongs there. */
export function takeOver<Row extends object>(
  list: { rows: Row[]; drop(row: Row): void },
  changed: object,
  stays: (device: DeviceRow) => boolean,
) {
  const { device_id } = changed as Partial<DeviceRow>
  const row = list.rows.find(row => 'device_id' in row && row.device_id === device_id)
  if (!row) return true
  const device = { ...row, ...changed }
  if (stays(device as Row & DeviceRow)) list.rows = list.rows.map(each => (each === row ? device : each))
  else list.drop(row)
  return true
}
