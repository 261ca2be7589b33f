import { expect, test } from 'vitest'
import { smoothing } from './curves'

const slow = { error_value: '0', response_speed: '1' }
const quick = { error_value: 0.01, response_speed: 1 }

test.each([
  ['begins at its first sample', [slow], [['10.000', '14.000']]],
  ['takes new samples by the noise it is told', [quick], [['10.000', '18.545']]],
  [
    'is as sure as the curve before left it',
    [slow, slow],
    [
      ['10.000', '14.000'],
      ['10.000', '12.222'],
    ],
  ],
  [
    'has no curve without parameters, and goes on',
    [slow, {}, slow],
    [['10.000', '14.000'], undefined, ['10.000', '12.222']],
  ],
  [
    'has none where parameters lead nowhere',
    [{ error_value: 0, response_speed: 0 }, slow],
    [undefined, ['10.000', '14.000']],
  ],
])('the filter %s', (_, settings, curves) => {
  const smooth = smoothing()
  expect(settings.map(setting => smooth([10, '20'], setting))).toEqual(curves)
})

test('a gap in the samples stays a gap in the curve', () =>
  expect(smoothing()([null, 10, '', '20'], slow)).toEqual([null, '10.000', null, '14.000']))
