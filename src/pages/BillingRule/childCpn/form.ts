// The form for an entry of a charge rule. Numbers are kept as typed text. If the device is charged by the minute, times
// are in minutes, although entries are stored in seconds.
import type { ChargeRuleEntry } from '@/api/charge-rule'
import { deviceUnits, type ByType, type TypeWithService } from '@/utils/devices'
import { readAmount } from '@/utils/money'

export interface Row {
  name: string
  price: string
  value: string
  threshold: string
  temp_level: string
  /** This port has the same price as the first one, until the operator types another. */
  followsFirst?: boolean
}

type CopiedField =
  'device_group_id' | 'device_group_name' | 'device_model' | 'device_type' | 'charge_option' | 'trade_name'
type NumberField =
  | 'consume_unit_value'
  | 'charge_money'
  | 'min_consume_money'
  | 'min_consume_value'
  | 'free_value'
  | 'refix_unit_value_threshold'
  | 'refix_unit_value'
type Switch = 'fixed_value_enable' | 'min_consume_enable' | 'free_threshold_enable'

export interface EntryForm
  extends Pick<ChargeRuleEntry, CopiedField>, Record<NumberField, string>, Record<Switch, boolean> {
  deduction_mode: number
  rows: Row[]
  /** The number of taps on the title. From the fifth on, the "阶梯脉冲" fields are visible. */
  unlockTime: number
  /**
   * The values of dependent fields, stored when the operator changes the charge type or "定值消费". The key is the option
   * that was selected until then. See `switchOption`.
   */
  previousValues: Record<string, Partial<EntryForm>>
}

/**
 * Changes a field on which others depend. These are set to `defaults`. If the operator goes back to the previous
 * option, they get their previous values again. Otherwise, just looking at another option could make the water more
 * expensive, because it would reset the pulses per litre.
 */
export function switchOption<Name extends 'charge_option' | 'fixed_value_enable'>(
  form: EntryForm,
  name: Name,
  to: EntryForm[Name],
  defaults: Partial<EntryForm>,
) {
  const dependent = Object.keys(defaults) as (keyof EntryForm)[]
  form.previousValues[String(form[name])] = Object.fromEntries(dependent.map(field => [field, form[field]]))
  Object.assign(form, defaults, form.previousValues[String(to)], { [name]: to })
}

/** Converts typed text to a number. An empty text is 0, an invalid one NaN. */
export const read = (text: string) => (text ? readAmount(text) : 0)

/** Removes rounding errors. */
export const exact = (amount: number) => Number(amount.toFixed(6))

type Charge = Pick<EntryForm, 'device_type' | 'charge_option' | 'deduction_mode'>

/** Whether a device is charged by the minute. Only showers and hair dryers can be. */
export const isPerMinute = ({ device_type, charge_option, deduction_mode }: Charge) =>
  [0, 5].includes(device_type) && charge_option === 'timing' && deduction_mode !== 0

/** The unit in which the form shows amounts. */
export function unitOf(form: Charge) {
  if (isPerMinute(form)) return '分'
  return form.charge_option === 'metering' ? (deviceUnits[form.device_type] ?? '升') : '秒'
}

export const showsLadder = ({ device_type, charge_option, unlockTime }: EntryForm) =>
  device_type === 0 && charge_option === 'metering' && unlockTime >= 5

/** The number of ports of drinking water machines. Each port has its own price. */
const ports: ByType<number, TypeWithService<'drinking'>> = { 2: 3, 4: 2 }
export const portsOf = (device_type: number) => ports[device_type] ?? 0

/**
 * The rows that are shown and saved. Drinking water machines with a minimum charge or a free amount may only have one
 * port, so the rows of the others are left out.
 */
export const rowsOf = ({ device_type, rows, min_consume_enable, free_threshold_enable }: EntryForm) =>
  min_consume_enable || free_threshold_enable
    ? rows.filter((_, at) => at === 0 || at >= portsOf(device_type))
    : rows

/** Called when the operator types in a row. Stops it from following the first port, and updates those that still do. */
export function handleRowInput(row: Row, { rows }: EntryForm) {
  row.followsFirst = false
  const [{ price, value }] = rows
  for (const port of rows) if (port.followsFirst) Object.assign(port, { price, value })
}
