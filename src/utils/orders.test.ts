/*
 * Checks the texts about an order's consumption, and the names of washing modes by model and
 * network. A numeric last column in the mode table means that the mode comes back unchanged.
 */
import { expect, test } from 'vitest'
import { modeName } from './laundry'
import { flowSpeedText, usageTimeText } from './orders'

// Ports with 0, null or no time are left out, and the others keep their own numbers.
test.each([
  [[5, 0, 7, 9], '1小时2分5秒(端口1: 5秒；端口3: 7秒；端口4: 9秒)'],
  [[null, 7], '1小时2分5秒(端口2: 7秒)'],
  [[], '1小时2分5秒'],
])('the usage time of an order with the port times %j is shown as "%s"', ([one, two, three, four], text) => {
  const ports = {
    consume_timing_1: one,
    consume_timing_2: two,
    consume_timing_3: three,
    consume_timing_4: four,
  }
  expect(usageTimeText({ consume_timing: 3725, ...ports })).toBe(text)
})

test('the flow rate of an order, or "无" if there is no usage time yet', () => {
  const order = { consume_value: 290, unit_value: 29, consume_timing: 90 }
  // 290 / 29 is 10 units in 90 seconds, so 10 / 90 * 60 = 6.667 per minute.
  expect(flowSpeedText(order)).toBe('6.667')
  expect(flowSpeedText({ ...order, consume_timing: 0 })).toBe('无')
})

test.each([
  ['DEFAULT', 3, 4, '两洗一漂一脱水'],
  ['DEFAULT', 3, 6, '两洗一漂一脱水'],
  ['DEFAULT', 3, 2, '标准洗'],
  ['DEFAULT', 3, 1, 3],
  ['QV-WD8', 116, 1, '标准+40 度'],
  ['HAIER-SXG90-B636UB', 127, 1, '大物+超净漂洗+60度'],
  ['HAILE-SXG100-B1426UZ', 2, 1, 2],
])('a washing machine of the model %s in mode %i on network %i shows %s', (model, mode, network, text) => {
  expect(modeName(model, mode, network)).toBe(text)
})
