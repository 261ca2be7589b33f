/*
 * Follows charge rule entries from the server's format into the form and back. `openEntry` turns
 * an entry into a form with texts, the tests change it as an operator would, and `buildEntry` or
 * `checkEntry` turns it into an entry or into the first error message. Further tests cover the
 * question about changed units, the price on a card and putting an entry into its rule. The
 * fixtures are shared by many cases and must not be mutated, so variants are made by spreading
 * them.
 */
import { expect, test } from 'vitest'
import type { ChargeRule, ChargeRuleEntry } from '@/api/charge-rule'
import { buildEntry, checkEntry, openEntry, priceOf, putEntry, unitChangeQuestion } from './entry'
import { handleRowInput, type EntryForm, type Row } from './form'
import { kindOf } from './kinds'

type PartialEntry = Partial<ChargeRuleEntry>

/**
 * Builds a complete entry, because the round trips compare whole entries. The given fields come
 * last and so override the defaults.
 */
const entryOf = (device_type: number, entry: PartialEntry = {}): ChargeRuleEntry => ({
  device_group_id: '1001',
  device_group_name: '南区',
  device_model: 'DEFAULT',
  device_type,
  trade_name: '热水',
  settle_type: 'single',
  charge_option: 'metering',
  charge_units: [],
  charge_group: [],
  consume_unit_value: 30,
  charge_money: 5,
  deduction_mode: 0,
  fixed_value_enable: 0,
  free_threshold_enable: 0,
  free_value: 0,
  min_consume_enable: 0,
  min_consume_money: 0,
  min_consume_value: 0,
  ...entry,
})

const unit = { price: 0.05, value: 1, threshold: 60 }
const port = (at: number, price = 0.2) => ({ name: `端口${at}`, price, value: 1, temp_level: 0 })
const ports = [port(1), port(2), port(3, 0.3)]
/**
 * As seconds, these amounts are convenient to convert: 19.8 seconds are 0.33 minutes, and 120 are
 * 2.
 */
const limits = {
  min_consume_enable: 1,
  min_consume_money: 0.5,
  min_consume_value: 19.8,
  free_threshold_enable: 1,
  free_value: 120,
}
const hairDryer = { consume_unit_value: 3_600_000 }
const perUse: PartialEntry = { charge_option: 'single', charge_money: 0 }

/**
 * The thresholds rise from 60 to 200, as the checks demand. Both units have the same price, which
 * matters for the cases that merge equal prices.
 */
const shower = entryOf(0, { consume_unit_value: 450, charge_units: [unit, { ...unit, threshold: 200 }] })
/**
 * Mode 1 shows durations in minutes, mode 0 in seconds. What is stored is in seconds either way.
 */
const byMinute: PartialEntry = { charge_option: 'timing', deduction_mode: 1, consume_unit_value: 1 }
const showerByMinute = entryOf(0, {
  ...byMinute,
  ...limits,
  charge_units: [{ price: 0.1, value: 60, threshold: 600 }],
})
const noLimits = { min_consume_enable: 0, free_threshold_enable: 0 }
const showerPerUse = entryOf(0, { charge_option: 'single', charge_units: [unit] })
const boilingWater = entryOf(2, { charge_group: ports })
const hairDryerUnits = entryOf(5, { ...hairDryer, charge_units: [unit] })
/**
 * Packages are stored in `charge_group`, unlike the units of the same device type, which are in
 * `charge_units`.
 */
const hairDryerPackages = entryOf(5, {
  ...hairDryer,
  charge_option: 'timing',
  fixed_value_enable: 1,
  charge_group: [
    { price: 0.3, value: 180 },
    { price: 0.5, value: 300 },
  ],
})
/**
 * The free programme has value 5, the only one for which the checks accept a price of 0.
 */
const washer = entryOf(3, {
  ...perUse,
  charge_group: [
    { name: '快洗', price: 3, value: 2 },
    { name: '免费自洁', price: 0, value: 5 },
  ],
})
/**
 * Both modes have the same amount, so giving the second one temperature 2 is enough to make them
 * collide.
 */
const dryer = entryOf(9, {
  ...perUse,
  barrel_clean: 0,
  charge_group: [
    { name: '低温', price: 2, value: 30, temp_level: 2 },
    { name: '高温', price: 3, value: 30, temp_level: 4 },
  ],
})

test.each<[string, ChargeRuleEntry]>([
  ['a shower by the litre', shower],
  ['a shower with a pulse ladder', { ...shower, refix_unit_value_threshold: 30, refix_unit_value: 0 }],
  ['a shower by the minute', showerByMinute],
  ['a shower by the second', { ...showerByMinute, deduction_mode: 0 }],
  ['a shower with a price per use', { ...shower, charge_option: 'single' }],
  ['a boiling-water machine', boilingWater],
  [
    'a boiling-water machine with one port and a minimum amount',
    { ...boilingWater, ...limits, charge_group: [port(1)] },
  ],
  ['a pipeline machine', entryOf(4, { charge_group: ports.slice(0, 2) })],
  ['a hair dryer by the kilowatt hour', hairDryerUnits],
  ['a hair dryer by the minute', { ...hairDryerUnits, ...limits, ...byMinute, ...hairDryer }],
  ['a hair dryer with packages', hairDryerPackages],
  ['a hair dryer with packages and hidden limits', { ...hairDryerPackages, ...limits, deduction_mode: 1 }],
  ['a washing machine', washer],
  ['a shoe washer', { ...washer, device_type: 8 }],
  ['a dryer', dryer],
  ['a dryer with fixed offers', { ...dryer, fixed_value_enable: 1 }],
  [
    "a shower whose limits aren't whole minutes",
    { ...showerByMinute, free_value: 100, min_consume_value: 7 },
  ],
])('the entry for %s is saved unchanged if nobody edits it', (_, entry) => {
  // The copy reveals whether opening or building changes the entry itself. Without it, such a
  // change could go unnoticed, because the result would be compared with an entry that was altered
  // in the same way.
  const before = structuredClone(entry)
  expect(buildEntry(openEntry(entry))).toEqual(entry)
  expect(entry).toEqual(before)
})

test("missing fields of an entry don't change its prices", () => {
  // The empty option, the missing mode and the list that arrives as a text break the declared
  // type, hence the cast below.
  const incompleteEntry = {
    ...showerByMinute,
    charge_option: '',
    deduction_mode: undefined,
    charge_group: '[]',
  }
  // The option becomes "timing" again and the missing mode becomes 0, while 0.1 for 60 seconds up
  // to 600 stays as it is.
  expect(buildEntry(openEntry(incompleteEntry as never))).toEqual({ ...showerByMinute, deduction_mode: 0 })
  // An entry without prices starts with the default row for new ones, or with a port whose price must still be entered.
  expect(openEntry(entryOf(0)).rows).toMatchObject([{ price: '0.05', value: '1', threshold: '1' }])
  // The pulses and the reserved amount of the default entry are valid, so the missing price of the
  // first port is the first error.
  expect(checkEntry(openEntry(entryOf(2)))).toBe('开水机端口1的单价必须大于0(最多3位小数)')
})

// All four values are divided by 60: 19.8 gives 0.33, 120 gives 2, 60 gives 1 and 600 gives 10.
// They are texts, because the form holds what is typed.
test('prices per minute are stored in seconds, but shown in minutes', () =>
  expect(openEntry(showerByMinute)).toMatchObject({
    min_consume_value: '0.33',
    free_value: '2',
    rows: [{ value: '1', threshold: '10' }],
  }))

test('a new hair dryer entry has its packages in `charge_units`, but is saved with them in `charge_group`', () => {
  const { charge_group, ...entry } = hairDryerPackages
  // The two lists are swapped. The unit in `charge_group` is a decoy that must not be saved as a
  // package.
  const newEntry = { ...entry, charge_units: charge_group as never, charge_group: [unit] }
  expect(buildEntry(openEntry(newEntry))).toEqual(hairDryerPackages)
})

test('a missing price of a washing programme becomes 1, and missing pulses of a shower become 30', () => {
  // Only a missing price is replaced. A price of 0 is kept, as the free programme in the round
  // trips shows.
  expect(buildEntry(openEntry({ ...washer, charge_group: [{ name: '标准', value: 1 }] }))).toMatchObject({
    charge_group: [{ name: '标准', price: 1, value: 1 }],
  })
  // For a shower, 0 counts as missing here, for the reserved amount as well as for the pulses.
  expect(openEntry({ ...shower, consume_unit_value: 0, charge_money: 0 })).toMatchObject({
    consume_unit_value: '30',
    charge_money: '1',
  })
})

test('switching a hair dryer to packages keeps its free and minimum amounts', () => {
  // The form opens in minutes, with 2 and 0.33. After the switch, the saved amounts must still be
  // the stored seconds, neither the displayed numbers nor amounts converted twice.
  const form = openEntry({ ...hairDryerUnits, ...limits, ...byMinute })
  form.fixed_value_enable = true
  expect(buildEntry(form)).toMatchObject({ free_value: 120, min_consume_value: 19.8 })
})

test('the price of the first port also applies to the other ports until they are edited themselves', () => {
  // With a limit enabled, only the first port is saved, so the first expectation has a single
  // price. Once both limits are off, all three ports are saved.
  const form = openEntry({ ...boilingWater, ...limits, charge_group: [port(1)] })
  const prices = () => buildEntry(form).charge_group.map(({ price, value }) => [price, value])
  // Imitates typing: the row gets the new text first, then the handler passes it on to ports that
  // weren't edited. The row must already exist in the form, even while it isn't saved.
  const type = (at: number, changes: Partial<Row>) =>
    handleRowInput(Object.assign(form.rows[at], changes), form)
  type(0, { price: '0.4' })
  expect(prices()).toEqual([[0.4, 1]])
  Object.assign(form, { min_consume_enable: false, free_threshold_enable: false })
  type(1, { price: '0.1' })
  // The second port was edited just before, so it keeps 0.1 for 1. The third one still follows the
  // first, in its amount as well as its price.
  type(0, { price: '0.5', value: '2' })
  expect(prices()).toEqual([
    [0.5, 2],
    [0.1, 1],
    [0.5, 2],
  ])
})

/** Returns the first rows of an entry, with these changes typed into them. */
const typedRows = (entry: ChargeRuleEntry, ...changes: Partial<Row>[]) =>
  changes.map((change, at) => ({ ...openEntry(entry).rows[at], ...change }))

/**
 * The shower's own limits are 0, so enabling them makes their checks fail one after another. Each
 * case fills in one more value to reach the next message.
 */
const enabledLimits = { charge_money: '1', min_consume_enable: true, free_threshold_enable: true }
const tooManyPulses = '最大脉冲数超出500000,请检查计费规则'

// If several values are wrong, the message is about the first one.
test.each<[string, ChargeRuleEntry, Partial<EntryForm>]>([
  ['no error', shower, {}],
  ['计费单元1的单价必须小于冻结金额~', shower, { charge_money: '', consume_unit_value: '' }],
  ['脉冲必须为大于0的整数~', shower, { consume_unit_value: '4 50', charge_money: '1.005' }],
  [
    '冻结金额必须大于0~',
    hairDryerUnits,
    { charge_money: '', rows: typedRows(hairDryerUnits, { price: '' }) },
  ],
  ['冻结金额最多只能两位小数~', shower, { ...enabledLimits, charge_money: '1.005' }],
  ['最低消费量必须为大于0的数(最多2位小数)~', shower, { ...enabledLimits, min_consume_value: '0.125' }],
  ['最低消费金额必须大于0~', shower, { ...enabledLimits, min_consume_value: '1' }],
  [
    '最低消费金额必须小于冻结金额~',
    shower,
    { ...enabledLimits, min_consume_value: '1', min_consume_money: '1' },
  ],
  [
    '最低消费金额最多只能两位小数~',
    shower,
    { ...enabledLimits, min_consume_value: '1', min_consume_money: '0.125' },
  ],
  [
    '免费阈值量必须为大于0的数(最多2位小数)~',
    shower,
    { ...enabledLimits, min_consume_value: '1', min_consume_money: '0.1' },
  ],

  ['no error', shower, { refix_unit_value: '5' }],
  ['阶梯单位脉冲不为0时，阶梯脉冲阈值不能为0~', shower, { unlockTime: 5, refix_unit_value: '5' }],
  ['阶梯脉冲阈值不为0时，阶梯单位脉冲不能为0~', shower, { unlockTime: 5, refix_unit_value_threshold: '30' }],
  [
    '阶梯脉冲阈值必须大于20升(最多2位小数)~',
    shower,
    { unlockTime: 5, refix_unit_value: '5', refix_unit_value_threshold: '19.5' },
  ],
  ['no error', shower, { unlockTime: 5, refix_unit_value: '5', refix_unit_value_threshold: '20' }],
  [
    '阶梯脉冲阈值必须大于最低消费量与免费阈值量的和',
    shower,
    { unlockTime: 5, refix_unit_value: '5', refix_unit_value_threshold: '25', free_value: '30' },
  ],

  ['计费单元2的阈值必须大于计费单元1的阈值', shower, { rows: typedRows(shower, {}, { threshold: '60' }) }],
  ['计费单元1的用量必须为整数', shower, { rows: typedRows(shower, { value: '1.5', threshold: '2.5' }) }],
  ['计费单元1的用量必须为大于0的整数~', shower, { rows: typedRows(shower, { value: '0' }) }],
  ['计费单元1的阈值必须为大于0的整数~', shower, { rows: typedRows(shower, { threshold: '' }) }],
  ['计费单元1的单价必须大于0(最多3位小数)', shower, { rows: typedRows(shower, { price: '0.0505' }) }],
  ['计费单元1的用量必须为整数', { ...showerByMinute, charge_units: [{ ...unit, value: 150 }] }, {}],

  ['脉冲必须为大于0的整数~', boilingWater, { consume_unit_value: '0.5', charge_money: '' }],
  [`默认开水机分组端口1${tooManyPulses}`, boilingWater, { consume_unit_value: '500000', charge_money: '' }],
  [
    '开水机端口2的单价必须大于0(最多3位小数)',
    boilingWater,
    { rows: typedRows(boilingWater, {}, { price: '0' }) },
  ],
  ['开水机端口1的单价必须小于冻结金额', boilingWater, { charge_money: '0.1' }],
  [
    '管线机端口1的单位用量必须为大于0的整数',
    { ...boilingWater, device_type: 4 },
    { rows: typedRows(boilingWater, { value: '1.5' }) },
  ],

  [
    '计费单元1的单价必须大于0(最多3为小数)',
    hairDryerUnits,
    { rows: typedRows(hairDryerUnits, { price: '0.3555' }) },
  ],
  ['计费单元1的单价必须小于冻结金额', hairDryerUnits, { charge_money: '0.01' }],
  [
    '计费单元1的阈值必须为大于0的整数~',
    hairDryerUnits,
    { rows: typedRows(hairDryerUnits, { threshold: '0' }) },
  ],
  [
    '计费单元2的阈值必须大于计费单元1的阈值',
    hairDryerUnits,
    {
      rows: [
        ...typedRows(hairDryerUnits, { threshold: '3' }),
        ...typedRows(hairDryerUnits, { threshold: '2' }),
      ],
    },
  ],
  [
    'no error',
    hairDryerPackages,
    { charge_money: '', rows: typedRows(hairDryerPackages, { price: '0.35' }) },
  ],
  [
    '定值消费模式下，计费单元1的单价必须大于0(最多2位小数)',
    hairDryerPackages,
    { rows: typedRows(hairDryerPackages, { price: '0.355', value: '' }) },
  ],
  [
    '计费单元2的使用时长必须为大于0的整数',
    hairDryerPackages,
    { rows: typedRows(hairDryerPackages, {}, { value: '1.5' }) },
  ],

  ['no error', washer, {}],
  ['存在重复的名称，请修改后再保存~', washer, { rows: typedRows(washer, { name: '' }, { name: '' }) }],
  ['存在重复的模式，请重新选择~', washer, { rows: typedRows(washer, { name: '' }, { value: '2' }) }],
  ['请将第1种模式的名称填写完整', washer, { rows: typedRows(washer, { name: '', price: '' }) }],
  ['快洗的单价必须大于0(最多3位小数)', washer, { rows: typedRows(washer, { price: '0' }) }],
  ['免费自洁的单价必须大于0(最多3位小数)', washer, { rows: typedRows(washer, {}, { price: '' }) }],

  [
    '存在重复的温度模式，请重新选择~',
    dryer,
    { rows: typedRows(dryer, {}, { temp_level: '2', value: '60' }) },
  ],
  [
    'no error',
    dryer,
    { fixed_value_enable: true, rows: typedRows(dryer, {}, { temp_level: '2', value: '60' }) },
  ],
  [
    '相同温度模式下存在相同用量，请重新设置~',
    dryer,
    { fixed_value_enable: true, rows: typedRows(dryer, { price: '' }, { temp_level: '2', value: '30.0' }) },
  ],
  [
    '模式2(高温)的单价必须大于0(最多3位小数)',
    dryer,
    { rows: typedRows(dryer, {}, { price: '', value: '1' }) },
  ],
  ['模式1(低温)的用量必须是不低于2的整数', dryer, { rows: typedRows(dryer, { value: '1' }) }],
])('saving an entry shows %s (case %#)', (message, entry, changes) =>
  expect(checkEntry({ ...openEntry(entry), ...changes }) ?? 'no error').toBe(message),
)

const bySecond = { deduction_mode: 0 }
// A question lists old and new values whose unit differs. In the second case, the form still holds
// 1, 0.33 and 2 from the minutes, which now mean seconds. Equal lines appear once, so two ports at
// 0.2 give one line. The shower's threshold of 60 is listed, but not the 200 of its last unit. A
// new entry has no old price to show, and 无 stands for a package without a counterpart. A single
// line is followed by a comma instead of a line break.
test.each<[string, ChargeRuleEntry, Partial<EntryForm>, isNew?: boolean]>([
  // Without another unit, there is no question.
  ['', showerByMinute, { charge_money: '9' }],
  [
    '0.1元/60秒 → 0.1元/1秒\n最低0.5元/19.8秒 → 最低0.5元/0.33秒\n免费120秒 → 免费2秒\n确定吗？',
    showerByMinute,
    bySecond,
  ],
  // 60 seconds instead of a minute: the price is the same, so there is nothing to confirm.
  [
    '',
    { ...showerByMinute, ...noLimits },
    { ...bySecond, rows: typedRows(showerByMinute, { value: '60', threshold: '600' }) },
  ],
  ['0.05元/1升 → 0.05元/1秒\n至60升 → 至60秒\n确定吗？', shower, { charge_option: 'timing' }],
  ['0.05元/1秒\n至60秒\n确定吗？', shower, { charge_option: 'timing' }, true],
  ['0.2元/1升 → 0.2元/1秒\n0.3元/1升 → 0.3元/1秒\n确定吗？', boilingWater, { charge_option: 'timing' }],
  ['0.05元/1次 → 0.05元/1秒，确定吗？', showerPerUse, { charge_option: 'timing' }],
  ['0.05元/1度 → 0.05元/60秒，确定吗？', hairDryerUnits, { charge_option: 'timing', deduction_mode: 1 }],
  [
    '0.05元/60秒 → 0.3元/180秒\n无 → 0.5元/300秒\n确定吗？',
    entryOf(5, { ...hairDryerUnits, ...byMinute, charge_units: [{ ...unit, value: 60 }] }),
    { fixed_value_enable: true, rows: openEntry(hairDryerPackages).rows },
  ],
  ['', dryer, { fixed_value_enable: true }],
])(
  'if an edited price has another unit, the app asks to confirm it: %j (case %#)',
  (question, entry, changes, isNew = false) =>
    expect(unitChangeQuestion({ ...openEntry(entry), ...changes }, openEntry(entry), isNew)).toBe(question),
)

// The range runs from the cheapest to the dearest price per unit: 0.08 for 2 litres is 0.04 per
// litre, so it comes before 0.05. If both ends are the same, one price is shown. An amount of 1 is
// left out of the text, and 60 seconds appear as one minute. Without prices, or for a device type
// without a form, the text is empty.
test.each<[string, ChargeRuleEntry]>([
  ['0.05元/升', shower],
  // 2 litres for 0.08 are cheaper than 1 litre for 0.05.
  [
    '0.08元/2升 ~ 0.05元/升',
    entryOf(0, {
      charge_units: [
        { ...unit, price: 0.05 },
        { price: 0.08, value: 2, threshold: 200 },
      ],
    }),
  ],
  ['0.1元/分', showerByMinute],
  ['0.05元/次', showerPerUse],
  ['0.2元/升 ~ 0.3元/升', boilingWater],
  ['0.05元/度', hairDryerUnits],
  ['0.3元/180秒 ~ 0.5元/300秒', hairDryerPackages],
  ['0元 ~ 3元', washer],
  ['2元/30分钟 ~ 3元/30分钟', dryer],
  ['', entryOf(0)],
  ['', entryOf(1)],
])('a card shows the price "%s" (case %#)', (price, entry) => expect(priceOf(entry)).toBe(price))

/**
 * At 0.05 per litre and 30 pulses per litre, 800 buys 16,000 litres or 480,000 pulses, just below
 * the limit of 500,000. An amount of 1000 gives 600,000.
 */
const lowPrice = { consume_unit_value: 30, charge_units: [{ price: 0.05, value: 1, threshold: 1 }] }
// A free amount of 1000 litres raises 480,000 pulses to 510,000. For the ports, 900 at 0.05 gives
// 540,000 pulses, but at 0.2 only 135,000, so the message names the cheap port wherever it is. In
// the last case, 1000 at 0.2 with 100 pulses per litre gives exactly 500,000, which is allowed.
test.each<[string, ChargeRuleEntry]>([
  ['no error', entryOf(0, { ...lowPrice, charge_money: 800 })],
  [`南区${tooManyPulses}`, entryOf(0, { ...lowPrice, charge_money: 1000 })],
  // The free amount also counts as pulses.
  [
    `南区${tooManyPulses}`,
    entryOf(0, { ...lowPrice, charge_money: 800, free_threshold_enable: 1, free_value: 1000 }),
  ],
  [
    `开水机端口1的${tooManyPulses}`,
    entryOf(2, { charge_money: 900, charge_group: [port(1, 0.05), port(2), port(3)] }),
  ],
  [
    `开水机端口3的${tooManyPulses}`,
    entryOf(2, { charge_money: 900, charge_group: [port(1), port(2), port(3, 0.05)] }),
  ],
  // Exactly the maximum number of pulses.
  ['no error', entryOf(2, { consume_unit_value: 100, charge_money: 1000, charge_group: ports.slice(0, 2) })],
])('for the pulses per order, saving an entry shows %s (case %#)', (message, entry) =>
  expect(checkEntry(openEntry(entry)) ?? 'no error').toBe(message),
)

test('an entry replaces that of its device group, in a copy of the charge rule', () => {
  const other = { ...washer, device_group_id: '1002' }
  const rule: ChargeRule = { id: 'r', name: '学生价', desc: '', rule: [shower, other] }
  // Compared at the end, to prove that none of the calls has changed the rule or its list.
  const before = structuredClone(rule)
  const changedEntry = { ...other, trade_name: '涨价' }
  // The saved entry also gets the id of the rule, while the entry of the other group stays
  // untouched.
  expect(putEntry(rule, changedEntry)).toEqual({ ...rule, rule: [shower, { ...changedEntry, id: 'r' }] })
  const addedEntry = { ...dryer, device_group_id: '1003' }
  // Some servers write the ids of groups as numbers.
  const ruleWithNumbers = { ...rule, rule: [{ ...other, device_group_id: 1002 as never }] }
  // The number 1002 must match the text "1002". Otherwise the entry would be added as a second one
  // for the same group.
  expect(putEntry(ruleWithNumbers, changedEntry).rule).toEqual([{ ...changedEntry, id: 'r' }])
  // No entry has this group yet, so it is added at the end.
  expect(putEntry(rule, addedEntry).rule).toEqual([shower, other, { ...addedEntry, id: 'r' }])
  expect(rule).toEqual(before)
  // A rule that isn't saved yet has no id to pass on. `toEqual` ignores undefined fields, so an
  // `id` of undefined would pass too.
  expect(putEntry({ name: '新', desc: '', rule: [] }, shower)).toEqual({
    name: '新',
    desc: '',
    rule: [shower],
  })
})

test('device types without charge rules have no form', () =>
  expect([1, 6, 83].map(device_type => kindOf({ device_type, fixed_value_enable: 0 }))).toEqual([
    undefined,
    undefined,
    undefined,
  ]))
