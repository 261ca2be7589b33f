/*
 * Feeds the same two samples through the filter with different settings, to check how fast a curve
 * follows and what carries over to the next.
 */
import { expect, test } from 'vitest'
import { smoothing } from './curves'

/**
 * The variance falls from 1 to 1/3 at the first sample. The second moves the curve by 1/4, then
 * 1/5 of the remaining distance: 10, 12.5, 14.
 */
const slow = { error_value: '0', response_speed: '1' }
const quick = { error_value: 0.01, response_speed: 1 }

test.each([
  ['a smoothed curve starts at its first sample', [slow], [['10.000', '14.000']]],
  ['a curve follows its samples as quickly as its settings say', [quick], [['10.000', '18.545']]],
  [
    'the variance at the end of a curve also applies to the next one',
    [slow, slow],
    [
      ['10.000', '14.000'],
      ['10.000', '12.222'],
    ],
  ],
  [
    "a curve without parameters isn't smoothed, and doesn't affect the next one",
    [slow, {}, slow],
    [['10.000', '14.000'], undefined, ['10.000', '12.222']],
  ],
  [
    "a curve whose parameters are 0 isn't smoothed",
    [{ error_value: 0, response_speed: 0 }, slow],
    [undefined, ['10.000', '14.000']],
  ],
])('%s', (_, settings, curves) => {
  // One filter serves all settings of a case, because the variance is kept between its calls.
  const smooth = smoothing()
  expect(settings.map(setting => smooth([10, '20'], setting))).toEqual(curves)
})

test('a gap in the samples stays a gap in the curve', () =>
  expect(smoothing()([null, 10, '', '20'], slow)).toEqual([null, '10.000', null, '14.000']))
