/*
 * Pins down the texts that the time functions make, against a clock that stands still. The hooks
 * set the present before the first test and release it after the last, and the tables pair inputs
 * with the text expected at that moment. The last test also changes the time zone of the process,
 * so tests that count on the initial zone must run before it.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import {
  ageText,
  dateText,
  durationBetween,
  durationSince,
  durationText,
  expiryText,
  isWithinDays,
  monthAndDay,
  timeAgo,
  timeAhead,
} from './times'

// Months count from 0, so this is 31 March. The date is built in the local zone, while the
// functions read texts as China time: the expected texts only hold if the run starts at UTC+8.
beforeAll(() => void vi.setSystemTime(new Date(2024, 2, 31, 12, 0, 30, 500)))
afterAll(() => void vi.useRealTimers())

// 2023-04-02 is 364 days back. inLargestUnit takes off 31 days for March, then the real lengths of
// eleven earlier months until nothing is left; ageText divides by 30 and gets 12 months and 4
// days.
test.each([
  ['2024-03-31 11:59:31', '刚刚', '1分钟', '刚刚', '不到1天'],
  ['2024-03-31 11:59:30', '1分钟前', '1分钟', '1分钟前', '不到1天'],
  ['2024-03-31 10:00:31', '1小时前', '1小时', '1小时前', '不到1天'],
  ['2024-03-30 12:00:30', '1天前', '1天', '1天前', '1天'],
  // March has 31 days
  ['2024-02-29', '31天前', '31天', '31天前', '1月1天'],
  ['2024-02-20', '1个月前', '1个月', '1个月前', '1月10天'],
  ['2023-04-02', '11个月前', '11个月', '11个月前', '12月4天'],
  ['2022-01-31', '2年前', '2年', '2年前', '2年2月0天'],
  // In the future
  ['2024-03-31 12:01:29', '刚刚', '1分钟', '1分钟后', '不到1天'],
  ['2024-04-09 12:00:30', '刚刚', '1分钟', '9天后', '不到1天'],
  ['', '', '', '', ''],
  [undefined, '', '', '', ''],
])(
  'the time %j is shown as "%s", as a duration "%s", as a due date "%s", and as an age "%s"',
  (time, day, lasting, ahead, age) => {
    expect([timeAgo(time), durationSince(time), timeAhead(time), ageText(time)]).toEqual([
      day,
      lasting,
      ahead,
      age,
    ])
  },
)

test.each([
  [90_061, '1天1小时1分1秒'],
  [3600, '1小时0秒'],
  [59.9, '59秒'],
  ['125', '2分5秒'],
  [null, '0秒'],
])('%s seconds are shown as "%s"', (seconds, text) => {
  expect(durationText(seconds)).toBe(text)
})

// Parts that are 0 are left out, here the hours. An unreadable time gives NaN, which is treated
// like no difference.
test.each([
  ['2024-03-31 08:00:00', '2024-03-30 07:00:02', '1天59分58秒'],
  ['2024-03-31 08:00:00', '2024-03-31 08:00:00', '无'],
  ['2024-03-31 08:00:00', 'soon', '无'],
])('the duration from %s to %s is shown as "%s"', (from, to, text) => {
  expect(durationBetween(from, to)).toBe(text)
})

// The present is half a second past 12:00:30, so that second has expired and the next one hasn't.
test.each([
  ['2000/01/01', '已过期'],
  ['2024-03-31 12:00:30', '已过期'],
  ['2024/03/31 12:00:31', '未过期'],
  ['', '已过期'],
])('the expiry date %j is shown as "%s"', (end, text) => {
  expect(expiryText(end)).toBe(text)
})

test('formats dates for the servers', () => {
  expect(dateText(Date.now(), true)).toBe('2024-03-31 12:00:30')
  expect(dateText('2024-03-01 23:59:59')).toBe('2024-03-01')
  expect(dateText(null)).toBe('')
})

test('shows month and day in charts, for all date formats of the servers', () => {
  const days = ['2024-03-31 08:30:00', '2024-03-31', '20240331', 20240331, null, undefined]
  expect(days.map(monthAndDay)).toEqual(['03-31', '03-31', '03-31', '03-31', '', ''])
})

// Days are rounded down: one second short of 8 days still counts as 7.
test.each([
  ['2024-04-08 12:00:29', true],
  ['2024-04-08 12:00:30', false],
  ['2024-01-01', true],
  ['', false],
])('the date %j is past or less than a week away: %s', (time, isSoon) =>
  expect(isWithinDays(time, 7)).toBe(isSoon),
)

test.each(['Asia/Tokyo', 'Europe/Berlin'])(
  'on a phone in %s, the times of the servers are China time',
  zone => {
    // The present was fixed as an instant, so only the local reading of it moves.
    process.env.TZ = zone
    const time = '2024-03-31 11:00:30'
    const texts = [
      timeAgo(time),
      expiryText('2024-03-31 12:01:00'),
      durationBetween(Date.now(), time),
      dateText(time, true),
    ]
    expect(texts).toEqual(['1小时前', '未过期', '1小时', time])
  },
)
