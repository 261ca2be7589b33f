// The payment service, where operators enter themselves, and then their projects.
import { call, type Options } from './call'
import { identity } from './identity'
import type { Endpoint } from './paths'

/** The servers' ids go back as they came. */
type Id = string | number

/** An operator of facilities, as it enters itself. Pictures are data URLs. */
export interface MerchantEntryInfo {
  merchant_id: Id
  merchant_name: string
  /** 1: a company, 2: a person. */
  merchant_type: number
  identity_number: string
  /** A person has none. */
  business_license_papers: string | null
  legal_person_papers_front: string
  legal_person_papers_back: string
  legal_person_name: string
  contact_name: string
  contact_phone: string
}

/** What has become of an entry, and why. */
interface Audited {
  audit_status: number
  audit_desc?: string
}

export interface MerchantRow extends Audited {
  merchant_id: Id
  merchant_name: string
  legal_person_name: string
  contact_name: string
  contact_phone: string
  project_count: number
  account_count: number
}

export interface ProjectRow extends Audited {
  entry_id: Id
  project_name: string
  admin_name: string | null
  admin_phone: string
  service_phone: string
}

/** One of its projects. A stored one goes back whole, with whatever else the server keeps of it. */
export interface ProjectEntryInfo {
  entry_id?: Id
  merchant_id?: Id
  project_id: string
  project_name: string
  admin_name: string | null
  admin_phone: string
  service_phone: string
  address: string
  /** Longitude and latitude, with a comma between them. */
  gps_position: string
  staff_count: number | ''
  /** As 2024-03-01T08:30:00. */
  online_time: string
  recharge_enable: number
  /** JSON text: a list of { start, end }, days as 03-01. */
  withdraw_timespan: string
  consume_scene: number
  /** Labels with commas between them. */
  business_range: string
  /** JSON text of a list of pictures; of some, a single picture as it stands. */
  permit_papers: string
}

export interface AccountRow {
  account_type: string
  account_name: string
  associated_projects: number
}

const asker = () => {
  const { userinfo } = identity().signIn
  return { uid: userinfo?.adminid, phone: userinfo?.phone }
}

/** A call that says who asks. What it is about travels as JSON text. */
function ask<In extends object, Out>(key: Endpoint, ...options: Options<Out>) {
  const send = call<{ uid?: Id; biz_model: string }, Out>(key, ...options)
  return (about: In) => send({ uid: asker().uid, biz_model: JSON.stringify(about) })
}

/** An entry that is sent in, for the audit: with the code that invited the operator, where it came by one. */
function enter<In extends object>(key: Endpoint) {
  const send = call(key)
  return (entry: In, invite_code?: string) => {
    const { uid, phone: upe } = asker()
    return send({
      uid,
      upe,
      ...(invite_code && { invite_code }),
      biz_content: '',
      biz_model: JSON.stringify(entry),
    })
  }
}

const state = { audit_status: Number }

export const GetMerchantEntryList = ask<object, { rows: MerchantRow[] }>('merchantEntryList', {
  numbers: { ...state, project_count: Number, account_count: Number },
})
export const GetMerchantEntryDetail = ask<{ merchant_id: Id }, MerchantEntryInfo & Audited>(
  'merchantEntryDetail',
  { numbers: { ...state, merchant_type: Number } },
)
export const GetProjectEntryList = ask<{ merchant_id: Id }, { rows: ProjectRow[] }>('projectEntryList', {
  numbers: state,
})
export const GetProjectEntryDetail = ask<{ entry_id: Id }, ProjectEntryInfo & Audited>('projectEntryDetail', {
  numbers: { ...state, recharge_enable: Number, consume_scene: Number },
})
const enterMerchant = enter<MerchantEntryInfo & { creator_phone?: string }>('merchantEnterInfo')
export const MerchantEnterInfo = (entry: MerchantEntryInfo, invite_code?: string) =>
  enterMerchant({ ...entry, creator_phone: asker().phone }, invite_code)
export const ProjectEnterInfo = enter<ProjectEntryInfo & { detail?: boolean; inviteCode?: string }>(
  'projectEnterInfo',
)
export const GetAccountList = ask<{ merchant_id: Id }, { rows: AccountRow[] }>('getAccountList', {
  numbers: { associated_projects: Number },
})
export const ProjectQuery = ask<{ project_id: string }, { merchant_name: string }>('projectQuery')

/** Who is invited by a code, with the entry that they may have sent in already. */
export interface Invited {
  merchant_id: Id
  merchant_name: string
  audit_status: number
  merchant_entry_info?: Partial<MerchantEntryInfo>
}
const verify = call<object, Invited>('merchantVerifyCode', {
  numbers: { ...state, merchant_type: Number },
})
export const MerchantVerifyCode = ({ invite_code }: { invite_code: string }) =>
  verify({ ...asker(), invite_code })

/** Where the template of the usage letter lies. */
const template = call<object, string>('getPromiseletterTemp')
export const GetPromiseLetterTemp = () => template({ uid: asker().uid })
