/*
 * Tests the checks and the conversion of a rate profile, and the texts that show it. `toForm`
 * turns a profile into a form, `firstError` checks that form, and `toRateInfo` makes the record
 * for the server from it. Whether a field takes part can depend on its switch and on whether the
 * profile has an `id`.
 */
import { expect, test } from 'vitest'
import type { Form } from '@/components/devices/rate-field'
import { rateRows } from '@/components/devices/rate-fields'
import { firstError, toForm, toRateInfo } from './form'

/**
 * A valid new profile. Numbers are strings, as typed, and fields not listed here have their start
 * values. `changes` must come last to replace them.
 */
const formWith = (changes: Partial<Form> = {}): Form => ({
  ...toForm({ net_type: 2 }),
  rate_name: '热水',
  company_name: '清源',
  price: '0.3',
  value: '10',
  pluse: '450',
  ...changes,
})
/**
 * The `id` matters here: without one, `blocksOf` leaves out `volume_level`, and its checks would
 * not run.
 */
const storedRate = { id: '7', volume_level: 60 }
/**
 * Turns the switch on, with valid values. While it is off, `firstError` skips the fields that
 * depend on it, so even a timeout of 9999 gives no error.
 */
const flowSettings = { measurement_switch: 1, measurement_timeout: '180', timeout_auto_balance: '300' }

const lengthMessage = '费率名称长度名称只能在2-14个字符之间'
/**
 * 0.29 must pass, although 0.29 * 100 is 28.999999999999996 in floating point. A check that
 * multiplies and expects an integer would reject it.
 */
const centsMessage = '精度为分时单价最多只能有两位小数，且不大于600！'
const millsMessage = '精度为厘时单价最多只能有三位小数，且不大于60！'
/**
 * 12.7 is corrected to 12 and 60001 to 60000, but `1,000` is cleared rather than read as 1.
 */
const valueMessage = '单位用量必须为0~60000的整数'
const temperatureMessage = '无流量水温阈值必须是0~255的整数'
const settlingMessage = '超时结算时长必须是5~1200的整数'
const currentMessage = '电磁阀最大电流不能小于0或者大于1020！'
const volumeMessage = '语音音量必须是0~100的整数'

// Where possible, a case also contains errors in the rows below, because only the first one must be reported.
test.each<[message: string, changes: Partial<Form>, corrected?: string | number]>([
  ['no error', {}],
  ['费率名称不能为空', { rate_name: '', company_name: '', price: '' }],
  ['费率名称不合法', { rate_name: 'null', company_name: '' }],
  [lengthMessage, { rate_name: '水', company_name: '' }],
  [lengthMessage, { rate_name: '一二三四五六七八九十一二三四' }],
  ['no error', { rate_name: '一二三四五六七八九十一二三' }],
  ['公司名称不能为空', { company_name: '', price: '' }],
  ['公司名称长度在1到4个字符', { company_name: '清源水务局', price: '' }],
  ['单价必须大于0', { price: '', value: '' }],
  ['单价必须大于0', { price: '三毛' }],
  ['no error', { price: '60' }],
  [millsMessage, { price: '60.001' }],
  [millsMessage, { price: '1.2345', value: '' }],
  ['no error', { price: '1.2340' }],
  [centsMessage, { price: '1.234', charge_unit: 1 }],
  ['no error', { price: '0.29', charge_unit: 1 }],
  ['精度为角时单价最多只能有一位小数，且不大于6000！', { price: '0.55', charge_unit: 2 }],
  ['精度为元时单价只能为整数，且不大于60000！', { price: '5.5', charge_unit: 3 }],
  [valueMessage, { value: '0', pluse: '' }, ''],
  [valueMessage, { value: '60001' }, 60000],
  [valueMessage, { value: '12.7' }, 12],
  [valueMessage, { value: '十' }, ''],
  [valueMessage, { value: '1,000' }, ''],
  ['单位脉冲必须为0~60000的整数', { pluse: '', ...flowSettings, measurement_timeout: '' }, ''],
  ['no error', { measurement_timeout: '9999', no_flow_water_temp: '', timeout_auto_balance: '3' }],
  ['无流量关阀时长必须是大于0小于等于1200的整数', { ...flowSettings, measurement_timeout: '1201' }, 1200],
  [temperatureMessage, { ...flowSettings, no_flow_water_temp: '', timeout_auto_balance: '3' }, ''],
  [temperatureMessage, { ...flowSettings, no_flow_water_temp: '-1' }, ''],
  [settlingMessage, { ...flowSettings, timeout_auto_balance: '3', hall_enable: 1, hall_waring: '' }, 5],
  ['螺母报警阈值必须是0~255的整数', { hall_enable: 1, hall_waring: '256', valve_current_max: '' }, 255],
  ['水量报警阈值必须是0~255的整数', { enable_water_value_warning: 1, warning_value: '' }, ''],
  ['请输入电磁阀最大电流', { valve_current_max: '', ...storedRate, volume_level: '' }],
  [currentMessage, { valve_current_max: '1021' }],
  [currentMessage, { valve_current_max: '-1' }],
  ['no error', { valve_current_max: '1020' }],
  [volumeMessage, { ...storedRate, volume_level: '' }, ''],
  [volumeMessage, { ...storedRate, volume_level: '101' }, 100],
  ['no error', { ...storedRate, volume_level: '0' }],
])('%s is shown for a rate profile with %j', (message, changes, corrected) => {
  const error = firstError(formWith(changes))
  expect(error?.message ?? 'no error').toBe(message)
  // An empty string is a correction too, so only undefined skips this. If a check has no
  // correction, `firstError` returns the input itself.
  if (corrected !== undefined) expect(error?.corrected).toBe(corrected)
})

test('numbers are sent as numbers, and settings that are switched off as 0', () => {
  // The switches are off here, so 180 and 9 are sent as 0. The 40 is still sent, because its field
  // is `alwaysSent`.
  const disabledSettings = {
    measurement_timeout: '180',
    no_flow_water_temp: '40',
    timeout_auto_balance: '',
    hall_waring: '9',
  }
  const newRate = toRateInfo(formWith(disabledSettings), { net_type: 2 })
  expect(newRate).toMatchObject({
    rate_name: '热水',
    net_type: 2,
    price: 0.3,
    value: 10,
    charge_mode: 1,
    measurement_timeout: 0,
    no_flow_water_temp: 40,
    timeout_auto_balance: 0,
    hall_waring: 0,
  })
  // The record does have an `id` key, but its value is undefined, which `JSON.stringify` drops.
  expect(JSON.stringify(newRate)).not.toMatch(/"(id|volume_level)"/)
})

test('settings that were not changed are sent as they were stored', () => {
  // The 20 has to survive although `hall_enable` is 0, because the switch is off in both the form
  // and the stored profile.
  const storedValues = {
    price: 0.035,
    charge_mode: 3,
    hall_enable: 0,
    hall_waring: 20,
    warning_value: 0,
  } as const
  const storedRate = {
    ...toRateInfo(formWith({ id: '7', volume_level: 60 }), { net_type: 2 }),
    ...storedValues,
  }
  expect(toRateInfo(toForm(storedRate), storedRate)).toEqual(storedRate)
  // Here the switch was on before, so turning it off replaces the stored 20 with 0.
  const previousRate = { ...storedRate, hall_enable: 1 } as const
  expect(toRateInfo({ ...toForm(previousRate), hall_enable: 0 }, previousRate).hall_waring).toBe(0)
})

test('a rate profile is shown in the units of its charge mode, and without values that are missing', () => {
  const shownValues = (rate: Parameters<typeof rateRows>[0]) =>
    Object.fromEntries(rateRows(rate).flatMap(rows => rows.map(({ label, value }) => [label, value])))
  // 0 is a valid charge mode and unit, and must not be treated as missing.
  expect(
    shownValues({ price: 0.3, value: 10, charge_mode: 0, charge_unit: 0, display_rate_switch: 1 }),
  ).toMatchObject({
    单价: '0.3元',
    单位用量: '10秒',
    计费模式: '计时',
    计费精度: '厘',
    刷卡费率显示: '开启',
    挂失开关: '关闭',
    电磁阀最大电流: '0mA',
  })
  expect(shownValues({})).toMatchObject({ 单价: '无', 计费模式: undefined })
})
