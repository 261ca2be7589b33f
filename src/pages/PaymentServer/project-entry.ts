// A project's entry, as its form holds it and as the payment service keeps it.
import {
  GetProjectEntryList,
  MerchantVerifyCode,
  type ProjectEntryInfo,
  type ProjectRow,
} from '@/api/payment'
import type { Part } from '@/api/rebase'
import type { Check } from '@/platform/feedback'
import type { Picture } from '@/platform/pictures'
import { dateText } from '@/utils/times'
import { toList } from '@/utils/values'

/** Days of the year, as "02-29". */
interface Period {
  start: string
  end: string
}

export const MANAGE_SCOPES = ['洗浴', '饮水', '吹风', '烘洗', '零售', '门禁', '监控', '考勤']

/** The pictures of the usage letter. Some entries hold a single one, without a list around it. */
export const papersOf = ({ permit_papers }: Partial<ProjectEntryInfo>) =>
  permit_papers?.startsWith('[') ? toList<string>(permit_papers) : permit_papers ? [permit_papers] : []

/** Longitude, a comma and latitude, or nothing. */
const pointOf = ({ gps_position }: Partial<ProjectEntryInfo>) =>
  gps_position && /^-?\d+(\.\d+)?,-?\d+(\.\d+)?$/.test(gps_position) ? gps_position : ''

/** What the operator fills in: of a new entry, or of one that is stored. */
export const toForm = (entry: Partial<ProjectEntryInfo> = {}) => ({
  project_name: entry.project_name ?? '',
  admin_name: entry.admin_name ?? '',
  admin_phone: entry.admin_phone ?? '',
  service_phone: entry.service_phone ?? '',
  address: entry.address ?? '',
  gps_position: pointOf(entry),
  recharge_enable: entry.recharge_enable ?? 0,
  staff_count: entry.staff_count ?? '',
  online_time: entry.online_time?.replace('T', ' ') ?? dateText(Date.now(), true),
  periods: entry.withdraw_timespan
    ? toList<Period>(entry.withdraw_timespan)
    : [{ start: '01-01', end: '01-01' }],
  scopes: (entry.business_range ?? '').split(',').filter(Boolean),
  papers: papersOf(entry).map((url): Picture => ({ url })),
})
export type ProjectForm = ReturnType<typeof toForm>

export const parts: Part<ProjectForm>[] = [
  ['项目名称', 'project_name'],
  ['超级管理员姓名', 'admin_name'],
  ['联系人电话', 'admin_phone'],
  ['客服电话', 'service_phone'],
  ['项目地址', 'address', 'gps_position'],
  ['储值消费', 'recharge_enable', 'periods'],
  ['经营范围', 'scopes'],
  ['预计用户数量', 'staff_count'],
  ['预计上线时间', 'online_time'],
  ['使用函', 'papers'],
]

/** What is sent: a stored entry goes back whole. `permit_papers` are the form's pictures, ready to be sent. */
export const toEntry = (
  { periods, scopes, staff_count, online_time, ...fields }: Omit<ProjectForm, 'papers'>,
  permit_papers: string,
  stored?: ProjectEntryInfo,
): ProjectEntryInfo => ({
  project_id: '',
  consume_scene: 0,
  ...stored,
  ...fields,
  staff_count: Number(staff_count),
  online_time: online_time.replace(' ', 'T'),
  // What doesn't read as a list stays as it came.
  withdraw_timespan: periods.length ? JSON.stringify(periods) : (stored?.withdraw_timespan ?? ''),
  business_range: scopes.join(),
  permit_papers,
})

export const checksOf = (form: ProjectForm): Check[] => [
  [form.project_name, '项目名称不能为空'],
  [form.admin_name, '超级管理员姓名不能为空'],
  [form.admin_phone, '联系人电话不能为空'],
  [form.service_phone, '客服电话不能为空'],
  [form.scopes.length, '至少选择一个经营范围'],
  [form.staff_count !== '', '预计用户数量不能为空'],
  [/^\d+$/.test(`${form.staff_count}`), '请输入用户数量'],
  [form.online_time, '请选择预计上线时间'],
  [form.papers.length, '请上传Brellin平台使用函'],
  [form.address, '项目地址不能为空'],
  [form.gps_position, '定位信息错误，请重新获取位置'],
]

const told = ['project_name', 'admin_name', 'admin_phone', 'service_phone'] as const

/** The ids of an operator's projects that were entered alike. The operator is known by its id, or by its code. */
export async function findProjects({
  merchantId,
  inviteCode,
  ...sent
}: Pick<ProjectRow, (typeof told)[number]> & { merchantId: string; inviteCode: string }) {
  const merchant_id = merchantId || (await MerchantVerifyCode({ invite_code: inviteCode })).merchant_id
  return toList<ProjectRow>(await GetProjectEntryList({ merchant_id }))
    .filter(row => told.every(field => row[field] === sent[field]))
    .map(({ entry_id }) => entry_id)
}
