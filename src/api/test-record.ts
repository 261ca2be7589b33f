// What was tested, as the project's server keeps it.
import type { PlaceIds } from './device'
import { call, type Paging } from './call'

/** A test, or a device with its last one. */
export interface TestRecord {
  device_id: number
  device_type: number
  device_name: string
  admin_name: string
  /** 0: by water or power, 1: by time, 2: by use. */
  charge_option: number
  /** Pulses, seconds, or the minutes of a dryer. */
  consume_value: number
  /** In seconds; of all ports, and of the first. */
  consume_timing: number
  consume_timing_1: number
  /** The amount in the server's words. */
  consume_description: string
  create_at: string
  receive_at: string
  building_name: string
  floor_name: string
  room_name: string
}

/** What lists of tests are narrowed to. Empty texts, and the type -1, stand for all. */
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

/** The newest first. */
export const GetListTestRecord = call<TestQuery & Paging, { rows: TestRecord[]; count: number }>(
  'listtestrecord',
  { numbers: { ...test, count: Number } },
)

export interface DeviceStatement extends TestRecord {
  /** How often it was tested in the period. The fields of its last test are empty where it never was. */
  total_value: number
}

/** Each device with its last test; `test_count` are those that have one. */
export const GetTestStatement = (query: TestQuery & Paging) =>
  call<typeof query & { is_count: true }, { rows: DeviceStatement[]; count: number; test_count: number }>(
    'listtestrecord',
    { numbers: { ...test, total_value: Number, count: Number, test_count: Number } },
  )({ ...query, is_count: true })

/** What somebody thought of a device after its test. */
export interface TestResultRecord {
  deviceid: number
  devicetype: number
  devicename: string
  adminname: string
  /** 1: passed. */
  testresult: number
  /** A JSON text with the names of what was wrong. */
  resultstatus: string
  createat: string
  building_name: string
  floor_name: string
  room_name: string
}

/** The newest first; `testpass_count` of them all have passed. */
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
