/*
 * Checks how `countPerInterval` assigns times to intervals of equal width, and what it does at the
 * edges of a period and with invalid input.
 */
import { expect, test } from 'vitest'
import { countPerInterval } from './charts'

const at = (time: string) => `2024-05-01 ${time}`
const hour = [at('08:00:00'), at('09:00:00')] as const

// With 7 minutes, an hour has 8 whole intervals and ends at 08:56:00 for the count, so 08:55:59 is
// the last time included.
test.for<
  [what: string, times: string[], bounds: readonly [string, string], minutes: number, counts: number[]]
>([
  [
    'a time between two intervals counts in the later one',
    ['08:00:00', '08:29:59', '08:30:00'].map(at),
    hour,
    30,
    [2, 1],
  ],
  [
    'an incomplete interval at the end is left out',
    [at('08:55:59'), at('08:56:00')],
    hour,
    7,
    [0, 0, 0, 0, 0, 0, 0, 1],
  ],
  [
    'invalid times and those outside the period are ignored',
    [at('08:31:00'), '', at('07:59:59'), 'unknown', at('09:00:00'), at('08:01:00')],
    hour,
    30,
    [1, 1],
  ],
  ['a period that ends before it starts has no intervals', [at('08:00:00')], [hour[1], hour[0]], 5, []],
  ['a period without a start and an end has no intervals', [at('08:00:00')], ['', ''], 5, []],
])('%s', ([, times, [start, end], minutes, counts]) => {
  // `Date.parse('')` is NaN, which has to result in no intervals.
  const result = countPerInterval(times, Date.parse(start), Date.parse(end), minutes)
  expect(result.counts).toEqual(counts)
  expect(result.starts.slice(0, 2)).toEqual(counts.length ? [start, expect.stringContaining('08:')] : [])
})
