// The data of the form for registering an operating company: its fields, its checks, and what is stored already.
import type { FormPart } from '@/api/merge-with-stored'
import {
  GetMerchantEntryDetail,
  GetMerchantEntryList,
  MerchantVerifyCode,
  type Invited,
  type MerchantEntryInfo,
  type MerchantRow,
} from '@/api/payment'
import type { Check } from '@/platform/feedback'
import type { Picture } from '@/platform/pictures'
import { options, type Table } from '@/utils/options'
import { toList } from '@/utils/values'
import { isClosed } from './audit'

export const EnumMerchantType: Table = { 1: '企业', 2: '个人' }
export const merchantTypes = options(EnumMerchantType)
export const COMPANY = 1

export const nameFields = [
  {
    field: 'merchant_name',
    label: '运营商名称',
    placeholder: '请输入企业或个人名称',
    note: '(指拥有对项目的运营权限的公司、单位或个人名称)',
    long: true,
    message: '运营商名称不能为空',
  },
  { field: 'legal_person_name', label: '法人姓名', message: '法人人姓名不能为空' },
  { field: 'contact_name', label: '联系人姓名', message: '联系人姓名不能为空' },
  { field: 'contact_phone', label: '联系人电话', message: '联系人电话不能为空' },
] as const
/** The number of the business licence or ID card. The form shows it with their photos, not with the names. */
export const identityField = {
  field: 'identity_number',
  label: '证件号',
  note: '(企业用户填营业执照号，个人填身份证号)',
  message: '证件号不能为空',
} as const

/** The text fields, in the order in which they are checked. */
export const textFields = [...nameFields, identityField]

export const licence = {
  field: 'business_license_papers',
  label: '营业执照',
  prompt: '上传营业执照',
  message: '请上传营业执照~',
} as const
export const idCard = [
  {
    field: 'legal_person_papers_front',
    label: '身份证人像面',
    prompt: '上传人像面',
    message: '请上传身份证人像面照片',
  },
  {
    field: 'legal_person_papers_back',
    label: '身份证国徽面',
    prompt: '上传国徽面',
    message: '请上传身份证国徽面照片',
  },
] as const

/** The required photos. Only a company has a business licence. */
export const papersOf = (type: number) => (type === COMPANY ? [licence, ...idCard] : idCard)

type Paper = (typeof licence | (typeof idCard)[number])['field']
export type MerchantForm = Omit<MerchantEntryInfo, Paper> & Record<Paper, Picture[]>

/** A stored picture is a data URL, and is sent back unchanged. */
const toPictures = (text?: string | null) => (text ? [{ url: text }] : [])

export const toForm = ({ entry }: Registration = { entry: {} }): MerchantForm => ({
  merchant_id: entry.merchant_id ?? '',
  merchant_type: entry.merchant_type ?? COMPANY,
  merchant_name: entry.merchant_name ?? '',
  legal_person_name: entry.legal_person_name ?? '',
  contact_name: entry.contact_name ?? '',
  contact_phone: entry.contact_phone ?? '',
  identity_number: entry.identity_number ?? '',
  business_license_papers: toPictures(entry.business_license_papers),
  legal_person_papers_front: toPictures(entry.legal_person_papers_front),
  legal_person_papers_back: toPictures(entry.legal_person_papers_back),
})

export const parts: FormPart<MerchantForm>[] = [
  ...textFields.map(({ field, label }): FormPart<MerchantForm> => [label, field]),
  ['运营商类型、营业执照', 'merchant_type', licence.field],
  ['法人证件', ...idCard.map(({ field }) => field)],
]
/** The form as the server will store it: individuals have no business licence. */
export const asStored = (form: MerchantForm): MerchantForm =>
  form.merchant_type === COMPANY ? form : { ...form, [licence.field]: [] }

export const checks = (form: MerchantForm): Check[] => [
  ...textFields.map(({ field, message }): Check => [form[field], message]),
  ...papersOf(form.merchant_type).map(({ field, message }): Check => [form[field].length, message]),
]

/** The registration of an operating company, as far as the payment service has one. */
export interface Registration {
  entry: Partial<MerchantEntryInfo>
  isNew?: boolean
  /** The registration can only be viewed. */
  isClosed?: boolean
  audit_status?: number
  audit_desc?: string
}

function toRegistration({ merchant_entry_info, audit_status, ...company }: Invited): Registration {
  if (!merchant_entry_info) return { entry: company, isNew: true }
  return { entry: { ...merchant_entry_info, ...company }, isClosed: isClosed(audit_status) }
}

export async function loadRegistration(merchantId: string, inviteCode: string): Promise<Registration> {
  if (merchantId) {
    const { audit_status, audit_desc, ...entry } = await GetMerchantEntryDetail({ merchant_id: merchantId })
    // If it is opened from the list, a registration that is waiting for its audit (1) can't be edited, either. The
    // invitation code still allows that.
    return { entry, isClosed: [1, 2, 3].includes(audit_status), audit_status, audit_desc }
  }
  return inviteCode
    ? toRegistration(await MerchantVerifyCode({ invite_code: inviteCode }))
    : { entry: { merchant_id: '' }, isNew: true }
}

type SearchFields = Pick<MerchantRow, (typeof nameFields)[number]['field']>

/** For `once`: returns the ids of the companies that were registered with the same names and phone number. */
export const findMerchants = async (fields: SearchFields) =>
  toList<MerchantRow>(await GetMerchantEntryList({}))
    .filter(row => nameFields.every(({ field }) => row[field] === fields[field]))
    .map(({ merchant_id }) => merchant_id)
