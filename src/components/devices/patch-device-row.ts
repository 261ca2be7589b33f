// For the `patch` option of device lists: updates the row of a device that was changed on its own page.
import type { DeviceRow } from '@/api/device'

/** `matches` returns whether the changed device still matches the filters of the list. If not, its row is removed. */
export function patchDeviceRow<Row extends object>(
  list: { rows: Row[]; removeRow(row: Row): void },
  changedDevice: object,
  matches: (device: DeviceRow) => boolean,
) {
  const { device_id } = changedDevice as Partial<DeviceRow>
  const row = list.rows.find(row => 'device_id' in row && row.device_id === device_id)
  if (!row) return true
  const device = { ...row, ...changedDevice }
  if (matches(device as Row & DeviceRow)) list.rows = list.rows.map(each => (each === row ? device : each))
  else list.removeRow(row)
  return true
}
