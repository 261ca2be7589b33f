// Sample data that looks random and is the same after every start.
import { createHash } from 'node:crypto'
import dayjs from 'dayjs'
import type { Project } from './data'

const hash = (text: string) => createHash('md5').update(text)

/** The id of something, made from what tells it apart. */
export const guid = (...parts: string[]) =>
  hash(parts.join('|'))
    .digest('hex')
    .replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')

export const range = (first: number, last: number) =>
  Array.from({ length: last - first + 1 }, (_, i) => first + i)

/** Gives whole numbers from 0 to below `limit`. */
export type Dice = (limit: number) => number

export function dice(seed: string): Dice {
  let throws = 0
  return limit => hash(`${seed} ${throws++}`).digest().readUInt32BE() % limit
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

export const sum = <T>(all: T[], of: (one: T) => number) => all.reduce((total, one) => total + of(one), 0)

/** Yuan, without the small errors of fractions. */
export const sumMoney = <T>(all: T[], of: (one: T) => number) => Math.round(sum(all, of) * 100) / 100

export const daysAgo = (days: number) => dayjs().subtract(days, 'day').format('YYYY-MM-DD HH:mm:ss')

/** What a feature keeps of each project; made when it is first asked for. Handlers may change it. */
export function perProject<T>(name: string, make: (dice: Dice, project: Project) => T) {
  const made = new WeakMap<Project, T>()
  return (project: Project): T => {
    if (!made.has(project)) made.set(project, make(dice(`${name} ${project.projectappid}`), project))
    return made.get(project)!
  }
}
