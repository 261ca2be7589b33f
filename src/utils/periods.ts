// The periods that lists and charts ask for. They count from the moment of the call.
import dayjs, { type Dayjs } from 'dayjs'

const startOf = (day: Dayjs) => day.format('YYYY-MM-DD 00:00:00')
const endOf = (day: Dayjs) => day.format('YYYY-MM-DD 23:59:59')

/** Whole days: "2024-03-31 00:00:00" to "… 23:59:59". */
const period = (first: Dayjs, last: Dayjs) => ({ START_TIME: startOf(first), END_TIME: endOf(last) })

const today = () => dayjs().startOf('day')
const monday = (day: Dayjs) => day.subtract((day.day() + 6) % 7, 'day')

/** From `first` to `last` days ago. */
function ago(first: number, last: number) {
  const day = today()
  return period(day.subtract(first, 'day'), day.subtract(last, 'day'))
}

/** The last `days` days with today. */
export const getTimeRange = (days: number) => ago(days - 1, 0)
/** The same as some servers name it. */
export function lastDays(days: number) {
  const { START_TIME: start_time, END_TIME: end_time } = getTimeRange(days)
  return { start_time, end_time }
}

/** The same as most servers take it. */
export function untilToday(days: number) {
  const { START_TIME: start, END_TIME: end } = getTimeRange(days)
  return { start, end }
}

/** With today: 0 today, 1 the last 7 days, 2 the last 30, 3 the last 4. */
export const tabindex = (index: number) => getTimeRange([1, 7, 30, 4][index] ?? 1)

/** Without today: 1 yesterday, 2 the 7 days before today, 3 the 30 days before today; 0 is today itself. */
export function timeIndex(index: number) {
  if (index === 1) return ago(1, 1)
  if (index === 2) return ago(7, 1)
  if (index === 3) return ago(30, 1)
  return ago(0, 0)
}

/** The same as most servers take it. */
export function periodOf(index: number) {
  const { START_TIME, END_TIME } = timeIndex(index)
  return { start: START_TIME, end: END_TIME }
}

/** All of a month: "2024-03". */
export function monthOf(month: string) {
  const day = dayjs(month + '-01')
  return { start: startOf(day), end: endOf(day.endOf('month')) }
}

const DAY = 'YYYY-MM-DD '

/** The days that a period touches: 2 from one evening to the next morning. */
export const daysIn = ({ start, end }: { start: string; end: string }) =>
  dayjs(end.slice(0, 10)).diff(start.slice(0, 10), 'day') + 1

/** As many days right before a period, at the same times of day: what its figures are compared with. */
export function periodBefore(period: { start: string; end: string }) {
  const first = dayjs(period.start.slice(0, 10))
  return {
    start: first.subtract(daysIn(period), 'day').format(DAY) + period.start.slice(11),
    end: first.subtract(1, 'day').format(DAY) + period.end.slice(11),
  }
}

/** Stands for a month where a preset would have its position. */
export const MONTH = -2

/** What a page offers to choose from. */
export interface Preset {
  name: string
  /** The period as it is at the moment of the call. */
  of(): { start: string; end: string }
  /** It ends before today, which its name doesn't tell. */
  past?: true
}

export const periods: Preset[] = [
  { name: '今天', of: () => periodOf(0) },
  { name: '昨天', of: () => periodOf(1) },
  { name: '近7天', of: () => periodOf(2), past: true },
  { name: '近30天', of: () => periodOf(3), past: true },
]

/** What a query below a bar of these presets begins with by now. The operator's own period has no position, and stays. */
export const presetPeriod = (preset: number) => periods[preset]?.of() ?? { start: '', end: '' }

/** Whole: 0 today, 1 this week from Monday to Sunday, 2 this month. */
export function getMonthAndWeek(kind: 0 | 1 | 2) {
  const day = today()
  if (kind === 1) return period(monday(day), monday(day).add(6, 'day'))
  if (kind === 2) return period(day.startOf('month'), day.endOf('month'))
  return period(day, day)
}

/** Up to today: 0 today, 1 this week, 2 this month; 3 is the whole last month. */
export function getWeekOrMonth(kind: 0 | 1 | 2 | 3) {
  const day = today()
  if (kind === 1) return period(monday(day), day)
  if (kind === 2) return period(day.startOf('month'), day)
  const lastMonth = day.subtract(1, 'month')
  if (kind === 3) return period(lastMonth.startOf('month'), lastMonth.endOf('month'))
  return period(day, day)
}

/** How many whole days lie between two times: 0 for one day from its first second to its last. */
export const wholeDays = (start: string, end: string) => dayjs(end).diff(start, 'day')

/** How far apart two times are, in days with two decimals. */
export const daysBetween = (start: string, end: string) =>
  Number(dayjs(end).diff(start, 'day', true).toFixed(2))
