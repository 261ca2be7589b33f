// Putting devices into maintenance, and the records of that.
import type { GetMaintainRecord, GetMaintainRecordDetails } from '../../src/api/maintenance'
import type { SetDeviceMaintain } from '../../src/api/device'
import { answer, needs } from '../answer'
import { operatorOf, phones, userId, type Operator, type Project } from '../data'
import { dateTime, integer, matching, oneOf, optional, text } from '../fields'
import { daysAgo, guid, noise, perProject, range, update } from '../seed'
import { paginate, refuse } from '../protocol'
import { devicesLike } from './device-records'
import { deviceOf, devicesOf, type Device } from './devices'

/**
 * Starts, extends and cancels the maintenance of devices, and answers queries for the resulting
 * records. Two things have to agree: the status of the device itself, where 6 means maintenance,
 * and the project's list of records, where an open record has status 1. The call that sets
 * maintenance changes both together, and the two queries only read the list. A device has at most
 * one open record, because a second start moves the planned end of the open one.
 */
const nobody = '00000000-0000-0000-0000-000000000000'

interface MaintainRecord {
  id: string
  device_id: number
  start_time: string
  user_name: string
  /** 1: the device is still in maintenance. */
  status: 0 | 1
  /**
   * The planned end while the record is open. Cancelling overwrites it with the moment of the
   * cancellation.
   */
  normal_time: string
  /**
   * Empty while the record is open. Afterwards it is the id of the operator who ended the
   * maintenance, or the all-zero id with an empty name if it ended by itself.
   */
  handled_by: string
  handled_name: string
}

const createRecord = (
  { device_id }: Device,
  start_time: string,
  { name }: Operator,
  normal_time: string,
): MaintainRecord => ({
  id: guid('maintenance', String(device_id), start_time),
  device_id,
  start_time,
  user_name: name,
  status: 1,
  normal_time,
  handled_by: '',
  handled_name: '',
})

const technician = operatorOf(phones.technician)

/**
 * Newest first. One device has very many records, and about every fourth has some. Some maintenance ended by itself at
 * the planned time.
 */
export const maintenanceOf = perProject('maintenance', (_, project) => {
  const maintainedDevices = devicesOf(project).filter(({ status }) => status === 6)
  const pastRecords = (device: Device, count: number) =>
    range(1, count).map((nth): MaintainRecord => {
      // Record 1 runs from 12 to 11 days ago, record 2 from 24 to 23. So past records never
      // overlap each other or the open one, which began 2 days ago.
      const days = 12 * nth
      const endedByItself = noise(device.device_id, nth) < 0.3
      return {
        ...createRecord(device, daysAgo(days), technician, daysAgo(days - 1)),
        status: 0,
        handled_by: endedByItself ? nobody : userId(technician.phone, project),
        handled_name: endedByItself ? '' : technician.name,
      }
    })
  return [
    ...maintainedDevices.map((device, at) =>
      createRecord(device, daysAgo(2), technician, at % 2 ? daysAgo(-3) : '2099-01-01 00:00:00'),
    ),
    ...devicesOf(project).flatMap(device =>
      pastRecords(
        device,
        device === maintainedDevices[0] ? 24 : Math.max(0, Math.floor(8 * noise(device.device_id, 40)) - 5),
      ),
    ),
  ]
})

const placeAndType = {
  device_type: optional(integer),
  building_id: optional(text),
  floor_id: optional(text),
  room_id: optional(text),
}

/** Returns the devices with these numbers. Without numbers, all devices of a type at a place. */
function devicesNamed(project: Project, device_ids: string, filters: Parameters<typeof devicesLike>[1]) {
  // An empty text counts as no numbers, so the filters decide. "12,15" gives two devices, whatever
  // the filters say.
  if (device_ids) return device_ids.split(',').map(id => deviceOf(project, Number(id)))
  if (!filters.building_id) refuse('error_args', 'this would be the whole project')
  return devicesLike(project, filters)
}

answer<typeof SetDeviceMaintain>()(
  'deviceMaintain',
  {
    device_ids: matching(/^(\d+(,\d+)*)?$/),
    ...placeAndType,
    normal_time: optional(dateTime),
    act: optional(oneOf('cancel')),
    system_id: optional(text),
  },
  needs(23, ({ fields, project, operator }) => {
    const { device_ids, act, normal_time = '', system_id, ...filters } = fields
    const [now, id] = [daysAgo(0), userId(operator.phone, project)]
    if (system_id && system_id !== id) refuse('error_args', 'system_id is another operator')
    // Both times are compared as text. A missing end is an empty text, which sorts before
    // everything and is refused, too.
    if (!act && normal_time <= now) refuse('end_time_is_error')
    // The first records are derived from devices with status 6, so the list has to be fetched
    // before the loop changes any status.
    const records = maintenanceOf(project)
    for (const device of devicesNamed(project, device_ids, filters)) {
      // Searched anew for each device. If a number occurs twice in a call, the second pass finds
      // the record that the first one added, and adds no other.
      const currentRecord = records.find(({ device_id, status }) => status && device_id === device.device_id)
      // Cancelling only resets status 6. A device in another state keeps it.
      if (!act) device.status = 6
      else if (device.status === 6) device.status = 0
      // Cancelling without an open record falls through all three branches and changes nothing. A
      // new record goes to the front to keep the newest first.
      if (act && currentRecord)
        update(currentRecord, { status: 0, normal_time: now, handled_by: id, handled_name: operator.name })
      else if (currentRecord) currentRecord.normal_time = normal_time
      else if (!act) records.unshift(createRecord(device, now, operator, normal_time))
    }
  }),
)

answer<typeof GetMaintainRecord>()(
  'maintainrecord',
  { device_id: integer, page_index: integer, page_size: integer },
  needs(20, ({ fields, project }) => {
    const { device_id } = deviceOf(project, fields.device_id)
    return paginate(
      maintenanceOf(project).filter(record => record.device_id === device_id),
      fields,
    )
  }),
)

answer<typeof GetMaintainRecordDetails>()(
  'maintainrecorddetails',
  { id: text },
  needs(
    20,
    ({ fields, project }) =>
      maintenanceOf(project).find(({ id }) => id === fields.id) ?? refuse('info_not_exist'),
  ),
)
