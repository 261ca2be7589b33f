// Rate profiles: the prices and settings that are sent to devices.
import { call, type NumberFields, type Paging } from './call'

/** 1: on */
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
  disable_power_warning: Number,
  hall_enable: Number,
  enable_device_show_hall_warning: Number,
  enable_display_water_consumption: Number,
  enable_water_value_warning: Number,
}

const settings = {
  /** How the devices are connected. 1: through gateways, 2: over the mobile network. */
  net_type: Number,
  /** The price in yuan for `value` seconds, litres or uses. */
  price: Number,
  value: Number,
  /** 0: by time, 1: by water, 2: by use. */
  charge_mode: Number,
  /** The precision of amounts. 0: 0.001 yuan, 1: 0.01 yuan, 2: 0.1 yuan, 3: 1 yuan. */
  charge_unit: Number,
  /** Pulses per litre. */
  pluse: Number,
  /** After this many seconds without water, the valve closes and the order ends. */
  measurement_timeout: Number,
  no_flow_water_temp: Number,
  timeout_auto_balance: Number,
  hall_waring: Number,
  warning_value: Number,
  /** In mA. */
  valve_current_max: Number,
}

export const rateNumbers = { ...switches, ...settings, volume_level: Number, is_default: Number }

/** The fields of a rate profile that operators can edit. */
export interface RateInfo extends Record<keyof typeof switches, 0 | 1>, NumberFields<typeof settings> {
  /** Missing if the profile is new. */
  id?: string
  rate_name: string
  company_name: string
  /** Missing until the profile is edited for the first time. */
  volume_level?: number
}

export interface RateProfile extends RateInfo {
  id: string
  /** If it isn't 0, this is the project's default profile, which can't be deleted. */
  is_default: number
  /** The gateways to which the profile is sent, separated by commas. */
  gateways?: string
  device_groups?: { group_name: string }[]
}

/** Finds profiles whose names contain this text. Without paging, all are returned. */
type RateQuery = { rate_name: string; load_gateways: 1; load_device_group: 1 } & Partial<Paging>

/** The profiles for devices that are connected through gateways. */
export const GetWirelessDeviceRateList = call<RateQuery, RateProfile[]>('GetWirelessDeviceRateList', {
  numbers: rateNumbers,
})
/** The names of these profiles, for assigning one to a gateway. */
export const GetDeviceRateList = call<
  { rate_name: string; load_gateways: 1 },
  Pick<RateProfile, 'id' | 'rate_name'>[]
>('deviceratelist')
/** The profiles for devices on the mobile network. */
export const GetGprsDeviceRateList = call<RateQuery, RateProfile[]>('GetGprsDeviceRateList', {
  numbers: rateNumbers,
})

// The following calls are for profiles of either kind.
export const AddDeviceRate = call<{ rate_info: RateInfo }>('addDeviceRate')
export const EditDeviceRate = call<{ rate_info: RateInfo }>('updatemodify')
export const DeleteDeviceRate = call<{ rate_id: string }>('delteDeviceRate')
/**
 * Sends a profile to all devices that use it. `use_fixed_unitvalue`: use the pulses per litre that were found by
 * calibration.
 */
export const SendToDeviceRate = call<{ rate_id: string; use_fixed_unitvalue: 0 | 1 }>('sendToDeviceRate')
