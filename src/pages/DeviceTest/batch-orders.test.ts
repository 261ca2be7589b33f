/*
 * Checks both ends of a batch test: the order that `orderFor` makes from a device and the
 * settings, and the text for its result. For the text, `unitOf` picks the unit from the type and
 * the charge mode, `toTestResult` combines it with the server's figures, and `resultText` words
 * them.
 */
import { expect, test } from 'vitest'
import { orderFor, resultText, toTestResult } from './batch-orders'
import { unitOf } from './measures'

/**
 * The amount is a text, as typed by the operator, while the orders below contain numbers.
 */
const settings = { charge_mode: 0 as const, amount: '2.5', temp_level: 3 }
const byTime = { ...settings, charge_mode: 1 as const }

// The two numbers after the settings are the codes expected in the order, which can differ from
// the input. The washing machine has network type 64 and charge mode 0, but its order says 6 and
// 2. Its amount is 1 whatever was typed, and the dryer's 2.5 becomes 2.
test.each([
  [
    'the amount of water in whole pulses',
    { device_type: 0, net_type: 6 },
    settings,
    6,
    0,
    { consume_value: 72 },
  ],
  ['the time as it was typed', { device_type: 0, net_type: 5 }, byTime, 1, 1, { consume_value: 2.5 }],
  [
    'the amount for each port',
    { device_type: 2, net_type: 80, mult_port_mode: 1 as const },
    byTime,
    1,
    1,
    { consume_value: 2.5, consume_value1: 2.5 },
  ],
  [
    'a single run of a washing machine',
    { device_type: 3, net_type: 64 },
    settings,
    6,
    2,
    { consume_value: 1 },
  ],
  [
    'two minutes and the temperature of a dryer',
    { device_type: 9, net_type: 1 },
    byTime,
    1,
    2,
    { consume_value: 2, temp_level: 3 },
  ],
])('a test order contains %s', (_what, device, orderSettings, net_type, charge_mode, rest) => {
  expect(orderFor(device, orderSettings)).toEqual({ net_type, charge_mode, ...rest })
})

const endResult = {
  consume_value: 87,
  unit_value: 450,
  consume_timing: 20,
  consume_timing_1: 15,
} as Parameters<typeof toTestResult>[1]

// Without any running time the speed is 0, not the result of a division by zero. Types 8 and 9
// show only their amount, although the result contains times. An empty result still gives a text.
test.each([
  [0, 0, endResult, '消费量：3.000升，使用时长：20秒（端口1:15秒），水量流速：0.580升/分钟'],
  [
    5,
    0,
    { ...endResult, consume_timing: 0 },
    '消费量：87.000度，使用时长：0秒（端口1:15秒），用电速度：0度/分钟',
  ],
  [0, 1, endResult, '消费量：87秒，使用时长：20秒（端口1:15秒）'],
  [8, 0, { ...endResult, consume_value: 1 }, '消费量：1次'],
  [9, 0, { ...endResult, consume_value: 2 }, '消费量：2分钟'],
  [0, 0, {}, '已结束，用量未知'],
])('device type %i in charge mode %i with the result %j shows "%s"', (type, mode, result, text) => {
  expect(resultText(toTestResult(unitOf(type, mode), result))).toBe(text)
})
