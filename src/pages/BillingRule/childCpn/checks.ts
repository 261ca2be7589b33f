// The checks of an entry before it is saved, one function for each kind in kinds.ts. The operator only sees the first
// message, so the order matters.
import type { Check } from '@/platform/feedback'
import { EnumDeviceType } from '@/utils/devices'
import { EnumTempLevel } from '@/utils/orders'
import { exact, read, rowsOf, showsLadder, type EntryForm, type Row } from './form'

/** Whether a text is a number with at most this many decimals. */
const fits = (text: string, decimals: number) =>
  new RegExp(`^\\d+(\\.\\d{1,${decimals}})?$`).test(`${read(text)}`)
const isWhole = (text: string) => Number.isInteger(read(text))
const isPositive = (text: string) => read(text) > 0
/**
 * Both 0 and 1.5 fail: the first isn't positive, the second isn't whole.
 */
const isCount = (text: string) => isWhole(text) && isPositive(text)
/**
 * With 3 decimals, 0.05 passes, while 0 and 0.0505 fail.
 */
const isAmount = (text: string, decimals: number) => isPositive(text) && fits(text, decimals)

/** The most pulses that a device can count. */
const MAX_PULSES = 500_000
/**
 * Whether the device can count the pulses of the largest possible order. That is one which uses up the whole reserved
 * amount.
 */
const isCountable = (form: EntryForm, unitPrice: number) =>
  exact(
    ((read(form.charge_money) - read(form.min_consume_money)) / unitPrice +
      read(form.free_value) +
      read(form.min_consume_value)) *
      read(form.consume_unit_value),
  ) <= MAX_PULSES

/**
 * Shared by the kinds that reserve an amount first: showers, drinking water and hair dryers priced
 * by units.
 */
function moneyChecks(form: EntryForm): Check[] {
  const {
    charge_money,
    min_consume_enable: hasMinimum,
    min_consume_money,
    free_threshold_enable: hasFreeAmount,
  } = form
  // Each pair holds a condition that must be met and the message if it isn't. A limit that is
  // switched off meets its own conditions at once, so whatever is left in its hidden fields can't
  // block saving. The comparison of the two amounts applies as soon as either limit is on.
  return [
    [isPositive(charge_money), '冻结金额必须大于0~'],
    [fits(charge_money, 2), '冻结金额最多只能两位小数~'],
    [!hasMinimum || isAmount(form.min_consume_value, 2), '最低消费量必须为大于0的数(最多2位小数)~'],
    [!hasMinimum || isPositive(min_consume_money), '最低消费金额必须大于0~'],
    [
      !(hasMinimum || hasFreeAmount) || read(min_consume_money) < read(charge_money),
      '最低消费金额必须小于冻结金额~',
    ],
    [!hasMinimum || fits(min_consume_money, 2), '最低消费金额最多只能两位小数~'],
    [!hasFreeAmount || isAmount(form.free_value, 2), '免费阈值量必须为大于0的数(最多2位小数)~'],
  ]
}

function ladderChecks(form: EntryForm): Check[] {
  const { refix_unit_value_threshold, refix_unit_value } = form
  const threshold = read(refix_unit_value_threshold)
  const pulses = read(refix_unit_value)
  // Threshold and pulses must both be zero or both be set. The first two checks ensure this, so
  // the later ones can let a threshold of 0 pass as "no ladder". With a free amount of 30 and no
  // minimum, a threshold of 25 fails and 30 passes.
  return [
    [threshold === 0 || pulses !== 0, '阶梯脉冲阈值不为0时，阶梯单位脉冲不能为0~'],
    [threshold !== 0 || pulses === 0, '阶梯单位脉冲不为0时，阶梯脉冲阈值不能为0~'],
    [
      threshold === 0 || (threshold >= 20 && fits(refix_unit_value_threshold, 2)),
      '阶梯脉冲阈值必须大于20升(最多2位小数)~',
    ],
    [
      threshold === 0 || threshold >= exact(read(form.min_consume_value) + read(form.free_value)),
      '阶梯脉冲阈值必须大于最低消费量与免费阈值量的和',
    ],
    [fits(refix_unit_value, 2), '阶梯单位脉冲必须为大于0的数(最多2位小数)~'],
  ]
}

/** The thresholds must rise, because each unit starts where the previous one ends. */
const thresholdCheck = (threshold: string, at: number, next?: Row): Check => [
  !next || !(read(threshold) >= read(next.threshold)),
  `计费单元${at + 2}的阈值必须大于计费单元${at + 1}的阈值`,
]

/**
 * Compares prices with the reserved amount before anything else, then checks pulses, amounts, the
 * ladder if it is shown, and the units one by one. The pulse limit comes last, as it is only
 * meaningful once the values it is calculated from have passed.
 */
export const shower = (form: EntryForm): Check[] => {
  const { rows, charge_money, consume_unit_value } = form
  const sum = rows.reduce(
    (sum, { price, value, threshold }) => sum + (read(price) / read(value)) * read(threshold),
    0,
  )
  // The negated comparison lets a price through that isn't a number. `isAmount` rejects it further
  // down, with a message that fits better.
  return [
    ...rows.map(({ price }, at): Check => [
      !(read(price) > read(charge_money)),
      `计费单元${at + 1}的单价必须小于冻结金额~`,
    ]),
    [isCount(consume_unit_value), '脉冲必须为大于0的整数~'],
    ...moneyChecks(form),
    ...(showsLadder(form) ? ladderChecks(form) : []),
    ...rows.flatMap(({ price, value, threshold }, at): Check[] => [
      thresholdCheck(threshold, at, rows[at + 1]),
      [isWhole(value), `计费单元${at + 1}的用量必须为整数`],
      [isPositive(value), `计费单元${at + 1}的用量必须为大于0的整数~`],
      [isWhole(threshold), `计费单元${at + 1}的阈值必须为整数`],
      [isPositive(threshold), `计费单元${at + 1}的阈值必须为大于0的整数~`],
      [isAmount(price, 3), `计费单元${at + 1}的单价必须大于0(最多3位小数)`],
    ]),
    [isCountable(form, sum), `${form.device_group_name}最大脉冲数超出500000,请检查计费规则`],
  ]
}

/**
 * Checks the ports that `rowsOf` returns, not `form.rows` directly. The pulse limits are checked
 * in a second pass, so a wrong price or amount at any port is reported before the pulses of the
 * first one. That also means a division by a zero amount never decides which message is shown.
 */
export const drinkingWater = (form: EntryForm): Check[] => {
  const rows = rowsOf(form)
  // The enum is read backwards, from number to name: 2 gives 开水机, which then starts the messages.
  const machine = EnumDeviceType[form.device_type]
  return [
    [isCount(form.consume_unit_value), '脉冲必须为大于0的整数~'],
    [
      read(form.consume_unit_value) < MAX_PULSES,
      `默认${machine}分组端口1最大脉冲数超出500000,请检查计费规则`,
    ],
    ...moneyChecks(form),
    ...rows.flatMap(({ price, value }, at): Check[] => [
      [isAmount(price, 3), `${machine}端口${at + 1}的单价必须大于0(最多3位小数)`],
      [read(price) <= read(form.charge_money), `${machine}端口${at + 1}的单价必须小于冻结金额`],
      [isCount(value), `${machine}端口${at + 1}的单位用量必须为大于0的整数`],
    ]),
    ...rows.map(({ price, value }, at): Check => [
      isCountable(form, read(price) / read(value)),
      `${machine}端口${at + 1}的最大脉冲数超出500000,请检查计费规则`,
    ]),
  ]
}

/**
 * Each unit is checked completely before the next one, and its own threshold before the comparison
 * with the following unit. The last unit has no successor, so its comparison passes.
 */
export const hairDryerUnits = (form: EntryForm): Check[] => [
  ...moneyChecks(form),
  ...form.rows.flatMap(({ price, value, threshold }, at, rows): Check[] => [
    [isAmount(price, 3), `计费单元${at + 1}的单价必须大于0(最多3为小数)`],
    [read(price) <= read(form.charge_money), `计费单元${at + 1}的单价必须小于冻结金额`],
    [isCount(value), `计费单元${at + 1}的用量必须为大于0的整数~`],
    [isCount(threshold), `计费单元${at + 1}的阈值必须为大于0的整数~`],
    thresholdCheck(threshold, at, rows[at + 1]),
  ]),
]

/**
 * Leaves out the checks of the reserved amount, so an empty one doesn't prevent saving packages.
 * Prices can have 2 decimals here instead of 3: 0.35 passes, 0.355 doesn't.
 */
export const hairDryerPackages = ({ rows }: EntryForm): Check[] =>
  rows.flatMap(({ price, value }, at): Check[] => [
    [isAmount(price, 2), `定值消费模式下，计费单元${at + 1}的单价必须大于0(最多2位小数)`],
    [isCount(value), `计费单元${at + 1}的使用时长必须为大于0的整数`],
  ])

/**
 * Texts are compared as they are, so "30" and "30.0" would count as different.
 */
const isUnique = <T>(values: T[]) => new Set(values).size === values.length

/** The code of the programme that cleans the drum. Only this one can be free. */
const BARREL = '5'

/**
 * Duplicates are looked for first, so two empty names are reported as duplicates, not as missing.
 * An empty price fails for every programme, but the text "0" is truthy and passes for the drum
 * programme.
 */
export const washer = ({ rows }: EntryForm): Check[] => [
  [isUnique(rows.map(({ name }) => name)), '存在重复的名称，请修改后再保存~'],
  [isUnique(rows.map(({ value }) => value)), '存在重复的模式，请重新选择~'],
  ...rows.flatMap(({ name, price, value }, at): Check[] => [
    [name, `请将第${at + 1}种模式的名称填写完整`],
    [
      price && fits(price, 3) && (value === BARREL || isPositive(price)),
      `${name}的单价必须大于0(最多3位小数)`,
    ],
  ]),
]

/**
 * With fixed offers, a temperature can occur repeatedly as long as the amounts differ. Without
 * them, each temperature can occur once.
 */
export const dryer = ({ rows, fixed_value_enable }: EntryForm): Check[] => {
  const titles = rows.map(({ temp_level }, at) => `模式${at + 1}(${EnumTempLevel[read(temp_level)]})`)
  const hasPrice = ({ price }: Row, at: number): Check => [
    isAmount(price, 3),
    `${titles[at]}的单价必须大于0(最多3位小数)`,
  ]
  // Amounts are compared as numbers, so 30 and 30.0 at the same temperature are alike.
  const isAlike = (one: Row, other: Row) =>
    one.temp_level === other.temp_level && read(one.value) === read(other.value)
  // Each row is only compared with later ones, which covers every pair once.
  return [
    ...(fixed_value_enable
      ? rows.flatMap((row, at): Check[] => [
          [!rows.slice(at + 1).some(later => isAlike(row, later)), '相同温度模式下存在相同用量，请重新设置~'],
          hasPrice(row, at),
        ])
      : [[isUnique(rows.map(({ temp_level }) => temp_level)), '存在重复的温度模式，请重新选择~'] as Check]),
    ...rows.flatMap((row, at): Check[] => [
      hasPrice(row, at),
      [isWhole(row.value) && read(row.value) >= 2, `${titles[at]}的用量必须是不低于2的整数`],
    ]),
  ]
}
