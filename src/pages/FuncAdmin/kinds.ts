// The kinds of settings, with the conversions between the stored record and the form.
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
  /** The versions of the residents' app that have this setting, see `platforms`. All if omitted. */
  sent?: number[]
  /** The versions for which the setting is shown. The same as `sent` if omitted. */
  shown?: number[]
  /** Only shown to the manufacturer's operations group. */
  maker?: boolean
  /** Returns whether the setting is shown, depending on the other settings. */
  when?(form: Values): boolean
  locked?(form: Values): boolean
  /** The new values of other settings when the operator switches this one off. */
  off?: Values

  /** Starts a new section with this heading. */
  title?: string
  /** Leaves a gap above the setting. */
  apart?: boolean
  red?: boolean
  note?: string
  placeholder?: string
  unit?: string
  options?: Option[]
  /** Replaces a number below 0 when its field loses the focus. */
  least?: number
  whole?: boolean
}

/** The optional fields of a setting. */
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

/** The value is a number if it is unchanged, and otherwise the typed text. "05" and "5." are sent as "5". */
export const number = (label: string, unit: string, look?: Look): Setting<number | string> => ({
  kind: 'number',
  label,
  unit,
  read: stored => (typeof stored === 'number' ? stored : string(stored)),
  write: value => (value && typeof value === 'string' ? String(Number(value)) : value),
  ...look,
})

/** A choice from a table of codes. `replacedCodes` maps old codes to those that have replaced them. */
export const choice = (
  label: string,
  table: Table,
  { replacedCodes = {}, ...look }: Look & { replacedCodes?: Record<number, number> } = {},
): Setting<number | undefined> => ({
  kind: 'choice',
  label,
  options: options(table),
  read: stored => replacedCodes[Number(stored)] ?? (string(stored) ? Number(stored) : undefined),
  write: code => code ?? 0,
  ...look,
})

/** The server stores lists as JSON text. A list that can't be parsed counts as empty. */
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
