/*
 * Checks how stored settings pass through the form and back, and which of them are shown and saved
 * together. One full record is converted with toForm and toAppConfig for each version of the app,
 * then again with single fields replaced by old, absent or broken values. The other tests start
 * from the same record, and look at the labels found by findVisibleSettings and at the groups
 * built by settingParts.
 */
import { expect, test } from 'vitest'
import { settingParts, findVisibleSettings, toAppConfig, toForm, type Form } from './settings'

/**
 * Each of these is stored as 1, which toggle reads as on and writes as 1 again.
 */
const switches = `bath_enable laundry_enable drinking_enable blower_enable shoe_enable dryer_enable
  lost_and_found_enable score_query_enable notebook_enable legwork_enable discover_content_enable collect_face_enable
  device_status_view bath_appointment laundry_appointment appointment_queue_enable app_consume_appointment_enable
  appointment_enable recharge_enable abcpay_enable agreementcashtime_enable edituserinfo_enable record_address
  force_supply_time single_device_consume water_value_display_enable order_time_display_enable
  consume_time_display_enable instant_payment_enable abc_instant_payment_type wcs6_card_transfer_enable
  force_set_pwd_enable`.split(/\s+/)
/**
 * The values are in the form in which they are sent, so a round trip must not change them. The
 * JSON has no spaces for that reason, and the consumption mode is a current code, not a replaced
 * one.
 */
const commonConfig = {
  ...Object.fromEntries(switches.map(name => [name, 1])),
  service_provider: '滨江水务',
  device_status_refresh_interval: 30,
  appointment_timeout: 15,
  appointment_timeout_count: 3,
  minimum_appointment_balance: 5.5,
  recharge_unenable_desc: '维护中',
  alipay_trade_model_subject: '账户充值',
  disable_cashwithdraw_desc: '学期末提现',
  agreementcash_interface: 1,
  agreementcash_timespan: '[{"start":"01-05","end":"01-31"}]',
  staff_attribute_defined: '[{"name":"辅导员","require":true}]',
  network_selection: 3,
  consume_pay_expire_minutes: 10,
  minimum_consume_balance: '',
  consume_mode: 5,
}
/**
 * Settings that are sent for platform 0 only.
 */
const inApp = {
  appointment_queue_device_login_enable: 1,
  agreementcash_channel: 2,
  agreementcash_cancel_disabled: 1,
  force_bind_card_consume: 1,
}
/**
 * Sent for platforms 0 and 1. The merchant code 6 isn't among the replaced ones.
 */
const withWeChat = {
  wechatpay_enable: 1,
  wechat_merchant: 6,
  wechat_instant_payment_type: 1,
  wechat_withhold_enable: 1,
}
/**
 * Sent for platforms 0 and 2.
 */
const withAlipay = {
  alipay_enable: 1,
  alipay_merchant: 6,
  alipay_instant_payment_type: 1,
  alipay_withhold_enable: 1,
  branch_card_enable: 1,
  branch_card_withhold_enable: 1,
  force_use_branch_card: 1,
  branch_card_service_description: '签约后自动扣款',
}
/**
 * Holds more than platforms 1 and 2 may send, so the test also shows that toAppConfig leaves out
 * the rest.
 */
const fullConfig = { ...commonConfig, ...inApp, ...withWeChat, ...withAlipay }

// The counts follow from the groups: 47 common fields plus the platform make 48. Platform 0 adds 4
// + 4 + 8 for 64, platform 1 adds 4 for 52, and platform 2 adds 8 for 56.
test.each([
  [0, 64, fullConfig],
  [1, 52, { ...commonConfig, ...withWeChat }],
  [2, 56, { ...commonConfig, ...withAlipay }],
])('platform %i gets its %i fields, unchanged if nobody edits them', (platform, count, sent) => {
  // The response may name another platform. The settings must be sent for the requested one.
  const config = toAppConfig(toForm({ ...fullConfig, platform: 7 }, platform))
  expect(config).toEqual({ ...sent, platform })
  // toEqual ignores properties that are undefined, so the number of keys is checked as well.
  expect(Object.keys(config)).toHaveLength(count)
})

// Covers replaced codes, absent values and lists that can't be parsed. A row without a platform
// uses 0. edituserinfo_enable has three rows because a stored 0 is only kept on platform 0, and
// becomes 1 on the others.
test.each<[field: keyof Form, stored: unknown, sent: unknown, platform?: number]>([
  ['bath_enable', 5, 1],
  ['bath_enable', undefined, 0],
  ['edituserinfo_enable', 0, 0],
  ['edituserinfo_enable', 0, 1, 1],
  ['edituserinfo_enable', 0, 1, 2],
  ['wechat_merchant', 2, 3],
  ['wechat_merchant', 4, 4],
  ['alipay_merchant', 1, 3],
  ['alipay_merchant', 2, 6],
  ['agreementcash_channel', 1, 2],
  ['consume_mode', 1, 5],
  ['consume_mode', 3, 0],
  ['consume_mode', undefined, 0],
  ['appointment_timeout', undefined, ''],
  ['appointment_timeout', '05', '5'],
  ['service_provider', null, ''],
  ['staff_attribute_defined', '', '[]'],
  ['staff_attribute_defined', '[{"name":', '[]'],
  ['agreementcash_timespan', 'no JSON', '[]'],
  ['agreementcash_timespan', '[null,{"start":"02-01"}]', '[{"start":"02-01","end":""}]'],
])('the setting %s, stored as %j, is saved as %j (case %#)', (field, stored, sent, platform = 0) => {
  // toBe also compares the types, so the text '5' wouldn't match the number 5.
  expect(toAppConfig(toForm({ ...fullConfig, [field]: stored }, platform))[field]).toBe(sent)
})

/**
 * These settings have no limit on the platform or the operator, so every row below expects them.
 */
const commonLabels = ['即时支付', '消费扣费模式', '六系卡转存', '强制使用密码']
const instantPaymentLabels = ['支付宝即时支付', '微信即时支付', '农行即时支付']
const branchCardLabels = ['支付宝免密支付', '支卡通记账', '免密扣款', '强制使用', '签约提示说明']
test.each<[platform: number, isManufacturer: boolean, changes: object, labels: string[]]>([
  [0, false, {}, [...commonLabels, ...instantPaymentLabels]],
  [0, true, {}, [...commonLabels, ...instantPaymentLabels, ...branchCardLabels, '微信免密支付']],
  [1, false, {}, commonLabels],
  [1, true, {}, [...commonLabels, '微信免密支付']],
  [1, true, { consume_mode: 0 }, commonLabels],
  [1, true, { instant_payment_enable: 0 }, commonLabels],
  [2, false, {}, commonLabels],
  [2, true, {}, [...commonLabels, ...branchCardLabels]],
])(
  'the form for platform %i (manufacturer: %s, settings: %j) shows %j',
  (platform, isManufacturer, changes, labels) => {
    // The changes are made to the stored record, before the conversion, so 0 stands for a switch
    // that is off.
    const visibleLabels = findVisibleSettings(
      toForm({ ...fullConfig, ...changes }, platform),
      isManufacturer,
    ).map(([, { label }]) => label)
    // The earlier sections are cut off at the instant payment label, which is visible in every
    // row. Sorting both lists leaves the order of the page out of the comparison.
    expect(visibleLabels.slice(visibleLabels.indexOf('即时支付')).sort()).toEqual([...labels].sort())
  },
)

// Only the manufacturer sees the settings for payment without a password. For other operators, they belong to this
// group only if one of its main settings is off, because that has turned them off, too.
const withholdingFields = ['alipay_withhold_enable', 'wechat_withhold_enable', 'branch_card_withhold_enable']
test.each<[isManufacturer: boolean, changes: Partial<Form>, dependentFields: string[]]>([
  [false, {}, []],
  [false, { consume_mode: 0 }, withholdingFields],
  [true, {}, withholdingFields],
])(
  'saving instant payment (manufacturer: %s, settings: %j) also saves %j',
  (isManufacturer, changes, dependentFields) => {
    // Here the changes replace values of the form, after the conversion.
    const parts = settingParts({ ...toForm(fullConfig, 0), ...changes }, isManufacturer)
    const [, ...fields] = parts.find(([label]) => label === '即时支付、消费扣费模式')!
    // Compared as sets, because wechat_withhold_enable can be in the group twice: it is switched
    // off by both main settings.
    expect(new Set(fields)).toEqual(new Set(['instant_payment_enable', 'consume_mode', ...dependentFields]))
    const others = parts.filter(([label]) => !label.startsWith('即时支付')).flatMap(([, ...fields]) => fields)
    expect(others).toContain('minimum_consume_balance')
    // No field may be in two parts.
    expect(others.filter(name => fields.includes(name))).toEqual([])
    // A setting that is hidden and doesn't depend on a visible one is in no part.
    expect(others.includes('service_provider')).toBe(isManufacturer)
  },
)
