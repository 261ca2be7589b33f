// The books of a project: its orders, and whatever else moves money. All lists, figures and reports are read from here:
// the past, which follows from the seed, and what was written since.
import type { Operator, Project } from '../data'
import { daysAgo, exactYuan, perProject } from '../seed'
import type { Device } from './devices'
import { countTopUp } from './operators'
import { pastCardReturns, pastCoupons, pastDeposits, pastOrders, pastRefunds, pastTopUps } from './past'
import type { Resident } from './residents'
import { pastWithdrawals } from './withdrawals'

interface Common {
  kind: Kind
  /** Begins with its day. */
  id: string
  create_at: string
  resident: Resident
  device?: Device
  /** In yuan. */
  money: number
  /**
   * How it was paid. 0: from or to the balance, 1: by hand, 2: Alipay, 3: WeChat, 4: at a machine, 6: at a bank,
   * 9: with a coupon.
   */
  channel: number
  /** Whoever did it for the resident. */
  operator?: Operator
}

interface Use {
  device: Device
  /** "consuming", "finished", "refund" … An order costs nothing before it has ended. */
  status: string
  /** What of the money a coupon has paid. */
  coupon?: number
  /** Paid at once, without asking for a password. */
  withheld?: boolean
  /** What of it was given away by chance. */
  reduction?: number
  /** What an operator has paid back of it. Without one, it was all. */
  refunded?: number
  seconds: number
  litres: number
  joules: number
  /** Of the water, in °C; 0: there was none. */
  warmth: number
  /** It went wrong, and somebody has seen to it. */
  handled?: true
}

interface Kinds {
  /** Below 0: taken from the balance by hand. 0: done, 7: not yet paid, 11: paid back, 12: never paid. */
  topUp: Common & { status: number }
  /** For a card. Below 0: given back, alone or with the card. */
  deposit: Common & { withCard?: true }
  order: Common & Use
  refund: Common & { order: Order; remark: string }
  /** A coupon that was sold. Below 0: taken back. */
  coupon: Common & {
    /** Whoever bought it thought better of it: it was taken back at once. */
    returned?: boolean
  }
  /** Out of the balance, to the resident: asked for, or when a card comes back. A transfer undoes no top-up. */
  withdrawal: Common & { isTransfer: boolean }
  cardReturn: Common
}
type Kind = keyof Kinds
export type Entry<K extends Kind = Kind> = { [Each in K]: Kinds[Each] & { kind: Each } }[K]
export type Order = Entry<'order'>

export interface Query {
  start: string
  end: string
  resident?: Resident
  devices?: Device[]
}

/** What was before anything was written, and which account of the resident an entry raises or lowers. */
const kinds: {
  [K in Kind]: {
    past?: (project: Project, query: Query) => Iterable<Entry<K>>
    account?: 'balance' | 'card_deposit'
    sign: 1 | -1
  }
} = {
  topUp: { past: pastTopUps, account: 'balance', sign: 1 },
  deposit: { past: pastDeposits, account: 'card_deposit', sign: 1 },
  order: { past: pastOrders, account: 'balance', sign: -1 },
  refund: {
    past: (project, query) => pastRefunds(entriesOf(project, 'order', query)),
    account: 'balance',
    sign: 1,
  },
  coupon: { past: pastCoupons, sign: 1 },
  // The two need each other.
  withdrawal: { past: (...asked) => pastWithdrawals(...asked), account: 'balance', sign: -1 },
  cardReturn: { past: pastCardReturns, account: 'balance', sign: -1 },
}

const booksOf = perProject('books', () => ({
  written: [] as Common[],
  /** What has become of entries, by their ids: those of the past are made anew whenever they are read. */
  changes: new Map<string, object>(),
  writes: 0,
}))

/** Grows with everything that is written. */
export const writesTo = (project: Project) => booksOf(project).writes

/** All entries of a kind. A large project has a million orders a year: they are made one by one, to be added up. */
export function* entriesOf<K extends Kind>(project: Project, kind: K, query: Query): Generator<Entry<K>> {
  const { written, changes } = booksOf(project)
  for (const entry of kinds[kind].past?.(project, query) ?? [])
    yield changes.size ? Object.assign(entry, changes.get(entry.id)) : entry

  const { start, end, resident, devices } = query
  for (const entry of written) {
    const { create_at, device } = entry
    const isMeant =
      entry.kind === kind &&
      create_at >= start &&
      create_at <= end &&
      (!resident || entry.resident === resident) &&
      (!devices || (device && devices.includes(device)))
    if (isMeant) yield entry as Entry<K>
  }
}

/** Top-ups that were paid, be it that the money went back since: reports count no others. */
export function* paidTopUps(project: Project, query: Query) {
  for (const entry of entriesOf(project, 'topUp', query))
    if (entry.status === 0 || entry.status === 11) yield entry
}

export function entryOf<K extends Kind>(project: Project, kind: K, id: string) {
  const day = id.replace(/^(....)(..)(..).*/, '$1-$2-$3')
  const ofDay = entriesOf(project, kind, { start: `${day} 00:00:00`, end: `${day} 23:59:59` })
  for (const entry of ofDay) if (entry.id === id) return entry
}

export const newestFirst = <E extends { create_at: string }>(entries: Iterable<E>) =>
  [...entries].sort((a, b) => Number(a.create_at > b.create_at) - Number(a.create_at < b.create_at)).reverse()

/** How many entries there are of each sort, and their money. */
export function tally<E extends { money: number }, Sort>(entries: Iterable<E>, sortOf: (entry: E) => Sort) {
  const sorts = new Map<Sort, { count: number; money: number }>()
  for (const entry of entries) {
    const sort = sortOf(entry)
    const total = sorts.get(sort) ?? { count: 0, money: 0 }
    total.count++
    total.money = exactYuan(total.money + entry.money)
    sorts.set(sort, total)
  }
  return sorts
}

function move(entry: Common & Pick<Partial<Use>, 'coupon'>, times: 1 | -1) {
  const { kind, resident, money, channel, coupon = 0 } = entry
  const { account, sign } = kinds[kind]
  // An order that is paid for at once leaves the balance alone, and so does its refund.
  if (!account || ((kind === 'order' || kind === 'refund') && channel)) return
  resident[account] = exactYuan(resident[account] + times * sign * (money - coupon))
}

/** Writes what happens now. The caller is its operator; without one, the resident did it. */
export function writeEntry<K extends Kind>(
  { project, operator }: { project: Project; operator?: Operator },
  told: Omit<Entry<K>, 'id' | 'create_at' | 'operator'> & { kind: K },
) {
  const books = booksOf(project)
  const { written } = books
  const create_at = daysAgo(0)
  const id = create_at.replace(/\D/g, '') + String(written.length).padStart(3, '0')
  const entry = { ...told, id, create_at, operator } as unknown as Entry<K>
  // It may be refused.
  if (operator && entry.kind === 'topUp' && entry.money > 0) countTopUp({ project, operator }, entry.money)
  written.push(entry)
  books.writes++
  move(entry, 1)
  return entry
}

/** Changes an entry, also one of the past: an order is settled, for example. */
export function changeEntry<E extends Entry>(project: Project, entry: E, changes: Partial<E>) {
  const books = booksOf(project)
  const { changes: all } = books
  move(entry, -1)
  Object.assign(entry, changes)
  move(entry, 1)
  all.set(entry.id, { ...all.get(entry.id), ...changes })
  books.writes++
}
