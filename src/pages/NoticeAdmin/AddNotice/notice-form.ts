// Converts a notice between the form and the format of the server, and checks what the operator has typed.
import dayjs from 'dayjs'
import type { Period } from '@/api/home'
import { ifChanged, type FormPart } from '@/api/merge-with-stored'
import { GetListNotice, type NoticeRow, type NoticeWithText, type SavedNotice } from '@/api/notice'
import { isBlank, wrap } from '@/components/pictures/stored-html'
import type { Check } from '@/platform/feedback'
import { requirePermission } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { EnumNoticeStatus } from '@/utils/service'
import { toList } from '@/utils/values'
import { DRAFT, endCheck, PUBLISHED, timesToSend } from '../notices'

/** The server's value for "all buildings". */
const EVERYWHERE = '[{"text":"全部","id":""}]'

export const toForm = (notice?: NoticeWithText) => ({
  title: notice?.title ?? '',
  valid_date: notice ? notice.valid_date : dayjs().add(1, 'day').format('YYYY-MM-DD 23:59:59'),
  display_page: notice?.display_page ?? 1,
  preview_phone: notice?.preview_phone ?? '',
  always: !notice || notice.display_times === -1,
  count: !notice || notice.display_times === -1 ? '' : String(notice.display_times ?? ''),
  content: notice?.content ?? wrap(''),
  building_id: notice?.building_id || EVERYWHERE,
  /** Set by the button that the operator taps. */
  status: notice?.status === DRAFT ? DRAFT : (PUBLISHED as SavedNotice['status']),
})
export type NoticeForm = ReturnType<typeof toForm>

/**
 * The parts for `mergeWithStored`. The operator only sees the label of the status if a colleague has published or
 * withdrawn the notice meanwhile. The form doesn't show the new status, so the label names it.
 */
export const noticeParts = ({ status }: NoticeForm): FormPart<NoticeForm>[] => [
  [`状态（${EnumNoticeStatus[status === DRAFT ? PUBLISHED : DRAFT]}）`, 'status'],
  ['标题', 'title'],
  ['内容', 'content'],
  ['有效期', 'valid_date'],
  ['显示页面', 'display_page'],
  ['指定账户', 'preview_phone'],
  ['显示次数', 'always', 'count'],
]

export function checksOf(form: NoticeForm): Check[] {
  const { title, valid_date, always, count, content, status } = form
  return [
    [title, '请输入公告标题~'],
    [valid_date, '请选择有效期'],
    ...(status === PUBLISHED ? [endCheck(valid_date, '请选择有效期')] : []),
    [always || count, '请输入正确的显示次数'],
    [always || (Number.isInteger(Number(count)) && Number(count) > 0), '请输入大于0的整数'],
    [!isBlank(content), '请输入公告内容~'],
    ...ifChanged(form, 'title', [title.length <= 10, '标题长度不能超过 10 个字符']),
    [always || Number(count) <= 999_999_999, '输入的数值超过最大的显示次数，请输入正确的显示次数'],
  ]
}

export const toNotice = ({ always, count, display_page, ...fields }: NoticeForm) => ({
  ...fields,
  display_page: String(display_page),
  display_times: timesToSend(always ? -1 : Number(count)),
})

/**
 * For `once`: finds the notices with this title that the operator has published or saved as drafts, newest first. Only
 * searches the first page of the list. So it ignores notices from before `start`: they could get onto the first page
 * when others are deleted, and would look new.
 */
export async function findNotices(
  { title, status, writer }: Pick<SavedNotice, 'title' | 'status'> & { writer: string },
  { start }: Period,
) {
  requirePermission(EnumPermissionNames.公告查询)
  const { rows } = await GetListNotice({ status, page_index: 1, page_size: 20 })
  return toList<NoticeRow>(rows)
    .filter(row => row.title === title && row.createby_name === writer)
    .filter(row => !dayjs(row.createat).isBefore(start))
    .map(({ id }) => id)
}
