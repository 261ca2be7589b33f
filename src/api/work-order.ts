// Work orders: repairs and complaints that residents have reported.
import { call, SHORT_TIMEOUT, type Paging } from './call'
import type { Period } from './home'

/** The number of work orders for one device type that are open or in progress. */
export interface RepairTypeCount {
  device_type: number
  untreat: number
  handling: number
}

/** 0: repairs, 1: complaints. */
export const GetRepairTypeCounts = call<{ type: 0 | 1 }, RepairTypeCount[]>('device_repair_statistics', {
  numbers: { device_type: Number, untreat: Number, handling: Number },
})

/** A report by a resident. */
export interface WorkOrderRecord {
  id: string
  /** 0: a repair, 1: a complaint. */
  order_type: number
  /** "untreat", "handling", "treat" … */
  status: string
  device_type: number
  /** The device's number. 0: the report isn't about a device. */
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
  /** The names of the faults, as a list in JSON text. */
  damage_status?: string
  img_url_list?: string[]
  /** For a complaint: the consumption order, as its id or as a record in JSON text. */
  extend?: string | null
  /** The duration and price of that order, in seconds and yuan. */
  consume_time?: number
  consume_money?: number
  consume_timing?: number
}

/** A step in handling a report, by staff or by the resident. */
export interface HandlingRecord {
  status: string
  result: string
  /** The URL of a picture, or empty. */
  images: string
  create_at: string
  create_name: string
  /** "admin_reply": a reply by staff. */
  operation_type: string
  /** For a rating: 0 to 5 stars. */
  service_quality_stars?: number
  service_attitude_stars?: number
  service_efficiency_stars?: number
  evaluate_content?: string
}

/** The complete report, including the phone from which it was sent. */
export interface WorkOrder extends WorkOrderRecord {
  app_version?: string
  mobile_model?: string
  system_version?: string
  system_type?: string
  mobile_ui_mode?: string
  connection_type?: string
  record: HandlingRecord[]
}

/** Filters for reports. An empty text means no limit. */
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
  /** A part of a fault's name. */
  damage_status?: string
  phone?: string
  /** Only the reports of this resident. */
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
  timeout: SHORT_TIMEOUT,
})

/** The number of reports with one status. */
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

/** The answer of staff to a report. Its status becomes that of the report. */
interface RepairRecord {
  status: string
  result: string
  create_by: number | string
  /** A list with one picture as JSON text, or empty. */
  images: string
  cause: string
  operation_type: 'admin_reply'
}
export const SetEditRepairStatus = call<{ repairId: string; repair_record: RepairRecord }>('editrepairstatus')
