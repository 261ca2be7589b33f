// The notices that residents read in their app, and the pictures in such texts.
import { call, type Paging } from './call'
import type { Failure } from './failure'

export interface Notice {
  id: string
  title: string
  /** Until then it is shown. */
  valid_date: string
  /** A code of `EnumNoticeDisplay`. */
  display_page: number
  /** Where it is set, only this resident sees it. */
  preview_phone: string | null
  /** A code of `EnumNoticeStatus`. */
  status: number
  /** The operator who saved it last. */
  createby: string
  /** -1: always. */
  display_times: number
  /** JSON text: a list of { text, id }. None: all. */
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

const list = call<
  { pageIndex: number; pageSize: number; status: number; preview_phone: ''; is_all: boolean },
  { rows: NoticeRow[] }
>('listnotice', { numbers: { display_times: Number, audit_status: Number } })
/** This list names its pages in a way of its own. */
export const GetListNotice = ({ status, page_index, page_size }: { status: number } & Paging) =>
  list({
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
/** The whole page as it is stored. */
const textOf = async (asked: { id: string }) => {
  const content = await GetNoticeContentById(asked)
  return typeof content === 'string' ? content : ''
}

/** A notice and its own text: neither can be changed without the other. */
export async function GetNotice(asked: { id: string }) {
  const [notice, content] = await Promise.all([GetNoticeById(asked), textOf(asked)])
  return { ...notice, content }
}
export type NoticeWithText = Awaited<ReturnType<typeof GetNotice>>

/** To look at it, or to delete it: where its text can't be had, with the reason. */
export async function GetNoticeAtLeast(asked: { id: string }) {
  const text = textOf(asked).then(
    content => ({ content, refusal: '' }),
    ({ message }: Failure) => ({ content: undefined, refusal: message }),
  )
  return { ...(await GetNoticeById(asked)), ...(await text) }
}

export interface SavedNotice {
  /** None: it is new. */
  id?: string
  title: string
  content: string
  valid_date: string
  display_page: string
  preview_phone?: string
  /** 1 publishes it, 4 keeps it as a draft. */
  status: 1 | 4
  createby: string
  display_times: '-1' | number
  building_id: string | null
}
export const SetSaveNotice = call<{ notice: SavedNotice }>('savenotice')
export const DeleteNotice = call<{ id: string }>('deletenotice')

/** Keeps a picture, and gives its address. */
export const NoticeFileImage = call<{ file_image: string }, string>('noticefileimage')
