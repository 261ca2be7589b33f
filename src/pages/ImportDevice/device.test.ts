import { expect, test } from 'vitest'
import { checks, startForm, toDevice, type DeviceForm } from './device'

const place = { building_id: 'b', floor_id: 'f', room_id: 'r' }
const complete = { ...startForm(place), device_id: '20000001', device_type: 3, group_id: 1001 }
const refusal = (form: DeviceForm) => checks(form).find(([holds]) => !holds)?.[1]

test.each<[string | undefined, Partial<DeviceForm>]>([
  [undefined, {}],
  // 0 is a type, too.
  [undefined, { device_type: 0 }],
  ['请输入设备编号或设备名称', { device_id: '', building_id: '' }],
  ['请输入正确的设备编号', { device_id: '1.5', isIMEI: true }],
  ['请输入IMEI号', { device_id: '1234567890', isIMEI: true }],
  ['设备编号的长度只能小于等于9', { device_id: '1234567890', building_id: '' }],
  ['请选择设备地址', { building_id: '', device_type: undefined }],
  ['请选择设备类型', { device_type: undefined, group_id: undefined }],
  ['请选择设备分组', { group_id: undefined }],
])('%s: %o', (text, changes) => expect(refusal({ ...complete, ...changes })).toBe(text))

test.each([
  ['开水机', 2, { port_count: 2, consume_mode: 2, mult_port_mode: 1 }],
  ['洗衣机', 3, { port_count: 1, consume_mode: 1, mult_port_mode: 0, control_device_id: '77' }],
  ['零售机', 1, { port_count: 1, consume_mode: 1, mult_port_mode: 0 }],
])('what was chosen for another type is not sent with a %s', (_name, device_type, sent) => {
  const form = { ...complete, device_type, port_count: 2, consume_mode: 2, control_device_id: '77' }
  const usual = { group_id: 1001, device_type, net_type: 1, primary_consume_net_type: 0, ...place }
  const typed = { description: '', imei: '', device_id: '20000001' }
  expect(toDevice(form, 1)).toEqual({ ...usual, ...typed, ...sent })
})
