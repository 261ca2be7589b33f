import { call, type Paging } from './call'
import type { Period } from './home'

/** What a project's server warns of. Warnings have no id: those with the same title belong together. */
export interface WarningRecord {
  /** The number of the device; 0: it is about none. */
  deviceaddr: number
  /** -1: there is none. */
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

/** What the list of warnings is narrowed to. An empty text is no limit. */
export interface WarningQuery extends Period {
  /** 0: both. */
  status: number
  /** 0: all, like the level. */
  notify_type: number
  level: number
  /** -1: all. */
  device_type: number
  /** A title, or the number of a device. */
  tip: string
  msg: string
}

/** A time at which there was a warning of this title. */
export interface WarningHistoryRow {
  ID: string
  CreateAt: string
  Content: string
  Tip: string
}

/** Who closed the warnings of a title, and how. */
export interface WarningCloseRecord {
  create_by_name: string
  create_time: string
  tip: string
  description: string
  /** Addresses with commas between them, or nothing. */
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
/** `image` is the JSON text of a list of pictures, or nothing; `cause` is what was warned of. */
export const CloseSystemNotify = call<{
  tip: string
  description: string
  image: string
  cause: string
  create_by: string
}>('closesystemnotify')
