// For the `patch` option of device lists: updates the row of a device that was changed on its own page.
import type { DeviceRow } from '@/api/device'

/**
 * Updates the row of a changed device, or removes it. `matches` returns whether the device still matches the filters of
 * the list. Returns false if the list has to reload.
 */
export function patchDeviceRow<Row extends object>(
  list: { rows: Row[]; removeRow(row: Row): void },
  changedDevice: object,
  matches: (device: DeviceRow) => boolean,
) {
  const { device_id } = changedDevice as Partial<DeviceRow>
  const row = list.rows.find(row => 'device_id' in row && row.device_id === device_id)
  // The device may belong to the list again, e.g. if its maintenance was ended by mistake and has started again.
  if (!row) return !matches(changedDevice as DeviceRow)
  const device = { ...row, ...changedDevice }
  if (matches(device as Row & DeviceRow)) list.rows = list.rows.map(each => (each === row ? device : each))
  else list.removeRow(row)
  return true
}
