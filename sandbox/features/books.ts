// The books of a project contain its orders, and everything else that moves money. All lists, statistics and reports
// read them. Past entries are generated from the seed on each read; those that are added later are stored.
import type { Operator, Project } from '../data'
import { daysAgo, exactYuan, perProject } from '../seed'
import type { Device } from './devices'
import { countTopUp } from './operators'
import {
  pastCardReturns,
  pastCoupons,
  pastDeposits,
  pastOrders,
  pastRefunds,
  pastTopUps,
} from './past-entries'
import type { Resident } from './residents'
import { pastWithdrawals } from './withdrawals'

interface CommonFields {
  kind: Kind
  /** Begins with the date of the entry. */
  id: string
  create_at: string
  resident: Resident
  device?: Device
  /** In yuan. */
  money: number
  /**
   * How it was paid. 0: from or to the balance, 1: by an operator, 2: Alipay, 3: WeChat, 6: at a bank, 9: with a
   * coupon. The servers have more channels, but not all reports have a name for them.
   */
  channel: number
  /** The operator who did it for the resident. Missing if the resident did it themselves. */
  operator?: Operator
}

interface OrderFields {
  device: Device
  /** "consuming", "finished", "refund" … The amount is 0 until the order has ended. */
  status: string
  /** The part of the amount that was paid with a coupon. */
  coupon?: number
  /** Paid directly, without a password. */
  isWithheld?: boolean
  /** The part of the amount that was waived as a random discount. */
  reduction?: number
  /** How much an operator has refunded. If it is missing, an order with the status "refund" was refunded completely. */
  refundedMoney?: number
  seconds: number
  litres: number
  joules: number
  /** The water temperature in °C. 0: there was no water. */
  temperature: number
  /** The order went wrong, and an operator has dealt with it. */
  isHandled?: true
}

interface Kinds {
  /**
   * A negative amount was deducted from the balance by an operator. Status 0: paid, 7: not yet paid, 11: refunded,
   * 12: never paid.
   */
  topUp: CommonFields & { status: number }
  /** The deposit for a card. A negative amount was paid back; `withCard`: because the card was returned. */
  deposit: CommonFields & { withCard?: true }
  order: CommonFields & OrderFields
  refund: CommonFields & { order: Order; remark: string }
  /** A coupon that was sold. A negative amount is a refund. */
  coupon: CommonFields & {
    /** The resident returned the coupon right after buying it. */
    isReturned?: boolean
  }
  /**
   * `withdrawal` and `cardReturn` pay out a resident's balance: after an application, or when a card is returned.
   * `isTransfer`: the money was transferred or paid in cash, rather than refunded from earlier top-ups.
   */
  withdrawal: CommonFields & { isTransfer: boolean }
  cardReturn: CommonFields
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

/**
 * For each kind of entry: how the past ones are generated, which account of the resident they change, and whether they
 * increase (1) or decrease (-1) it.
 */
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
  // Called through a function, because the two files import each other.
  withdrawal: { past: (...args) => pastWithdrawals(...args), account: 'balance', sign: -1 },
  cardReturn: { past: pastCardReturns, account: 'balance', sign: -1 },
}

const booksOf = perProject('books', () => ({
  storedEntries: [] as CommonFields[],
  /**
   * Changes to entries, by their ids. Past entries are generated again on each read, so their changes are stored here.
   */
  changes: new Map<string, object>(),
  version: 0,
}))

/** Increases with each change of the books. Sums that were cached before are outdated then. */
export const versionOf = (project: Project) => booksOf(project).version

/**
 * Yields all entries of a kind. A large project has a million orders per year, so they are generated one by one, and
 * never all in memory.
 */
export function* entriesOf<K extends Kind>(project: Project, kind: K, query: Query): Generator<Entry<K>> {
  const { storedEntries, changes } = booksOf(project)
  for (const entry of kinds[kind].past?.(project, query) ?? [])
    yield changes.size ? Object.assign(entry, changes.get(entry.id)) : entry

  const { start, end, resident, devices } = query
  for (const entry of storedEntries) {
    const { create_at, device } = entry
    const isMatch =
      entry.kind === kind &&
      create_at >= start &&
      create_at <= end &&
      (!resident || entry.resident === resident) &&
      (!devices || (device && devices.includes(device)))
    if (isMatch) yield entry as Entry<K>
  }
}

/** Whether a top-up was paid, even if it was refunded later. Sums only count these. */
export const isPaid = ({ status }: Entry<'topUp'>) => status === 0 || status === 11

export function* paidTopUps(project: Project, query: Query) {
  for (const entry of entriesOf(project, 'topUp', query)) if (isPaid(entry)) yield entry
}

export function findEntry<K extends Kind>(project: Project, kind: K, id: string) {
  const day = id.replace(/^(....)(..)(..).*/, '$1-$2-$3')
  const entriesOfDay = entriesOf(project, kind, { start: `${day} 00:00:00`, end: `${day} 23:59:59` })
  for (const entry of entriesOfDay) if (entry.id === id) return entry
}

export const newestFirst = <E extends { create_at: string }>(entries: Iterable<E>) =>
  [...entries].sort((a, b) => Number(a.create_at > b.create_at) - Number(a.create_at < b.create_at)).reverse()

/** Groups entries by `keyOf`, and returns the number of entries and the total amount of each group. */
export function tally<E extends { money: number }, Key>(entries: Iterable<E>, keyOf: (entry: E) => Key) {
  const groups = new Map<Key, { count: number; money: number }>()
  for (const entry of entries) {
    const key = keyOf(entry)
    const total = groups.get(key) ?? { count: 0, money: 0 }
    total.count++
    total.money = exactYuan(total.money + entry.money)
    groups.set(key, total)
  }
  return groups
}

function updateAccount(entry: CommonFields & Pick<Partial<OrderFields>, 'coupon'>, direction: 1 | -1) {
  const { kind, resident, money, channel, coupon = 0 } = entry
  const { account, sign } = kinds[kind]
  // An order that was paid directly doesn't change the balance, and neither does its refund.
  if (!account || ((kind === 'order' || kind === 'refund') && channel)) return
  resident[account] = exactYuan(resident[account] + direction * sign * (money - coupon))
}

/** Adds an entry with the current time. Without an `operator`, the resident did it. */
export function writeEntry<K extends Kind>(
  { project, operator }: { project: Project; operator?: Operator },
  fields: Omit<Entry<K>, 'id' | 'create_at' | 'operator'> & { kind: K },
) {
  const books = booksOf(project)
  const { storedEntries } = books
  const create_at = daysAgo(0)
  const id = create_at.replace(/\D/g, '') + String(storedEntries.length).padStart(3, '0')
  const entry = { ...fields, id, create_at, operator } as unknown as Entry<K>
  // Check this first, because it throws if the operator's quota is exceeded.
  if (operator && entry.kind === 'topUp' && entry.money > 0) countTopUp({ project, operator }, entry.money)
  storedEntries.push(entry)
  books.version++
  updateAccount(entry, 1)
  return entry
}

/** Changes an entry, e.g. when an order is settled. Past entries can be changed, too. */
export function changeEntry<E extends Entry>(project: Project, entry: E, changes: Partial<E>) {
  const books = booksOf(project)
  const { changes: storedChanges } = books
  updateAccount(entry, -1)
  Object.assign(entry, changes)
  updateAccount(entry, 1)
  storedChanges.set(entry.id, { ...storedChanges.get(entry.id), ...changes })
  books.version++
}
