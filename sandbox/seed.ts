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

export const daysAgo = (days: number) => dayjs().subtract(days, 'day').format('YYYY-MM-DD HH:mm:ss')

/** What a feature keeps of each project; made when it is first asked for. Handlers may change it. */
export function perProject<T>(name: string, make: (dice: Dice, project: Project) => T) {
  const made = new WeakMap<Project, T>()
  return (project: Project): T => {
    if (!made.has(project)) made.set(project, make(dice(`${name} ${project.projectappid}`), project))
    return made.get(project)!
  }
}
