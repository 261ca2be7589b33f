// Warnings from the project's server, and their history.
import { call, type Paging } from './call'
import type { Period } from './home'

/** Warnings from the project's server. They have no id: those with the same title belong together. */
export interface WarningRecord {
  /** The device's number. 0: the warning isn't about a device. */
  deviceaddr: number
  /** -1: the warning isn't about a device. */
  device_type: number
  device_name: string
  notify_type: number
  /** 1 to 5. */
  level: number
  /** 1: open, 2: closed. */
  status: number
  /** The title. */
  tip: string
  msg: string
  createat: string
  /** Building, floor and room: "3号楼 2F 201". */
  address: string
}

/** Filters for warnings. An empty text means no limit. */
export interface WarningQuery extends Period {
  /** 0: all */
  status: number
  /** 0: all, as for the level. */
  notify_type: number
  level: number
  /** -1: all. */
  device_type: number
  /** Searches for a title or a device's number. */
  tip: string
  msg: string
}

/** A warning with this title in the past. */
export interface WarningHistoryRow {
  ID: string
  CreateAt: string
  Content: string
  Tip: string
}

/** Who closed the warnings with this title, and how. */
export interface WarningCloseRecord {
  create_by_name: string
  create_time: string
  tip: string
  description: string
  /** URLs separated by commas, or empty. */
  images: string
}

export const GetSystemNotifyList = call<WarningQuery & Paging, { rows: WarningRecord[]; count: number }>(
  'getsystemnotifylist',
  {
    numbers: {
      deviceaddr: Number,
      device_type: Number,
      notify_type: Number,
      level: Number,
      status: Number,
      count: Number,
    },
  },
)
export const GetSystemNotifyDetail = call<{ tip: string }, { rows: WarningHistoryRow[]; count: number }>(
  'getsystemnotifydetail',
  { numbers: { count: Number } },
)
export const GetSystemNotifyCloseRecords = call<{ tip: string }, WarningCloseRecord[]>('closelistrecords')
/**
 * Closes all warnings with a title. `image` is a list of pictures as JSON text, or empty; `cause` is the text of the
 * warning.
 */
export const CloseSystemNotify = call<{
  tip: string
  description: string
  image: string
  cause: string
  create_by: string
}>('closesystemnotify')
