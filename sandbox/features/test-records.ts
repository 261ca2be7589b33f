// The lists of device tests, of devices with their last test, and of operators' verdicts.
import type { GetListTestRecord, GetTestResultList, GetTestStatement } from '../../src/api/test-record'
import { answer, type ServerResponse } from '../answer'
import { userId, type Project } from '../data'
import { dateTime, flag, integer, optional, orEmpty, text, type Values } from '../fields'
import { paginate } from '../protocol'
import { placeFields } from './buildings'
import { testsOf, verdictsOf, type Test } from './device-tests'
import { devicesAt, isLaundry, type Device } from './devices'

/**
 * Lists device tests, devices with their latest test, and operators' verdicts, all chosen with the
 * same filters. devicesLike turns the filters for place, number and type into devices. The
 * handlers then keep the records that belong to one of these devices, lie within the period and
 * come from the chosen operator. Paging comes last, so the additional counts cover the whole
 * selection.
 */
const filters = {
  start_time: dateTime,
  end_time: dateTime,
  device_id: text,
  device_type: orEmpty(integer),
  admin_id: text,
  building_id: text,
  floor_id: text,
  room_id: text,
  page_index: integer,
  page_size: integer,
}
type Filters = Values<typeof filters>

/** Finds the devices that match these filters and can be tested. */
const devicesLike = (project: Project, { device_id, device_type, ...place }: Filters) =>
  devicesAt(project, place).filter(
    device =>
      [0, 2, 3, 4, 5, 8, 9].includes(device.device_type) &&
      (!device_id || `${device.device_id}` === device_id) &&
      ([-1, ''].includes(device_type) || device.device_type === device_type),
  )

/**
 * The order of the checks matters: type 9 and laundry devices are settled before charge_mode is
 * looked at, so the mode affects only the other types. A test without a result has an empty
 * description.
 */
function amountOf({ charge_mode, device, result }: Test) {
  if (!result) return ''
  if (device.device_type === 9) return `${result.value}分钟`
  if (isLaundry(device)) return '1次'
  if (charge_mode === 1) return `${result.value}秒`
  // A value of 290 becomes 10.00, followed by the unit for type 5 or for the rest.
  return (result.value / 29).toFixed(2) + (device.device_type === 5 ? '度' : '升')
}

const deviceFields = ({ device_id, device_type, device_name, place }: Device) => ({
  device_id,
  device_type,
  device_name,
  ...placeFields(place),
})

/**
 * While there is no result, the value comes from the test itself, the seconds are 0 and receive_at
 * is empty. consume_timing_1 repeats the seconds only for port 1; for other ports it is 0.
 */
const rowOf = (test: Test) => ({
  ...deviceFields(test.device),
  admin_name: test.operator.name,
  charge_option: test.charge_mode,
  consume_value: test.result?.value ?? test.consume_value,
  consume_timing: test.result?.seconds ?? 0,
  consume_timing_1: (test.port === 1 && test.result?.seconds) || 0,
  consume_description: amountOf(test),
  create_at: test.create_at,
  receive_at: test.result?.at ?? '',
})

/**
 * Stands in for the test part of a row, so its keys must match those that rowOf adds to the device
 * fields. total_value is the extra key of the list by device.
 */
const noTest = {
  admin_name: '',
  charge_option: '',
  consume_value: '',
  consume_timing: '',
  consume_timing_1: '',
  consume_description: '',
  create_at: '',
  receive_at: '',
  total_value: 0,
}

answer<typeof GetListTestRecord>()(
  'listtestrecord',
  { ...filters, is_count: optional(flag) },
  ({ fields, project }) => {
    const { start_time, end_time, admin_id, is_count } = fields
    const devices = devicesLike(project, fields)
    // The set serves the lookup by identity. The array is still needed below, where devices
    // without tests are listed too.
    const deviceSet = new Set(devices)
    // Both ends of the period are included. An empty admin_id lets the tests of all operators
    // through.
    const tests = testsOf(project).filter(
      ({ device, operator, create_at }) =>
        deviceSet.has(device) &&
        create_at >= start_time &&
        create_at <= end_time &&
        (!admin_id || userId(operator.phone, project) === admin_id),
    )
    if (!is_count) {
      const { rows, total_count: count } = paginate(tests, fields, rowOf)
      return { rows, count }
    }
    const byDevice = new Map<Device, Test[]>()
    for (const test of tests) byDevice.set(test.device, [...(byDevice.get(test.device) ?? []), test])
    const { rows, total_count: count } = paginate(devices, fields, device => {
      // The groups keep the order of testsOf, so the first test is the latest only if testsOf puts
      // the newest first.
      const [lastTest, ...others] = byDevice.get(device) ?? []
      return lastTest
        ? { ...rowOf(lastTest), total_value: 1 + others.length }
        : { ...deviceFields(device), ...noTest }
    })
    // count covers all selected devices, whereas test_count covers only those with at least one
    // matching test.
    return { rows, count, test_count: byDevice.size } satisfies ServerResponse<typeof GetTestStatement>
  },
)

answer<typeof GetTestResultList>()('getTestResultList', filters, ({ fields, project }) => {
  const { start_time, end_time, admin_id } = fields
  const deviceSet = new Set(devicesLike(project, fields))
  const verdicts = verdictsOf(project).filter(
    ({ device, operator, createat }) =>
      deviceSet.has(device) &&
      createat >= start_time &&
      createat <= end_time &&
      (!admin_id || userId(operator.phone, project) === admin_id),
  )
  // device and operator are taken out of the verdict, so that the row holds flat fields instead of
  // these nested objects.
  const { rows, total_count: count } = paginate(verdicts, fields, ({ device, operator, ...verdict }) => ({
    ...verdict,
    deviceid: device.device_id,
    devicetype: device.device_type,
    devicename: device.device_name,
    adminname: operator.name,
    ...placeFields(device.place),
  }))
  // Counted over all matching verdicts, not just those on the page.
  return { rows, count, testpass_count: verdicts.filter(({ testresult }) => testresult).length }
})
