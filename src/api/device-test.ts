// Calls for testing devices. They are GET requests, but must never be retried automatically when a response is lost: a
// second order would turn on the water again.
import { call, DEVICE_TIMEOUT, SHORT_TIMEOUT, type NumberFields } from './call'

export interface TestOrderParams {
  device_id: number
  /** In pulses, seconds or, for dryers, minutes. For other laundry machines, the number of the programme. */
  consume_value: number
  /** The same value again, for port 1 of a device with several ports. */
  consume_value1?: number
  /** How the consumption is measured. 0: by water or power, 1: by time, 2: per use. */
  charge_mode: number
  /** How the order reaches the device. 1: radio, 2: only for some laundry machines, 4: Bluetooth, 6: mobile network. */
  net_type: number
  /** 1: the server sends the order to the device. Left out over Bluetooth, where the phone does that. */
  send_to_device?: 1
  /** Only over Bluetooth: the number that `BleHandShakeResponse` returned. */
  isn?: number
  temp_level?: number
}

export interface TestOrder {
  order_id: string
  device_id: number
  building_id: string
  floor_id: string
  room_id: string
  admin_id: string
  device_model: string
  /** "blower" for hair dryers. */
  consume_type: string
  consume_value: number
  /** Only over Bluetooth: the command that the phone has to send to the device. */
  app_bytes: string
}

/** Checks whether a device can be tested now. Rejects if it can't. */
export const CollectDeviceStatus = call<{ device_id: number; net_type: number }>('collectdevicestatus', {
  timeout: DEVICE_TIMEOUT,
})

/** Has no short timeout: the response contains the order's id, without which nobody can end the order. */
export const CreateTestConsumeOrder = call<TestOrderParams, TestOrder>('createTestConsumeOrder', {
  numbers: { device_id: Number, consume_value: Number },
})

const endResult = {
  device_id: Number,
  /** The consumption: in pulses for water, otherwise in seconds, kWh etc. */
  consume_value: Number,
  consume_value_1: Number,
  consume_value_2: Number,
  consume_value_3: Number,
  consume_value_4: Number,
  /** Pulses per litre. */
  unit_value: Number,
  /** In seconds, for all ports and for the first one. */
  consume_timing: Number,
  consume_timing_1: Number,
}
export type TestEndResult = NumberFields<typeof endResult>

interface EndParams {
  device_id: number
  /** The kind of laundry machine. 1: washing machine or dryer, 2: shoe washer. */
  resetCode?: 1 | 2
}
export const RemoteEndConsumeOrder = call<EndParams & { order_id: string }, TestEndResult>(
  'remoteEndConsumeOrder',
  { numbers: endResult, timeout: DEVICE_TIMEOUT },
)

/** Submits the result of a test: whether the device has passed, and what was wrong with it. */
export const AddTestResult = call<{
  order: {
    deviceid: number
    building_id: string
    floor_id: string
    room_id: string
    admin_id: string
    testresult: 0 | 1
    /** The names of the problems, as a JSON array. */
    resultstatus: string
  }
}>('addtestresult')

/** Sets how many pulses a port counts per litre. */
export const UpdateUnitValue = call<{ device_id: number; unit_value: number; port: number }>(
  'updateUnitValue',
)

// Over Bluetooth, the phone only passes messages on. The server creates the commands and decodes the responses.
export const BleCreateHandShakeCmd = call<{ device_id: number }, string>('bleCreateHandShakeCmd', {
  timeout: SHORT_TIMEOUT,
})
export const BleHandShakeResponse = call<{ hex: string; device_id: number }, { isn: number }>(
  'bleHeartSharkResponse',
  { numbers: { isn: Number }, timeout: SHORT_TIMEOUT },
)
export const BleCreateEndConsumeCmd = call<EndParams & { isn: number }, string>('bleCreateEndConsumeCmd', {
  timeout: SHORT_TIMEOUT,
})
export const BleEndConsumeResponse = call<{ hex: string; device_id: number }>('bleEndConsumeResponse', {
  timeout: SHORT_TIMEOUT,
})
