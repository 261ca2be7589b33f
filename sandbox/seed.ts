// Sample data that looks random but is the same after each start.
import { hash } from 'node:crypto'
import dayjs from 'dayjs'
import type { Project } from './data'

// The servers write all times in China time, wherever the developer is.
process.env.TZ = 'Asia/Shanghai'

/** An id that only depends on these texts. */
export const guid = (...parts: string[]) =>
  hash('md5', parts.join('|')).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')

export const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, i) => first + i)

/** Returns an integer from 0 to `limit - 1`. */
export type Dice = (limit: number) => number

export function dice(seed: string): Dice {
  let throws = 0
  return limit => parseInt(hash('md5', `${seed} ${throws++}`).slice(0, 8), 16) % limit
}

/** Random entries of a list. The same one can occur more than once. */
export const sample = <T>(dice: Dice, count: number, all: T[]) =>
  range(1, all.length && count).map(() => all[dice(all.length)])

/**
 * A number from 0 to below 1 that only depends on the two integers. Fast enough for each device on each day of a year.
 */
export function noise(one: number, other: number) {
  let bits = Math.imul(one ^ Math.imul(other, 0x9e3779b1), 0x85ebca6b)
  bits = Math.imul(bits ^ (bits >>> 13), 0xc2b2ae35)
  return ((bits ^ (bits >>> 16)) >>> 0) / 2 ** 32
}

export function sum<T>(entries: Iterable<T>, toNumber: (one: T) => number) {
  let total = 0
  for (const entry of entries) total += toNumber(entry)
  return total
}

/** Removes rounding errors. Some amounts have three decimals. */
export const exactYuan = (money: number) => Math.round(money * 1000) / 1000
export const sumMoney = <T>(entries: Iterable<T>, toNumber: (one: T) => number) =>
  exactYuan(sum(entries, toNumber))

const cachedTimes = new Map<number, string>()
let cachedSecond = 0

/**
 * The time this many days ago; in the future, if `days` is negative. Caches its results for a second, because a
 * list of residents needs thousands.
 */
export function daysAgo(days: number) {
  const second = Math.floor(Date.now() / 1000)
  if (second !== cachedSecond) cachedTimes.clear()
  cachedSecond = second
  const text = cachedTimes.get(days) ?? dayjs().subtract(days, 'day').format('YYYY-MM-DD HH:mm:ss')
  cachedTimes.set(days, text)
  return text
}

/** Adds seconds to a time. They can be negative. */
export const addSeconds = (time: string, seconds: number) =>
  dayjs(time).add(seconds, 'second').format('YYYY-MM-DD HH:mm:ss')

/** The days of a period, including incomplete ones. */
export function datesIn({ start, end }: { start: string; end: string }) {
  const first = dayjs(start).startOf('day')
  return range(0, dayjs(end).diff(first, 'day')).map(at => first.add(at, 'day').format('YYYY-MM-DD'))
}

/** Data that a feature keeps for each project. It is created when it is first needed, and handlers can change it. */
export function perProject<T>(name: string, create: (dice: Dice, project: Project) => T) {
  const dataByProject = new WeakMap<Project, T>()
  return (project: Project): T => {
    if (!dataByProject.has(project))
      dataByProject.set(project, create(dice(`${name} ${project.projectappid}`), project))
    return dataByProject.get(project)!
  }
}

/** Changes a record. Unlike with `Object.assign`, a misspelt field name is a type error. */
export const update = <T extends object>(record: T, changes: Partial<NoInfer<T>>) =>
  void Object.assign(record, changes)
