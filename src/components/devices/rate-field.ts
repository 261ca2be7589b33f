// A field of a rate profile: how it is shown, and what must hold of it.
import type { RateInfo } from '@/api/rate'
import type { Option } from '@/utils/options'

export type Name = Exclude<keyof RateInfo, 'id' | 'net_type'>
/** Numbers are texts once they were typed. */
export type Form = Pick<RateInfo, 'id' | 'net_type'> & Record<Name, string | number>

/** What must hold, what is said where it doesn't, and what the entry becomes then. */
export type Check = [holds: boolean, refusal: string, becomes?: string | number]

export interface Field {
  name: Name
  label: string
  /** The label where it is only read, if that is another. */
  told?: string
  kind: 'text' | 'number' | 'switch' | 'radio' | 'picker'
  /** Of a new profile. */
  start: string | number
  /** Of some numbers it depends on the charge mode. */
  unit?: string | string[]
  options?: Option<number>[]
  placeholder?: string
  inputmode?: 'numeric' | 'decimal'
  /** While this switch is off, it counts for nothing, and is 0 unless it `stays`. */
  under?: Name
  stays?: boolean
  /** Only a profile that was added before has it. */
  later?: boolean
  checks?: (typed: string | number, form: Form) => Check[]
}
type Look = Partial<Field>

export const toggle = (name: Name, label: string, look?: Look): Field => ({
  name,
  label,
  kind: 'switch',
  start: 0,
  ...look,
})

/** The whole number nearest to what was typed; nothing where it holds none. */
function fit(typed: string | number, least: number, most: number, tooLow: number | '') {
  const number = Number(typed)
  if (number < least) return tooLow
  if (number > most) return most
  return typed === '' || isNaN(number) ? '' : Math.trunc(number)
}

export const whole = (
  name: Name,
  label: string,
  [least, most]: [number, number],
  must: string,
  { tooLow = '', ...look }: Look & { tooLow?: number | '' } = {},
): Field => ({
  name,
  label,
  kind: 'number',
  inputmode: 'numeric',
  start: 0,
  checks(typed) {
    const fitting = fit(typed, least, most, tooLow)
    return [[fitting === Number(typed), label + must, fitting]]
  },
  ...look,
})
