// The kinds of settings: how each is read, and how it is sent.
import { options, type Option, type Table } from '@/utils/options'
import { isRecord, toList } from '@/utils/values'

/** Days of the year, as "MM-dd". */
export interface Period {
  start: string
  end: string
}

export interface Item {
  name: string
  require: boolean
}

export type Values = Record<string, unknown>

export interface Setting<V = unknown> {
  kind: 'switch' | 'number' | 'text' | 'choice' | 'periods' | 'items' | 'hidden'
  label: string
  read(stored: unknown): V
  write(value: V, platform: number): unknown
  /** The platforms whose record holds it; all, if none are named. */
  sent?: number[]
  /** The platforms that show it, if not all that hold it. */
  shown?: number[]
  /** Only for the maker's operations group. */
  maker?: boolean
  /** Further conditions, told by the other values. */
  when?(form: Values): boolean
  locked?(form: Values): boolean
  /** What others become when the operator switches it off. */
  off?: Values

  /** The heading of the section that begins here. */
  title?: string
  /** Begins a new block in its section. */
  apart?: boolean
  red?: boolean
  note?: string
  placeholder?: string
  unit?: string
  options?: Option[]
  /** What a number below 0 becomes as soon as it is typed. */
  least?: number
  whole?: boolean
}

/** What a row says besides its label. */
type Look = Partial<Omit<Setting, 'read'>>

const string = (value: unknown) => String(value ?? '')
const records = (stored: unknown) => toList(stored).filter(isRecord)

export const toggle = (label: string, look?: Look): Setting<boolean> => ({
  kind: 'switch',
  label,
  read: stored => Number(stored) > 0,
  write: Number,
  ...look,
})

export const text = (label: string, look?: Look): Setting<string> => ({
  kind: 'text',
  label,
  read: string,
  write: value => value,
  ...look,
})

/** As it was read, or the text that was typed: sent without what no number needs, as in "05" or "5.". */
export const number = (label: string, unit: string, look?: Look): Setting<number | string> => ({
  kind: 'number',
  label,
  unit,
  read: stored => (typeof stored === 'number' ? stored : string(stored)),
  write: value => (value && typeof value === 'string' ? String(Number(value)) : value),
  ...look,
})

/** One of a table of codes. `former` are codes that stand for another one by now. */
export const choice = (
  label: string,
  table: Table,
  { former = {}, ...look }: Look & { former?: Record<number, number> } = {},
): Setting<number | undefined> => ({
  kind: 'choice',
  label,
  options: options(table),
  read: stored => former[Number(stored)] ?? (string(stored) ? Number(stored) : undefined),
  write: code => code ?? 0,
  ...look,
})

/** Lists travel as JSON texts. One that can't be read is empty. */
export const periods = (label: string, look?: Look): Setting<Period[]> => ({
  kind: 'periods',
  label,
  read: stored => records(stored).map(({ start, end }) => ({ start: string(start), end: string(end) })),
  write: list => JSON.stringify(list),
  ...look,
})

export const items = (label: string, look?: Look): Setting<Item[]> => ({
  kind: 'items',
  label,
  read: stored => records(stored).map(({ name, require }) => ({ name: string(name), require: !!require })),
  write: list => JSON.stringify(list),
  ...look,
})
