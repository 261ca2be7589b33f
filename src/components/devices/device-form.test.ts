import { expect, test } from 'vitest'
import { toDevice, toForm } from './device-form'

test.each([
  ['ports that were never counted stay so', {}, { port_count: 0, mult_port_mode: 0, consume_mode: 1 }],
  ['be they several', { port_count: 0, mult_port_mode: 1 as const }, { port_count: 0, mult_port_mode: 1 }],
  ['a dryer has its controller', { device_type: 9, control_device_id: 77 }, { control_device_id: '77' }],
  ['a dryer may have none', { device_type: 9, control_device_id: 0 }, { control_device_id: undefined }],
  ['no other type has one', { device_type: 2, control_device_id: 77 }, { control_device_id: undefined }],
])('%s', (_what, device, sent) => {
  const dev = toDevice(toForm(device))
  expect({ ...dev, control_device_id: dev.control_device_id }).toMatchObject(sent)
})
