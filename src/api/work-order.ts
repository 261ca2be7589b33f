// What residents have reported: repairs and complaints.
import { call, SOON, type Paging } from './call'
import type { Period } from './home'

/** The work orders of one type of devices that nobody has begun, or finished. */
export interface RepairTypeCount {
  device_type: number
  untreat: number
  handling: number
}

/** 0: repairs, 1: complaints. */
export const GetRepairTypeCounts = call<{ type: 0 | 1 }, RepairTypeCount[]>('device_repair_statistics', {
  numbers: { device_type: Number, untreat: Number, handling: Number },
})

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
  device_name?: string
  group_name?: string
  building_name?: string
  floor_name?: string
  room_name?: string
  create_at: string
  staff_id?: string
  staff_name?: string
  phone?: string
  description?: string
  /** The names of what is broken, as the JSON text of a list. */
  damage_status?: string
  img_url_list?: string[]
  /** Of a complaint the consumption order: its id, or a record of it as JSON text. */
  extend?: string | null
  /** What that order took, in seconds and yuan. */
  consume_time?: number
  consume_money?: number
  consume_timing?: number
}

/** What was done about a report, by staff or by the resident. */
export interface HandlingRecord {
  status: string
  result: string
  /** The address of a picture, or nothing. */
  images: string
  create_at: string
  create_name: string
  /** "admin_reply": by staff. */
  operation_type: string
  /** Of an evaluation, from 0 to 5. */
  service_quality_stars?: number
  service_attitude_stars?: number
  service_efficiency_stars?: number
  evaluate_content?: string
}

/** The whole of a report, with the phone that it was sent from. */
export interface WorkOrder extends WorkOrderRecord {
  app_version?: string
  mobile_model?: string
  system_version?: string
  system_type?: string
  mobile_ui_mode?: string
  connection_type?: string
  record: HandlingRecord[]
}

/** What a list of reports is narrowed to; an empty text is no limit. */
export interface RepairListQuery extends Partial<Period> {
  /** 0: repairs, 1: complaints. */
  type?: number
  status?: string
  device_addr?: string
  /** -1: all. */
  device_type?: number
  processpersonid?: string
  building_id?: string
  floor_id?: string
  room_id?: string
  /** A part of what is broken. */
  damage_status?: string
  phone?: string
  /** One resident. */
  staff_id?: string
}

const order = {
  order_type: Number,
  device_type: Number,
  device_addr: Number,
  consume_time: Number,
  consume_money: Number,
  consume_timing: Number,
} as const

export const GetListRepair = call<RepairListQuery & Paging, { rows: WorkOrderRecord[]; count: number }>(
  'listRepair',
  { numbers: { ...order, count: Number } },
)
export const GetRepairDetail = call<{ id: string }, WorkOrder>('getrepairdetail', {
  numbers: {
    ...order,
    service_quality_stars: Number,
    service_attitude_stars: Number,
    service_efficiency_stars: Number,
  },
  patience: SOON,
})

/** The reports in one state. */
export interface RepairStatusCount {
  status: string
  total_count: number
}
export const GetRepairStatusCounts = call<RepairListQuery & Paging, RepairStatusCount[]>(
  'status_statistics',
  {
    numbers: { total_count: Number },
  },
)

/** What staff answer to a report. It becomes the state of the report. */
interface RepairRecord {
  status: string
  result: string
  create_by: number | string
  /** The JSON text of a list with one picture, or nothing. */
  images: string
  cause: string
  operation_type: 'admin_reply'
}
export const SetEditRepairStatus = call<{ repairId: string; repair_record: RepairRecord }>('editrepairstatus')
