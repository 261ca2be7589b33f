/*
 * Checks that a port is returned only if it alone has counted pulses, and that pulses per litre
 * are whole, positive numbers or undefined.
 */
import { expect, test } from 'vitest'
import { countedPort, unitValue } from './calibration'

test.each([
  [
    { consume_value_1: 0, consume_value_2: 1450 },
    { port: 2, pulses: 1450 },
  ],
  [{ consume_value_1: 20, consume_value_2: 1450 }, undefined],
  [{ consume_value_1: 0, consume_value_2: 0 }, undefined],
])('the result %j shows that this port has counted pulses: %j', (result, port) => {
  expect(countedPort(result)).toEqual(port)
})

// 1475 / 50 is 29.5 and rounds up to 30. 1450 / 5000 is 0.29 and rounds to 0, which counts as
// impossible. Dividing by '0' gives Infinity, which is rejected too.
test.each([
  [1450, '50', 29],
  [1475, '50', 30],
  [1450, '2.5', 580],
  [1450, '5000', undefined],
  [1450, '0', undefined],
  [1450, '-3', undefined],
  [1450, '三', undefined],
  [1450, '', undefined],
])('%i pulses for "%s" litres are %s pulses per litre', (pulses, litres, value) => {
  expect(unitValue(pulses, litres)).toBe(value)
})
