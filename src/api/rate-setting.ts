// Settings for all devices of one kind in a project.
import { call, SHORT_TIMEOUT, type NumberFields } from './call'

/** A number from the server, or the text that the operator has typed. */
export type Typed = number | string

const bleCodes = {
  /** 0: by water, 1: by time, 2: by use. */
  charge_mode: Number,
  /** The precision of the price. 0: 0.001 yuan, 1: 0.01 yuan, 2: 0.1 yuan, 3: 1 yuan. */
  charge_unit: Number,
  // 1: on
  ble_modify_rate: Number,
  enable_display_rate: Number,
  enable_ble_often_open: Number,
  enable_valve_shutoff: Number,
  enable_holzer: Number,
  enable_button: Number,
}

/** The settings of devices with IC card readers and Bluetooth. */
export interface BleParameters extends NumberFields<typeof bleCodes> {
  /** The price in yuan for `value` litres, seconds or uses. */
  price: Typed
  value: Typed
  /** Pulses per litre. */
  pulse: Typed
  /** After this many seconds without water, the valve closes. */
  timeout: Typed
  /** Above this value, the magnetic sensor reports tampering. */
  holzer?: Typed
}

export const GetBleDeviceParameters = call<object, BleParameters | true>('getBledeviceparamenters', {
  numbers: bleCodes,
  timeout: SHORT_TIMEOUT,
})
export const SaveBleDeviceParameters = call<{ bledeviceparamenters: BleParameters }>(
  'saveBledeviceparamenters',
)

const offlineCodes = {
  /** 1: on */
  consume_switch: Number,
  /** 0: by water, 1: by time, 2: by use. */
  consume_mode: Number,
}

/** The prices of wireless devices while they are offline. */
export interface OfflineRate extends NumberFields<typeof offlineCodes> {
  /** How often a device can be used until it is online again. */
  max_consume_count: Typed
  /** In yuan. */
  unit_money: Typed
  /** The maximum per order, in litres, seconds or uses. */
  max_consume_value: Typed
  /** Pulses per litre. */
  unit_pulse: Typed
}

export const GetWirelessDeviceRate = call<object, OfflineRate | true>('getWirelessDeviceRate', {
  numbers: offlineCodes,
  timeout: SHORT_TIMEOUT,
})
export const SaveWirelessDeviceRate = call<{ wirelessdevicerate: OfflineRate }>('saveWirelessDeviceRate')
/** Sends the settings to the devices. */
export const SendWirelessDeviceRate = call<{ wirelessdevicerate: OfflineRate }>('sendWirelessDeviceRate')
