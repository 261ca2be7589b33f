// The way of an entry through its editor: it is opened as a form, checked, built anew, and put into its rule.
import type { ChargeGroupItem, ChargeRule, ChargeRuleEntry, ChargeUnit } from '@/api/charge-rule'
import { toList } from '@/utils/values'
import { exact, perMinute, portsOf, read, rowsOf, unitOf, type EntryForm, type Row } from './form'
import { kindOf } from './kinds'

const text = (value?: string | number | null) => String(value ?? '')

export const toRow = (
  { price, ...item }: Partial<ChargeGroupItem & ChargeUnit>,
  usualPrice?: number,
): Row => ({
  name: text(item.name),
  price: text(price ?? usualPrice),
  value: text(item.value),
  threshold: text(item.threshold),
  temp_level: text(item.temp_level),
})

export function openEntry(entry: ChargeRuleEntry): EntryForm {
  const { device_group_id, device_group_name, device_model, device_type } = entry
  const kind = kindOf(entry)!
  const isShower = device_type === 0
  const charge = {
    device_type,
    charge_option: entry.charge_option || 'timing',
    deduction_mode: entry.deduction_mode ? 1 : 0,
  }
  // With so many digits, any second comes back as it was.
  const minutes = (seconds: number) => Number((seconds / 60).toFixed(10))
  const amount = (stored: string | number = 0) => text(perMinute(charge) ? minutes(Number(stored)) : stored)

  // A new entry of hair dryers brings its packages among the units.
  const units = isShower || device_type === 5 ? toList<ChargeUnit>(entry.charge_units) : []
  const rows = (units.length ? units : toList<ChargeGroupItem>(entry.charge_group)).map(item =>
    toRow(item, kind.usualPrice),
  )
  if (!kind.item)
    for (const row of rows) Object.assign(row, { value: amount(row.value), threshold: amount(row.threshold) })
  // Rows are added below others, and nothing can be saved without any.
  if (!rows.length) rows.push(toRow(kind.added ?? { name: '端口1', value: 1 }))
  // The other ports of a machine that had a price for the first one only.
  if (rows.length === 1)
    for (let port = 2; port <= portsOf(device_type); port++)
      rows.push({ ...rows[0], name: `端口${port}`, follows: true })

  return {
    device_group_id,
    device_group_name,
    device_model,
    ...charge,
    trade_name: text(entry.trade_name),
    consume_unit_value: text(entry.consume_unit_value || (isShower ? 30 : 0)),
    charge_money: text(entry.charge_money || (isShower ? 1 : 0)),
    fixed_value_enable: !!entry.fixed_value_enable,
    min_consume_enable: !!entry.min_consume_enable,
    min_consume_money: text(entry.min_consume_money),
    min_consume_value: amount(entry.min_consume_value),
    free_threshold_enable: !!entry.free_threshold_enable,
    free_value: amount(entry.free_value),
    refix_unit_value_threshold: text(entry.refix_unit_value_threshold),
    refix_unit_value: text(entry.refix_unit_value),
    rows,
    unlockTime: 0,
    left: {},
  }
}

/** Why the form can't be saved. */
export const checkEntry = (form: EntryForm) =>
  kindOf(form)!
    .checks(form)
    .find(([holds]) => !holds)?.[1]

export function buildEntry(form: EntryForm): ChargeRuleEntry {
  const kind = kindOf(form)!
  const rows = rowsOf(form)
  // What is hidden now may have been left half typed.
  const number = (typed: string) => read(typed) || 0
  const amount = (typed: string) => (perMinute(form) ? exact(number(typed) * 60) : number(typed))
  const hasLeast = form.min_consume_enable
  const hasLadder = form.device_type === 0 && form.charge_option === 'metering'
  const ladder = (typed: string) => (hasLadder && typed ? number(typed) : undefined)

  return {
    device_group_id: form.device_group_id,
    device_group_name: form.device_group_name,
    device_model: form.device_model,
    device_type: form.device_type,
    trade_name: form.trade_name,
    settle_type: 'single',
    charge_option: form.charge_option,
    charge_units: kind.item
      ? []
      : rows.map(({ price, value, threshold }) => ({
          price: number(price),
          value: amount(value),
          threshold: amount(threshold),
        })),
    charge_group: kind.item ? rows.map(kind.item) : [],
    consume_unit_value: number(form.consume_unit_value),
    charge_money: number(form.charge_money),
    deduction_mode: form.deduction_mode,
    fixed_value_enable: Number(form.fixed_value_enable),
    min_consume_enable: Number(hasLeast),
    min_consume_money: hasLeast ? number(form.min_consume_money) : 0,
    min_consume_value: hasLeast ? amount(form.min_consume_value) : 0,
    free_threshold_enable: Number(form.free_threshold_enable),
    free_value: amount(form.free_value),
    refix_unit_value_threshold: ladder(form.refix_unit_value_threshold),
    refix_unit_value: ladder(form.refix_unit_value),
    ...kind.always,
  }
}

/** The price of its devices, as it stands in the editor; of several, the lowest and the highest. */
export function priceOf(entry: ChargeRuleEntry) {
  const kind = kindOf(entry)
  const stored = [entry.charge_units, entry.charge_group].flatMap(toList<ChargeGroupItem>)
  // Without any, the editor begins with a price that nobody has saved.
  if (!kind || !stored.length) return ''
  const form = openEntry(entry)
  const counted = form.charge_option === 'single' ? '次' : unitOf(form)
  const unit = kind.columns(counted).find(({ field }) => field === 'value')?.unit
  const cost = ({ price, value }: Row) => Number(price) / (kind.money ? Number(value) : 1)
  const prices = [...rowsOf(form)]
    .sort((one, other) => cost(one) - cost(other))
    .map(({ price, value }) => `${price}元` + (unit ? `/${value === '1' ? '' : value}${unit}` : ''))
  return [...new Set([prices[0], prices.at(-1)])].join(' ~ ')
}

/** What residents pay, as the server counts it: "0.1元/60秒". Each step of a ladder but the last one has an end. */
function told({ charge_units, charge_group, ...entry }: ChargeRuleEntry): Record<string, unknown> {
  const unit = entry.charge_option === 'single' ? '次' : unitOf({ ...entry, deduction_mode: 0 })
  const rows: Partial<ChargeUnit>[] = [...charge_units, ...charge_group]
  const { money } = kindOf(entry)!
  return {
    ...rows.flatMap(({ price, value, threshold }, at) => [
      `${price}元/${value}${unit}`,
      threshold && at < rows.length - 1 && `至${threshold}${unit}`,
    ]),
    least:
      money &&
      entry.min_consume_enable &&
      `最低${entry.min_consume_money}元/${entry.min_consume_value}${unit}`,
    free: money && entry.free_threshold_enable && `免费${entry.free_value}${unit}`,
  }
}

/** Packages always last so many seconds. */
const countsMinutes = (entry: ChargeRuleEntry) => !!kindOf(entry)!.money && perMinute(entry)

/**
 * Numbers stay as they are typed when another unit counts, and 0.1 a minute becomes 0.1 a second. So this is asked before
 * they are saved; nothing, where they still count for the same. A new entry has no price of before.
 */
export function askedOf(form: EntryForm, opened: EntryForm, isNew: boolean) {
  const [before, now] = [opened, form].map(buildEntry)
  if (before.charge_option === now.charge_option && countsMinutes(before) === countsMinutes(now)) return ''
  const [former, typed] = [isNew ? {} : told(before), told(now)]
  const changes = Object.keys({ ...former, ...typed })
    .map(name => [former[name] || '无', typed[name] || '无'])
    .filter(([from, to]) => from !== to)
    .map(([from, to]) => (isNew ? to : `${from} → ${to}`))
  // Ports mostly cost the same.
  const lines = [...new Set(changes)]
  return lines.length ? `${lines.join('\n')}${lines.length > 1 ? '\n' : '，'}确定吗？` : ''
}

const isOf =
  (group: string) =>
  ({ device_group_id }: ChargeRuleEntry) =>
    String(device_group_id) === String(group)

/** What a rule charges for the devices of a group. */
export const entryOf = ({ rule }: Pick<ChargeRule, 'rule'>, group: string) => rule.find(isOf(group))

/** Whether they charge the same, however they were written. */
export const isAlike = (one: ChargeRuleEntry, other: ChargeRuleEntry) =>
  JSON.stringify(openEntry(one)) === JSON.stringify(openEntry(other))

/** A new rule with this entry for its device group; the given one stays as it is. */
export function putEntry(rule: ChargeRule, entry: ChargeRuleEntry): ChargeRule {
  const isSame = isOf(entry.device_group_id)
  const mine = rule.id ? { ...entry, id: rule.id } : entry
  return {
    ...rule,
    rule: rule.rule.some(isSame)
      ? rule.rule.map(other => (isSame(other) ? mine : other))
      : [...rule.rule, mine],
  }
}
