// The six ways in which devices are priced. The editor draws itself from these definitions, and they say what is sent.
import type { ChargeGroupItem, ChargeRuleEntry, ChargeUnit } from '@/api/charge-rule'
import type { Check } from '@/platform/feedback'
import type { ByType, ServedType } from '@/utils/devices'
import { levelsToPrice, programmesToPrice } from '@/utils/laundry'
import type { Option } from '@/utils/options'
import { EnumTempLevel } from '@/utils/orders'
import * as checks from './checks'
import { read, type EntryForm, type Row } from './form'

export interface Column {
  field: Exclude<keyof Row, 'follows'>
  label: string
  /** Of an amount. */
  unit?: string
  placeholder?: string
  /** What can be chosen in a row. */
  options?: (form: EntryForm, row: Row) => (Option<number> & { disabled?: boolean })[]
}

export interface Kind {
  /** Money is held back while a use lasts, and there can be a least and a free amount. */
  money?: boolean
  /** It can be switched to fixed offers. */
  offers?: boolean
  /** Where money can be taken by the unit, too, not only as it flows. */
  byUnit?: ChargeRuleEntry['charge_option'][]

  /** What a row is called, before its number; none: by its own name. */
  row?: string
  columns: (unit: string) => Column[]
  /** The row that is added. Without it, the rows stay as many as they are. */
  added?: ChargeGroupItem | ChargeUnit
  /** The price of rows that come without one. */
  usualPrice?: number
  /** So many rows there can be. */
  most?: (form: EntryForm) => number
  /** What it begins with when the entry is switched to it. */
  first?: (ChargeGroupItem | ChargeUnit)[]
  /** Said where the last row is to go. */
  last?: string

  /** Below the rows. */
  note?: string

  /** In the order in which they are told. */
  checks: (form: EntryForm) => Check[]
  /** A row as `charge_group` takes it. Without it, the rows are units with a threshold, in `charge_units`. */
  item?: (row: Row) => ChargeGroupItem
  /** What its entries hold in any case. */
  always?: Partial<ChargeRuleEntry>
}

const price = { field: 'price', label: '单价', unit: '元' } as const
const units = (unit: string): Column[] => [
  price,
  { field: 'value', label: '用量', unit },
  { field: 'threshold', label: '阈值', unit },
]

const shower: Kind = {
  money: true,
  byUnit: ['metering', 'timing'],
  row: '计费单元',
  columns: units,
  added: { price: 0.05, value: 1, threshold: 1 },
  checks: checks.shower,
  always: { fixed_value_enable: 0 },
}

const drinkingWater: Kind = {
  money: true,
  byUnit: ['metering'],
  columns: unit => [price, { field: 'value', label: '单位用量', unit }],
  note: '注意：如果开启最低消费或免费阈值后，此分组下的设备必须是单人1端口，否则会出现扣费异常的问题；',
  checks: checks.drinkingWater,
  item: ({ name, price, value }) => ({ name, price: read(price), value: read(value), temp_level: 0 }),
  always: { fixed_value_enable: 0 },
}

/** In joules: a kilowatt hour. */
const hairDryer = { consume_unit_value: 3_600_000 }
const hairDryerUnit = { price: 0.01, value: 1, threshold: 1 }

const hairDryerUnits: Kind = {
  money: true,
  offers: true,
  byUnit: ['timing'],
  row: '计费单元',
  columns: units,
  added: hairDryerUnit,
  first: [hairDryerUnit],
  checks: checks.hairDryerUnits,
  always: hairDryer,
}

const hairDryerPackages: Kind = {
  offers: true,
  row: '计费单元',
  columns: () => [price, { field: 'value', label: '使用时长', unit: '秒' }],
  added: { price: 1, value: 600 },
  first: [
    { price: 0.3, value: 180 },
    { price: 0.5, value: 300 },
    { price: 1, value: 600 },
  ],
  last: '至少需要一种计费规则~',
  checks: checks.hairDryerPackages,
  item: ({ price, value }) => ({ price: read(price), value: read(value) }),
  always: { ...hairDryer, charge_option: 'timing' },
}

/** Washers and dryers have a price for each use, and no more. */
const perUse: Partial<ChargeRuleEntry> = {
  charge_option: 'single',
  consume_unit_value: 30,
  charge_money: 0,
  deduction_mode: 0,
  free_threshold_enable: 0,
  free_value: 0,
  min_consume_enable: 0,
  min_consume_money: 0,
  min_consume_value: 0,
}

/** Each programme has one price. */
const freeProgrammes = ({ device_model, rows }: EntryForm, row: Row) =>
  programmesToPrice(device_model).map(programme => ({
    ...programme,
    disabled: rows.some(other => other !== row && other.value === String(programme.value)),
  }))

const washer: Kind = {
  row: '模式',
  columns: () => [
    { field: 'name', label: '名称' },
    { ...price, placeholder: '金额' },
    { field: 'value', label: '模式', options: freeProgrammes },
  ],
  added: { name: '新增规则', price: 1, value: 1 },
  usualPrice: 1,
  most: ({ device_model }) => programmesToPrice(device_model).length,
  checks: checks.washer,
  item: ({ name, price, value }) => ({ name, price: read(price), value: read(value) }),
  always: { ...perUse, fixed_value_enable: 0 },
}

const dryer: Kind = {
  offers: true,
  row: '模式',
  columns: () => [
    price,
    { field: 'value', label: '用量', unit: '分钟' },
    { field: 'temp_level', label: '温度', options: ({ device_model }) => levelsToPrice(device_model) },
  ],
  added: { price: 1, value: 10, temp_level: 2 },
  most: ({ fixed_value_enable }) => (fixed_value_enable ? Infinity : 3),
  checks: checks.dryer,
  item: ({ price, value, temp_level }) => ({
    name: EnumTempLevel[read(temp_level)],
    price: read(price),
    value: read(value),
    temp_level: read(temp_level),
  }),
  always: { ...perUse, barrel_clean: 0 },
}

const kinds: ByType<Kind | undefined, ServedType> = {
  0: shower,
  // Each of its goods has a price of its own.
  1: undefined,
  2: drinkingWater,
  3: washer,
  4: drinkingWater,
  5: hairDryerUnits,
  8: washer,
  9: dryer,
}

/** Nothing, where devices of that type have no price. */
export const kindOf = (entry: { device_type: number; fixed_value_enable?: unknown }) =>
  entry.device_type === 5 && entry.fixed_value_enable ? hairDryerPackages : kinds[entry.device_type]
