// The fields of a rate profile. This table determines how they are edited, checked, sent and shown.
import type { RateInfo } from '@/api/rate'
import { readAmount } from '@/utils/money'
import { options } from '@/utils/options'
import { checkPrecision, precisions } from '@/utils/rates'
import { toggle, wholeNumber, type Field } from './rate-field'
import { withUnit, type InfoRow } from '../record'

/**
 * A further mode here also needs an entry at the same position in `unitsByMode`, or `unitOf`
 * returns undefined for it.
 */
const chargeModes = options({ 0: '计时', 1: '计量', 2: '计次' })
/**
 * Indexed by `charge_mode`, so the order must follow the keys above: 0 gives 秒, 1 gives 升, 2 gives
 * 次. Both 单位用量 and 水量报警阈值 take their unit from here.
 */
const unitsByMode = ['秒', '升', '次']

/** The fields in groups, as on the detail page. */
export const blocks: Field[][] = [
  [
    {
      name: 'rate_name',
      label: '费率名称',
      kind: 'text',
      start: '',
      // The text "null" has four characters, so the length check alone would accept it.
      checks: name => [
        [name !== '', '费率名称不能为空'],
        [name !== 'null', '费率名称不合法'],
        [String(name).length >= 2 && String(name).length <= 13, '费率名称长度名称只能在2-14个字符之间'],
      ],
    },
    {
      name: 'company_name',
      label: '公司名称',
      kind: 'text',
      start: '',
      // An empty name has length 0 and would pass the length check, so it needs a check of its
      // own.
      checks: name => [
        [name !== '', '公司名称不能为空'],
        [String(name).length <= 4, '公司名称长度在1到4个字符'],
      ],
    },
    {
      name: 'price',
      label: '单价',
      kind: 'number',
      inputmode: 'decimal',
      start: '',
      unit: '元',
      // The result depends on the form as well as on the price, because the second check gets the
      // chosen `charge_unit`. That may be a text after editing, hence `Number`. A price that reads
      // as NaN fails the first check, since NaN > 0 is false.
      checks: (price, { charge_unit }) => [
        [readAmount(String(price)) > 0, '单价必须大于0'],
        checkPrecision(price, Number(charge_unit)),
      ],
    },
    wholeNumber('value', '单位用量', [1, 60000], '必须为0~60000的整数', { start: '', unit: unitsByMode }),
    wholeNumber('pluse', '单位脉冲', [1, 60000], '必须为0~60000的整数', { start: '' }),
    { name: 'charge_mode', label: '计费模式', kind: 'radio', start: 1, options: chargeModes },
    { name: 'charge_unit', label: '计费精度', kind: 'picker', start: 0, options: precisions },
  ],
  [
    toggle('measurement_switch', '无流量关阀'),
    wholeNumber('measurement_timeout', '无流量关阀时长', [1, 1200], '必须是大于0小于等于1200的整数', {
      unit: '秒',
      parentSwitch: 'measurement_switch',
    }),
    wholeNumber('no_flow_water_temp', '无流量水温阈值', [0, 255], '必须是0~255的整数', {
      unit: '℃',
      parentSwitch: 'measurement_switch',
      alwaysSent: true,
    }),
    wholeNumber('timeout_auto_balance', '超时结算时长', [5, 1200], '必须是5~1200的整数', {
      unit: '秒',
      parentSwitch: 'measurement_switch',
      ifTooLow: 5,
    }),
    toggle('enable_ble_normally_open', '蓝牙常开'),
    toggle('enable_timing_mode_measure_check', '计时模式检测流量开关', { viewLabel: '计时检测流量开关' }),
  ],
  [
    toggle('display_rate_switch', '刷卡费率显示'),
    toggle('expiry_date_switch', '有效期开关'),
    toggle('report_switch', '挂失开关'),
    toggle('no_memory_value_switch', '不记忆水量开关'),
    toggle('graphic_unlocking_switch', '图形解锁开关'),
    toggle('enable_button_switch', '按钮启用'),
    toggle('no_card_pulse_enable', '无卡脉冲报警'),
    toggle('wcs6_card_consume_enable', '6系卡消费'),
    toggle('water_temp_enable', '水温显示'),
    toggle('enable_physical_card_id', '启用物理卡号'),
  ],
  [
    toggle('hall_enable', '螺母拆卸报警'),
    wholeNumber('hall_waring', '螺母报警阈值', [0, 255], '必须是0~255的整数', {
      parentSwitch: 'hall_enable',
    }),
    toggle('enable_device_show_hall_warning', '设备显示螺母拆卸报警'),
    toggle('enable_wcs6_balance_transfer', '6系卡转存'),
    {
      name: 'enable_display_water_consumption',
      label: '水量显示类型',
      kind: 'radio',
      start: 0,
      options: options({ 0: '剩余水量', 1: '使用水量' }),
    },
    toggle('enable_water_value_warning', '水量报警'),
    wholeNumber('warning_value', '水量报警阈值', [0, 255], '必须是0~255的整数', {
      unit: unitsByMode,
      parentSwitch: 'enable_water_value_warning',
    }),
    toggle('disable_key_volume', '关闭按键声音'),
    toggle('disable_display_water_consumption', '关闭显示水量'),
    toggle('disable_magnet_warning', '关闭磁铁检测', { viewLabel: '关闭磁铁检测报警' }),
    toggle('disable_current_warning', '关闭电流检测', { viewLabel: '关闭电流检测报警' }),
    toggle('disable_power_warning', '关闭电源检测', { viewLabel: '关闭电源检测报警' }),
    {
      name: 'valve_current_max',
      label: '电磁阀最大电流',
      kind: 'number',
      inputmode: 'decimal',
      start: 0,
      unit: 'mA',
      placeholder: '0-1020mA',
      // 1020 itself passes. Unlike the checks of `wholeNumber`, these give no corrected value, so
      // an entry that is too high is reported but has no replacement.
      checks: typed => [
        [typed !== '', '请输入电磁阀最大电流'],
        [readAmount(String(typed)) <= 1020, '电磁阀最大电流不能小于0或者大于1020！'],
      ],
    },
    wholeNumber('volume_level', '语音音量', [0, 100], '必须是0~100的整数', { start: '', editOnly: true }),
  ],
]

/**
 * Accepts a form as well as a stored profile: 1 and "1" both select the second unit. Without a
 * `charge_mode` the index is NaN, so a field with several units gets undefined, just like a field
 * without a unit.
 */
export const unitOf = ({ unit }: Field, { charge_mode }: { charge_mode?: number | string }) =>
  Array.isArray(unit) ? unit[Number(charge_mode)] : unit

/**
 * Returns the part of a row that `rateRows` adds to the label. The order of the cases matters:
 * fields with options come first, then switches, and what remains is shown as a text or number
 * with its unit.
 */
function viewValue(field: Field, rate: Partial<RateInfo>): Partial<InfoRow> {
  const { name, kind, options, start } = field
  const value = rate[name]
  // The comparison is strict, so a text "1" doesn't match the option 1. A missing or unknown value
  // leaves the row without a value; it doesn't fall back to `start` as the last case does.
  if (options) return { value: options.find(option => option.value === value)?.name }
  // Only the number 1 counts as on. A switch that the profile lacks is therefore shown as 关闭.
  if (kind === 'switch')
    return value === 1 ? { value: '开启', color: 'var(--green)' } : { value: '关闭', color: 'var(--red)' }
  // Only null and undefined are replaced by `start`; a stored 0 or empty text is kept. For
  // example, if `warning_value` is missing and `charge_mode` is 1, `withUnit` gets 0 and 升.
  return { value: withUnit(value ?? start, unitOf(field, rate) ?? '', String) }
}

/** Returns the fields of a profile to show, in groups. Without its name, which pages show above them. */
export const rateRows = (rate: Partial<RateInfo>): InfoRow[][] =>
  blocks.map(block =>
    block
      .filter(({ name }) => name !== 'rate_name')
      .map(field => ({ label: field.viewLabel ?? field.label, ...viewValue(field, rate) })),
  )
