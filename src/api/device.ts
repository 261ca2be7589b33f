import type { BuildingTree } from '@/utils/buildings'
import { call } from './call'

export const GetBuildingInfo = call<object, BuildingTree>('listsimplifybuilding')
export const JoinProject = call<{ device_id: number; app_id: string; force: 0 | 1 }>('joinproject')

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

export interface DeviceUsageQuery {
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
