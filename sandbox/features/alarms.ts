// The alarms of washing machines, shoe washers and dryers.
import type { FindAlarmDetails, FindAlarmRecord, FindDeviceAlarmCountByDeviceType } from '../../src/api/alarm'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { integer, listOf, oneOf, orEmpty, text } from '../fields'
import { paginate, refuse } from '../protocol'
import { addSeconds, daysAgo, perProject, range } from '../seed'
import { entriesOf, type Order } from './books'
import { placeFields } from './buildings'
import { byType, devicesOf, isLaundry, type Device } from './devices'

interface Alarm {
  id: string
  device: Device
  alarm_time: string
  /** Missing while the alarm is active. */
  cancel_time?: string
  alarm_desc: string
  ref_id: string
}

const descriptions = [
  '进水超时，请检查水压和进水阀',
  '舱门未关好',
  '排水异常',
  '温度传感器无读数',
  '电机过热，程序已中止；连续三次出现同样的告警时，请先断电，再联系厂家更换控制板，不要让用户继续使用这台设备',
]

/** Past alarms, each of which occurred during an order, and active alarms of the machines that have a warning now. */
const recordsOf = perProject('alarms', (dice, project): Alarm[] => {
  const machines = devicesOf(project).filter(isLaundry)
  const alarm = (device: Device, alarm_time: string, rest: Partial<Alarm>) => ({
    id: `${alarm_time.replace(/\D/g, '')}${device.device_id}${dice(900) + 100}`,
    device,
    alarm_time,
    alarm_desc: descriptions[dice(descriptions.length)],
    ref_id: '',
    ...rest,
  })
  const alarmDuring = ({ id, device, create_at, seconds }: Order) => {
    const begin = dice(seconds)
    const end = begin + dice(seconds - begin)
    return alarm(device, addSeconds(create_at, begin), {
      ref_id: id,
      cancel_time: addSeconds(create_at, end),
    })
  }
  const orders = machines.length
    ? [...entriesOf(project, 'order', { start: daysAgo(20), end: daysAgo(0), devices: machines })]
    : []
  const pastAlarms = orders.filter(({ status }) => status === 'finished' && !dice(25)).map(alarmDuring)
  const activeAlarms = machines
    .filter(({ alert_status }) => alert_status)
    .flatMap(device =>
      range(0, device.device_id % 4).map(() =>
        alarm(device, addSeconds(daysAgo(dice(3)), -dice(80_000)), {}),
      ),
    )
  return [...pastAlarms, ...activeAlarms].sort((one, other) => (one.alarm_time < other.alarm_time ? 1 : -1))
})

/** Returns the alarms in their current state. When an operator ends the warning of a machine, its alarms end, too. */
function alarmsOf(project: Project) {
  const alarms = recordsOf(project)
  for (const alarm of alarms) if (!alarm.device.alert_status) alarm.cancel_time ??= daysAgo(0)
  return alarms
}

const isActive = ({ cancel_time }: Alarm) => !cancel_time

const rowOf = ({ device, cancel_time = '2000-01-01 00:00:00', ...alarm }: Alarm) => ({
  ...alarm,
  cancel_time,
  device_id: device.device_id,
  device_type: device.device_type,
  device_name: device.device_name,
  ...placeFields(device.place),
})

const filters = {
  device_id: orEmpty(integer),
  device_type: integer,
  building_id: oneOf(''),
  floor_id: oneOf(''),
  room_id: oneOf(''),
  status: oneOf(''),
  start_time: oneOf(''),
  end_time: oneOf(''),
  page_index: integer,
  page_size: integer,
}

for (const [key, isMatch] of [
  ['findDeviceAlarm', isActive],
  ['findAlarmRecord', () => true],
] as const)
  answer<typeof FindAlarmRecord>()(
    key,
    filters,
    needs(103, ({ fields, project }) => {
      const { device_id, device_type } = fields
      const alarms = alarmsOf(project)
        .filter(isMatch)
        .filter(({ device }) => !device_id || device.device_id === device_id)
        .filter(({ device }) => device_type === -1 || device.device_type === device_type)
      const { rows, total_count: total } = paginate(alarms, fields, rowOf)
      return { rows, total }
    }),
  )

answer<typeof FindAlarmDetails>()(
  'findAlarmDetails',
  { id: text },
  needs(103, ({ fields, project }) =>
    rowOf(alarmsOf(project).find(({ id }) => id === fields.id) ?? refuse('info_not_exist')),
  ),
)

answer<typeof FindDeviceAlarmCountByDeviceType>()(
  'findDeviceAlarmCountByDeviceType',
  { device_types: listOf(integer) },
  ({ fields, project }) =>
    byType(
      alarmsOf(project)
        .filter(isActive)
        .map(({ device }) => device)
        .filter(({ device_type }) => fields.device_types.includes(device_type)),
      (device_type, { length: total }) => ({ device_type, total }),
    ),
)
