// Alarms of washing machines, shoe washers and dryers.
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
  /** The id of the consumption order during which the alarm started. */
  ref_id: string
}

/** A query for all alarms. The server requires each of these fields, even without a filter. */
export const allAlarmsQuery = {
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

/** Alarms that are still active. */
export const FindDeviceAlarm = call<typeof allAlarmsQuery & Paging, Alarms>('findDeviceAlarm', { numbers })
/** All alarms, including past ones. */
export const FindAlarmRecord = call<typeof allAlarmsQuery & Paging, Alarms>('findAlarmRecord', { numbers })
export const FindAlarmDetails = call<{ id: string }, DeviceAlarmRecord>('findAlarmDetails', { numbers })

interface DeviceAlarmCount {
  device_type: number
  total: number
}

export const FindDeviceAlarmCountByDeviceType = call<{ device_types: number[] }, DeviceAlarmCount[]>(
  'findDeviceAlarmCountByDeviceType',
  { numbers },
)

/** The number of active alarms by device type, with the total at -1. Types without alarms may be missing. */
export async function countAlarms(): Promise<Partial<Record<string, number>>> {
  const counts = toList<DeviceAlarmCount>(
    await FindDeviceAlarmCountByDeviceType({ device_types: laundryTypes }),
  )
  const all = sumOf(counts, ({ total }) => total)
  return { [-1]: all, ...Object.fromEntries(counts.map(({ device_type, total }) => [device_type, total])) }
}
