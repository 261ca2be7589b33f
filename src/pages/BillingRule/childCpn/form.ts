// An entry of a charge rule as it is typed: numbers are texts, and what is charged by the minute stands in minutes.
import type { ChargeRuleEntry } from '@/api/charge-rule'
import { deviceUnits, type ByType, type ServedType } from '@/utils/devices'
import { readAmount } from '@/utils/money'

export interface Row {
  name: string
  price: string
  value: string
  threshold: string
  temp_level: string
  /** A port that costs what the first one does, until something is typed into it. */
  follows?: boolean
}

type Kept =
  'device_group_id' | 'device_group_name' | 'device_model' | 'device_type' | 'charge_option' | 'trade_name'
type Typed =
  | 'consume_unit_value'
  | 'charge_money'
  | 'min_consume_money'
  | 'min_consume_value'
  | 'free_value'
  | 'refix_unit_value_threshold'
  | 'refix_unit_value'
type Switch = 'fixed_value_enable' | 'min_consume_enable' | 'free_threshold_enable'

export interface EntryForm
  extends Pick<ChargeRuleEntry, Kept>, Record<Typed, string>, Record<Switch, boolean> {
  deduction_mode: number
  rows: Row[]
  /** Taps on the title: the fifth one shows the ladder pulse. */
  unlockTime: number
  /** What hung on other charge types, and on the other position of "定值消费", when they were left. */
  left: Record<string, Partial<EntryForm>>
}

/**
 * Sets what other fields hang on. They begin as `first`; who has only looked at another position finds them as they were:
 * with fewer pulses, or by the second, the same water would be dearer.
 */
export function turn<Name extends 'charge_option' | 'fixed_value_enable'>(
  form: EntryForm,
  name: Name,
  to: EntryForm[Name],
  first: Partial<EntryForm>,
) {
  const hanging = Object.keys(first) as (keyof EntryForm)[]
  form.left[String(form[name])] = Object.fromEntries(hanging.map(field => [field, form[field]]))
  Object.assign(form, first, form.left[String(to)], { [name]: to })
}

/** The number that was typed: 0 where there is nothing, and none where it can't be read. */
export const read = (text: string) => (text ? readAmount(text) : 0)

/** Without the hair that fractions are off by. */
export const exact = (amount: number) => Number(amount.toFixed(6))

type Charge = Pick<EntryForm, 'device_type' | 'charge_option' | 'deduction_mode'>

/** Showers and hair dryers can be charged by the minute. Their entries hold seconds all the same. */
export const perMinute = ({ device_type, charge_option, deduction_mode }: Charge) =>
  [0, 5].includes(device_type) && charge_option === 'timing' && deduction_mode !== 0

/** What amounts are counted in. */
export function unitOf(form: Charge) {
  if (perMinute(form)) return '分'
  return form.charge_option === 'metering' ? (deviceUnits[form.device_type] ?? '升') : '秒'
}

export const showsLadder = ({ device_type, charge_option, unlockTime }: EntryForm) =>
  device_type === 0 && charge_option === 'metering' && unlockTime >= 5

/** Machines for drinking water have so many ports, each with a price. */
const ports: ByType<number, ServedType<'drinking'>> = { 2: 3, 4: 2 }
export const portsOf = (device_type: number) => ports[device_type] ?? 0

/** The rows that are shown, and count. Where there is a least or a free amount, only the first port does. */
export const rowsOf = ({ device_type, rows, min_consume_enable, free_threshold_enable }: EntryForm) =>
  min_consume_enable || free_threshold_enable
    ? rows.filter((_, at) => at === 0 || at >= portsOf(device_type))
    : rows

/** Ports that follow the first one do so until something is typed into them. */
export function typedInto(row: Row, { rows }: EntryForm) {
  row.follows = false
  const [{ price, value }] = rows
  for (const port of rows) if (port.follows) Object.assign(port, { price, value })
}
