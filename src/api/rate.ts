// What devices charge: the rate profiles that are sent to them.
import { call } from './call'

/** Its switches are 1 when on. */
export type RateProfile = Record<
  | 'measurement_switch'
  | 'enable_ble_normally_open'
  | 'enable_timing_mode_measure_check'
  | 'display_rate_switch'
  | 'expiry_date_switch'
  | 'no_card_pulse_enable'
  | 'report_switch'
  | 'no_memory_value_switch'
  | 'graphic_unlocking_switch'
  | 'enable_button_switch'
  | 'enable_wcs6_balance_transfer'
  | 'wcs6_card_consume_enable'
  | 'water_temp_enable'
  | 'enable_physical_card_id'
  | 'disable_key_volume'
  | 'disable_display_water_consumption'
  | 'disable_magnet_warning'
  | 'disable_current_warning'
  | 'hall_enable'
  | 'enable_display_water_consumption'
  | 'enable_water_value_warning',
  0 | 1
> & {
  id: string
  rate_name: string
  company_name: string
  /** In yuan, for `value` seconds, litres or times. */
  price: number
  value: number
  /** 0: by time, 1: by water, 2: by use. */
  charge_mode: number
  /** Rounds to: 0 a tenth of a cent, 1 a cent, 2 ten cents, 3 a yuan. */
  charge_unit: number
  /** Per litre. */
  pluse: number
  /** Without water the valve closes after so many seconds, and the order ends. */
  measurement_timeout: number
  no_flow_water_temp: number
  timeout_auto_balance: number
  hall_waring: number
  warning_value: number
  /** In mA. */
  valve_current_max: number
}

/** The profiles of devices on a mobile network. */
export const GetGprsDeviceRateList = call<
  { rate_name: string; load_gateways: 1; load_device_group: 1 },
  RateProfile[]
>('GetGprsDeviceRateList')
