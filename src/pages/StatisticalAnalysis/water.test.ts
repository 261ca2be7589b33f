/*
 * Runs sample readings through the figure functions and sample rows through the line functions,
 * and compares the results with what the cards should show. The functions keep no state, so the
 * cases are independent and share only the query `today`.
 */
import { expect, test } from 'vitest'
import type { Scope } from './statistics'
import { temperatureDays, temperatureFigures, velocityFigures, velocityIntervals } from './water'

/**
 * The figure functions read just these two fields of the query, so the cast can leave out the
 * rest.
 */
const today = { preset: 0, hasOwnFilters: false } as Scope

test.each([
  // now, before, shown, difference
  [41.5, 40, '41.50', '+1.50℃'],
  [40, 41.5, '40.00', '-1.50℃'],
  [40, 40, '40.00', '+0.00℃'],
  // Both are shown as 40.00, so the difference must be 0.
  [40.001, 40.002, '40.00', '+0.00℃'],
  [1274.5, 40, '1274.50', '+999.99℃'],
  [40, 1274.5, '40.00', '-999.99℃'],
  // Nobody has showered, so there is no temperature to compare with.
  [null, 38, '0.00', undefined],
  [38, null, '38.00', undefined],
  [38, undefined, '38.00', undefined],
])('a temperature of %s after %s is shown as %s, with the change %s', (now, before, value, text) => {
  // The current reading comes first. A missing one is still wrapped in an object, so the default
  // `{}` for the previous period isn't used here.
  const averages = [now, before].map(avg_water_temp => ({ avg_water_temp }))
  // `toMatchObject` ignores the label, icon and unit, but the array must hold exactly one figure.
  expect(temperatureFigures(averages[0], today, averages[1])).toMatchObject([
    { value, change: text && { text, isDecrease: text.startsWith('-') } },
  ])
})

test('only the figures of today are compared with yesterday, others with the previous period', () => {
  const comparison = (changes: Partial<Scope>) =>
    velocityFigures({ max_flow_velocity: 8 }, { ...today, ...changes }, { max_flow_velocity: 7 })[0].change
      ?.than
  expect([
    comparison({}),
    comparison({ hasOwnFilters: true }),
    comparison({ preset: 1 }),
    comparison({ preset: -1 }),
  ]).toEqual(['较昨日', '较之前', '较之前', '较之前'])
})

test('a line chart has a point for each day, in the order of the response, and a gap if no water was used', () => {
  const days = [
    { date_time: '20231231', water_temp: 41 },
    { date_time: '20240101', water_temp: 0 },
    { date_time: '20240102', water_temp: 39.5 },
  ]
  // The 0 becomes null, because 0 litres' worth of readings is no temperature to draw.
  expect(temperatureDays(days)).toEqual({
    xAxis: ['12-31', '01-01', '01-02'],
    chartData: [{ name: '', data: [41, null, 39.5] }],
  })
  expect(velocityIntervals([])).toBeUndefined()
})
