/*
 * Checks which message the operator sees first for an incomplete or invalid new device, as the
 * order of the checks decides.
 */
import { expect, test } from 'vitest'
import { toForm } from '@/components/devices/device-form'
import { checks, emptyDevice } from './device'

const place = { building_id: 'b', floor_id: 'f', room_id: 'r' }
const complete = {
  ...emptyDevice(),
  ...toForm({ ...place, device_id: '20000001', device_type: 3, group_id: 1001 }),
}

// Ten digits are too long in either case, but with `isIMEI` set the missing IMEI is reported,
// because that check comes before the length.
test.each<[string, Partial<typeof complete>]>([
  ['no error', {}],
  // 0 is a valid type.
  ['no error', { device_type: 0 }],
  ['请输入设备编号或设备名称', { device_id: '', building_id: '' }],
  ['请输入正确的设备编号', { device_id: '1.5', isIMEI: true }],
  ['请输入IMEI号', { device_id: '1234567890', isIMEI: true }],
  ['设备编号的长度只能小于等于9', { device_id: '1234567890', building_id: '' }],
  ['请选择设备地址', { building_id: '', device_type: undefined }],
  ['请选择设备类型', { device_type: undefined, group_id: undefined }],
  ['请选择设备分组', { group_id: undefined }],
])('%s is shown for a device with %o', (text, changes) =>
  expect(checks({ ...complete, ...changes }).find(([holds]) => !holds)?.[1] ?? 'no error').toBe(text),
)
