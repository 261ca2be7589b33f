// When devices were out of use for repairs.
import { call, type Paging } from './call'

export interface MaintainRecordRow {
  id: string
  start_time: string
  /** Who began it. */
  user_name: string
  /** 1: it still goes on. */
  status: number
  /** The planned end while it goes on, then the actual one. */
  normal_time: string
  /** Who ended it. Zeros stand for nobody: its time was up. */
  handled_by: string
  handled_name: string
}

/** Of one device, the newest first. */
export const GetMaintainRecord = call<
  { device_id: string } & Paging,
  { rows: MaintainRecordRow[]; total_count: number }
>('maintainrecord', { numbers: { status: Number, total_count: Number } })

/** An empty record: there is none. */
export const GetMaintainRecordDetails = call<{ id: string }, MaintainRecordRow>('maintainrecorddetails', {
  numbers: { status: Number },
})
