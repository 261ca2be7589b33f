/*
 * Checks how orders are sorted into the intervals of both water analyses, and which earlier period
 * a period is compared with.
 */
import { expect, test } from 'vitest'
import { bucketsOf, previousPeriod, temperature, velocity } from './water'

test.each([
  // An interval that ends exactly at a limit belongs to the bucket below it. One without an end belongs to the last
  // bucket.
  [
    'temperatures, one of them without an end',
    temperature,
    [30, 31, 45, NaN],
    [1, 1, 0, 1, 1],
    [25, 25, 0, 25, 25],
  ],
  ['flow rates at the limits', velocity, [4, 4.5, 10, 9999], [1, 1, 0, 1, 1], [25, 25, 0, 25, 25]],
  ['flow rates whose shares are rounded', velocity, [3, 5, 7], [1, 1, 1, 0, 0], [33.3, 33.3, 33.3, 0, 0]],
  ['no orders', velocity, [], [0, 0, 0, 0, 0], [0, 0, 0, 0, 0]],
])('orders are counted by the end of their interval: %s', (_, { intervals }, ends, counts, shares) => {
  // Each end carries one order, so the total equals the number of ends. NaN fails every `<=`
  // comparison and so falls through to the last bucket.
  const { total, buckets } = bucketsOf(
    intervals,
    ends.map(end => ({ end, count: 1 })),
  )
  expect(total).toBe(ends.length)
  expect(buckets.map(({ count }) => count)).toEqual(counts)
  expect(buckets.map(({ share }) => share)).toEqual(shares)
  // Tied buckets are all marked as the maximum, but none is when there are no orders.
  expect(buckets.map(({ isMax }) => isMax)).toEqual(counts.map(count => count > 0))
})

// The shift is the whole days between start and end, plus one. In the last case, 47 hours contain
// one whole day, so both times move back two days and keep their clock time.
test.each([
  ['2027-03-01 00:00:00', '2027-03-01 23:59:59', '2027-02-28 00:00:00', '2027-02-28 23:59:59'],
  ['2027-01-08 00:00:00', '2027-01-14 23:59:59', '2027-01-01 00:00:00', '2027-01-07 23:59:59'],
  ['2027-01-08 10:00:00', '2027-01-10 09:00:00', '2027-01-06 10:00:00', '2027-01-08 09:00:00'],
])('%s to %s is compared with the period before it', (start, end, previousStart, previousEnd) => {
  expect(previousPeriod({ start, end })).toEqual({ start: previousStart, end: previousEnd })
})
