// The list of warnings: its filters, and the cards for warnings. Also the check of a closing note.
import {
  GetSystemNotifyCloseRecords,
  type WarningCloseRecord,
  type WarningHistoryRow,
  type WarningQuery,
  type WarningRecord,
} from '@/api/warning'
import type { Filter } from '@/components/filters'
import { openDevice } from '@/components/open-record'
import { withNote, type RecordCard } from '@/components/record'
import { isPlainText } from '@/utils/checks'
import { DEVTYPE_DATA_ALL, EnumDeviceType, EnumNetworkTypeMarker } from '@/utils/devices'
import { options, type Table } from '@/utils/options'
import { today, untilToday } from '@/utils/periods'
import { EnumNotifyType, WARNING_DEGREE, WARNING_TYPE } from '@/utils/service'
import { timeAgo } from '@/utils/times'
import { toList } from '@/utils/values'

export const OPEN = 1
const statusNames: Table = { [OPEN]: '未处理', 2: '已关闭' }
export const states = options(statusNames)

// ---- The list

/** The server searches for a device's number or a title with the same field, `tip`. The page has a field for each. */
interface ListQuery extends Omit<WarningQuery, 'tip'> {
  device: string
  title: string
}

export const initialQuery = (level: number, device: string): ListQuery => ({
  status: OPEN,
  notify_type: 0,
  level,
  device_type: -1,
  device,
  title: '',
  msg: '',
  start: '',
  end: '',
})

export function filtersOf(device: string) {
  const filters: Filter<ListQuery>[] = [
    {
      title: '开始时间',
      kind: 'time',
      field: 'start',
      defaultTime: () => untilToday(30).start,
      optional: true,
    },
    { title: '结束时间', kind: 'time', field: 'end', defaultTime: () => today().end, optional: true },
    { title: '设备类型', kind: 'select', field: 'device_type', options: DEVTYPE_DATA_ALL },
    { title: '预警类型', kind: 'select', field: 'notify_type', options: WARNING_TYPE },
    { title: '预警程度', kind: 'select', field: 'level', options: WARNING_DEGREE },
    { title: '预警内容', kind: 'text', field: 'msg' },
    { title: '标题', kind: 'text', field: 'title' },
  ]
  // For a single device, there is no filter for titles: a title would replace the device, see `ListQuery`.
  return device ? filters.filter(({ kind, title }) => kind !== 'text' && title !== '设备类型') : filters
}

export function checkTexts({ msg, title }: ListQuery) {
  if (!isPlainText(msg)) return '请输入正确的预警内容'
  if (!isPlainText(title)) return '请输入正确的预警标题'
}

/** Checks the note for closing a warning. Returns what is wrong with it. */
export function checkNote(note: string) {
  if (!note) return '请输入关闭说明'
  if (!isPlainText(note)) return '请输入正确的关闭说明'
  if (/\s/.test(note)) return '不能输入空格'
}

type Closing = Pick<WarningCloseRecord, 'tip' | 'description' | 'create_by_name'>

/**
 * For `once`: returns the times at which the operator has closed the warnings with this title, with this note. The
 * times serve as ids, because the records have none.
 */
export const findClosings = async ({ tip, description, create_by_name }: Closing) =>
  toList<WarningCloseRecord>(await GetSystemNotifyCloseRecords({ tip }))
    .filter(each => each.description === description && each.create_by_name === create_by_name)
    .map(({ create_time }) => create_time)

// ---- Cards

/** The type of warnings about a resident's account. They have no location, so their cards show the title instead. */
const ACCOUNT = 14

/** Converts "3号楼 2F 201" to "3号楼/2/201". */
const placeOf = ({ address }: WarningRecord) =>
  address ? address.replace(/ (\S*)F /g, '/$1/') : '未分配/未分配/未分配'

const timeWithAge = (time: string) => withNote(timeAgo(time), time)

/** The fields of a warning. Its card in the list and the one on its own page show them in different orders. */
function warningFields(warning: WarningRecord) {
  const { notify_type, deviceaddr, device_type, createat, status, msg, tip, level } = warning
  const deviceType = device_type === -1 ? '' : (EnumDeviceType[device_type] ?? '')
  return {
    head: { title: notify_type === ACCOUNT ? tip : placeOf(warning), urgentStatus: level },
    type: { label: '预警类型', value: EnumNotifyType[notify_type] },
    device: !!deviceaddr && { label: '设备编号', value: withNote(deviceType, deviceaddr) },
    time: { label: '预警时间', value: timeWithAge(createat) },
    status: { label: '处理状态', value: statusNames[status] },
    content: { label: '预警内容', value: msg },
    tip: notify_type !== ACCOUNT && { label: '标题', value: tip },
  }
}

export function warningCard(warning: WarningRecord): RecordCard {
  const { head, type, device, time, status, content, tip } = warningFields(warning)
  return { ...head, rows: [type, device, time, status, content, tip] }
}

export function warningDetailCard(warning: WarningRecord, net_type = -1): RecordCard {
  const { head, type, device, time, status, content, tip } = warningFields(warning)
  const link = { tap: () => openDevice(warning.deviceaddr), link: '查看设备详情>>' }
  return {
    ...head,
    rows: [
      device && { ...device, ...link },
      { label: '网络类型', value: EnumNetworkTypeMarker[net_type] },
      type,
      status,
      time,
      content,
      tip,
    ],
  }
}

/** A card in the list of all warnings with the same title. */
export const warningHistoryCard = ({ CreateAt, Content }: WarningHistoryRow): RecordCard => ({
  rows: [
    { label: '预警时间', value: timeWithAge(CreateAt) },
    { label: '预警内容', value: Content },
  ],
})

export const closingCard = (record: WarningCloseRecord): RecordCard => ({
  title: record.create_by_name,
  icon: 'user',
  img: record.images ? record.images.split(',') : [],
  rows: [
    { label: '预警原因', value: record.tip },
    { label: '处理时间', value: timeWithAge(record.create_time) },
    { label: '处理方法', value: record.description },
  ],
})
