// Device tests: orders that operators start and end, either over the network or by Bluetooth from their phone.
import dayjs from 'dayjs'
import type {
  AddTestResult,
  BleCreateEndConsumeCmd,
  BleCreateHandShakeCmd,
  BleEndConsumeResponse,
  BleHandShakeResponse,
  CollectDeviceStatus,
  CreateTestConsumeOrder,
  RemoteEndConsumeOrder,
  UpdateUnitValue,
} from '../../src/api/device-test'
import { answer, needs, type Call } from '../answer'
import { isEmpty, operatorOf, phones, userId, type Operator, type Project } from '../data'
import { bit, integer, matching, number, oneOf, optional, record, text } from '../fields'
import { refuse } from '../protocol'
import { daysAgo, noise, perProject } from '../seed'
import { nowhere, placeFields } from './buildings'
import { rowOf } from './device-records'
import { deviceOf, devicesOf, isLaundry, networkOf, type Device } from './devices'

/** A test that was started. `result` is missing while it is running. */
export interface Test {
  order_id: string
  device: Device
  operator: Operator
  /** 0: measured by water or electricity, 1: by time, 2: per use. */
  charge_mode: number
  consume_value: number
  temp_level: number
  /** The port that was used. */
  port: number
  create_at: string
  result?: { at: string; seconds: number; value: number }
}

/** Sample tests from the last two months, newest first. */
function sampleTests(project: Project): Test[] {
  if (isEmpty(project)) return []
  const testableDevices = devicesOf(project).filter(({ device_type }) =>
    [0, 2, 3, 4, 5, 8, 9].includes(device_type),
  )
  return testableDevices
    .filter(({ device_id }) => noise(device_id, 301) > 0.8)
    .map((device, at) => {
      const random = (nth: number) => noise(device.device_id, 310 + nth)
      const isLaundryDevice = isLaundry(device)
      const consume_value = device.device_type === 9 ? 10 : isLaundryDevice ? 1 : 87
      const startedAt = dayjs(daysAgo(1 + Math.floor(random(0) * 60))).subtract(at % 600, 'minute')
      const seconds = isLaundryDevice ? 600 : 20 + Math.round(random(1) * 30)
      return {
        order_id: `CS${device.device_id}${at}`,
        device,
        operator: operatorOf(random(2) > 0.5 ? phones.manager : phones.technician),
        charge_mode: isLaundryDevice ? 2 : 0,
        consume_value,
        temp_level: 2,
        port: 1,
        create_at: startedAt.format('YYYY-MM-DD HH:mm:ss'),
        result: {
          at: startedAt.add(seconds, 'second').format('YYYY-MM-DD HH:mm:ss'),
          seconds,
          value: consume_value,
        },
      }
    })
    .sort((one, other) => (one.create_at < other.create_at ? 1 : -1))
}

/** Newest first. */
export const testsOf = perProject('tests', (_, project) => sampleTests(project))

/** An operator's verdict on a device after testing it. */
interface Verdict {
  device: Device
  operator: Operator
  testresult: 0 | 1
  /** The names of the faults, as JSON text. */
  resultstatus: string
  createat: string
}
export const verdictsOf = perProject('verdicts', (_, project): Verdict[] =>
  sampleTests(project).map(({ device, operator, result }) => {
    const hasPassed = noise(device.device_id, 320) > 0.25
    return {
      device,
      operator,
      testresult: hasPassed ? 1 : 0,
      resultstatus: hasPassed ? '[]' : '["水温异常","计量不准"]',
      createat: result!.at,
    }
  }),
)

const runningTest = (project: Project, id: number) =>
  testsOf(project).find(({ device, result }) => device.device_id === id && !result)

/** 10 litres, in pulses. A test that orders more is a calibration. */
const MAX_TEST_PULSES = 300
/** 5 litres, in pulses. When they have filled the measuring jug, the operator ends the calibration. */
const JUG_PULSES = 145

/**
 * Ends the running test of a device, if there is one. Except for a calibration, the complete amount that was ordered
 * counts as used.
 */
export function endTest(project: Project, device_id: number) {
  const test = runningTest(project, device_id)
  if (!test) return
  const { charge_mode, consume_value } = test
  const seconds = charge_mode === 1 ? consume_value : Math.max(1, dayjs().diff(test.create_at, 'second'))
  const value = charge_mode === 0 && consume_value > MAX_TEST_PULSES ? JUG_PULSES : consume_value
  test.result = { at: daysAgo(0), seconds, value }
  test.device.consume_status = 1
  return test
}

function freeDeviceOf(project: Project, id: number) {
  const device = deviceOf(project, id)
  if (device.status === 3) refuse('error_device_offline')
  return device.consume_status === 2 ? refuse('error_device_busy') : device
}

answer<typeof CollectDeviceStatus>()(
  'collectdevicestatus',
  { device_id: integer, net_type: integer },
  ({ fields, project }) => {
    const { device_id, net_type } = fields
    if (net_type !== networkOf(device_id)) refuse('error_args', 'net_type is not that of the device')
    freeDeviceOf(project, device_id)
  },
)

/**
 * For each `net_type` of an order, the networks on which devices receive it. A type that isn't listed reaches all
 * devices that type 1 doesn't.
 */
const reachableNetworks: Record<number, number[] | undefined> = { 1: [1, 5, 80], 4: [4, 32, 48, 64, 80] }

/** The number that each device got in its last Bluetooth handshake. Orders and commands must contain it. */
const handshakesOf = perProject('greeted devices', () => new Map<number, number>())

const order = {
  device_id: integer,
  consume_value: number,
  consume_value1: optional(number),
  charge_mode: oneOf('0', '1', '2'),
  net_type: oneOf('1', '2', '4', '6'),
  send_to_device: optional(oneOf('1')),
  isn: optional(integer),
  temp_level: optional(integer),
}

answer<typeof CreateTestConsumeOrder>()('createTestConsumeOrder', order, (call: Call<typeof order>) => {
  const { fields, project, operator } = call
  const { device_id, consume_value, consume_value1, isn, temp_level = 0 } = fields
  const [netType, charge_mode] = [Number(fields.net_type), Number(fields.charge_mode)]
  const device = freeDeviceOf(project, device_id)
  const { group_device_model: model, mult_port_mode, ...row } = rowOf(project, device)
  const network = networkOf(device_id)
  const isReachable =
    reachableNetworks[netType]?.includes(network) ?? !reachableNetworks[1]!.includes(network)
  // An order that is sent over the wrong network never reaches the device.
  if (!isReachable || (netType === 2 && model !== 'DEFAULT-2')) refuse('error_device_offline')
  if (netType === 4 ? isn !== handshakesOf(project).get(device_id) : !fields.send_to_device)
    refuse('error_isn')
  if (isLaundry(device) !== (charge_mode === 2)) refuse('error_args', 'charge_mode is not that of the device')
  if (!(consume_value > 0) || (consume_value1 ?? consume_value) !== consume_value) refuse('error_value')
  if (consume_value1 !== undefined && !mult_port_mode) refuse('error_args', 'the device has one port')
  const previousTests = testsOf(project).filter(test => test.device === device).length
  const test: Test = {
    order_id: `CS${device_id}${Date.now()}`,
    device,
    operator,
    charge_mode,
    consume_value,
    temp_level,
    // Each test uses the next port.
    port: 1 + (previousTests % row.port_count),
    create_at: daysAgo(0),
  }
  testsOf(project).unshift(test)
  device.consume_status = 2
  return {
    order_id: test.order_id,
    device_id,
    ...placeFields(device.place),
    admin_id: userId(operator.phone, project),
    app_bytes: netType === 4 ? frame(3, device_id) : '',
    device_model: model,
    consume_type: device.device_type === 5 ? 'blower' : '',
    consume_value,
  }
})

answer<typeof RemoteEndConsumeOrder>()(
  'remoteEndConsumeOrder',
  { device_id: integer, order_id: text, resetCode: optional(oneOf('1', '2')) },
  ({ fields: { device_id, order_id }, project }) => {
    if (!testsOf(project).some(test => test.order_id === order_id)) refuse('consumeOrder_not_exists')
    if (runningTest(project, device_id)?.order_id !== order_id) refuse('order_finished')
    const { result, port, charge_mode, device } = endTest(project, device_id)!
    const { seconds, value } = result!
    const { unit_value } = rowOf(project, device)
    // The consumption of hair dryers is returned in kWh.
    const consumption = charge_mode === 0 && device.device_type === 5 ? value / 29 : value
    const valueOfPort = (each: number) => (each === port ? consumption : 0)
    return {
      device_id,
      consume_value: consumption,
      consume_value_1: valueOfPort(1),
      consume_value_2: valueOfPort(2),
      consume_value_3: valueOfPort(3),
      consume_value_4: valueOfPort(4),
      unit_value: Number(unit_value.split(',')[0]),
      consume_timing: seconds,
      consume_timing_1: port === 1 ? seconds : 0,
    }
  },
)

answer<typeof AddTestResult>()(
  'addtestresult',
  {
    order: record({
      deviceid: integer,
      building_id: text,
      floor_id: text,
      room_id: text,
      testresult: bit,
      resultstatus: matching(/^\[.*\]$/),
      admin_id: text,
    }),
  },
  ({ fields: { order }, project, operator }) => {
    const device = deviceOf(project, order.deviceid)
    if (order.building_id !== (device.place?.building.id ?? nowhere))
      refuse('error_args', 'there the device is not')
    if (order.admin_id !== userId(operator.phone, project))
      refuse('error_args', 'somebody else has tested it')
    const { testresult, resultstatus } = order
    verdictsOf(project).unshift({ device, operator, testresult, resultstatus, createat: daysAgo(0) })
  },
)

answer<typeof UpdateUnitValue>()(
  'updateUnitValue',
  { device_id: integer, unit_value: integer, port: integer },
  needs(23, ({ fields: { device_id, unit_value, port }, project }) => {
    const device = deviceOf(project, device_id)
    if (port < 1 || port > 4 || unit_value < 1) refuse('error_unit_pulse')
    device.pulses = { ...device.pulses, [port]: unit_value }
  }),
)

// ---- Bluetooth: the phone passes messages between the device and the server.

/**
 * Creates a message of 20 bytes as hexadecimal text: a prefix, the command, the sender (1: the device), the device's
 * number, and a checksum.
 */
export function frame(command: number, device_id: number, sender = 0) {
  const bytes = Buffer.alloc(20)
  bytes.set([0x51, 0x56, command, sender])
  bytes.writeUInt32BE(device_id, 4)
  bytes[19] = bytes.reduce((sum, byte) => sum + byte, 0) & 0xff
  return bytes.toString('hex')
}

const hex = matching(/^[\da-f]{40}$/)

function checkMessage(device_id: number, command: number, message: string) {
  if (message !== frame(command, device_id, 1)) refuse('error_hex')
}

answer<typeof BleCreateHandShakeCmd>()(
  'bleCreateHandShakeCmd',
  { device_id: integer },
  ({ fields, project }) => frame(1, deviceOf(project, fields.device_id).device_id),
)

answer<typeof BleHandShakeResponse>()(
  'bleHeartSharkResponse',
  { hex, device_id: integer },
  ({ fields: { hex, device_id }, project }) => {
    checkMessage(device_id, 1, hex)
    const isn = (handshakesOf(project).get(device_id) ?? device_id % 1000) + 1
    handshakesOf(project).set(device_id, isn)
    return { isn }
  },
)

answer<typeof BleCreateEndConsumeCmd>()(
  'bleCreateEndConsumeCmd',
  { device_id: integer, isn: integer, resetCode: optional(oneOf('1', '2')) },
  ({ fields: { device_id, isn }, project }) =>
    handshakesOf(project).get(device_id) === isn ? frame(4, device_id) : refuse('error_isn'),
)

answer<typeof BleEndConsumeResponse>()(
  'bleEndConsumeResponse',
  { hex, device_id: integer },
  ({ fields: { hex, device_id }, project }) => {
    checkMessage(device_id, 4, hex)
    if (!endTest(project, device_id)) refuse('test_order_not_exists')
  },
)
