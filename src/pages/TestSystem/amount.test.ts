import { expect, test } from 'vitest'
import { testAmount } from './amount'

test.each([
  ['3升', 0, 0, 87],
  ['3.45升', 2, 0, 100],
  ['60秒', 5, 1, 60],
  ['30分钟', 9, 2, 30],
  ['2分钟', 9, 0, 58],
  // The electricity for a hair dryer and the name of a programme can't be calculated, so the server's text is shown.
  ['0.1度', 5, 0, 87],
  ['标准洗', 3, 2, 106],
])('the amount of a test is shown as %s', (text, device_type, charge_option, consume_value) => {
  expect(testAmount({ device_type, charge_option, consume_value, consume_description: text })).toBe(text)
})
