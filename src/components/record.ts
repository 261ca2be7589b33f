// Records as pages show them: in rows (InfoShow), as cards (AlarmItem), or to choose one of (InfoShowFrame).
import type { Component } from 'vue'
import { yuan } from '@/utils/money'
import type { recordIcons } from './record-icons'

/** `string` tells Vue's compiler, which can't look into the other file. */
export type RecordIcon = keyof typeof recordIcons & string

/** One field of a record. */
export interface InfoRow {
  label?: string
  value?: unknown
  /**
   * What the value is: a tap copies it, calls it, or opens the consumption order with this number.
   * Lists show as chips; one of `services` holds the servers' keys for what residents pay for.
   * The name of a payment channel has its sign beside it.
   */
  kind?: 'copy' | 'phone' | 'order' | 'chips' | 'services' | 'channel'
  /** Toasted once it is copied, where that reads otherwise. */
  copied?: string
  icon?: RecordIcon
  color?: string
  /** What a tap on any other value does, and the word for it that stands beside the value. */
  tap?: () => void
  link?: string
  /** Has a line of a card to itself, however short it is. */
  wide?: boolean
}

/** Written as they stand, with `condition && entry` for those that are not always there. */
type Entries<T> = (T | false | '' | 0 | null | undefined)[]

export type InfoRows = Entries<InfoRow>

/** A record as a card among others. */
export interface RecordCard {
  /** Mostly the place where something stands. */
  title?: string
  icon?: RecordIcon | Component
  /** On a `bgColor` it is a tag. */
  status?: { text?: string; color?: string; bgColor?: string }
  /** The level of a warning, 0 to 5. */
  urgentStatus?: number
  rows?: InfoRows
  /** The addresses of its pictures. */
  img?: string[]
  buttons?: Entries<{ text: string; icon?: Component; tap: () => void }>
}

/** Servers say "nothing" in many ways; people read one word. */
export const isNone = (value: unknown) =>
  value === undefined || value === null || value === '' || value === '无' || Number.isNaN(value)

export const toText = (value: unknown) => (isNone(value) ? '无' : String(value))

/** A value with its unit; a "¥" stands before it. Money has its cents, unless `write` says otherwise. */
export function withUnit(value: unknown, unit: string, write = /^([¥￥]| ?元)$/.test(unit) ? yuan : String) {
  if (isNone(value)) return '无'
  return /[¥￥]/.test(unit) ? unit + write(value) : write(value) + unit
}

/** "¥10.5", and "-¥10.5" for what was taken; with the decimals that it came with. */
export const signed = (money?: number | null) => withUnit(money, '¥', String).replace('¥-', '-¥')

/** "水控机(10123001)": of the two, what there is. */
export const withNote = (text: unknown, note: unknown) =>
  isNone(text) || isNone(note) ? toText(isNone(text) ? note : text) : `${text}(${note})`

/** No line breaks within it: neither at a space nor behind a hyphen. */
const unbroken = (text: string) => text.replaceAll(' ', '\u00a0').replaceAll('-', '-\u2060')

/** "2026-03-01 ~ 2026-03-31": what doesn't fit in a line breaks at "~". */
export const fromTo = (start: unknown, end: unknown) =>
  isNone(start) && isNone(end) ? '无' : `${unbroken(toText(start))} ~ ${unbroken(toText(end))}`

/** Longer texts show their beginning first. */
export const isLong = (value: unknown) => typeof value === 'string' && value.length > 120

/** Such a button is red wherever it stands. */
export const takesAway = (word: string) => /^(删除|清除|解绑|注销)/.test(word)
