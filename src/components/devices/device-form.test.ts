/*
 * Sends device settings through the form and back, as when a device is edited and saved unchanged,
 * and checks the port and controller fields that come out.
 */
import { expect, test } from 'vitest'
import { toDevice, toForm } from './device-form'

// With a `port_count` of 0, `mult_port_mode` is kept rather than derived. A controller of 0
// becomes an empty text in the form, which `toDevice` then leaves out.
test.each([
  ['an unknown number of ports stays unknown', {}, { port_count: 0, mult_port_mode: 0, consume_mode: 1 }],
  [
    'a device with several ports is saved as such, even if their number is unknown',
    { port_count: 0, mult_port_mode: 1 as const },
    { port_count: 0, mult_port_mode: 1 },
  ],
  [
    'a dryer is saved with its controller',
    { device_type: 9, control_device_id: 77 },
    { control_device_id: '77' },
  ],
  [
    'a dryer can be saved without a controller',
    { device_type: 9, control_device_id: 0 },
    { control_device_id: undefined },
  ],
  [
    'devices of other types are saved without a controller',
    { device_type: 2, control_device_id: 77 },
    { control_device_id: undefined },
  ],
])('%s', (_what, device, expected) => {
  const dev = toDevice(toForm(device))
  // `toMatchObject` requires the field to exist, even if it is expected to be undefined.
  expect({ ...dev, control_device_id: dev.control_device_id }).toMatchObject(expected)
})
