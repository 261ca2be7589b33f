// How pages show the fields of a record: as rows (`InfoShow`), as a card (`AlarmItem`), or as an option
// (`InfoShowFrame`).
import type { Component } from 'vue'
import { yuan } from '@/utils/money'
import type { recordIcons } from './record-icons'

/** `& string` is for Vue's compiler, which can't infer the type of a prop from an object in another file. */
export type RecordIcon = keyof typeof recordIcons & string

/** A field of a record. */
export interface InfoRow {
  label?: string
  value?: unknown
  /**
   * What the value is, and so what a tap on it does.
   * - copy: copies it
   * - phone: calls the number
   * - order: opens the consumption order with this number
   * - chips: a list, shown as chips
   * - services: the servers' keys of services that residents pay for, shown as chips with their names
   * - channel: a payment channel, shown with its icon
   */
  kind?: 'copy' | 'phone' | 'order' | 'chips' | 'services' | 'channel'
  /** The toast after copying, if it isn't the usual one. */
  copied?: string
  icon?: RecordIcon
  color?: string
  /** For any other value: what a tap does, and the text of the link beside it. */
  tap?: () => void
  link?: string
  /** Takes up a whole line of a card, even if it is short. */
  wide?: boolean
}

/** Allows `condition && entry` for entries that are only shown sometimes. */
type Entries<T> = (T | false | '' | 0 | null | undefined)[]

export type InfoRows = Entries<InfoRow>

/** A record as one of several cards. */
export interface RecordCard {
  /** Usually where something is located. */
  title?: string
  icon?: RecordIcon | Component
  /** With a `bgColor`, it is shown as a tag. */
  status?: { text?: string; color?: string; bgColor?: string }
  /** The urgency of a warning, 0 to 5. */
  urgentStatus?: number
  rows?: InfoRows
  /** The URLs of its pictures. */
  img?: string[]
  buttons?: Entries<{ text: string; icon?: Component; tap: () => void }>
}

/** Whether a value is missing. Servers say so in many ways. */
export const isMissing = (value: unknown) =>
  value === undefined || value === null || value === '' || value === '无' || Number.isNaN(value)

export const toText = (value: unknown) => (isMissing(value) ? '无' : String(value))

/**
 * A value with its unit. "¥" stands before the value, other units after it. Money gets two decimals, unless `format`
 * formats it differently.
 */
export function withUnit(value: unknown, unit: string, format = /^([¥￥]| ?元)$/.test(unit) ? yuan : String) {
  if (isMissing(value)) return '无'
  return /[¥￥]/.test(unit) ? unit + format(value) : format(value) + unit
}

/** An amount with its sign before the "¥": "¥10.5", "-¥10.5". It isn't rounded. */
export const signedAmount = (money?: number | null) => withUnit(money, '¥', String).replace('¥-', '-¥')

/** "水控机(10123001)". If one of the two is missing, only the other one. */
export const withNote = (text: unknown, note: unknown) =>
  isMissing(text) || isMissing(note) ? toText(isMissing(text) ? note : text) : `${text}(${note})`

/** Prevents line breaks at spaces and hyphens. */
const withoutBreaks = (text: string) => text.replaceAll(' ', '\u00a0').replaceAll('-', '-\u2060')

/** "2026-03-01 ~ 2026-03-31". If it doesn't fit on a line, it breaks after "~". */
export const fromTo = (start: unknown, end: unknown) =>
  isMissing(start) && isMissing(end)
    ? '无'
    : `${withoutBreaks(toText(start))} ~ ${withoutBreaks(toText(end))}`

/** Longer texts are collapsed at first. */
export const isLong = (value: unknown) => typeof value === 'string' && value.length > 120

/** Whether the text of a button announces something destructive. Such buttons are red. */
export const isDestructive = (text: string) => /^(删除|清除|解绑|注销)/.test(text)
