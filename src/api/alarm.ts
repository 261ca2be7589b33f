// The alarms that washers, shoe washers and dryers raise.
import { laundryTypes } from '@/utils/devices'
import { sumOf, toList } from '@/utils/values'
import { call, type Paging } from './call'

export interface DeviceAlarmRecord {
  id: number | string
  device_id: number | string
  device_type: number
  device_name: string
  building_name: string
  floor_name: string
  room_name: string
  alarm_time: string
  cancel_time: string
  alarm_desc: string
  /** The consumption order during which it arose. */
  ref_id: string
}

/** The lists of alarms take all of these, narrowed down or not. */
export const everyAlarm = {
  device_id: '',
  device_type: -1,
  building_id: '',
  floor_id: '',
  room_id: '',
  status: '',
  start_time: '',
  end_time: '',
}

interface Alarms {
  rows: DeviceAlarmRecord[]
  total: number
}
const numbers = { device_type: Number, total: Number }

/** Those that go on. */
export const FindDeviceAlarm = call<typeof everyAlarm & Paging, Alarms>('findDeviceAlarm', { numbers })
/** Those that are over, too. */
export const FindAlarmRecord = call<typeof everyAlarm & Paging, Alarms>('findAlarmRecord', { numbers })
export const FindAlarmDetails = call<{ id: string }, DeviceAlarmRecord>('findAlarmDetails', { numbers })

interface DeviceAlarmCount {
  device_type: number
  total: number
}

export const FindDeviceAlarmCountByDeviceType = call<{ device_types: number[] }, DeviceAlarmCount[]>(
  'findDeviceAlarmCountByDeviceType',
  { numbers },
)

/** How many go on, by the type of device; at -1, of all types. The server may leave out a type that has none. */
export async function countAlarms(): Promise<Partial<Record<string, number>>> {
  const counts = toList<DeviceAlarmCount>(
    await FindDeviceAlarmCountByDeviceType({ device_types: laundryTypes }),
  )
  const all = sumOf(counts, ({ total }) => total)
  return { [-1]: all, ...Object.fromEntries(counts.map(({ device_type, total }) => [device_type, total])) }
}
