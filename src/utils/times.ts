// Formats dates, times and durations.
import dayjs from 'dayjs'

/** As text, in China time: "2024-03-31 08:30:00" or "2024-03-31". */
type Time = string | number | Date | null | undefined

const MINUTE = 60
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

// dayjs takes undefined for the current time, but null is invalid.
const toDayjs = (time: Time) => dayjs(time ?? null)

/**
 * The moment that a time stands for. Use this to compare a server's time with the present: it is China time, 8 hours
 * ahead of UTC, but the operator's device may have another time zone.
 */
export const momentOf = (time: Time) =>
  typeof time === 'string' ? dayjs(time, { utc: true }).subtract(8, 'hour') : toDayjs(time)

/** The difference in whole seconds. NaN if a time is invalid. */
const secondsBetween = (from: Time, to: Time) => momentOf(to).unix() - momentOf(from).unix()

/** "2024-03-31", or with the time of day as servers expect it: "2024-03-31 08:30:00". Empty if the time is invalid. */
export function dateText(value: Time, withTime = false) {
  const date = toDayjs(value)
  return date.isValid() ? date.format(withTime ? 'YYYY-MM-DD HH:mm:ss' : 'YYYY-MM-DD') : ''
}

/** "03-31" for "2024-03-31 08:30:00", "2024-03-31" or 20240331. Empty if there is no date. */
export function monthAndDay(date: unknown) {
  const [, month, day] = /^\d{4}-?(\d\d)-?(\d\d)/.exec(String(date)) ?? []
  return day ? `${month}-${day}` : ''
}

/** The same without leading zeros: "3-8". */
export const dayOf = (date: unknown) => monthAndDay(date).replace(/\b0/g, '')

export const expiryText = (end: string) => (momentOf(end).isAfter(dayjs()) ? '未过期' : '已过期')

/** Whether a time is past, or at most this many days away. Incomplete days don't count, as in "7天后". */
export const isWithinDays = (time: Time, days: number) =>
  Math.floor(secondsBetween(Date.now(), time) / DAY) <= days

/** A duration in its largest unit: "5分钟", "3小时", "12天", "2个月", "1年". It must be a minute or more. */
function inLargestUnit(seconds: number) {
  if (seconds < HOUR) return Math.floor(seconds / MINUTE) + '分钟'
  if (seconds < DAY) return Math.floor(seconds / HOUR) + '小时'
  const days = Math.floor(seconds / DAY)
  const now = dayjs()
  const year = now.year() % 4 ? 365 : 366
  if (days > year) return Math.floor(days / year) + '年'
  // Count months backwards from the current one, with their real lengths.
  let months = 0
  let rest = days - now.daysInMonth()
  while (rest > 0) rest -= now.subtract(++months, 'month').daysInMonth()
  return months ? months + '个月' : days + '天'
}

/** "刚刚", "5分钟前", "2个月前" */
export function timeAgo(time: Time, now: Time = Date.now()) {
  const seconds = secondsBetween(time, now)
  if (Number.isNaN(seconds)) return ''
  return seconds < MINUTE ? '刚刚' : inLargestUnit(seconds) + '前'
}

/** "2024-03-31 08:30:00（5分钟前）" */
export const withAge = (time: string, now?: number) => time && `${time}（${timeAgo(time, now)}）`

/** How long something has lasted, at least "1分钟". */
export function durationSince(since: Time) {
  const seconds = secondsBetween(since, Date.now())
  if (Number.isNaN(seconds)) return ''
  return inLargestUnit(Math.max(seconds, MINUTE))
}

/** "9天后", or "9天前" if the time is past. */
export function timeAhead(time: Time, now: Time = Date.now()) {
  const seconds = secondsBetween(now, time)
  return seconds > 0 ? inLargestUnit(Math.max(seconds, MINUTE)) + '后' : timeAgo(time, now)
}

const part = (count: number, unit: string) => (count > 0 ? count + unit : '')

/** The day on which something is due: "2024-03-31 (9天后)". */
export const dueText = (time: Time) => time && `${dateText(time)} (${timeAhead(time)})`

/** An age: "1年0月12天". Calculated with 365 days per year and 30 per month. */
export function ageText(since: Time) {
  const days = Math.floor(secondsBetween(since, Date.now()) / DAY)
  if (Number.isNaN(days)) return ''
  if (days < 1) return '不到1天'
  const years = Math.floor(days / 365)
  const months = Math.floor((days % 365) / 30)
  return part(years, '年') + (years || months ? months + '月' : '') + ((days % 365) % 30) + '天'
}

const wholeMinutes = (seconds: number) =>
  part(Math.floor(seconds / DAY), '天') +
  part(Math.floor((seconds % DAY) / HOUR), '小时') +
  part(Math.floor((seconds % HOUR) / MINUTE), '分')

/** "1天1小时1分1秒". The seconds are included even if they are 0. */
export function durationText(seconds?: number | string | null) {
  const wholeSeconds = Math.floor(Number(seconds)) || 0
  return wholeMinutes(wholeSeconds) + (wholeSeconds % MINUTE) + '秒'
}

/** The time between two moments, whichever is first: "1天2秒". */
export function durationBetween(from: Time, to: Time) {
  const difference = Math.abs(momentOf(to).diff(momentOf(from)))
  if (!difference) return '无'
  const seconds = Math.floor(difference / 1000)
  return wholeMinutes(seconds) + part(seconds % MINUTE, '秒')
}
