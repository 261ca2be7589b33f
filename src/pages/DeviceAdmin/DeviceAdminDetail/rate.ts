// A rate profile as it is read before it goes to a device.
import type { RateProfile } from '@/api/rate'
import { isNone, type InfoRow } from '@/components/record'

/**
 * Anything but 1 reads as off, so a switch that is missing from the profile is shown as 关闭 and not
 * as unknown.
 */
const onOff = (value?: number) => (value === 1 ? '开启' : '关闭')

/**
 * Collects labels, values and units first and formats them together at the end. The order of the
 * list is the order on the page.
 */
export function rateRows(rate: Partial<RateProfile>): InfoRow[] {
  // A missing mode becomes 2, which lies outside the two-entry lists below, so `??` yields 次 and
  // 计次. Mode 1 yields 升 and 计量. A missing unit of precision becomes 0, shown as 厘.
  const { charge_mode = 2, charge_unit = 0 } = rate
  const rows: [label: string, value: unknown, unit?: string][] = [
    ['费率名称', rate.rate_name],
    ['公司名称', rate.company_name],
    ['单价', rate.price, '元'],
    ['单位用量', rate.value, ['秒', '升'][charge_mode] ?? '次'],
    ['单位脉冲', rate.pluse],
    ['计费模式', ['计时', '计量'][charge_mode] ?? '计次'],
    ['计费精度', ['厘', '分', '角', '元'][charge_unit]],
    ['无流量关阀', onOff(rate.measurement_switch)],
    ['无流量关阀时长', rate.measurement_timeout, '秒'],
    ['无流量水温阈值', rate.no_flow_water_temp, '℃'],
    ['超时结算时长', rate.timeout_auto_balance, '秒'],
    ['蓝牙常开', onOff(rate.enable_ble_normally_open)],
    ['计时模式检测流量开关', onOff(rate.enable_timing_mode_measure_check)],
    ['刷卡费率显示', onOff(rate.display_rate_switch)],
    ['有效期开关', onOff(rate.expiry_date_switch)],
    ['无卡脉冲报警', onOff(rate.no_card_pulse_enable)],
    ['挂失开关', onOff(rate.report_switch)],
    ['不记忆水量开关', onOff(rate.no_memory_value_switch)],
    ['图形解锁开关', onOff(rate.graphic_unlocking_switch)],
    ['按钮启用', onOff(rate.enable_button_switch)],
    ['6系卡转存', onOff(rate.enable_wcs6_balance_transfer)],
    ['6系卡消费', onOff(rate.wcs6_card_consume_enable)],
    ['水温显示', onOff(rate.water_temp_enable)],
    ['启用物理卡号', onOff(rate.enable_physical_card_id)],
    ['关闭按键声音', onOff(rate.disable_key_volume)],
    ['关闭显示水量', onOff(rate.disable_display_water_consumption)],
    ['关闭磁铁检测报警', onOff(rate.disable_magnet_warning)],
    ['关闭电流检测报警', onOff(rate.disable_current_warning)],
    ['螺母拆卸报警', onOff(rate.hall_enable)],
    ['螺母报警阈值', rate.hall_waring],
    ['水量显示类型', rate.enable_display_water_consumption === 1 ? '使用水量' : '剩余水量'],
    ['水量报警', onOff(rate.enable_water_value_warning)],
    ['水量报警阈值', rate.warning_value, '升'],
    ['电磁阀最大电流', rate.valve_current_max, 'mA'],
  ]
  // Missing values are passed on without their unit, because joining them would produce texts such
  // as "undefined秒". A price of 2 becomes "2元".
  return rows.map(([label, value, unit = '']) => ({
    label: label + '：',
    value: isNone(value) ? value : `${value}${unit}`,
  }))
}
