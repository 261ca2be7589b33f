// Sample data that looks random and is the same after every start.
import { hash } from 'node:crypto'
import dayjs from 'dayjs'
import type { Project } from './data'

/** The id of something, made from what tells it apart. */
export const guid = (...parts: string[]) =>
  hash('md5', parts.join('|')).replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')

export const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, i) => first + i)

/** Gives whole numbers from 0 to below `limit`. */
export type Dice = (limit: number) => number

export function dice(seed: string): Dice {
  let throws = 0
  return limit => parseInt(hash('md5', `${seed} ${throws++}`).slice(0, 8), 16) % limit
}

/** Some of a list, perhaps one of them twice. */
export const some = <T>(dice: Dice, count: number, all: T[]) =>
  range(1, all.length && count).map(() => all[dice(all.length)])

/** From 0 to below 1, always the same for two whole numbers. Quick enough for each device on each day of a year. */
export function noise(one: number, other: number) {
  let bits = Math.imul(one ^ Math.imul(other, 0x9e3779b1), 0x85ebca6b)
  bits = Math.imul(bits ^ (bits >>> 13), 0xc2b2ae35)
  return ((bits ^ (bits >>> 16)) >>> 0) / 2 ** 32
}

export function sum<T>(all: Iterable<T>, of: (one: T) => number) {
  let total = 0
  for (const one of all) total += of(one)
  return total
}

/** Without the small errors of fractions. Some amounts have three decimals. */
export const exactYuan = (money: number) => Math.round(money * 1000) / 1000
export const sumMoney = <T>(all: Iterable<T>, of: (one: T) => number) => exactYuan(sum(all, of))

const timesAgo = new Map<number, string>()
let askedIn = 0

/** Remembers its answers for a second: residents ask for thousands. */
export function daysAgo(days: number) {
  const second = Math.floor(Date.now() / 1000)
  if (second !== askedIn) timesAgo.clear()
  askedIn = second
  const text = timesAgo.get(days) ?? dayjs().subtract(days, 'day').format('YYYY-MM-DD HH:mm:ss')
  timesAgo.set(days, text)
  return text
}

/** The time so many seconds after another one; before it, if they are negative. */
export const later = (time: string, seconds: number) =>
  dayjs(time).add(seconds, 'second').format('YYYY-MM-DD HH:mm:ss')

/** The days of a period, whole or in part. */
export function datesIn({ start, end }: { start: string; end: string }) {
  const first = dayjs(start).startOf('day')
  return range(0, dayjs(end).diff(first, 'day')).map(at => first.add(at, 'day').format('YYYY-MM-DD'))
}

/** What a feature keeps of each project; made when it is first asked for. Handlers may change it. */
export function perProject<T>(name: string, make: (dice: Dice, project: Project) => T) {
  const made = new WeakMap<Project, T>()
  return (project: Project): T => {
    if (!made.has(project)) made.set(project, make(dice(`${name} ${project.projectappid}`), project))
    return made.get(project)!
  }
}

/** Changes what is kept. `Object.assign` would take a misspelt name for a new one. */
export const change = <T extends object>(record: T, changes: Partial<NoInfer<T>>) =>
  void Object.assign(record, changes)
