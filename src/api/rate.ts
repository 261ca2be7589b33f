// What devices charge: the rate profiles that are sent to them.
import { call, type Figures } from './call'

/** 1 when on. */
const switches = {
  measurement_switch: Number,
  enable_ble_normally_open: Number,
  enable_timing_mode_measure_check: Number,
  display_rate_switch: Number,
  expiry_date_switch: Number,
  no_card_pulse_enable: Number,
  report_switch: Number,
  no_memory_value_switch: Number,
  graphic_unlocking_switch: Number,
  enable_button_switch: Number,
  enable_wcs6_balance_transfer: Number,
  wcs6_card_consume_enable: Number,
  water_temp_enable: Number,
  enable_physical_card_id: Number,
  disable_key_volume: Number,
  disable_display_water_consumption: Number,
  disable_magnet_warning: Number,
  disable_current_warning: Number,
  hall_enable: Number,
  enable_display_water_consumption: Number,
  enable_water_value_warning: Number,
}

const settings = {
  /** In yuan, for `value` seconds, litres or times. */
  price: Number,
  value: Number,
  /** 0: by time, 1: by water, 2: by use. */
  charge_mode: Number,
  /** Rounds to: 0 a tenth of a cent, 1 a cent, 2 ten cents, 3 a yuan. */
  charge_unit: Number,
  /** Per litre. */
  pluse: Number,
  /** Without water the valve closes after so many seconds, and the order ends. */
  measurement_timeout: Number,
  no_flow_water_temp: Number,
  timeout_auto_balance: Number,
  hall_waring: Number,
  warning_value: Number,
  /** In mA. */
  valve_current_max: Number,
}

export const rateNumbers = { ...switches, ...settings }

export interface RateProfile extends Record<keyof typeof switches, 0 | 1>, Figures<typeof settings> {
  id: string
  rate_name: string
  company_name: string
}

/** The profiles of devices on a mobile network. */
export const GetGprsDeviceRateList = call<
  { rate_name: string; load_gateways: 1; load_device_group: 1 },
  RateProfile[]
>('GetGprsDeviceRateList', { numbers: rateNumbers })
