// Types and helpers for the fields of a rate profile; see rate-fields.ts.
import type { RateInfo } from '@/api/rate'
import type { Option } from '@/utils/options'

export type Name = Exclude<keyof RateInfo, 'id' | 'net_type'>
/** A rate profile while it is edited. Numbers become texts when the operator changes them. */
export type Form = Pick<RateInfo, 'id' | 'net_type'> & Record<Name, string | number>

/** A condition, the message if it isn't met, and the value that replaces the typed one then. */
export type Check = [holds: boolean, message: string, corrected?: string | number]

export interface Field {
  name: Name
  label: string
  /** The label on pages that only show the profile, if it is a different one. */
  viewLabel?: string
  kind: 'text' | 'number' | 'switch' | 'radio' | 'picker'
  /** The value in a new profile. */
  start: string | number
  /** If the unit depends on the charge mode, an array with one for each. */
  unit?: string | string[]
  options?: Option<number>[]
  placeholder?: string
  inputmode?: 'numeric' | 'decimal'
  /**
   * The switch to which the field belongs. While that is off, the field has no effect, and what was typed is only sent
   * if the field is `alwaysSent`.
   */
  parentSwitch?: Name
  alwaysSent?: boolean
  /** The field is missing while a profile is added. It can only be edited later. */
  editOnly?: boolean
  checks?: (typed: string | number, form: Form) => Check[]
}
type Overrides = Partial<Field>

export const toggle = (name: Name, label: string, overrides?: Overrides): Field => ({
  name,
  label,
  kind: 'switch',
  start: 0,
  ...overrides,
})

/**
 * Corrects a typed number: removes its decimals, and replaces it with `ifTooLow` or `max` if it is out of range.
 * Returns an empty text if it isn't a number.
 */
function correctNumber(typed: string | number, min: number, max: number, ifTooLow: number | '') {
  const number = Number(typed)
  if (number < min) return ifTooLow
  if (number > max) return max
  return typed === '' || isNaN(number) ? '' : Math.trunc(number)
}

export const wholeNumber = (
  name: Name,
  label: string,
  [min, max]: [number, number],
  requirement: string,
  { ifTooLow = '', ...overrides }: Overrides & { ifTooLow?: number | '' } = {},
): Field => ({
  name,
  label,
  kind: 'number',
  inputmode: 'numeric',
  start: 0,
  checks(typed) {
    const corrected = correctNumber(typed, min, max, ifTooLow)
    return [[corrected === Number(typed), label + requirement, corrected]]
  },
  ...overrides,
})
