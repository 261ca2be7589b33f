/*
 * Checks the path from a device to its test order, and the messages for a bad amount. The first
 * table feeds the initial settings, with some of them changed, into `orderOf`. The second looks
 * for the first check that fails in `amountChecks`.
 */
import { expect, test } from 'vitest'
import { amountChecks, initialSettings, orderOf } from './single'

const shower = { device_type: 0, net_type: 80, group_device_model: 'DEFAULT' }
/**
 * Network 16 has no entry in `waysByNetwork`, so `way` is undefined and the order falls back to
 * `net_type` 6.
 */
const hairDryer = { device_type: 5, net_type: 16, group_device_model: 'DEFAULT' }
/**
 * For this model, the order gets `net_type` 2, except over Bluetooth, where it stays 4.
 */
const washer = { device_type: 3, net_type: 64, group_device_model: 'DEFAULT-2' }
const dryer = { device_type: 9, net_type: 1, group_device_model: 'QV-DD13-5' }

test.each([
  [shower, {}, { net_type: 1, charge_mode: 0, consume_value: 90 }],
  [shower, { way: 4 }, { net_type: 4, charge_mode: 0, consume_value: 90 }],
  [hairDryer, {}, { net_type: 6, charge_mode: 1, consume_value: 3 }],
  [hairDryer, { mode: 0 }, { net_type: 6, charge_mode: 0, consume_value: 90 }],
  [washer, { programme: 3 }, { net_type: 2, charge_mode: 2, consume_value: 3, temp_level: 2 }],
  [washer, { way: 4 }, { net_type: 4, charge_mode: 2, consume_value: 1, temp_level: 2 }],
  [dryer, {}, { net_type: 1, charge_mode: 2, consume_value: 3, temp_level: 1 }],
])('the test order for the device %j with %j is %j', (device, changes, order) => {
  // `changes` comes last so that it overrides the defaults. The amount 3 becomes 90 pulses in
  // metered mode, but a washer ignores it and sends its programme.
  expect(orderOf(device, { ...initialSettings(device), amount: '3', ...changes })).toEqual(order)
})

const [METERED, TIMED, COUNTED] = [0, 1, 2]

test.each([
  [0, METERED, '', '请输入消费量'],
  [0, METERED, '-3', '消费量必须为正整数'],
  [0, METERED, '0', '消费量必须为正整数'],
  [0, METERED, '10', 'no error'],
  [0, METERED, '11', '计量模式单次最大消费量不能超过10升'],
  [5, METERED, '11', '计量模式单次最大消费量不能超过10度'],
  [0, TIMED, '6000', 'no error'],
  [0, TIMED, '6001', '计时模式单次最大消费量不能超过6000秒'],
  [9, COUNTED, '1', '烘干机消费时间必须在2到100分钟内'],
  [9, COUNTED, '10', 'no error'],
  [9, COUNTED, '50', '计次模式最大消费量不能超过10分钟'],
  // Washing machines run a programme, so the amount in the hidden field isn't checked.
  [3, COUNTED, '50', 'no error'],
])('for device type %i in charge mode %i, the amount "%s" shows %s', (type, mode, amount, message) => {
  // The order of the checks matters: an empty amount also fails the number format, but the first
  // message is shown.
  const failedCheck = amountChecks(type, { mode, amount, programme: 1, level: 2 }).find(([holds]) => !holds)
  expect(failedCheck?.[1] ?? 'no error').toBe(message)
})
