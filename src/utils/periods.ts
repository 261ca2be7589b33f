// The periods that lists and charts ask for. They count from the moment of the call.
import dayjs, { type Dayjs } from 'dayjs'

const startOf = (day: Dayjs) => day.format('YYYY-MM-DD 00:00:00')
const endOf = (day: Dayjs) => day.format('YYYY-MM-DD 23:59:59')

/** Whole days: "2024-03-31 00:00:00" to "… 23:59:59". */
const period = (first: Dayjs, last: Dayjs) => ({ start: startOf(first), end: endOf(last) })

const day = () => dayjs().startOf('day')
const monday = () => day().subtract((day().day() + 6) % 7, 'day')

/** From `first` to `last` days ago. */
const ago = (first: number, last: number) => period(day().subtract(first, 'day'), day().subtract(last, 'day'))

export const today = () => ago(0, 0)
/** The last `days` days with today. */
export const untilToday = (days: number) => ago(days - 1, 0)
export const thisWeek = () => period(monday(), day())
export const thisMonth = () => period(day().startOf('month'), day())
export const lastMonth = () => monthOf(day().subtract(1, 'month').format('YYYY-MM'))

/** The same as some servers name it. */
export const toTimes = ({ start, end }: { start: string; end: string }) => ({
  start_time: start,
  end_time: end,
})
export const lastDays = (days: number) => toTimes(untilToday(days))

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
  { name: '今天', of: today },
  { name: '昨天', of: () => ago(1, 1) },
  { name: '近7天', of: () => ago(7, 1), past: true },
  { name: '近30天', of: () => ago(30, 1), past: true },
]
export const periodOf = (preset: number) => (periods[preset] ?? periods[0]).of()

/** What a query below a bar of these presets begins with by now. The operator's own period has no position, and stays. */
export const presetPeriod = (preset: number) => periods[preset]?.of() ?? { start: '', end: '' }

/** Beside the months, there is no room for more. */
export const besideMonths = periods.slice(0, 3)

/** The position of the preset that a period is by now; -1 for any that isn't offered. */
export const presetOf = ({ start, end }: { start: string; end: string }, offered = periods) =>
  offered.findIndex(({ of }) => of().start === start && of().end === end)

/** How many whole days lie between two times: 0 for one day from its first second to its last. */
export const wholeDays = (start: string, end: string) => dayjs(end).diff(start, 'day')

/** How far apart two times are, in days with two decimals. */
export const daysBetween = (start: string, end: string) =>
  Number(dayjs(end).diff(start, 'day', true).toFixed(2))
