// The states and types of warnings, repairs and notices, and the contacts whom residents can call.
import { options, type Table } from './options'
import { toList } from './values'

const degrees: Table = { 0: '未知', 1: '轻微', 2: '一般', 3: '严重', 4: '紧急', 5: '致命' }
const degreeColors = ['#617987', 'var(--teal)', 'var(--blue)', '#9a6700', '#cb4d00', 'var(--red)']

/** Returns the tag for an urgency level. Unknown levels are shown as "紧急". */
export function urgentStatus(level?: number | '' | null) {
  if (level === undefined || level === null || level === '') return null
  const shownLevel = level > 5 ? 4 : level
  return { text: degrees[shownLevel], color: '#FFFFFF', bgColor: degreeColors[shownLevel] }
}

export const WARNING_DEGREE = options(degrees, { all: 0, codes: [1, 2, 3, 4, 5] })

export const EnumNotifyType: Table = {
  1: '不计量',
  2: 'IC卡消费记录异常',
  3: '计费异常',
  4: '卡号不存在',
  5: '无卡脉冲',
  7: '刷卡中断次数过高',
  9: '设备报修',
  10: '设备预警',
  11: '网关预警',
  12: '项目预警',
  13: '消费过低',
  14: '账户预警',
}

export const WARNING_TYPE = options(
  { ...EnumNotifyType, 14: '账户报警' },
  { all: 0, codes: [1, 3, 10, 11, 12, 13, 14] },
)

/** Some servers send these codes with a capital letter, some without. */
export const EnumRepairStatus: Table<string> = {
  Untreat: '待处理',
  untreat: '待处理',
  Handling: '处理中',
  handling: '处理中',
  Treat: '已处理',
  treat: '已处理',
  Close: '已关闭',
  close: '已关闭',
  evaluated: '已评价',
  finished: '已结束',
  canceled: '已取消',
}

export const EnumNoticeStatus: Table = { 0: '全部', 1: '已发布', 2: '已关闭', 3: '已过期', 4: '草稿' }

/** The page of the residents' app that shows a notice. */
export const EnumNoticeDisplay: Table = {
  1: '首页',
  2: '洗浴',
  3: '洗衣',
  4: '饮水',
  5: '吹风',
  22: '洗鞋',
  23: '烘干',
  24: '零售',
}

/** The status of the audit that content for residents must pass. The audit isn't done in this app. */
export const contentAudits: { [status: number]: { text: string; color: string } | undefined } = {
  1: { text: '待审核', color: 'var(--orange)' },
  2: { text: '审核成功', color: 'var(--green)' },
  3: { text: '审核失败', color: 'var(--red)' },
  4: { text: '无需审核', color: 'var(--text-light)' },
}

/** A contact whom residents can call. */
export interface ServiceContact {
  id: number | string
  name: string
  phone: string
  /** The days of the week, separated by commas. 1: Monday. */
  weeks: string | null
  /** HH:mm:ss */
  start_time: string | null
  end_time: string | null
  description: string
}

const DAYS = ['周一', '周二', '周三', '周四', '周五', '周六', '周日']
export const WEEK_DAYS = DAYS.map((name, at) => ({ name, value: at + 1 }))

/** Reads the days in `weeks`, in the same order. */
export const daysIn = (weeks: string | null) =>
  `${weeks ?? ''}`
    .split(',')
    .map(Number)
    .filter(day => DAYS[day - 1])

/** The days in `weeks` as text: "周一至周五", "周六", "(周一、周三)". */
function weekDays(weeks: string | null) {
  const days = daysIn(weeks).sort()
  const names = days.map(day => DAYS[day - 1])
  if (days.some((day, i) => day !== days[0] + i)) return `(${names.join('、')})`
  return names.length > 1 ? `${names[0]}至${names.at(-1)}` : names.join('')
}

/** Shortens "8:00:00" to "08:00". Some servers leave out the leading zero. */
const toMinute = (time: string | null) => time?.match(/^\d+:\d+/)?.[0].padStart(5, '0')

/** Reads the contacts in a response, and adds the texts that pages show. */
export const serviceContacts = (list: unknown) =>
  toList<ServiceContact>(list).map(({ id, name, phone, weeks, start_time, end_time, description }) => {
    const time = `${toMinute(start_time) ?? '00:00'} ~ ${toMinute(end_time) ?? '01:00'}`
    const days = weekDays(weeks)
    const dateTime = days ? `${days}-${time}` : time
    return { id, name, phone, weeks, start_time, end_time, time, dateTime, desc: description }
  })
