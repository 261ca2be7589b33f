// The types of alarms that servers raise when they analyse the data of devices.
import type { Table } from './options'

export const alarmTypeNames: Table = {
  0: '全部',
  1: '不扣费',
  2: '使用频率低',
  3: '无人使用',
  4: '电压过高',
  5: '电压过低',
  6: '电流过高',
  7: '电流过低',
  8: '水温过高',
  9: '水温过低',
  10: '流速过高',
  11: '流速过低',
  12: '漏水',
  13: '螺母拆卸',
  14: '超长离线',
}

/** The types whose alarms are counted, by the fields with their numbers. Pages show them in this order. */
const countedTypes = {
  no_billing_count: 1,
  water_leakage_count: 12,
  low_voltage_count: 5,
  low_water_temp_count: 9,
  low_consume_count: 2,
  high_current_count: 6,
  low_water_velocity_count: 11,
  long_offline_count: 14,
  high_voltage_count: 4,
  low_current_count: 7,
  disassemble_nut_count: 13,
  out_of_use_count: 3,
} as const
export type AlarmField = keyof typeof countedTypes

/** Whether money or water is being lost. Such alarms can only be closed one by one, not in a batch. */
export const isFatal = (code: number) =>
  code === countedTypes.no_billing_count || code === countedTypes.water_leakage_count

export const alarmTypeTable = Object.entries(countedTypes).map(([field, code]) => ({
  field: field as AlarmField,
  /** `label` includes the severity, `name` doesn't. */
  label: `${alarmTypeNames[code]}(${isFatal(code) ? '致命' : '严重'})`,
  name: alarmTypeNames[code]!,
  isFatal: isFatal(code),
}))
