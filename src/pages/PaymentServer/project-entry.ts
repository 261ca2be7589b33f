// Converts the registration of a project between its form and the payment service, and checks it.
import type { FormPart } from '@/api/merge-with-stored'
import {
  GetProjectEntryList,
  MerchantVerifyCode,
  type ProjectEntryInfo,
  type ProjectRow,
} from '@/api/payment'
import type { Check } from '@/platform/feedback'
import type { Picture } from '@/platform/pictures'
import { dateText } from '@/utils/times'
import { toList } from '@/utils/values'

/** Days of the year, like "02-29". */
interface Period {
  start: string
  end: string
}

export const MANAGE_SCOPES = ['洗浴', '饮水', '吹风', '烘洗', '零售', '门禁', '监控', '考勤']

/** The photos of the letter of usage. Some records contain a single photo instead of a list. */
export const papersOf = ({ permit_papers }: Partial<ProjectEntryInfo>) =>
  permit_papers?.startsWith('[') ? toList<string>(permit_papers) : permit_papers ? [permit_papers] : []

/** "longitude,latitude", or an empty text if the stored position is invalid. */
const pointOf = ({ gps_position }: Partial<ProjectEntryInfo>) =>
  gps_position && /^-?\d+(\.\d+)?,-?\d+(\.\d+)?$/.test(gps_position) ? gps_position : ''

/** The data of the form, for a new registration or a stored one. */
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

export const parts: FormPart<ProjectForm>[] = [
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

/**
 * Converts the form for the server. A stored registration has to be sent back with all its fields, including those that
 * aren't in the form. `permit_papers` are the photos of the form as JSON text.
 */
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
  // Without any periods in the form, keep the stored text. It may have a format that the app can't read.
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

const searchFields = ['project_name', 'admin_name', 'admin_phone', 'service_phone'] as const

/**
 * For `once`: returns the ids of the projects that the company has registered with the same names and phone numbers.
 * The company is given by its id or its invitation code.
 */
export async function findProjects({
  merchantId,
  inviteCode,
  ...searchValues
}: Pick<ProjectRow, (typeof searchFields)[number]> & { merchantId: string; inviteCode: string }) {
  const merchant_id = merchantId || (await MerchantVerifyCode({ invite_code: inviteCode })).merchant_id
  return toList<ProjectRow>(await GetProjectEntryList({ merchant_id }))
    .filter(row => searchFields.every(field => row[field] === searchValues[field]))
    .map(({ entry_id }) => entry_id)
}
