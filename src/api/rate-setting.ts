// What is set for all of a project's devices of a kind at once.
import { call, SOON, type Figures } from './call'

/** As the server tells it, or the text that was typed. */
export type Typed = number | string

const bleCodes = {
  /** 0: by water, 1: by time, 2: by use. */
  charge_mode: Number,
  /** The price is exact to: 0 a tenth of a cent, 1 a cent, 2 ten cents, 3 a yuan. */
  charge_unit: Number,
  // 1 when on.
  ble_modify_rate: Number,
  enable_display_rate: Number,
  enable_ble_often_open: Number,
  enable_valve_shutoff: Number,
  enable_holzer: Number,
  enable_button: Number,
}

/** Of devices that take IC cards and speak Bluetooth. */
export interface BleParameters extends Figures<typeof bleCodes> {
  /** In yuan, for `value` litres, seconds or uses. */
  price: Typed
  value: Typed
  /** Per litre. */
  pulse: Typed
  /** Without water the valve closes after so many seconds. */
  timeout: Typed
  /** From here on a magnet counts as tampering. */
  holzer?: Typed
}

export const GetBleDeviceParameters = call<object, BleParameters | true>('getBledeviceparamenters', {
  numbers: bleCodes,
  patience: SOON,
})
export const SaveBleDeviceParameters = call<{ bledeviceparamenters: BleParameters }>(
  'saveBledeviceparamenters',
)

const offlineCodes = {
  /** 1 when on. */
  consume_switch: Number,
  /** 0: by water, 1: by time, 2: by use. */
  consume_mode: Number,
}

/** What wireless devices charge while they are cut off. */
export interface OfflineRate extends Figures<typeof offlineCodes> {
  /** So often each device serves until it is back. */
  max_consume_count: Typed
  /** In yuan. */
  unit_money: Typed
  /** Of one order: litres, seconds or uses. */
  max_consume_value: Typed
  /** Per litre. */
  unit_pulse: Typed
}

export const GetWirelessDeviceRate = call<object, OfflineRate | true>('getWirelessDeviceRate', {
  numbers: offlineCodes,
  patience: SOON,
})
export const SaveWirelessDeviceRate = call<{ wirelessdevicerate: OfflineRate }>('saveWirelessDeviceRate')
/** Hands it on to the devices. */
export const SendWirelessDeviceRate = call<{ wirelessdevicerate: OfflineRate }>('sendWirelessDeviceRate')
