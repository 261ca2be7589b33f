// Tests of devices. All of these travel as GET, so none is ever repeated: a second order would open the water twice.
import { call, SOON, SOON_BY_DEVICE, type Figures } from './call'

export interface TestOrderParams {
  device_id: number
  /** Pulses, seconds, a programme, or the minutes of a dryer. */
  consume_value: number
  /** The same for port 1, where a device has several. */
  consume_value1?: number
  /** 0: by water or power, 1: by time, 2: by use. */
  charge_mode: number
  /** 1: the wireless network, 2: that of some laundry machines, 4: Bluetooth, 6: the mobile network. */
  net_type: number
  /** The server sends the order itself. */
  send_to_device?: 1
  /** What greeting the device over Bluetooth gave. */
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
  /** "blower": a hair dryer. */
  consume_type: string
  consume_value: number
  /** Over Bluetooth: what the phone is to say to the device. */
  app_bytes: string
}

/** Says whether a device can be tested now, by failing where it can't. */
export const CollectDeviceStatus = call<{ device_id: number; net_type: number }>('collectdevicestatus', {
  patience: SOON_BY_DEVICE,
})

/** It has all the time there is: without its reply, nobody can end the order. */
export const CreateTestConsumeOrder = call<TestOrderParams, TestOrder>('createTestConsumeOrder', {
  numbers: { device_id: Number, consume_value: Number },
})

const ended = {
  device_id: Number,
  /** Pulses of water, or what else the order counted. */
  consume_value: Number,
  consume_value_1: Number,
  consume_value_2: Number,
  consume_value_3: Number,
  consume_value_4: Number,
  /** Pulses per litre. */
  unit_value: Number,
  /** In seconds; of all ports, and of the first. */
  consume_timing: Number,
  consume_timing_1: Number,
}
export type TestEndResult = Figures<typeof ended>

interface Ending {
  device_id: number
  /** What kind of machine it is: 1 washers and dryers, 2 shoe washers. */
  resetCode?: 1 | 2
}
export const RemoteEndConsumeOrder = call<Ending & { order_id: string }, TestEndResult>(
  'remoteEndConsumeOrder',
  { numbers: ended, patience: SOON_BY_DEVICE },
)

/** What the tester thinks of the device. */
export const AddTestResult = call<{
  order: {
    deviceid: number
    building_id: string
    floor_id: string
    room_id: string
    admin_id: string
    testresult: 0 | 1
    /** A JSON text with the names of what was wrong. */
    resultstatus: string
  }
}>('addtestresult')

/** How many pulses a litre has at a port. */
export const UpdateUnitValue = call<{ device_id: number; unit_value: number; port: number }>(
  'updateUnitValue',
)

// Over Bluetooth, the server writes what the phone says to a device, and reads the answer.
export const BleCreateHandShakeCmd = call<{ device_id: number }, string>('bleCreateHandShakeCmd', {
  patience: SOON,
})
export const BleHandShakeResponse = call<{ hex: string; device_id: number }, { isn: number }>(
  'bleHeartSharkResponse',
  { numbers: { isn: Number }, patience: SOON },
)
export const BleCreateEndConsumeCmd = call<Ending & { isn: number }, string>('bleCreateEndConsumeCmd', {
  patience: SOON,
})
export const BleEndConsumeResponse = call<{ hex: string; device_id: number }>('bleEndConsumeResponse', {
  patience: SOON,
})
