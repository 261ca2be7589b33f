/*
 * Checks `readingText` around the raw values at which the conversions change from one rule to
 * another.
 */
import { expect, test } from 'vitest'
import { readingText } from './sensors'

// At 296, (4096 - 296) × 5100 / 296 ≈ 65473 ohms is just within the limit of 65535, but 295
// exceeds it.
test.each<[Parameters<typeof readingText>[0], Record<number, string>]>([
  [
    'temperature',
    {
      0: '-20.00',
      295: '-20.00',
      296: '-14.00',
      550: '0.00',
      1380: '25.00',
      3644: '100.00',
      3645: '-20.00',
      4096: '-20.00',
    },
  ],
  [
    'pressure',
    { 199: '-1.0000', 200: '0.0000', 496: '0.0000', 497: '0.0005', 2481: '0.9985', 2482: '1.0000' },
  ],
  ['water_level', { 199: '-1.00', 496: '0.00', 2481: '4.00', 4095: '4.00' }],
  ['electric_current', { 199: '-1.00', 2481: '99.96', 2482: '100.00' }],
])('converts the raw values of a %s sensor', (kind, expected) => {
  // Integer keys are listed in ascending order, and `Object.values` uses the same order.
  const counts = Object.keys(expected)
  expect(counts.map(count => readingText(kind, count))).toEqual(Object.values(expected))
})
