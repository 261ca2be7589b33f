// Converts an entry of a charge rule to the form of its editor and back.
import type { ChargeGroupItem, ChargeRule, ChargeRuleEntry, ChargeUnit } from '@/api/charge-rule'
import { toList } from '@/utils/values'
import { exact, isPerMinute, portsOf, read, rowsOf, unitOf, type EntryForm, type Row } from './form'
import { kindOf } from './kinds'

const text = (value?: string | number | null) => String(value ?? '')

export const toRow = (
  { price, ...item }: Partial<ChargeGroupItem & ChargeUnit>,
  defaultPrice?: number,
): Row => ({
  name: text(item.name),
  price: text(price ?? defaultPrice),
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
  // Ten decimals are enough to get the exact seconds back when the minutes are converted again.
  const minutes = (seconds: number) => Number((seconds / 60).toFixed(10))
  const amount = (stored: string | number = 0) => text(isPerMinute(charge) ? minutes(Number(stored)) : stored)

  // A new entry for hair dryers (see first-entry.ts) has its packages in `charge_units`, a stored one in
  // `charge_group`.
  const units = isShower || device_type === 5 ? toList<ChargeUnit>(entry.charge_units) : []
  const rows = (units.length ? units : toList<ChargeGroupItem>(entry.charge_group)).map(item =>
    toRow(item, kind.defaultPrice),
  )
  if (!kind.toItem)
    for (const row of rows) Object.assign(row, { value: amount(row.value), threshold: amount(row.threshold) })
  // The form needs at least one row: there is no button for adding the first one, and prices are required.
  if (!rows.length) rows.push(toRow(kind.newRow ?? { name: '端口1', value: 1 }))
  // Drinking water machines may have been stored with a price for the first port only. Add the other ports with the
  // same price.
  if (rows.length === 1)
    for (let port = 2; port <= portsOf(device_type); port++)
      rows.push({ ...rows[0], name: `端口${port}`, followsFirst: true })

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
    previousValues: {},
  }
}

/** Returns why the form can't be saved. Undefined if it can. */
export const checkEntry = (form: EntryForm) =>
  kindOf(form)!
    .checks(form)
    .find(([holds]) => !holds)?.[1]

export function buildEntry(form: EntryForm): ChargeRuleEntry {
  const kind = kindOf(form)!
  const rows = rowsOf(form)
  // Fields that are hidden now may contain incomplete numbers.
  const number = (typed: string) => read(typed) || 0
  const amount = (typed: string) => (isPerMinute(form) ? exact(number(typed) * 60) : number(typed))
  const hasMinimum = form.min_consume_enable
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
    charge_units: kind.toItem
      ? []
      : rows.map(({ price, value, threshold }) => ({
          price: number(price),
          value: amount(value),
          threshold: amount(threshold),
        })),
    charge_group: kind.toItem ? rows.map(kind.toItem) : [],
    consume_unit_value: number(form.consume_unit_value),
    charge_money: number(form.charge_money),
    deduction_mode: form.deduction_mode,
    fixed_value_enable: Number(form.fixed_value_enable),
    min_consume_enable: Number(hasMinimum),
    min_consume_money: hasMinimum ? number(form.min_consume_money) : 0,
    min_consume_value: hasMinimum ? amount(form.min_consume_value) : 0,
    free_threshold_enable: Number(form.free_threshold_enable),
    free_value: amount(form.free_value),
    refix_unit_value_threshold: ladder(form.refix_unit_value_threshold),
    refix_unit_value: ladder(form.refix_unit_value),
    ...kind.fixedFields,
  }
}

/**
 * Returns the price of an entry as text, in the same units as the editor. If there are several prices, returns the
 * lowest and the highest.
 */
export function priceOf(entry: ChargeRuleEntry) {
  const kind = kindOf(entry)
  const storedRows = [entry.charge_units, entry.charge_group].flatMap(toList<ChargeGroupItem>)
  // Without stored prices, `openEntry` would add a default one.
  if (!kind || !storedRows.length) return ''
  const form = openEntry(entry)
  const amountUnit = form.charge_option === 'single' ? '次' : unitOf(form)
  const unit = kind.columns(amountUnit).find(({ field }) => field === 'value')?.unit
  const cost = ({ price, value }: Row) => Number(price) / (kind.reservesMoney ? Number(value) : 1)
  const prices = [...rowsOf(form)]
    .sort((one, other) => cost(one) - cost(other))
    .map(({ price, value }) => `${price}元` + (unit ? `/${value === '1' ? '' : value}${unit}` : ''))
  return [...new Set([prices[0], prices.at(-1)])].join(' ~ ')
}

/**
 * Describes the prices of an entry in the units of the server, e.g. "0.1元/60秒". In a tiered price, each tier but the
 * last also gets its threshold. The keys only serve to compare two entries.
 */
function describeEntry({ charge_units, charge_group, ...entry }: ChargeRuleEntry): Record<string, unknown> {
  const unit = entry.charge_option === 'single' ? '次' : unitOf({ ...entry, deduction_mode: 0 })
  const rows: Partial<ChargeUnit>[] = [...charge_units, ...charge_group]
  const { reservesMoney } = kindOf(entry)!
  return {
    ...rows.flatMap(({ price, value, threshold }, at) => [
      `${price}元/${value}${unit}`,
      threshold && at < rows.length - 1 && `至${threshold}${unit}`,
    ]),
    minimum:
      reservesMoney &&
      entry.min_consume_enable &&
      `最低${entry.min_consume_money}元/${entry.min_consume_value}${unit}`,
    free: reservesMoney && entry.free_threshold_enable && `免费${entry.free_value}${unit}`,
  }
}

/** Whether amounts are typed in minutes. Those of packages are always in seconds. */
const countsMinutes = (entry: ChargeRuleEntry) => !!kindOf(entry)!.reservesMoney && isPerMinute(entry)

/**
 * Returns the question to ask before saving if the unit of the amounts has changed. Typed numbers stay the same then,
 * so 0.1 yuan per minute becomes 0.1 yuan per second, which the operator may not notice. Empty if no price changes. For
 * a new entry, the question only contains the new prices.
 */
export function unitChangeQuestion(form: EntryForm, initialForm: EntryForm, isNew: boolean) {
  const [oldEntry, newEntry] = [initialForm, form].map(buildEntry)
  if (
    oldEntry.charge_option === newEntry.charge_option &&
    countsMinutes(oldEntry) === countsMinutes(newEntry)
  )
    return ''
  const [oldTexts, newTexts] = [isNew ? {} : describeEntry(oldEntry), describeEntry(newEntry)]
  const changes = Object.keys({ ...oldTexts, ...newTexts })
    .map(name => [oldTexts[name] || '无', newTexts[name] || '无'])
    .filter(([from, to]) => from !== to)
    .map(([from, to]) => (isNew ? to : `${from} → ${to}`))
  // Ports usually have the same price. Mention it once.
  const lines = [...new Set(changes)]
  return lines.length ? `${lines.join('\n')}${lines.length > 1 ? '\n' : '，'}确定吗？` : ''
}

const isForGroup =
  (group: string) =>
  ({ device_group_id }: ChargeRuleEntry) =>
    String(device_group_id) === String(group)

/** Returns the entry of a rule for a device group. */
export const findGroupEntry = ({ rule }: Pick<ChargeRule, 'rule'>, group: string) =>
  rule.find(isForGroup(group))

/** Whether two entries have the same prices, even if they are written differently. */
export const isAlike = (one: ChargeRuleEntry, other: ChargeRuleEntry) =>
  JSON.stringify(openEntry(one)) === JSON.stringify(openEntry(other))

/** Returns a copy of the rule that contains this entry. It replaces the one for the same device group. */
export function putEntry(rule: ChargeRule, entry: ChargeRuleEntry): ChargeRule {
  const isSame = isForGroup(entry.device_group_id)
  const newEntry = rule.id ? { ...entry, id: rule.id } : entry
  return {
    ...rule,
    rule: rule.rule.some(isSame)
      ? rule.rule.map(other => (isSame(other) ? newEntry : other))
      : [...rule.rule, newEntry],
  }
}
