/*
 * Checks the periods that filters offer against a clock set to fixed moments, and the arithmetic
 * on periods given as text. The first table asks for a period and passes the result on to
 * periodBefore, so one row covers both. The time zone belongs to the whole process and carries
 * over from test to test, while the clock is restored after each one.
 */
import { afterEach, expect, test, vi } from 'vitest'
import {
  daysBetween,
  lastMonth,
  monthOf,
  periodBefore,
  periodOf,
  thisMonth,
  thisWeek,
  today as now,
  untilToday,
} from './periods'

// The time zone of most operators. There, a day begins while it is still the previous day in UTC.
process.env.TZ = 'Asia/Shanghai'
afterEach(() => void vi.useRealTimers())

// The periods are wrapped in functions because the table is built before the clock is set. A
// comparison has the same number of days, not the same calendar unit: February 2024 has 29 days,
// so it is compared with 01-03 to 01-31.
test.each([
  // A leap day
  ['2024-02-29', 'today', '02-29 to 02-29', '02-28 to 02-28', () => now()],
  ['2024-02-29', 'the last 7 days', '02-23 to 02-29', '02-16 to 02-22', () => untilToday(7)],
  ['2024-02-29', 'the last 30 days', '01-31 to 02-29', '01-01 to 01-30', () => untilToday(30)],
  ['2024-02-29', 'the last 4 days', '02-26 to 02-29', '02-22 to 02-25', () => untilToday(4)],
  ['2024-02-29', 'February', '02-01 to 02-29', '01-03 to 01-31', () => monthOf('2024-02')],
  ['2024-03-01', 'yesterday', '02-29 to 02-29', '02-28 to 02-28', () => periodOf(1)],
  // New Year, a Monday
  ['2024-01-01', 'today', '01-01 to 01-01', '12-31 to 12-31', () => periodOf(0)],
  ['2024-01-01', 'the 7 days before today', '12-25 to 12-31', '12-18 to 12-24', () => periodOf(2)],
  ['2024-01-01', 'the 30 days before today', '12-02 to 12-31', '11-02 to 12-01', () => periodOf(3)],
  ['2024-01-01', 'this week', '01-01 to 01-01', '12-31 to 12-31', () => thisWeek()],
  ['2024-01-01', 'last month', '12-01 to 12-31', '10-31 to 11-30', () => lastMonth()],
  // A Sunday that ends a month
  ['2024-03-31', 'this week', '03-25 to 03-31', '03-18 to 03-24', () => thisWeek()],
  ['2024-03-31', 'this month', '03-01 to 03-31', '01-30 to 02-29', () => thisMonth()],
  ['2024-03-31', 'last month', '02-01 to 02-29', '01-03 to 01-31', () => lastMonth()],
  ['2024-03-31', 'the last 30 days', '03-02 to 03-31', '02-01 to 03-01', () => untilToday(30)],
  // An index without a button
  ['2024-03-31', 'an unknown index', '03-31 to 03-31', '03-30 to 03-30', () => periodOf(9)],
  ['2024-03-31', 'a negative index', '03-31 to 03-31', '03-30 to 03-30', () => periodOf(-1)],
])('on %s, the filter for %s is %s, compared with %s', (today, _, days, before, getPeriod) => {
  // Asia/Shanghai comes last, so that the tests below run in that zone again.
  for (const zone of ['Asia/Tokyo', 'Europe/Berlin', 'Asia/Shanghai'])
    for (const moment of ['00:00:00', '23:59:59']) {
      process.env.TZ = zone
      // Both ends of the Chinese day are tried, since each is a different date elsewhere: 00:00:00
      // is 17:00 on the previous day in Berlin, and 23:59:59 is 00:59:59 on the next day in Tokyo.
      vi.setSystemTime(`${today}T${moment}+08:00`)
      const { start, end } = getPeriod()
      const earlier = periodBefore({ start, end })
      expect(`${start.slice(5, 10)} to ${end.slice(5, 10)}`).toBe(days)
      expect(`${earlier.start.slice(5, 10)} to ${earlier.end.slice(5, 10)}`).toBe(before)
    }
})

test("a period covers whole days, and isn't changed by later calls", () => {
  vi.setSystemTime('2024-01-01T08:30:00+08:00')
  const yesterday = periodOf(1)
  expect(yesterday).toEqual({ start: '2023-12-31 00:00:00', end: '2023-12-31 23:59:59' })
  expect(periodBefore(yesterday)).toEqual({
    start: '2023-12-30 00:00:00',
    end: '2023-12-30 23:59:59',
  })
  untilToday(30)
  expect(yesterday.start).toBe('2023-12-31 00:00:00')
})

// January and the leap February make 31 + 29 = 60 days. One more hour adds 1 / 24, about 0.04.
test.each([
  ['2024-01-01 00:00:00', '2024-03-01 00:00:00', 60],
  ['2024-01-01 00:00:00', '2024-03-01 01:00:00', 60.04],
  ['2024-01-01', '2024-01-31', 30],
])('from %s to %s, %d days pass', (start, end, days) => {
  expect(daysBetween(start, end)).toBe(days)
})

// Calendar days are counted, not hours: 20:00 to 08:00 touches two days, so the start moves back
// by 2 and the end falls on the day before the start.
test.each([
  ['2024-05-10 08:00:00', '2024-05-12 20:00:00', '2024-05-07 08:00:00', '2024-05-09 20:00:00'],
  // Within a day, over a night, and 36 hours that touch two days
  ['2024-05-10 08:00:00', '2024-05-10 20:00:00', '2024-05-09 08:00:00', '2024-05-09 20:00:00'],
  ['2024-05-10 20:00:00', '2024-05-11 08:00:00', '2024-05-08 20:00:00', '2024-05-09 08:00:00'],
  ['2024-05-10 00:00:00', '2024-05-11 12:00:00', '2024-05-08 00:00:00', '2024-05-09 12:00:00'],
  // Over a leap day
  ['2024-03-01 00:00:00', '2024-03-07 23:59:59', '2024-02-23 00:00:00', '2024-02-29 23:59:59'],
])('%s to %s is compared with %s to %s', (start, end, earlier, until) => {
  expect(periodBefore({ start, end })).toEqual({ start: earlier, end: until })
})
