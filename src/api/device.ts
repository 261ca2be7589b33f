import type { BuildingTree } from '@/utils/buildings'
import { call } from './call'

export const GetBuildingInfo = call<object, BuildingTree>('listsimplifybuilding')
export const JoinProject = call<{ device_id: number | string; app_id: string; force: 0 | 1 }>('joinproject')

/** A device as it is added to a project. */
export interface NewDevice {
  group_id: number
  device_type: number
  port_count: number
  /** 1: one person at a time, 2: several. */
  consume_mode: number
  net_type: number
  /** The network that orders come over; 0: the device decides. */
  primary_consume_net_type: number
  building_id: string
  floor_id: string
  room_id: string
  description: string
  imei: string
  mult_port_mode: 0 | 1
  device_id: string
  device_name?: string
  /** Of the controller that a washer, dryer or shoe washer is bound to. */
  control_device_id?: string
}

export const AddDevice = call<{ tag: 0; dev: NewDevice }>('adddevice')

/** What the platform knows of a device, whatever project it is in. */
export const GetDeviceInfoFromPm = call<
  { device_id: string },
  { device_id: number; net_type: number; imei: string }
>('getDeviceInfoFromPm')

export interface DeviceGroupRow {
  id: number
  name: string
  description: string
  device_type: number
  device_model: string
  rate_id: string
  enable_ble_rate: 0 | 1
}

export const GetListDeviceGroup = call<
  { name: string; device_type: number; device_net_type: '0'; page_index: string; page_size: string },
  { rows: DeviceGroupRow[]; total_count: number }
>('listdevicegroup')

/** What one device was used for in a period. */
export interface DeviceUsageRecord {
  device_id: number
  device_name: string
  device_type: number
  /** Building, floor and room with a separator between them; empty for a device without a place. */
  device_area: string
  consume_count: number
  /** In litres, seconds and yuan. */
  total_consume_water: number
  total_consume_time: number
  total_consume_money: number
}

interface DeviceUsageQuery {
  device_type: number
  device_id: string
  building_id: string
  floor_id: string
  room_id: string
  start: string
  end: string
  /** Of one order, in yuan. */
  consume_money_gt: string
  consume_money_lt: string
  consume_temp_gt: string
  consume_temp_lt: string
  total_consume_time_gt: string
  total_consume_time_lt: string
  total_consume_count_gt: string
  total_consume_count_lt: string
  order_by_column_asc: string
  order_by_column_desc: string
}

export const GetDeviceConsume = call<
  DeviceUsageQuery & { device_name: string; search_text: string; page_index: number; page_size: number },
  {
    rows: DeviceUsageRecord[]
    total_count: number
    external_fields: Record<`total_consume_${'money' | 'count' | 'water'}` | 'total_count', number>
  }
>('deviceconsume')

interface DeviceFilter {
  building_id: string
  floor_id: string
  room_id: string
  status: number
  group_id: number
  net_type: number
  consume_type: number
}

/** How many devices there are, by their state. */
export type DeviceStatusCounts = Record<
  | 'total_count'
  | 'online_count'
  | 'offline_count'
  | 'run_count'
  | 'free_count'
  | 'maintain_count'
  | 'repair_count'
  | 'early_warning_count',
  number
>

/** The same for one type of devices. */
export type DeviceTypeCounts = Record<
  | 'device_type'
  | 'device_total_count'
  | 'device_online_count'
  | 'device_offline_count'
  | 'device_consume_count'
  | 'device_maintain_count'
  | 'device_repair_count'
  | 'device_early_warning_count',
  number
>

export const GetDeviceStatistics = call<DeviceFilter, DeviceStatusCounts>('getDeviceStatistics')
export const GetDeviceOverviewStatistics = call<object, DeviceTypeCounts[]>('getDeviceOverviewStatistics')
