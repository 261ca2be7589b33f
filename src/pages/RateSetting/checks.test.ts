/*
 * Tests the checks and corrections for the two rate forms. A case changes a valid form and names
 * the message that must be shown first, so the order of the checks is tested along with their
 * limits. A last group of cases runs `correct`, which changes the typed values instead of
 * rejecting them.
 */
import { expect, test } from 'vitest'
import type { BleParameters, OfflineRate } from '@/api/rate-setting'
import { bleChecks, bleRules, correct, offlineChecks, type SavingCheck } from './checks'

/**
 * Passes all checks as it stands, so an error in a case comes from its changes alone.
 */
const ble: BleParameters = {
  price: '0.035',
  value: 1,
  pulse: 450,
  charge_mode: 0,
  charge_unit: 0,
  ble_modify_rate: 1,
  enable_display_rate: 1,
  enable_ble_often_open: 0,
  enable_valve_shutoff: 0,
  timeout: 180,
  enable_holzer: 0,
  holzer: 20,
  enable_button: 1,
}
/**
 * The count and the largest amount are exactly at their limits, which shows that the limits
 * themselves are allowed.
 */
const offline: OfflineRate = {
  consume_switch: 1,
  max_consume_count: 255,
  unit_money: '0.05',
  max_consume_value: '2147483647',
  unit_pulse: 450,
  consume_mode: 0,
}

/**
 * Picks the first failing check, as `isValid` in `useSettings` does. If none fails, the empty
 * array lets the default message apply and leaves the field undefined.
 */
const firstError = <Form>(checks: SavingCheck<Form>[]) => {
  const [, message = 'no error', fieldToClear] = checks.find(([holds]) => !holds) ?? []
  return [message, fieldToClear]
}
/**
 * The messages of `checkPrecision` for a `charge_unit` of 0, 1 and 3, in this order.
 */
const [li, fen, yuan] = [
  '精度为厘时单价最多只能有三位小数，且不大于60！',
  '精度为分时单价最多只能有两位小数，且不大于600！',
  '精度为元时单价只能为整数，且不大于60000！',
]

// Many cases break two fields to prove which message wins. With price and amount both empty, the
// price is reported. The required fields come before the limits of `bleRules`: an empty `holzer`
// is reported before a price of 61. Within a field, the maximum comes before the whole number, so
// 60000.5 is too large rather than fractional.
test.each<[message: string, changes: Partial<BleParameters>, fieldToClear?: keyof BleParameters]>([
  ['no error', {}],
  ['请输入单价', { price: '', value: '' }],
  ['单价必须大于0', { price: '0.0', value: '' }],
  ['单价必须大于0', { price: '五角' }],
  [li, { price: '1e1' }],
  ['请输入单位用量', { value: '', pulse: '' }],
  ['单位用量必须大于0', { value: '0', pulse: '' }],
  ['请输入单位脉冲', { pulse: '', timeout: '' }],
  ['单位脉冲必须大于0', { pulse: '-3' }],
  ['单位脉冲不能大于32767', { pulse: '32768', timeout: '' }],
  // This is checked even if the field is hidden.
  ['请输入无流量关阀时长', { timeout: '', enable_holzer: 1, holzer: '' }],
  ['无流量关阀时长必须大于0', { timeout: 0 }, 'timeout'],
  ['请输入磁铁检测阈值', { enable_holzer: 1, holzer: '', price: 61 }],
  ['no error', { enable_holzer: 0, holzer: '' }],
  ['磁铁检测阈值不能小于0', { enable_holzer: 1, holzer: '-1' }, 'holzer'],
  [li, { price: '60.001', value: 60_001 }],
  [li, { price: '0.0355' }],
  [fen, { price: '1.234', charge_unit: 1 }],
  ['no error', { price: '600', charge_unit: 1 }],
  ['no error', { price: '5.0', charge_unit: 3 }],
  [yuan, { price: '5.5', charge_unit: 3 }],
  ['单位用量最大为60000', { value: '60000.5', pulse: '1.5' }],
  ['单位用量必须是整数', { value: '1.0', pulse: '1.5' }],
  ['单位脉冲必须是整数', { pulse: '1.5', timeout: 1201 }],
  ['无流量关阀时长最大为1200', { timeout: 1201 }],
  ['无流量关阀时长最小为5', { timeout: '4.5' }],
  ['无流量关阀时长必须是整数', { timeout: '5.5', holzer: 256 }],
  ['磁铁检测阈值最大为255', { holzer: 256 }],
])('%s is shown for IC cards with %j', (message, changes, fieldToClear) =>
  expect(firstError(bleChecks({ ...ble, ...changes }))).toEqual([message, fieldToClear]),
)

test('leaving a field empty is no error until the form is saved', () => {
  // `timeout` is left out because an empty one counts as 0 and fails the minimum of 5. The others
  // pass, since 0 is within their maximum and `isWhole` accepts a text without digits.
  const rules = bleRules({ ...ble, price: '', value: '', pulse: '', holzer: '' })
  expect([rules.price, rules.value, rules.pulse, rules.holzer].flat().every(([holds]) => holds)).toBe(true)
})

// A pulse of 60001 breaks two limits, but 32767 is checked before the 60000 of `offlineRules`.
test.each<[message: string, changes: Partial<OfflineRate>, fieldToClear?: keyof OfflineRate]>([
  ['no error', {}],
  ['请输入单价', { unit_money: '', unit_pulse: '' }],
  ['单价必须大于0', { unit_money: 0 }],
  ['请输入单位脉冲', { unit_pulse: '', max_consume_count: '' }],
  ['单位脉冲必须大于0', { unit_pulse: 0 }],
  ['单位脉冲不能大于32767', { unit_pulse: 60_001 }],
  ['请输入最大消费次数', { max_consume_count: '', max_consume_value: '' }],
  ['最大消费次数必须大于0', { max_consume_count: '0' }, 'max_consume_count'],
  ['请输入单笔最大用量', { max_consume_value: '', unit_money: '0.0001' }],
  ['单笔最大用量必须大于0', { max_consume_value: '-1' }, 'max_consume_value'],
  ['脱机消费次数最大为255', { max_consume_count: 256, unit_money: '0.0001' }],
  ['脱机消费次数必须是整数', { max_consume_count: '2.5' }],
  ['单价最多只能有三位小数！', { unit_money: '1000000.0001' }],
  ['单价不能大于999999.99！', { unit_money: '999999.991', max_consume_value: '2147483648' }],
  ['单笔用量最大为2147483647', { max_consume_value: '2147483648', consume_mode: 1 }],
  ['单笔最大用量必须是整数', { max_consume_value: '1.5' }],
])('%s is shown for an offline rate with %j', (message, changes, fieldToClear) =>
  expect(firstError(offlineChecks({ ...offline, ...changes }))).toEqual([message, fieldToClear]),
)

// The second object lists only what differs from the typed input, so an empty one means that
// nothing is corrected. '0.5' is rounded down to 0, which becomes an empty text.
test.each<[typed: Partial<OfflineRate>, corrected: Partial<OfflineRate>]>([
  [{ unit_pulse: '12.7' }, { unit_pulse: 12 }],
  [{ unit_pulse: '0.5' }, { unit_pulse: '' }],
  [{ unit_pulse: '-3' }, { unit_pulse: '' }],
  // It must not become 1: a litre would cost a thousand times as much.
  [{ unit_pulse: '1,000' }, { unit_pulse: '' }],
  [{ consume_mode: 1 }, { unit_pulse: 1 }],
  [{ unit_money: '999999.456' }, { unit_money: '999999.46' }],
  // An invalid price stays as it was typed, and so does a valid one below 999,999.
  [{ unit_money: '999999.991' }, {}],
  [{ unit_money: '999998.456' }, {}],
])('the input %j is corrected to %j', (typed, corrected) => {
  // `correct` changes its argument, so it needs a copy. Otherwise, one case would alter `offline`
  // for the next.
  const form = { ...offline, ...typed }
  correct(form)
  expect(form).toEqual({ ...offline, ...typed, ...corrected })
})
