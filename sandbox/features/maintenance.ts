// Putting devices into maintenance, and the records of that.
import type { GetMaintainRecord, GetMaintainRecordDetails } from '../../src/api/maintenance'
import type { SetDeviceMaintain } from '../../src/api/device'
import { answer, needs } from '../answer'
import { operatorOf, phones, userId, type Operator, type Project } from '../data'
import { matching, moment, optional, text, whole, word } from '../fields'
import { daysAgo, guid, noise, perProject, range, update } from '../seed'
import { paginate, refuse } from '../protocol'
import { devicesLike } from './device-records'
import { deviceOf, devicesOf, type Device } from './devices'

const nobody = '00000000-0000-0000-0000-000000000000'

interface MaintainRecord {
  id: string
  device_id: number
  start_time: string
  user_name: string
  /** 1: the device is still in maintenance. */
  status: 0 | 1
  normal_time: string
  handled_by: string
  handled_name: string
}

const begun = (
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
  const broken = devicesOf(project).filter(({ status }) => status === 6)
  const past = (device: Device, count: number) =>
    range(1, count).map((nth): MaintainRecord => {
      const days = 12 * nth
      const byItself = noise(device.device_id, nth) < 0.3
      return {
        ...begun(device, daysAgo(days), technician, daysAgo(days - 1)),
        status: 0,
        handled_by: byItself ? nobody : userId(technician.phone, project),
        handled_name: byItself ? '' : technician.name,
      }
    })
  return [
    ...broken.map((device, at) =>
      begun(device, daysAgo(2), technician, at % 2 ? daysAgo(-3) : '2099-01-01 00:00:00'),
    ),
    ...devicesOf(project).flatMap(device =>
      past(device, device === broken[0] ? 24 : Math.max(0, Math.floor(8 * noise(device.device_id, 40)) - 5)),
    ),
  ]
})

const placeAndType = {
  device_type: optional(whole),
  building_id: optional(text),
  floor_id: optional(text),
  room_id: optional(text),
}

/** Returns the devices with these numbers. Without numbers, all devices of a type at a place. */
function devicesNamed(project: Project, device_ids: string, like: Parameters<typeof devicesLike>[1]) {
  if (device_ids) return device_ids.split(',').map(id => deviceOf(project, Number(id)))
  if (!like.building_id) refuse('error_args', 'this would be the whole project')
  return devicesLike(project, like)
}

answer<typeof SetDeviceMaintain>()(
  'deviceMaintain',
  {
    device_ids: matching(/^(\d+(,\d+)*)?$/),
    ...placeAndType,
    normal_time: optional(moment),
    act: optional(word('cancel')),
    system_id: optional(text),
  },
  needs(23, ({ fields, project, operator }) => {
    const { device_ids, act, normal_time = '', system_id, ...like } = fields
    const [now, id] = [daysAgo(0), userId(operator.phone, project)]
    if (system_id && system_id !== id) refuse('error_args', 'system_id is another operator')
    if (!act && normal_time <= now) refuse('end_time_is_error')
    const records = maintenanceOf(project)
    for (const device of devicesNamed(project, device_ids, like)) {
      const running = records.find(({ device_id, status }) => status && device_id === device.device_id)
      if (!act) device.status = 6
      else if (device.status === 6) device.status = 0
      if (act && running)
        update(running, { status: 0, normal_time: now, handled_by: id, handled_name: operator.name })
      else if (running) running.normal_time = normal_time
      else if (!act) records.unshift(begun(device, now, operator, normal_time))
    }
  }),
)

answer<typeof GetMaintainRecord>()(
  'maintainrecord',
  { device_id: whole, page_index: whole, page_size: whole },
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
