// The checks for the project's rates. Only the first one that fails is shown.
import type { BleParameters, OfflineRate, Typed } from '@/api/rate-setting'
import type { Check } from '@/platform/feedback'
import { readAmount, yuan } from '@/utils/money'
import { checkPrecision, isExactTo } from '@/utils/rates'

/** The modes of charging. The codes differ from those in other lists of charge modes. */
export const modes = [
  { name: '计量', value: 0, unit: '升' },
  { name: '计时', value: 1, unit: '秒' },
  { name: '计次', value: 2, unit: '次' },
]

/** Also true if the value isn't a number, because another check rejects that. */
const isWithin = (value: Typed, max: number) => !(Number(value) > max)
const isWhole = (value: Typed) => /^-?\d*$/.test(String(value))

/** A check before saving. It can name a field to clear if the check fails. */
export type SavingCheck<Form> = [...Check, fieldToClear?: keyof Form]

/** The checks of each field. They run when the field loses the focus, and again before saving. */
export const bleRules = ({ price, value, pulse, charge_unit, timeout, holzer = '' }: BleParameters) =>
  ({
    price: [checkPrecision(price, charge_unit)],
    value: [
      [isWithin(value, 60_000), '单位用量最大为60000'],
      [isWhole(value), '单位用量必须是整数'],
    ],
    pulse: [
      [isWithin(pulse, 60_000), '单位脉冲最大为60000'],
      [isWhole(pulse), '单位脉冲必须是整数'],
    ],
    timeout: [
      [isWithin(timeout, 1200), '无流量关阀时长最大为1200'],
      [Number(timeout) >= 5, '无流量关阀时长最小为5'],
      [isWhole(timeout), '无流量关阀时长必须是整数'],
    ],
    holzer: [
      [isWithin(holzer, 255), '磁铁检测阈值最大为255'],
      [isWhole(holzer), '磁铁检测阈值必须是整数'],
    ],
  }) satisfies Partial<Record<keyof BleParameters, Check[]>>

export function bleChecks(form: BleParameters): SavingCheck<BleParameters>[] {
  const { price, value, pulse, timeout, enable_holzer, holzer } = form
  return [
    [price !== '', '请输入单价'],
    [Number(price) > 0, '单价必须大于0'],
    [value !== '', '请输入单位用量'],
    [Number(value) > 0, '单位用量必须大于0'],
    [pulse !== '', '请输入单位脉冲'],
    [Number(pulse) > 0, '单位脉冲必须大于0'],
    [Number(pulse) <= 32_767, '单位脉冲不能大于32767'],
    [timeout !== '', '请输入无流量关阀时长'],
    [Number(timeout) > 0, '无流量关阀时长必须大于0', 'timeout'],
    [!enable_holzer || holzer !== '', '请输入磁铁检测阈值'],
    [!enable_holzer || !(Number(holzer) < 0), '磁铁检测阈值不能小于0', 'holzer'],
    ...Object.values(bleRules(form)).flat(),
  ]
}

export const offlineRules = (form: OfflineRate) =>
  ({
    max_consume_count: [
      [isWithin(form.max_consume_count, 255), '脱机消费次数最大为255'],
      [isWhole(form.max_consume_count), '脱机消费次数必须是整数'],
    ],
    unit_money: [
      [isExactTo(3, form.unit_money), '单价最多只能有三位小数！'],
      [isWithin(form.unit_money, 999_999.99), '单价不能大于999999.99！'],
    ],
    max_consume_value: [
      [isWithin(form.max_consume_value, 2_147_483_647), '单笔用量最大为2147483647'],
      [isWhole(form.max_consume_value), '单笔最大用量必须是整数'],
    ],
    unit_pulse: [[isWithin(form.unit_pulse, 60_000), '脱机单位脉冲最大为60000']],
  }) satisfies Partial<Record<keyof OfflineRate, Check[]>>

export function offlineChecks(form: OfflineRate): SavingCheck<OfflineRate>[] {
  const { unit_money, unit_pulse, max_consume_count, max_consume_value } = form
  return [
    [unit_money !== '', '请输入单价'],
    [Number(unit_money) > 0, '单价必须大于0'],
    [unit_pulse !== '', '请输入单位脉冲'],
    [Number(unit_pulse) > 0, '单位脉冲必须大于0'],
    [Number(unit_pulse) <= 32_767, '单位脉冲不能大于32767'],
    [max_consume_count !== '', '请输入最大消费次数'],
    [Number(max_consume_count) > 0, '最大消费次数必须大于0', 'max_consume_count'],
    [max_consume_value !== '', '请输入单笔最大用量'],
    [Number(max_consume_value) > 0, '单笔最大用量必须大于0', 'max_consume_value'],
    ...Object.values(offlineRules(form)).flat(),
  ]
}

/**
 * Corrects what was typed. Pulses are rounded down, and cleared if they are invalid or less than 1. If the project
 * doesn't charge by water, they are always 1. Prices above 999,999 are rounded to two decimals.
 */
export function correct(form: OfflineRate) {
  form.unit_pulse = form.consume_mode ? 1 : Math.floor(readAmount(String(form.unit_pulse))) || ''
  const isValid = offlineRules(form).unit_money.every(([holds]) => holds)
  if (isValid && Number(form.unit_money) > 999_999) form.unit_money = yuan(form.unit_money)
}
