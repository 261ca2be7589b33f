// Periods for lists and reports, such as the last 30 days. They are calculated for the current day in China, where the
// servers are: elsewhere, a list up to "today" could lack the top-up that was just made.
import dayjs, { type Dayjs } from 'dayjs'
import { chinaDate } from './china-date'

const startOf = (day: Dayjs) => day.format('YYYY-MM-DD 00:00:00')
const endOf = (day: Dayjs) => day.format('YYYY-MM-DD 23:59:59')

/** A period of whole days: "2024-03-31 00:00:00" to "… 23:59:59". */
const period = (first: Dayjs, last: Dayjs) => ({ start: startOf(first), end: endOf(last) })

const day = () => dayjs(chinaDate(Date.now()))
const monday = () => day().subtract((day().day() + 6) % 7, 'day')

/** From `first` to `last` days ago. */
const daysAgo = (first: number, last: number) =>
  period(day().subtract(first, 'day'), day().subtract(last, 'day'))

export const today = () => daysAgo(0, 0)
/** The last `days` days, including today. */
export const untilToday = (days: number) => daysAgo(days - 1, 0)
export const thisWeek = () => period(monday(), day())
export const thisMonth = () => period(day().startOf('month'), day())
export const lastMonth = () => monthOf(day().subtract(1, 'month').format('YYYY-MM'))

/** Renames the fields of a period, for servers that call them `start_time` and `end_time`. */
export const toTimes = ({ start, end }: { start: string; end: string }) => ({
  start_time: start,
  end_time: end,
})
export const lastDays = (days: number) => toTimes(untilToday(days))

/** The period of a whole month. The month is given as "2024-03". */
export function monthOf(month: string) {
  const day = dayjs(month + '-01')
  return { start: startOf(day), end: endOf(day.endOf('month')) }
}

const DAY = 'YYYY-MM-DD '

/** The number of days in a period, including incomplete ones: 2 from one evening to the next morning. */
export const daysIn = ({ start, end }: { start: string; end: string }) =>
  dayjs(end.slice(0, 10)).diff(start.slice(0, 10), 'day') + 1

/** The same number of days right before a period, with the same times of day. For comparing the figures of both. */
export function periodBefore(period: { start: string; end: string }) {
  const first = dayjs(period.start.slice(0, 10))
  return {
    start: first.subtract(daysIn(period), 'day').format(DAY) + period.start.slice(11),
    end: first.subtract(1, 'day').format(DAY) + period.end.slice(11),
  }
}

/** Stands for a month instead of the index of a preset. */
export const MONTH = -2

/** A period that pages offer. */
export interface Preset {
  name: string
  /** Returns the period as of today. */
  getPeriod(): { start: string; end: string }
  /** The period ends before today, although its name doesn't say so. */
  past?: true
}

export const periods: Preset[] = [
  { name: '今天', getPeriod: today },
  { name: '昨天', getPeriod: () => daysAgo(1, 1) },
  { name: '近7天', getPeriod: () => daysAgo(7, 1), past: true },
  { name: '近30天', getPeriod: () => daysAgo(30, 1), past: true },
]
export const periodOf = (preset: number) => (periods[preset] ?? periods[0]).getPeriod()

/**
 * The period of a preset as of today, for the initial query of a page with a `PeriodBar`. Empty if the operator has
 * chosen another period, so that `queryOf` doesn't replace that.
 */
export const presetPeriod = (preset: number) => periods[preset]?.getPeriod() ?? { start: '', end: '' }

/** The presets for a `PeriodBar` with a month picker, which leaves no space for more. */
export const besideMonths = periods.slice(0, 3)

/** The index of the preset that stands for this period today. -1 if there is none. */
export const presetOf = ({ start, end }: { start: string; end: string }, presets = periods) =>
  presets.findIndex(({ getPeriod }) => getPeriod().start === start && getPeriod().end === end)

/** The number of whole days between two times: 0 from the first to the last second of a day. */
export const wholeDays = (start: string, end: string) => dayjs(end).diff(start, 'day')

/** The difference between two times in days, with two decimals. */
export const daysBetween = (start: string, end: string) =>
  Number(dayjs(end).diff(start, 'day', true).toFixed(2))
