// The records of device tests on the project's server.
import type { PlaceIds } from './device'
import { call, type Paging } from './call'

/** A test, or a device with its last test. */
export interface TestRecord {
  device_id: number
  device_type: number
  device_name: string
  admin_name: string
  /** 0: measured by water or electricity, 1: by time, 2: per use. */
  charge_option: number
  /** The amount to test: pulses, seconds, or minutes for a dryer. */
  consume_value: number
  /** How long the test took, in seconds: on all ports, and on the first one. */
  consume_timing: number
  consume_timing_1: number
  /** The amount as text, written by the server. */
  consume_description: string
  create_at: string
  receive_at: string
  building_name: string
  floor_name: string
  room_name: string
}

/** Filters for lists of tests. Empty texts, and -1 for the type, mean no limit. */
export interface TestQuery extends PlaceIds {
  start_time: string
  end_time: string
  device_id: string
  device_type: number | ''
  admin_id: string
}

const test = {
  device_id: Number,
  device_type: Number,
  charge_option: Number,
  consume_value: Number,
  consume_timing: Number,
  consume_timing_1: Number,
}

/** Newest first. */
export const GetListTestRecord = call<TestQuery & Paging, { rows: TestRecord[]; count: number }>(
  'listtestrecord',
  { numbers: { ...test, count: Number } },
)

export interface DeviceStatement extends TestRecord {
  /** How often the device was tested in the period. If never, the fields of its last test are empty. */
  total_value: number
}

/** Each device with its last test. `test_count` is the number of devices that were tested. */
export const GetTestStatement = (query: TestQuery & Paging) =>
  call<typeof query & { is_count: true }, { rows: DeviceStatement[]; count: number; test_count: number }>(
    'listtestrecord',
    { numbers: { ...test, total_value: Number, count: Number, test_count: Number } },
  )({ ...query, is_count: true })

/** An operator's verdict on a device after testing it. */
export interface TestResultRecord {
  deviceid: number
  devicetype: number
  devicename: string
  adminname: string
  /** 1: the device passed. */
  testresult: number
  /** The names of the faults, as JSON text. */
  resultstatus: string
  createat: string
  building_name: string
  floor_name: string
  room_name: string
}

/** Newest first. `testpass_count` is the number of tests with the result "passed", on all pages. */
export const GetTestResultList = call<
  TestQuery & Paging,
  { rows: TestResultRecord[]; count: number; testpass_count: number }
>('getTestResultList', {
  numbers: {
    deviceid: Number,
    devicetype: Number,
    testresult: Number,
    count: Number,
    testpass_count: Number,
  },
})
