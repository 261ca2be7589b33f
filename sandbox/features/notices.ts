// The notices in the residents' app. A published notice is returned as expired when its time is over.
import dayjs from 'dayjs'
import type {
  DeleteNotice,
  GetListNotice,
  GetNoticeById,
  GetNoticeContentById,
  NoticeFileImage,
  SetSaveNotice,
} from '../../src/api/notice'
import { answer, needs } from '../answer'
import { isEmpty, operators, userId, type Project } from '../data'
import { dateTime, flag, integer, matching, oneOf, optional, orNull, record, text } from '../fields'
import { storePicture } from '../pictures'
import { refuse } from '../protocol'
import { daysAgo, guid, perProject, update } from '../seed'
import { pageContent, texts } from './notice-texts'

/**
 * Lists, shows, saves and deletes the notices of a project, and stores pictures for them. The
 * samples here become full records when a project's list is created, and all calls then work on
 * that one list. Answers pass through a conversion that leaves out the text and works out whether
 * the notice has expired, while the text has a call of its own. Saving either changes the stored
 * record in place or puts a new one at the front.
 */
const initialNotices = [
  { title: '停水通知', text: texts.plain, audit_status: 4, display_page: 1 },
  { title: '国庆值班', text: texts.table, audit_status: 2, display_page: 2 },
  { title: '烘干机优惠', text: texts.nested, audit_status: 1, display_page: 23, display_times: 3 },
  {
    title: '关于学生公寓三期热水系统检修期间临时开放教工浴室并调整洗衣房营业时间的补充说明',
    text: texts.hostile,
    audit_status: 3,
    display_page: 24,
    display_times: 999_999_999,
  },
  {
    title: '饮水机换芯',
    text: texts.bare,
    audit_status: null,
    display_page: 4,
    preview_phone: '13900000001',
  },
  { title: '开学须知', text: texts.table, status: 4, audit_status: 4, display_page: 22 },
  { title: '寒假安排', text: texts.plain, status: 4, audit_status: 1, display_page: 7, daysLeft: -2 },
  ...Array.from({ length: 21 }, (_, at) => ({
    title: `第${21 - at}周检修`,
    text: texts.plain,
    audit_status: 2,
    display_page: 1,
    daysLeft: -7 * (at + 1),
  })),
]

/**
 * The defaults come before the spread, so a sample can override them, while the id, text and dates
 * after it are always computed.
 */
export const noticesOf = perProject('notices', (dice, project) =>
  (isEmpty(project) ? [] : initialNotices).map(({ text, daysLeft = 30, ...notice }, at) => {
    // A notice that is already over must have been created before its end. The one at position 6
    // ended 2 days ago, so it dates from 6 + 2 + 2 = 10 days ago. The sum grows with the position,
    // which keeps the list newest first.
    const createat = daysAgo(at + 2 + Math.max(0, -daysLeft))
    const writer = operators[dice(3)]
    return {
      status: 1,
      preview_phone: '',
      display_times: -1,
      building_id: at % 2 ? '' : '[{"text":"1号楼","id":"1"},{"text":"2号楼","id":"2"}]',
      ...notice,
      id: guid('notice', project.projectappid, String(at)),
      content: text,
      valid_date: daysAgo(-daysLeft),
      createby: userId(writer.phone, project),
      createby_name: writer.name,
      createat,
    }
  }),
)

/**
 * Returns the stored object itself, not a copy. Saving and deleting depend on that.
 */
const noticeOf = (project: Project, id: string) =>
  noticesOf(project).find(notice => notice.id === id) ?? refuse('info_not_exist')

const isOver = (end: string) => dayjs(end).isBefore(dayjs())

/** Returns the record of a notice, without its text. */
const toResponse = ({ status, display_times, ...notice }: ReturnType<typeof noticeOf>) => ({
  ...notice,
  content: undefined,
  status: status === 1 && isOver(notice.valid_date) ? 3 : status,
  display_times: String(display_times),
})

answer<typeof GetListNotice>()(
  'listnotice',
  { pageIndex: integer, pageSize: integer, status: integer, preview_phone: oneOf(''), is_all: flag },
  needs(55, ({ fields: { pageIndex, pageSize, status, is_all }, project }) => {
    // The conversion has to run before the filter, because status 3 exists only in its result and
    // is never stored. Without is_all, a query for status 3 finds nothing, as all such notices are
    // over. Those with status 4 are listed even after their end. Pages count from 1: page 2 of
    // size 10 takes positions 10 to 19.
    const rows = noticesOf(project)
      .map(toResponse)
      .filter(notice => notice.status === status && (is_all || status === 4 || !isOver(notice.valid_date)))
      .slice((pageIndex - 1) * pageSize, pageIndex * pageSize)
    // An empty page is answered with the text "[]" instead of an array, also when the page lies
    // behind the last notice.
    return { rows: rows.length ? rows : '[]' }
  }),
)

answer<typeof GetNoticeById>()(
  'noticebyid',
  { id: text },
  needs(55, ({ fields, project }) => toResponse(noticeOf(project, fields.id))),
)
answer<typeof GetNoticeContentById>()(
  'noticecontentbyid',
  { id: text },
  needs(55, ({ fields, project }) => noticeOf(project, fields.id).content),
)

/** How often a resident sees the notice. "-1": always. */
const times = (value: unknown) =>
  value === '-1' || (Number.isInteger(value) && Number(value) > 0 && Number(value) < 1e9)
    ? Number(value)
    : undefined

const notice = record({
  id: optional(text),
  title: matching(/\S/),
  content: text,
  valid_date: dateTime,
  display_page: integer,
  preview_phone: optional(text),
  status: integer,
  createby: text,
  display_times: times,
  building_id: orNull(matching(/^(\[\{.+\}\])?$/)),
})

answer<typeof SetSaveNotice>()(
  'savenotice',
  { notice },
  needs([56, 57], ({ fields, project, operator }) => {
    const { id, ...changes } = fields.notice
    const storedNotice = id === undefined ? undefined : noticeOf(project, id)
    const ownId = userId(operator.phone, project)
    if (![1, 4].includes(changes.status)) refuse('error_args', 'status is neither 1 nor 4')
    // An editor may leave the stored author in place or enter themselves. For a new notice only
    // their own id passes.
    if (![ownId, storedNotice?.createby].includes(changes.createby))
      refuse('error_args', 'createby is somebody else')
    // Only changed text is checked. Stored texts that aren't a page with a single block, like two
    // of the samples, can therefore stay while other fields are edited. A new notice has nothing
    // to compare with, so its text is always checked.
    if (changes.content !== storedNotice?.content && !pageContent(changes.content))
      refuse('error_args', 'content is no page with one block of text')
    // Each save sets the audit status to 4, whatever it was before. Omitted or null fields become
    // empty texts, as in the samples.
    const newFields = {
      ...changes,
      preview_phone: changes.preview_phone ?? '',
      building_id: changes.building_id ?? '',
      audit_status: 4,
    }
    if (storedNotice) return void update(storedNotice, newFields)
    noticesOf(project).unshift({
      ...newFields,
      id: guid('notice', String(Date.now())),
      createby_name: operator.name,
      createat: daysAgo(0),
    })
  }),
)

answer<typeof DeleteNotice>()(
  'deletenotice',
  { id: text },
  needs(58, ({ fields, project }) => {
    // noticeOf refuses an unknown id before anything is removed. Otherwise indexOf would give -1,
    // and splice would take out the last notice.
    const notices = noticesOf(project)
    notices.splice(notices.indexOf(noticeOf(project, fields.id)), 1)
  }),
)

answer<typeof NoticeFileImage>()(
  'noticefileimage',
  { file_image: matching(/^data:image\/(jpeg|png);base64,/) },
  needs([56, 57], ({ fields, origin }) => origin + storePicture(fields.file_image)),
)
