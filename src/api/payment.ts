// The payment service, where operating companies register themselves and then their projects.
import { call, type Options } from './call'
import { identity } from './identity'
import type { Endpoint } from './paths'

/** Ids are sent back with the type in which they were received. */
type Id = string | number

/** The registration of an operating company. Pictures are data URLs. */
export interface MerchantEntryInfo {
  merchant_id: Id
  merchant_name: string
  /** 1: a company, 2: an individual. */
  merchant_type: number
  identity_number: string
  /** Null for individuals. */
  business_license_papers: string | null
  legal_person_papers_front: string
  legal_person_papers_back: string
  legal_person_name: string
  contact_name: string
  contact_phone: string
}

/** The result of the audit, and the reason. */
interface AuditResult {
  audit_status: number
  audit_desc?: string
}

export interface MerchantRow extends AuditResult {
  merchant_id: Id
  merchant_name: string
  legal_person_name: string
  contact_name: string
  contact_phone: string
  project_count: number
  account_count: number
}

export interface ProjectRow extends AuditResult {
  entry_id: Id
  project_name: string
  admin_name: string | null
  admin_phone: string
  service_phone: string
}

/**
 * The registration of a project. Send a stored one back with all its fields, including those that are not listed here.
 */
export interface ProjectEntryInfo {
  entry_id?: Id
  merchant_id?: Id
  project_id: string
  project_name: string
  admin_name: string | null
  admin_phone: string
  service_phone: string
  address: string
  /** "longitude,latitude" */
  gps_position: string
  staff_count: number | ''
  /** Like "2024-03-01T08:30:00". */
  online_time: string
  recharge_enable: number
  /** A list of { start, end } as JSON text, with dates like "03-01". */
  withdraw_timespan: string
  consume_scene: number
  /** Labels, separated by commas. */
  business_range: string
  /** A list of pictures as JSON text. Some records contain a single picture instead. */
  permit_papers: string
}

export interface AccountRow {
  account_type: string
  account_name: string
  associated_projects: number
}

const currentOperator = () => {
  const { userinfo } = identity().signIn
  return { uid: userinfo?.adminid, phone: userinfo?.phone }
}

/** Defines a call that tells the service who is calling. The content is sent as JSON text. */
function paymentCall<In extends object, Out>(key: Endpoint, ...options: Options<Out>) {
  const send = call<{ uid?: Id; biz_model: string }, Out>(key, ...options)
  return (content: In) => send({ uid: currentOperator().uid, biz_model: JSON.stringify(content) })
}

/**
 * Defines a call that submits a registration for the audit. If the operator was invited, it includes the invitation
 * code.
 */
function registrationCall<In extends object>(key: Endpoint) {
  const send = call(key)
  return (entry: In, invite_code?: string) => {
    const { uid, phone: upe } = currentOperator()
    return send({
      uid,
      upe,
      ...(invite_code && { invite_code }),
      biz_content: '',
      biz_model: JSON.stringify(entry),
    })
  }
}

const auditNumbers = { audit_status: Number }

export const GetMerchantEntryList = paymentCall<object, { rows: MerchantRow[] }>('merchantEntryList', {
  numbers: { ...auditNumbers, project_count: Number, account_count: Number },
})
export const GetMerchantEntryDetail = paymentCall<{ merchant_id: Id }, MerchantEntryInfo & AuditResult>(
  'merchantEntryDetail',
  { numbers: { ...auditNumbers, merchant_type: Number } },
)
export const GetProjectEntryList = paymentCall<{ merchant_id: Id }, { rows: ProjectRow[] }>(
  'projectEntryList',
  {
    numbers: auditNumbers,
  },
)
export const GetProjectEntryDetail = paymentCall<{ entry_id: Id }, ProjectEntryInfo & AuditResult>(
  'projectEntryDetail',
  {
    numbers: { ...auditNumbers, recharge_enable: Number, consume_scene: Number },
  },
)
const enterMerchant = registrationCall<MerchantEntryInfo & { creator_phone?: string }>('merchantEnterInfo')
export const MerchantEnterInfo = (entry: MerchantEntryInfo, invite_code?: string) =>
  enterMerchant({ ...entry, creator_phone: currentOperator().phone }, invite_code)
export const ProjectEnterInfo = registrationCall<
  ProjectEntryInfo & { detail?: boolean; inviteCode?: string }
>('projectEnterInfo')
export const GetAccountList = paymentCall<{ merchant_id: Id }, { rows: AccountRow[] }>('getAccountList', {
  numbers: { associated_projects: Number },
})
export const ProjectQuery = paymentCall<{ project_id: string }, { merchant_name: string }>('projectQuery')

/** Who was invited with a code, and their registration if they have submitted one. */
export interface Invited {
  merchant_id: Id
  merchant_name: string
  audit_status: number
  merchant_entry_info?: Partial<MerchantEntryInfo>
}
const requestInvitation = call<object, Invited>('merchantVerifyCode', {
  numbers: { ...auditNumbers, merchant_type: Number },
})
export const MerchantVerifyCode = ({ invite_code }: { invite_code: string }) =>
  requestInvitation({ ...currentOperator(), invite_code })

/** The URL of the template for the letter of usage. */
const requestTemplate = call<object, string>('getPromiseletterTemp')
export const GetPromiseLetterTemp = () => requestTemplate({ uid: currentOperator().uid })
