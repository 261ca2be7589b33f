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

// The time zone of the operators. There, a day begins while it is still the previous day in UTC.
process.env.TZ = 'Asia/Shanghai'
afterEach(() => void vi.useRealTimers())

test.each([
  // A leap day
  ['2024-02-29', () => now(), '02-29 02-29', '02-28 02-28'],
  ['2024-02-29', () => untilToday(7), '02-23 02-29', '02-16 02-22'],
  ['2024-02-29', () => untilToday(30), '01-31 02-29', '01-01 01-30'],
  ['2024-02-29', () => untilToday(4), '02-26 02-29', '02-22 02-25'],
  ['2024-02-29', () => monthOf('2024-02'), '02-01 02-29', '01-03 01-31'],
  ['2024-03-01', () => periodOf(1), '02-29 02-29', '02-28 02-28'],
  // New Year, a Monday
  ['2024-01-01', () => periodOf(0), '01-01 01-01', '12-31 12-31'],
  ['2024-01-01', () => periodOf(2), '12-25 12-31', '12-18 12-24'],
  ['2024-01-01', () => periodOf(3), '12-02 12-31', '11-02 12-01'],
  ['2024-01-01', () => thisWeek(), '01-01 01-01', '12-31 12-31'],
  ['2024-01-01', () => lastMonth(), '12-01 12-31', '10-31 11-30'],
  // A Sunday that ends a month
  ['2024-03-31', () => thisWeek(), '03-25 03-31', '03-18 03-24'],
  ['2024-03-31', () => thisMonth(), '03-01 03-31', '01-30 02-29'],
  ['2024-03-31', () => lastMonth(), '02-01 02-29', '01-03 01-31'],
  ['2024-03-31', () => untilToday(30), '03-02 03-31', '02-01 03-01'],
  // An index without a button
  ['2024-03-31', () => periodOf(9), '03-31 03-31', '03-30 03-30'],
  ['2024-03-31', () => periodOf(-1), '03-31 03-31', '03-30 03-30'],
])('on %s, %s is %s, compared with %s', (today, ask, days, before) => {
  for (const moment of ['00:00:00', '23:59:59']) {
    vi.setSystemTime(`${today}T${moment}+08:00`)
    const { start, end } = ask()
    const earlier = periodBefore({ start, end })
    expect(`${start.slice(5, 10)} ${end.slice(5, 10)}`).toBe(days)
    expect(`${earlier.start.slice(5, 10)} ${earlier.end.slice(5, 10)}`).toBe(before)
  }
})

test("a period covers whole days, and isn't changed by later calls", () => {
  vi.setSystemTime('2024-01-01T08:30:00+08:00')
  const mine = periodOf(1)
  expect(mine).toEqual({ start: '2023-12-31 00:00:00', end: '2023-12-31 23:59:59' })
  expect(periodBefore(mine)).toEqual({
    start: '2023-12-30 00:00:00',
    end: '2023-12-30 23:59:59',
  })
  untilToday(30)
  expect(mine.start).toBe('2023-12-31 00:00:00')
})

test.each([
  ['2024-01-01 00:00:00', '2024-03-01 00:00:00', 60],
  ['2024-01-01 00:00:00', '2024-03-01 01:00:00', 60.04],
  ['2024-01-01', '2024-01-31', 30],
])('from %s to %s it is %d days', (start, end, days) => {
  expect(daysBetween(start, end)).toBe(days)
})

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
