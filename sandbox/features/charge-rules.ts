// Charge rules, i.e. price lists. Each contains the prices for some device groups.
import type {
  DeleteBillingRule,
  GetBillingRuleList,
  requestRule,
  SaveBillingRule,
} from '../../src/api/charge-rule'
import { answer, needs } from '../answer'
import { isEmpty, type Project } from '../data'
import { bit, integer, listOf, number, oneOf, optional, record, text } from '../fields'
import { refuse } from '../protocol'
import { update, daysAgo, guid, perProject, range } from '../seed'
import { deviceGroupsOf } from './device-groups'
import { userGroupsOf } from './user-groups'

/**
 * Builds a few price lists for each project and answers the calls that list, read, save and delete
 * them. The rules sit in one array per project, which saving and deleting change in place, so the
 * other handlers see the result at once. A rule holds one entry per device group, and each entry
 * repeats the id of its rule. Saving makes all its checks before it changes anything, so a refused
 * call leaves the stored rules as they were. Deleting is possible only while no user group refers
 * to the rule.
 */
const ruleNames = [
  '学生标准价',
  '教职工优惠价',
  '留学生公寓（含夜间加价、寒暑假停供热水期间免收基本费）',
  '试用价',
]

type Entry = NonNullable<ReturnType<typeof entry>>
/**
 * Both types come from the parsers further down, so what is stored has the shape that saving
 * accepts. The id is optional in the form, because a new rule has none yet, but a stored rule must
 * have it.
 */
type Rule = NonNullable<ReturnType<typeof chargeRule>> & { id: string }

/**
 * Values for whatever a device type doesn't set in `usualPrices`. Here `satisfies` checks them
 * against the form without widening, so `'single'` keeps its literal type and the spread below
 * still fits an entry.
 */
const base = {
  settle_type: 'single',
  charge_option: 'single',
  charge_units: [],
  charge_group: [],
  consume_unit_value: 30,
  charge_money: 0,
  deduction_mode: 0,
  fixed_value_enable: 0,
  free_threshold_enable: 0,
  free_value: 0,
  min_consume_enable: 0,
  min_consume_money: 0,
  min_consume_value: 0,
  barrel_clean: undefined,
  trade_name: '',
  refix_unit_value_threshold: undefined,
  refix_unit_value: undefined,
} satisfies Partial<Entry>

/** An item with its own price; see `ChargeGroupItem`. */
const priceItem = (price: number, value: number, name?: string, temp_level?: number) => ({
  price,
  value,
  name,
  temp_level,
})
/**
 * `ports(3, 0.2)` gives three items, 端口1 to 端口3, each with price 0.2, value 1 and temperature
 * level 0.
 */
const ports = (count: number, price: number) =>
  range(1, count).map(port => priceItem(price, 1, `端口${port}`, 0))

/** The usual prices for each device type. */
const usualPrices: Record<number, Partial<Entry>> = {
  0: {
    charge_option: 'metering',
    consume_unit_value: 450,
    charge_money: 5,
    charge_units: [
      { price: 0.05, value: 1, threshold: 60 },
      { price: 0.08, value: 1, threshold: 200 },
    ],
    free_threshold_enable: 1,
    free_value: 2,
    trade_name: '热水消费',
  },
  2: { charge_option: 'metering', consume_unit_value: 420, charge_money: 2, charge_group: ports(3, 0.2) },
  3: { charge_group: [priceItem(4, 2, '标准洗'), priceItem(5, 4, '大件洗'), priceItem(1, 1, '单脱水')] },
  4: { charge_option: 'metering', consume_unit_value: 420, charge_money: 2, charge_group: ports(2, 0.1) },
  5: {
    charge_option: 'timing',
    consume_unit_value: 3_600_000,
    charge_money: 1,
    fixed_value_enable: 1,
    charge_group: [priceItem(0.3, 180), priceItem(0.5, 300)],
  },
  8: { charge_group: [priceItem(3, 1, '标准')] },
  9: { charge_group: [priceItem(2, 30, '低温', 2), priceItem(3, 30, '高温', 4)], barrel_clean: 0 },
}

/**
 * The first rule has prices for all groups but the default one, the last one for a single group, and the others for
 * showers and washing machines.
 */
export const chargeRulesOf = perProject('charge rules', (_, project): Rule[] =>
  (isEmpty(project) ? [] : ruleNames).map((name, at) => {
    const id = guid('rule', project.projectappid, name)
    // The inner `id` is the number of the device group and hides the rule's `id` from the line
    // above. Devices of type 1 get no entry in any of the rules.
    const groups = deviceGroupsOf(project).filter(
      ({ device_type, id }) =>
        device_type !== 1 && (at === 0 || (at < 3 ? [0, 3].includes(device_type) : id === 1001)),
    )
    // Later spreads win: the defaults, then the prices of the device type, then the fields of the
    // group. The prices are cloned because `usualPrices` is shared by all rules and projects;
    // without that, a change to the nested items of one rule would show up in the others. A type
    // without usual prices just keeps the defaults. The group's number becomes a string here,
    // which is the form that saving compares.
    const rule = groups.map(group => ({
      ...base,
      ...structuredClone(usualPrices[group.device_type]),
      id,
      device_group_id: String(group.id),
      device_group_name: group.name,
      device_model: group.device_model,
      device_type: group.device_type,
      type: 0,
    }))
    return { id, name, desc: at === 1 ? '每学期初由人事处核对名单' : '', rule, create_at: daysAgo(300) }
  }),
)

/**
 * Refuses an unknown id instead of returning undefined, so callers can use the result without a
 * check.
 */
const chargeRuleOf = (project: Project, id: string) =>
  chargeRulesOf(project).find(rule => rule.id === id) ?? refuse('charge_rule_not_exists')

answer<typeof GetBillingRuleList>()(
  'getBillingRuleList',
  { name: text },
  needs(12, ({ fields, project }) => {
    // An empty name is part of any name and so finds all rules.
    const found = chargeRulesOf(project).filter(({ name }) => name.includes(fields.name))
    // If nothing is found, the answer is the string `'[]'`, not an empty array.
    return found.length ? found.map(({ id, name, desc }) => ({ id, name, desc })) : '[]'
  }),
)

answer<typeof requestRule>()(
  'getBillingDetailById',
  { id: text },
  needs(12, ({ fields, project }) => chargeRuleOf(project, fields.id)),
)

const item = { price: number, value: number }

const entry = record({
  id: optional(text),
  device_group_id: text,
  device_group_name: text,
  device_model: text,
  device_type: integer,
  charge_option: oneOf('metering', 'timing', 'single'),
  settle_type: oneOf('single'),
  consume_unit_value: number,
  charge_money: number,
  charge_units: listOf(record({ ...item, threshold: number })),
  charge_group: listOf(record({ ...item, name: optional(text), temp_level: optional(integer) })),
  deduction_mode: bit,
  fixed_value_enable: bit,
  free_threshold_enable: bit,
  free_value: number,
  min_consume_enable: bit,
  min_consume_money: number,
  min_consume_value: number,
  barrel_clean: optional(bit),
  trade_name: text,
  refix_unit_value_threshold: optional(number),
  refix_unit_value: optional(number),
  type: optional(integer),
})

/**
 * Whether `id` is there decides in `saveBillingRule` between changing a rule and adding one.
 */
const chargeRule = record({
  id: optional(text),
  name: text,
  desc: text,
  rule: listOf(entry),
  create_at: optional(text),
})

answer<typeof SaveBillingRule>()(
  'saveBillingRule',
  { charge_rule: chargeRule },
  needs([13, 14], ({ fields: { charge_rule }, project }) => {
    const { id, name, rule } = charge_rule
    // The name is trimmed only for this test and stored as it came. 64 characters pass, 65 don't.
    if (!name.trim() || name.length > 64) refuse('error_chargerule_name')
    const rules = chargeRulesOf(project)
    // Leaves out the rule that is being changed, so it can keep its name. A new rule has no id and
    // is compared with all.
    if (rules.some(other => other.id !== id && other.name === name)) refuse('error_name_exists')
    if (!rule.length) refuse('error_charge_rule')
    // `delete` returns false both for a group that the project doesn't have and for one already
    // taken by an earlier entry. With two entries for group 1001, the first removes it from the
    // set and the second is refused.
    const remainingGroupIds = new Set(deviceGroupsOf(project).map(group => String(group.id)))
    for (const { device_group_id, charge_group, charge_units, ...entry } of rule) {
      // There can only be one entry for each group.
      if (!remainingGroupIds.delete(device_group_id)) refuse('error_device_group_not_exists')
      // For a new rule this means that its entries must come without an id as well.
      if (entry.id !== id) refuse('error_args', 'the id of an entry is that of its rule')
      // An entry may use either list or both, but needs at least one row in total.
      const rows = [...charge_group, ...charge_units]
      if (!rows.length) refuse('error_charge_rule')
      // Cleaning the drum of a washing machine can be free.
      const canBeFree = (row: (typeof rows)[number]) => [3, 8].includes(entry.device_type) && row.value === 5
      // A price of 0 passes only for value 5 on device types 3 and 8; value 4 at price 0 is
      // refused. The value itself must be above 0 in any case.
      if (rows.some(row => !(row.price > 0 || canBeFree(row)) || !(row.value > 0))) refuse('error_rule_price')
    }
    // An id that no rule has is refused here, still before anything is changed.
    if (id) {
      update(chargeRuleOf(project, id), charge_rule)
      return id
    }
    // The time goes into the id because a name can be used again once its former rule is deleted
    // or renamed.
    const newId = guid('rule', project.projectappid, name, String(Date.now()))
    // The entries must get the id too; otherwise the next attempt to save this rule would fail the
    // comparison of ids above.
    for (const entry of rule) entry.id = newId
    rules.push({ ...charge_rule, id: newId, create_at: daysAgo(0) })
    return newId
  }),
)

answer<typeof DeleteBillingRule>()(
  'deleteBillingRule',
  { id: text },
  needs(15, ({ fields, project }) => {
    const rules = chargeRulesOf(project)
    // Must refuse an unknown id before the `splice`: an index of -1 would remove the last rule.
    const rule = chargeRuleOf(project, fields.id)
    // Without this, the user group would be left with a `charge_rule_id` that leads to no rule.
    if (userGroupsOf(project).some(group => group.charge_rule_id === rule.id))
      refuse('error_binding_staffgroup')
    rules.splice(rules.indexOf(rule), 1)
  }),
)
