/*
 * Runs the checks for saving on copies of one valid form with a few changes, and compares the
 * message of the first check that fails. The first table covers the checks before the
 * confirmation, both for other operators and for the manufacturer. The second covers those after
 * it, including the field to clear. Rows with two invalid settings pin down the order of the
 * checks. The remaining tests deal with settings that an operator can't see and with stored values
 * that were invalid before the edit.
 */
import { expect, test } from 'vitest'
import { trackForm } from '@/api/merge-with-stored'
import { checks, lastChecks } from './checks'
import { toForm, type Form } from './settings'

/**
 * toForm fills in what is left out here: switches are off, and texts, numbers and lists are empty.
 * The numbers are then set because empty ones would fail. The timeout of 15 also has to be at
 * least the payment timeout of 10.
 */
const validForm: Form = {
  ...toForm({ recharge_enable: 1, device_status_view: 1, service_provider: '滨江水务' }, 0),
  appointment_timeout: 15,
  appointment_timeout_count: 3,
  minimum_appointment_balance: 5,
  consume_pay_expire_minutes: '10',
  minimum_consume_balance: '1.5',
  device_status_refresh_interval: 30,
}
/**
 * 51 characters are just over the limit of 50, and also over the 20 allowed for service_provider.
 */
const longText = '很'.repeat(51)
const providerMessage = '请输入运营商名称'
/**
 * A condition can be any value, so an empty text counts as failed. The result is undefined if
 * every condition holds.
 */
const firstFailed = (all: [holds: unknown, message: string, clearedField?: string][]) =>
  all.find(([holds]) => !holds)

test.each<[message: string, changes: Partial<Form>, manufacturerMessage?: string]>([
  ['no error', {}],
  ['请输入关闭充值说明', { recharge_enable: false, alipay_trade_model_subject: longText }],
  [
    '充值描述最大字符长度不能超过50',
    { alipay_trade_model_subject: longText, recharge_unenable_desc: longText },
  ],
  [
    '关闭充值说明最大字符长度不能超过50',
    { recharge_unenable_desc: longText, disable_cashwithdraw_desc: longText },
  ],
  ['关闭提现描述最大字符长度不能超过50', { disable_cashwithdraw_desc: longText }],
  ['no error', { agreementcash_timespan: [{ start: '', end: '01-01' }] }],
  [
    '统一提现时间格式错误',
    { agreementcashtime_enable: true, agreementcash_timespan: [{ start: '', end: '01-01' }] },
  ],
  [
    '保存失败！预约功能开启时必须开启设备状态查看!',
    { device_status_view: false, app_consume_appointment_enable: true },
  ],
  ['no error', { branch_card_withhold_enable: true }, '保存失败！开启允许免密扣款必须开启免密支付！'],
  ['保存失败！请选择即时支付的支付方式！', { instant_payment_enable: true }],
  ['no error', { instant_payment_enable: true, platform: 1 }],
  ['no error', { wechat_withhold_enable: true }, '保存失败！开启免密支付必须先开启即时支付！'],
  [
    '保存失败！开启免密支付必须先开启后付费！',
    { alipay_withhold_enable: true, consume_mode: 0 },
    '保存失败！开启免密支付必须先开启即时支付！',
  ],
  ['保存失败！请完善其他信息后进行保存！', { staff_attribute_defined: [{ name: ' ', require: true }] }],
  // These are compared as numbers. As texts, "15" would be less than "9".
  ['no error', { appointment_timeout: '15', consume_pay_expire_minutes: '9' }],
  ['预约超时时间不可低于支付超时时间', { appointment_timeout: '' }],
])(
  'before the confirmation, %s is shown for settings with %j',
  (message, changes, manufacturerMessage = message) => {
    const form = { ...validForm, ...changes }
    // Without a failed check there is no message to read, so the fallback matches the 'no error'
    // rows.
    expect(firstFailed(checks(form, false))?.[1] ?? 'no error').toBe(message)
    // A row without a third element expects the same message for the manufacturer.
    expect(firstFailed(checks(form, true))?.[1] ?? 'no error').toBe(manufacturerMessage)
  },
)

test.each<[message: string, changes: Partial<Form>, clearedField?: keyof Form]>([
  ['no error', {}],
  [providerMessage, { service_provider: '' }],
  [providerMessage, { service_provider: '滨江 水务' }],
  ['运营商名称最大字符长度为20', { service_provider: longText }],
  ['超时时间不能是小数', { appointment_timeout: '15.5' }, 'appointment_timeout'],
  ['状态刷新间隔不能是小数', { device_status_refresh_interval: '1.5' }, 'device_status_refresh_interval'],
  [
    '状态刷新间隔只能小于1000000000',
    { device_status_refresh_interval: '1000000000' },
    'device_status_refresh_interval',
  ],
  ['请输入超时时间', { appointment_timeout: '', appointment_timeout_count: '' }],
  ['请输入预约失约次数', { appointment_timeout_count: '' }],
  ['失约次数不能大于2147483647', { appointment_timeout_count: '2147483648' }],
  ['请输入最低预约余额', { minimum_appointment_balance: '' }],
  ['最低预约余额最多为720', { minimum_appointment_balance: '720.01' }],
  ['请输入支付超时时间', { consume_pay_expire_minutes: '' }],
  ['请输入最低使用余额', { minimum_consume_balance: '' }],
  ['最低使用余额最多为720', { minimum_consume_balance: '一元' }],
  ['设备状态刷新间隔最少为1秒', { device_status_refresh_interval: '', appointment_timeout_count: 0 }],
  ['失约次数必须是大于0的整数', { appointment_timeout_count: '0', appointment_timeout: '0' }],
  ['超时时间范围为1-90分钟', { appointment_timeout: '91' }],
  ['支付超时时间范围为2-720分钟', { consume_pay_expire_minutes: 1 }],
])('after the confirmation, %s is shown for settings with %j', (message, changes, clearedField) => {
  // If nothing fails, the empty list lets the default text apply and leaves the name undefined.
  // The checks run as for the manufacturer, since the provider name and the minimum interval are
  // skipped for others.
  const [, text = 'no error', name] = firstFailed(lastChecks({ ...validForm, ...changes }, true)) ?? []
  expect([text, name]).toEqual([message, clearedField])
})

test("fields that only the manufacturer sees aren't checked for other operators", () => {
  const form = { ...validForm, service_provider: '', device_status_refresh_interval: '' }
  // The empty interval still passes the general checks: it contains no dot, and as a number it is
  // 0, which is below 1e9.
  expect(firstFailed(lastChecks(form, false))).toBeUndefined()
})

test("invalid booking settings don't block other changes, but must be corrected before bookings are enabled", () => {
  // Both stored values are out of range, as the limits are 1 to 90 and 2 to 720. The edits below
  // go through the tracked form, so that ifChanged can tell them from stored values.
  const form = trackForm({ ...validForm, appointment_timeout: 0, consume_pay_expire_minutes: 0 })
  form.minimum_consume_balance = 2
  expect(firstFailed(lastChecks(form, false))).toBe(undefined)
  // The timeout of 0 is now checked although it is unchanged. The count of 3 is checked before it
  // and passes.
  form.bath_appointment = true
  expect(firstFailed(lastChecks(form, false))?.[1]).toBe('超时时间范围为1-90分钟')
})
