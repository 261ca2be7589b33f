/*
 * Checks the names of the processing times, the average in days, and the order of the daily
 * repairs.
 */
import { expect, test } from 'vitest'
import { averageTime, processingRing, repairTrend } from './repairs'

/**
 * Each part counts 1, because a ring whose parts are all 0 would be undefined and show no names.
 */
const ring = (...days: (string | number)[]) =>
  processingRing({ process_time: days.map(day => ({ day, count: 1 })) })?.legendData

// A range starts at the number before it. '1' after 'handling' has none, so it reads "at most 1
// day", while 1 after 0 reads "0 to 1".
test.each([
  [
    ['untreat', 'handling', '1', '3', '7', '10+'],
    ['未处理', '处理中', '小于等于1天', '1天 ~ 3天', '3天 ~ 7天', '大于10天'],
  ],
  [
    [0, 1, ' 3 ', 100],
    ['未处理', '0天 ~ 1天', '1天 ~ 3天', '大于10天'],
  ],
  [[], undefined],
])('the processing times %j of repairs are named %j', (days, names) => {
  expect(ring(...days)).toEqual(names)
})

// 129,600 seconds / 86,400 = 1.5 days.
test.each([
  [129_600, '1.50'],
  [0, '0'],
  [undefined, '0'],
])('an average of %s seconds is shown as %s days', (avg_time, days) => {
  expect(averageTime({ avg_time })).toBe(days)
})

test('the last day comes first, and there is no chart if nothing was reported on any day', () => {
  const days = [
    { date: '2024-03-01', repair_count: 4 },
    { date: '2024-03-02', repair_count: 0 },
  ]
  expect(repairTrend(days)).toEqual({
    yData: ['03-02', '03-01'],
    chartData: [{ name: '报修次数', data: [0, 4] }],
  })
  expect(repairTrend(days.slice(1))).toBeUndefined()
})
