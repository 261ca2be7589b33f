import { call, type Paging } from './call'
import type { Period } from './home'

/** The work orders of one type of devices that nobody has begun, or finished. */
export interface RepairTypeCount {
  device_type: number
  untreat: number
  handling: number
}

/** 0: repairs, 1: complaints. */
export const getDeviceRepairStatistics = call<{ type: 0 | 1 }, RepairTypeCount[]>(
  'device_repair_statistics',
  { numbers: { device_type: Number, untreat: Number, handling: Number } },
)

/** What a resident has reported. */
export interface WorkOrderRecord {
  id: string
  /** 0: a repair, 1: a complaint. */
  order_type: number
  /** "untreat", "handling", "treat" … */
  status: string
  device_type: number
  /** The number of the device; 0: there is none. */
  device_addr: number
  building_name?: string
  floor_name?: string
  room_name?: string
  create_at: string
  description?: string
}

export const GetListRepair = call<
  Period & Paging & { staff_id: string; type: 0 | 1 },
  { rows: WorkOrderRecord[]; count: number }
>('listRepair', { numbers: { order_type: Number, device_type: Number, device_addr: Number, count: Number } })
