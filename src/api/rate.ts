// What devices charge: the rate profiles that are sent to them.
import { call, type Figures, type Paging } from './call'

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
  disable_power_warning: Number,
  hall_enable: Number,
  enable_device_show_hall_warning: Number,
  enable_display_water_consumption: Number,
  enable_water_value_warning: Number,
}

const settings = {
  /** The network of its devices. 1: by gateways, 2: mobile. */
  net_type: Number,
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

export const rateNumbers = { ...switches, ...settings, volume_level: Number, is_default: Number }

/** What operators set. */
export interface RateInfo extends Record<keyof typeof switches, 0 | 1>, Figures<typeof settings> {
  /** None: it is new. */
  id?: string
  rate_name: string
  company_name: string
  /** Only a profile that was changed since it was added has one. */
  volume_level?: number
}

export interface RateProfile extends RateInfo {
  id: string
  /** Anything but 0: the project's own, which stays. */
  is_default: number
  /** What it is sent to. Gateways are written in one text, with commas between them. */
  gateways?: string
  device_groups?: { group_name: string }[]
}

/** Those whose names hold this text. Without a page, all of them come. */
type RateQuery = { rate_name: string; load_gateways: 1; load_device_group: 1 } & Partial<Paging>

/** The profiles of devices behind gateways. */
export const GetWirelessDeviceRateList = call<RateQuery, RateProfile[]>('GetWirelessDeviceRateList', {
  numbers: rateNumbers,
})
/** The same by their names, for a gateway to be given another. */
export const GetDeviceRateList = call<
  { rate_name: string; load_gateways: 1 },
  Pick<RateProfile, 'id' | 'rate_name'>[]
>('deviceratelist')
/** The profiles of devices on a mobile network. */
export const GetGprsDeviceRateList = call<RateQuery, RateProfile[]>('GetGprsDeviceRateList', {
  numbers: rateNumbers,
})

// Profiles of either kind.
export const AddDeviceRate = call<{ rate_info: RateInfo }>('addDeviceRate')
export const EditDeviceRate = call<{ rate_info: RateInfo }>('updatemodify')
export const DeleteDeviceRate = call<{ rate_id: string }>('delteDeviceRate')
/** To all devices that it is bound to. `use_fixed_unitvalue`: with the pulses that their calibration found. */
export const SendToDeviceRate = call<{ rate_id: string; use_fixed_unitvalue: 0 | 1 }>('sendToDeviceRate')
