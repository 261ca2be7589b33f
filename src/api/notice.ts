// Notices in the residents' app, and the pictures in them.
import { call, type Paging } from './call'
import type { Failure } from './failure'

export interface Notice {
  id: string
  title: string
  /** When the notice expires. */
  valid_date: string
  /** A code of `EnumNoticeDisplay`. */
  display_page: number
  /** If set, only this resident can see the notice. */
  preview_phone: string | null
  /** A code of `EnumNoticeStatus`. */
  status: number
  /** The operator who last saved the notice. */
  createby: string
  /** How often a resident sees the notice. -1: always. */
  display_times: number
  /** A list of { text, id } as JSON text. Empty: all buildings. */
  building_id: string | null
  createat: string
  createby_name: string
}

export interface NoticeRow {
  id: string
  title: string
  display_times: number
  createat: string
  createby_name: string
  audit_status: number | null
}

const requestNotices = call<
  { pageIndex: number; pageSize: number; status: number; preview_phone: ''; is_all: boolean },
  { rows: NoticeRow[] }
>('listnotice', { numbers: { display_times: Number, audit_status: Number } })
/** This endpoint has different names for the fields of `Paging`. */
export const GetListNotice = ({ status, page_index, page_size }: { status: number } & Paging) =>
  requestNotices({
    pageIndex: page_index,
    pageSize: page_size,
    status,
    preview_phone: '',
    is_all: status === 3,
  })

export const GetNoticeById = call<{ id: string }, Notice>('noticebyid', {
  numbers: { display_page: Number, status: Number, display_times: Number },
})
export const GetNoticeContentById = call<{ id: string }, string | true>('noticecontentbyid')
/** The HTML of a notice, as it is stored. */
const textOf = async (query: { id: string }) => {
  const content = await GetNoticeContentById(query)
  return typeof content === 'string' ? content : ''
}

/** Loads a notice with its HTML. Both are needed to edit it. */
export async function GetNotice(query: { id: string }) {
  const [notice, content] = await Promise.all([GetNoticeById(query), textOf(query)])
  return { ...notice, content }
}
export type NoticeWithText = Awaited<ReturnType<typeof GetNotice>>

/** Loads a notice for viewing or deleting. If its HTML can't be loaded, returns the reason with it. */
export async function GetNoticeAtLeast(query: { id: string }) {
  const text = textOf(query).then(
    content => ({ content, errorText: '' }),
    ({ message }: Failure) => ({ content: undefined, errorText: message }),
  )
  return { ...(await GetNoticeById(query)), ...(await text) }
}

export interface SavedNotice {
  /** Missing if the notice is new. */
  id?: string
  title: string
  content: string
  valid_date: string
  display_page: string
  preview_phone?: string
  /** 1: publish, 4: save as a draft. */
  status: 1 | 4
  createby: string
  display_times: '-1' | number
  building_id: string | null
}
export const SetSaveNotice = call<{ notice: SavedNotice }>('savenotice')
export const DeleteNotice = call<{ id: string }>('deletenotice')

/** Uploads a picture and returns its URL. */
export const NoticeFileImage = call<{ file_image: string }, string>('noticefileimage')
