// The maintenance history of devices.
import { call, type Paging } from './call'

export interface MaintainRecordRow {
  id: string
  start_time: string
  /** The operator who started the maintenance. */
  user_name: string
  /** 1: still under maintenance. */
  status: number
  /** The planned end, or the actual end if the maintenance is over. */
  normal_time: string
  /** The operator who ended the maintenance. Zeros if it ended by itself at the planned time. */
  handled_by: string
  handled_name: string
}

/** The records of one device, newest first. */
export const GetMaintainRecord = call<
  { device_id: string } & Paging,
  { rows: MaintainRecordRow[]; total_count: number }
>('maintainrecord', { numbers: { status: Number, total_count: Number } })

/** Returns an empty record if it doesn't exist. */
export const GetMaintainRecordDetails = call<{ id: string }, MaintainRecordRow>('maintainrecorddetails', {
  numbers: { status: Number },
})
