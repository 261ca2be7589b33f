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
  /** The versions of the residents' app that have this setting, see settings.ts. All if omitted. */
  platforms?: number[]
  /** The versions for which the setting is shown. The same as `platforms` if omitted. */
  visiblePlatforms?: number[]
  /** Only shown to the manufacturer's operations group. */
  onlyManufacturer?: boolean
  /** Returns whether the setting is shown, depending on the other settings. */
  isVisible?(form: Values): boolean
  /** Returns whether the setting can't be changed, depending on the other settings. */
  isLocked?(form: Values): boolean
  /** The new values of other settings when the operator switches this one off. */
  valuesWhenOff?: Values

  /** Starts a new section with this heading. */
  title?: string
  /** Leaves a gap above the setting. */
  apart?: boolean
  /** Shows the label in red. */
  red?: boolean
  note?: string
  placeholder?: string
  unit?: string
  options?: Option[]
  /** Replaces a number below 0 when its field loses the focus. */
  minimum?: number
  isWhole?: boolean
}

/** The optional fields of a setting. */
type OptionalFields = Partial<Omit<Setting, 'read'>>

const string = (value: unknown) => String(value ?? '')
const records = (stored: unknown) => toList(stored).filter(isRecord)

export const toggle = (label: string, fields?: OptionalFields): Setting<boolean> => ({
  kind: 'switch',
  label,
  read: stored => Number(stored) > 0,
  write: Number,
  ...fields,
})

export const text = (label: string, fields?: OptionalFields): Setting<string> => ({
  kind: 'text',
  label,
  read: string,
  write: value => value,
  ...fields,
})

/** The value is a number if it is unchanged, and otherwise the typed text. "05" and "5." are sent as "5". */
export const number = (label: string, unit: string, fields?: OptionalFields): Setting<number | string> => ({
  kind: 'number',
  label,
  unit,
  read: stored => (typeof stored === 'number' ? stored : string(stored)),
  write: value => (value && typeof value === 'string' ? String(Number(value)) : value),
  ...fields,
})

/** A choice from a table of codes. `replacedCodes` maps old codes to those that have replaced them. */
export const choice = (
  label: string,
  table: Table,
  { replacedCodes = {}, ...fields }: OptionalFields & { replacedCodes?: Record<number, number> } = {},
): Setting<number | undefined> => ({
  kind: 'choice',
  label,
  options: options(table),
  read: stored => replacedCodes[Number(stored)] ?? (string(stored) ? Number(stored) : undefined),
  write: code => code ?? 0,
  ...fields,
})

/** The server stores lists as JSON text. A list that can't be parsed counts as empty. */
export const periods = (label: string, fields?: OptionalFields): Setting<Period[]> => ({
  kind: 'periods',
  label,
  read: stored => records(stored).map(({ start, end }) => ({ start: string(start), end: string(end) })),
  write: list => JSON.stringify(list),
  ...fields,
})

export const items = (label: string, fields?: OptionalFields): Setting<Item[]> => ({
  kind: 'items',
  label,
  read: stored => records(stored).map(({ name, require }) => ({ name: string(name), require: !!require })),
  write: list => JSON.stringify(list),
  ...fields,
})
