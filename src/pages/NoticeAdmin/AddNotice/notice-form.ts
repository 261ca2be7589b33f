// A notice as it is typed, and as the server takes it.
import dayjs from 'dayjs'
import type { Period } from '@/api/home'
import { GetListnotice, type NoticeRow, type NoticeWithText, type SavedNotice } from '@/api/notice'
import { isBlank, wrap } from '@/components/stored-html'
import type { Check } from '@/platform/feedback'
import { need } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { timeStampFormDate } from '@/utils/times'
import { toList } from '@/utils/values'
import { endCheck, PUBLISHED, timesToSend } from '../notices'

export const toForm = (notice?: NoticeWithText) => ({
  title: notice?.title ?? '',
  valid_date: notice ? notice.valid_date : timeStampFormDate(Date.now(), true),
  display_page: notice?.display_page ?? 1,
  preview_phone: notice?.preview_phone ?? '',
  always: !notice || notice.display_times === -1,
  count: !notice || notice.display_times === -1 ? '' : String(notice.display_times ?? ''),
  content: notice?.content ?? wrap(''),
})
export type NoticeForm = ReturnType<typeof toForm>

export const checksOf = (
  { title, valid_date, always, count, content }: NoticeForm,
  status: number,
): Check[] => [
  [title, '请输入公告标题~'],
  [valid_date, '请选择有效期'],
  ...(status === PUBLISHED ? [endCheck(valid_date)] : []),
  [always || count, '请输入正确的显示次数'],
  [always || (Number.isInteger(Number(count)) && Number(count) > 0), '请输入大于0的整数'],
  [!isBlank(content), '请输入公告内容~'],
  [title.length <= 10, '标题长度不能超过 10 个字符'],
  [always || Number(count) <= 999_999_999, '输入的数值超过最大的显示次数，请输入正确的显示次数'],
]

export const toNotice = ({ always, count, display_page, ...typed }: NoticeForm) => ({
  ...typed,
  display_page: String(display_page),
  display_times: timesToSend(always ? -1 : Number(count)),
})

/** The ids of an operator's notices of a title, published ones or drafts, the newest first. Older ones can have moved up. */
export async function findNotices(
  { title, status, writer }: Pick<SavedNotice, 'title' | 'status'> & { writer: string },
  { start }: Period,
) {
  need(EnumPermissionNames.公告查询)
  const { rows } = await GetListnotice({ status, page_index: 1, page_size: 20 })
  return toList<NoticeRow>(rows)
    .filter(row => row.title === title && row.createby_name === writer)
    .filter(row => !dayjs(row.createat).isBefore(start))
    .map(({ id }) => id)
}
