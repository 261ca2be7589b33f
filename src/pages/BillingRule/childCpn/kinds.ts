// The six kinds of price lists, depending on the type of device. They define the fields of the editor, the checks, and
// what is sent to the server.
import type { ChargeGroupItem, ChargeRuleEntry, ChargeUnit } from '@/api/charge-rule'
import type { Check } from '@/platform/feedback'
import type { ByType, TypeWithService } from '@/utils/devices'
import { levelsToPrice, programmesToPrice } from '@/utils/laundry'
import type { Option } from '@/utils/options'
import { EnumTempLevel } from '@/utils/orders'
import * as checks from './checks'
import { read, type EntryForm, type Row } from './form'

export interface Column {
  field: Exclude<keyof Row, 'followsFirst'>
  label: string
  /** The unit of a number. Columns for text have none. */
  unit?: string
  placeholder?: string
  /** Returns the options for a row. With it, the column has a picker. */
  options?: (form: EntryForm, row: Row) => (Option<number> & { disabled?: boolean })[]
}

export interface Kind {
  /** An amount is reserved during use. There can also be a minimum charge and a free amount. */
  reservesMoney?: boolean
  /** The operator can turn on "定值消费", which means fixed packages. */
  hasPackages?: boolean
  /** The charge types that can also be charged unit by unit. All others are charged continuously. */
  byUnit?: ChargeRuleEntry['charge_option'][]

  /** The title of a row, followed by its number. Without it, the row's own name is shown. */
  rowTitle?: string
  columns: (unit: string) => Column[]
  /** The content of a new row. Without it, rows can't be added or removed. */
  newRow?: ChargeGroupItem | ChargeUnit
  /** The price of rows that were stored without one. */
  defaultPrice?: number
  /** The maximum number of rows. */
  maxRows?: (form: EntryForm) => number
  /** The rows after the operator has switched to this kind with "定值消费". */
  initialRows?: (ChargeGroupItem | ChargeUnit)[]
  /** The message if the operator tries to remove the only row. Without it, that row has no button for this. */
  lastRowMessage?: string

  /** A hint below the rows. */
  note?: string

  /** The checks before saving. The operator sees the message of the first one that fails. */
  checks: (form: EntryForm) => Check[]
  /**
   * Converts a row to an item of `charge_group`. Without it, rows are saved as `charge_units`, which have thresholds.
   */
  toItem?: (row: Row) => ChargeGroupItem
  /** The fields that are the same in all entries of this kind. */
  fixedFields?: Partial<ChargeRuleEntry>
}

const price = { field: 'price', label: '单价', unit: '元' } as const
const units = (unit: string): Column[] => [
  price,
  { field: 'value', label: '用量', unit },
  { field: 'threshold', label: '阈值', unit },
]

const shower: Kind = {
  reservesMoney: true,
  byUnit: ['metering', 'timing'],
  rowTitle: '计费单元',
  columns: units,
  newRow: { price: 0.05, value: 1, threshold: 1 },
  checks: checks.shower,
  fixedFields: { fixed_value_enable: 0 },
}

const drinkingWater: Kind = {
  reservesMoney: true,
  byUnit: ['metering'],
  columns: unit => [price, { field: 'value', label: '单位用量', unit }],
  note: '注意：如果开启最低消费或免费阈值后，此分组下的设备必须是单人1端口，否则会出现扣费异常的问题；',
  checks: checks.drinkingWater,
  toItem: ({ name, price, value }) => ({ name, price: read(price), value: read(value), temp_level: 0 }),
  fixedFields: { fixed_value_enable: 0 },
}

/** One kilowatt-hour, in joules. */
const hairDryer = { consume_unit_value: 3_600_000 }
const hairDryerUnit = { price: 0.01, value: 1, threshold: 1 }

const hairDryerUnits: Kind = {
  reservesMoney: true,
  hasPackages: true,
  byUnit: ['timing'],
  rowTitle: '计费单元',
  columns: units,
  newRow: hairDryerUnit,
  initialRows: [hairDryerUnit],
  checks: checks.hairDryerUnits,
  fixedFields: hairDryer,
}

const hairDryerPackages: Kind = {
  hasPackages: true,
  rowTitle: '计费单元',
  columns: () => [price, { field: 'value', label: '使用时长', unit: '秒' }],
  newRow: { price: 1, value: 600 },
  initialRows: [
    { price: 0.3, value: 180 },
    { price: 0.5, value: 300 },
    { price: 1, value: 600 },
  ],
  lastRowMessage: '至少需要一种计费规则~',
  checks: checks.hairDryerPackages,
  toItem: ({ price, value }) => ({ price: read(price), value: read(value) }),
  fixedFields: { ...hairDryer, charge_option: 'timing' },
}

/** Washing machines and dryers only have a price per use. */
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

/** The programmes for a row. Those that already have a price in another row are disabled. */
const programmeOptions = ({ device_model, rows }: EntryForm, row: Row) =>
  programmesToPrice(device_model).map(programme => ({
    ...programme,
    disabled: rows.some(other => other !== row && other.value === String(programme.value)),
  }))

const washer: Kind = {
  rowTitle: '模式',
  columns: () => [
    { field: 'name', label: '名称' },
    { ...price, placeholder: '金额' },
    { field: 'value', label: '模式', options: programmeOptions },
  ],
  newRow: { name: '新增规则', price: 1, value: 1 },
  defaultPrice: 1,
  maxRows: ({ device_model }) => programmesToPrice(device_model).length,
  checks: checks.washer,
  toItem: ({ name, price, value }) => ({ name, price: read(price), value: read(value) }),
  fixedFields: { ...perUse, fixed_value_enable: 0 },
}

const dryer: Kind = {
  hasPackages: true,
  rowTitle: '模式',
  columns: () => [
    price,
    { field: 'value', label: '用量', unit: '分钟' },
    { field: 'temp_level', label: '温度', options: ({ device_model }) => levelsToPrice(device_model) },
  ],
  newRow: { price: 1, value: 10, temp_level: 2 },
  maxRows: ({ fixed_value_enable }) => (fixed_value_enable ? Infinity : 3),
  checks: checks.dryer,
  toItem: ({ price, value, temp_level }) => ({
    name: EnumTempLevel[read(temp_level)],
    price: read(price),
    value: read(value),
    temp_level: read(temp_level),
  }),
  fixedFields: { ...perUse, barrel_clean: 0 },
}

const kinds: ByType<Kind | undefined, TypeWithService> = {
  0: shower,
  // Vending machines have a price for each product instead.
  1: undefined,
  2: drinkingWater,
  3: washer,
  4: drinkingWater,
  5: hairDryerUnits,
  8: washer,
  9: dryer,
}

/** Undefined if charge rules have no prices for this type of device. */
export const kindOf = (entry: { device_type: number; fixed_value_enable?: unknown }) =>
  entry.device_type === 5 && entry.fixed_value_enable ? hairDryerPackages : kinds[entry.device_type]
