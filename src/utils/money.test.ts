/*
 * Checks the path from typed text to a rounded amount, and the checks and short forms built on it.
 * Text goes through readAmount before toCents, so a rejected input has to stay NaN through the
 * rounding.
 */
import { expect, test } from 'vitest'
import { formatValue, isPartOf, isWholeAmount, readAmount, toCents } from './money'

// The unit is chosen before rounding: 99,999,999 is below 亿, so it is divided by 10,000,000 and
// 9.9999999 becomes "10.00".
test.each([
  [123_456, '12.35', '万'],
  [100_000_000, '1', '亿'],
  [99_999_999, '10.00', '千万'],
  [-2_500_000, '-2.50', '百万'],
  [-50, '-50', ''],
  ['9999.5元', '9999.50', ''],
  ['暂无数据', '0', ''],
  [undefined, '0', ''],
])('the value %j is shown as %s %s', (value, count, unit) => {
  expect(formatValue(value)).toEqual({ count, unit })
})

test.each([
  ['1.005', 1.01],
  ['10.006', 10.01],
  ['0.004', 0],
  ['9999999.995', 10_000_000],
  ['5.', 5],
  ['.5', 0.5],
  ['1e3', NaN],
  ['-5', NaN],
  ['1.2.3', NaN],
  ['1,5', NaN],
  ['1'.repeat(20), NaN],
  ['', NaN],
])('the input %j is the amount %s', (text, amount) => expect(toCents(readAmount(text))).toBe(amount))

// The sign is set aside first, because Math.round would turn -100.5 into -100.
test.each([
  [-1.005, -1.01],
  [5.55e-17, 0],
  [1.5e21, 1.5e21],
])('%d is rounded to %d', (amount, rounded) => expect(toCents(amount)).toBe(rounded))

test.each([
  ['1', true],
  ['9999', true],
  ['20000', true],
  ['00', false],
  ['12.', false],
  ['', false],
])('the input %j is a whole amount: %s', (text, isWhole) => expect(isWholeAmount(text)).toBe(isWhole))

// Empty text reads as NaN, and NaN <= 10 is false.
test.each([
  ['10', true],
  ['0', true],
  ['10.01', false],
  ['-5', false],
  ['', false],
])('from a balance of 10, the input %j can be refunded: %s', (text, isPart) =>
  expect(isPartOf(10, text)).toBe(isPart),
)
