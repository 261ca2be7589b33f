// Alarms from the analysis of devices: their numbers by place, the alarms of each device, and closing them.
import { alarmTypeTable, type AlarmField } from '@/utils/alarms'
import { call } from './call'

/** The number of alarms of each type. */
type AlarmCounts = Record<AlarmField, number>
const counts = Object.fromEntries(alarmTypeTable.map(({ field }) => [field, Number])) as Record<
  AlarmField,
  NumberConstructor
>

/** The number of alarms in a building, on a floor or of a device. The id is in the field for that level. */
export interface AlarmCountRow extends AlarmCounts {
  building_id?: string
  floor_id?: string
  device_id?: number | string
  building_name: string
  floor_name?: string
  room_name?: string
  count: number
  /** Only for devices. */
  device_type?: number
  total_alarm_count?: number
  alarm_time?: string
}

export interface AlarmStatistics {
  untreat_count: number
  treated_count: number
  untreat_list: AlarmCountRow[]
  treated_list: AlarmCountRow[]
}

const numbers = {
  ...counts,
  untreat_count: Number,
  treated_count: Number,
  count: Number,
  device_type: Number,
  total_alarm_count: Number,
}
/** An empty id means all buildings. */
export const GetBuildingAlarms = call<{ building_id: string }, AlarmStatistics>('buildingAlarms', { numbers })
export const GetFloorAlarms = call<{ building_id: string }, AlarmStatistics>('floorAlarms', { numbers })
export const GetDeviceAlarms = call<{ floor_id: string }, AlarmStatistics>('deviceAlarms', { numbers })

/** An active alarm. */
export interface AlarmResult {
  id: string
  /** See `alarmTypeNames`. */
  result: number
  result_msg: string
  create_at: string
  /** Suggestions for solving the problem, as HTML. */
  suggestion_html: string
}

export interface DeviceAlarmResults {
  building_name: string
  floor_name: string
  room_name: string
  device_id: number | string
  device_group_name: string
  device_net_type: number
  device_type: number
  results: AlarmResult[]
}

export const GetDeviceAlarmResults = call<{ device_id: string; with_suggestion: 1 }, DeviceAlarmResults>(
  'deviceAlarmResults',
  { numbers: { device_net_type: Number, device_type: Number, result: Number } },
)

/** A group of alarms of one device that were closed together, or are still active. */
export interface AlarmHandle extends AlarmCounts {
  id: string
  count: number
  alarm_time: string
  /** 2: closed. */
  status: number
  handle_by_name: string
  handle_at: string
  description: string
}

export const GetDeviceAlarmHandles = call<
  { device_id: string },
  { total_alarm_count: number; handles: AlarmHandle[] }
>('deviceAlarmHandles', { numbers: { ...counts, total_alarm_count: Number, count: Number, status: Number } })

/**
 * Closes all alarms of one type in some buildings, given as an `expression`: "low_voltage:id,id". `images` is a list as
 * JSON text, or empty.
 */
export const CloseBuildingAlarms = call<{ description: string; expression: string; images: string }>(
  'closeBuildingAlarms',
)
/** Closes several alarms. Their ids are separated by commas. */
export const CloseDeviceAlarms = call<{ result_id: string; description: string; images: string[] }>(
  'closeDeviceAlarms',
)
