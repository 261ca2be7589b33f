// The rate profiles of a project: the prices and settings that are sent to its devices.
import type { QueryDeviceRateById } from '../../src/api/device'
import type { ServerResponse } from '../answer'
import { isEmpty } from '../data'
import { guid, perProject } from '../seed'

/**
 * The profiles for device groups, the first four of which are in use. Then those for gateways (`net_type` 1), the first
 * two of which are in use.
 */
const profiles = [
  { rate_name: '热水按量', charge_mode: 1, value: 10 },
  { rate_name: '热水计时', charge_mode: 0, value: 60 },
  { rate_name: '饮水按量', charge_mode: 1, value: 1 },
  { rate_name: '洗衣标准', charge_mode: 2, value: 1 },
  { rate_name: '费率10', charge_mode: 1, value: 10 },
  { rate_name: '费率1', charge_mode: 1, value: 1 },
  { net_type: 1, rate_name: '一号楼淋浴', charge_mode: 1, value: 10 },
  { net_type: 1, rate_name: '留学生公寓夜间停供时段计时', charge_mode: 0, value: 60 },
  { net_type: 1, rate_name: '费率10', charge_mode: 1, value: 10 },
  { net_type: 1, rate_name: '费率1', charge_mode: 1, value: 1 },
]

/** The settings that are the same in all profiles. */
const commonSettings = {
  net_type: 2,
  company_name: '清源',
  charge_unit: 1,
  measurement_switch: 1,
  measurement_timeout: 180,
  no_flow_water_temp: 30,
  timeout_auto_balance: 300,
  enable_ble_normally_open: 1,
  enable_timing_mode_measure_check: 0,
  display_rate_switch: 1,
  expiry_date_switch: 0,
  report_switch: 1,
  no_memory_value_switch: 0,
  graphic_unlocking_switch: 0,
  enable_button_switch: 1,
  no_card_pulse_enable: 0,
  wcs6_card_consume_enable: 0,
  water_temp_enable: 1,
  enable_physical_card_id: 0,
  hall_enable: 1,
  hall_waring: 20,
  enable_device_show_hall_warning: 0,
  enable_wcs6_balance_transfer: 0,
  enable_display_water_consumption: 1,
  enable_water_value_warning: 0,
  warning_value: 0,
  disable_key_volume: 0,
  disable_display_water_consumption: 0,
  disable_magnet_warning: 0,
  disable_current_warning: 0,
  disable_power_warning: 0,
  valve_current_max: 400,
  volume_level: 60,
}

type Rate = ServerResponse<typeof QueryDeviceRateById> & { id: string; is_default: 0 | 1 }

export const ratesOf = perProject('rates', (dice, project): Rate[] =>
  (isEmpty(project) ? [] : profiles).map((profile, at) => ({
    ...commonSettings,
    ...profile,
    id: guid('rate', project.projectappid, String(at)),
    is_default: at === 0 ? 1 : 0,
    price: (5 + dice(95)) / 100,
    pluse: 330 + dice(200),
  })),
)
