// Submitting the registrations of companies and projects to the payment service.
import type { MerchantEnterInfo, ProjectEnterInfo } from '../../src/api/payment'
import { answer } from '../answer'
import {
  bit,
  flag,
  integer,
  listOf,
  matching,
  oneOf,
  optional,
  orNull,
  phone,
  record,
  text,
  type Field,
  type Values,
} from '../fields'
import { refuse } from '../protocol'
import { daysAgo, guid } from '../seed'
import { invitedBy } from './merchants'
import { callerOf, json, merchantById, type PaymentCall } from './payment'

/**
 * Without anchors, and with the `s` flag that lets the dot match line breaks, one character of any
 * kind is enough.
 */
const nonEmptyText = matching(/./s)
const picture = matching(/^data:image\/[a-z+]+;base64,[\w+/]+=*$/)
/**
 * Accepts one to five pictures. A list of none or of six gives undefined, just like a list with an
 * invalid picture.
 */
const pictures: Field<string[]> = value => {
  const all = listOf(picture)(value)
  return all?.length && all.length < 6 ? all : undefined
}
/**
 * Month and day with two digits each and no year: `09-01` matches, `9-1` and `13-01` don't.
 */
const day = matching(/^(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/)

const submitter = { uid: text, upe: phone, invite_code: optional(nonEmptyText), biz_content: oneOf('') }

/** Returns the operator who submits a registration, and the company that their invitation code belongs to. */
function submitterOf(call: PaymentCall & { fields: { upe: string; invite_code?: string } }) {
  const { operator, merchants } = callerOf(call)
  const { upe, invite_code } = call.fields
  if (upe !== operator.phone) refuse('error_args', 'upe is not the phone of the operator')
  const invitedMerchant = invite_code === undefined ? undefined : invitedBy(invite_code, operator, merchants)
  // A missing code is fine and leaves `invitedMerchant` undefined. A code that was sent must lead
  // to a company.
  if (invite_code !== undefined && !invitedMerchant) refuse('code invalid')
  return { operator, merchants, invitedMerchant }
}

/**
 * Status 1 is outside the closed states 2 and 3, so a registration can be sent again while it
 * waits. Users copy these properties and don't keep the object itself.
 */
const awaitingAudit = { audit_status: 1, audit_desc: '' }

/** Rejects changes of a registration that is being audited (2) or was approved (3). */
function refuseClosed({ audit_status }: { audit_status: number }) {
  if (audit_status === 2 || audit_status === 3) refuse('当前状态不允许修改')
}

const merchantEntry = record({
  merchant_id: text,
  merchant_name: nonEmptyText,
  merchant_type: integer,
  identity_number: nonEmptyText,
  business_license_papers: orNull(picture),
  legal_person_papers_front: picture,
  legal_person_papers_back: picture,
  legal_person_name: nonEmptyText,
  contact_name: nonEmptyText,
  contact_phone: nonEmptyText,
  creator_phone: phone,
})

answer<typeof MerchantEnterInfo>()(
  'merchantEnterInfo',
  { ...submitter, biz_model: json(merchantEntry) },
  call => {
    const { merchants, invitedMerchant } = submitterOf(call)
    // Whatever isn't taken out here is stored together as `papers`, so a new field of
    // `merchantEntry` ends up there without further changes.
    const { merchant_id, merchant_name, creator_phone, ...papers } = call.fields.biz_model
    if (creator_phone !== call.fields.upe)
      refuse('error_args', 'creator_phone is not the phone of the operator')
    // Both sides are booleans that must agree. Type 1 with null compares true with false and is
    // refused, and so is type 2 with a picture.
    if ((papers.merchant_type === 1) !== !!papers.business_license_papers)
      refuse('error_args', 'a company has a business licence, a person none')
    if (invitedMerchant && merchant_id !== invitedMerchant.merchant_id)
      refuse('error_args', 'merchant_id is not the invited one')
    // The invited company is used directly, because `merchants` need not contain it yet. An empty
    // `merchant_id` means a new company.
    const storedMerchant = merchant_id ? (invitedMerchant ?? merchantById(merchants, merchant_id)) : undefined
    const merchant = storedMerchant ?? {
      merchant_id: guid('merchant', `${Date.now()}`),
      projects: [],
      accounts: [],
    }
    // This has to run before the assignment below, which sets the status to 1 and would hide a
    // closed state.
    if (storedMerchant) refuseClosed(storedMerchant)
    // Changes the stored object in place, so the company keeps its id, projects and accounts. The
    // papers are replaced as a whole.
    const savedMerchant = Object.assign(merchant, awaitingAudit, { merchant_name, papers })
    if (!merchants.includes(savedMerchant)) merchants.unshift(savedMerchant)
  },
)

/**
 * Used twice in the pattern of `business_range`, for the first item and for those after a comma:
 * `零售,门禁` matches, `零售,` doesn't.
 */
const businesses = '洗浴|饮水|吹风|烘洗|零售|门禁|监控|考勤'
const projectEntry = {
  project_id: text,
  project_name: nonEmptyText,
  admin_name: nonEmptyText,
  admin_phone: nonEmptyText,
  service_phone: nonEmptyText,
  address: nonEmptyText,
  gps_position: matching(/^\d+(\.\d+)?,\d+(\.\d+)?$/),
  staff_count: integer,
  online_time: matching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d$/),
  recharge_enable: bit,
  withdraw_timespan: json(listOf(record({ start: day, end: day }))),
  consume_scene: integer,
  business_range: matching(new RegExp(`^(${businesses})(,(${businesses}))*$`)),
  permit_papers: json(pictures),
  merchant_id: optional(text),
}
const newProject = record({ ...projectEntry, detail: flag, inviteCode: optional(nonEmptyText) })
/** A stored project is sent back with all its fields, including those that the service has added. */
const storedProject = record({
  ...projectEntry,
  entry_id: nonEmptyText,
  audit_status: integer,
  audit_desc: text,
  create_time: text,
})
type SentProject = Values<typeof projectEntry> & { entry_id?: string; detail?: boolean; inviteCode?: string }
/**
 * The presence of the key decides, not its value. Null has to be excluded first, since its
 * `typeof` is also 'object' and `in` would throw on it.
 */
const newOrStoredProject: Field<SentProject> = value =>
  value && typeof value === 'object' && 'entry_id' in value ? storedProject(value) : newProject(value)

answer<typeof ProjectEnterInfo>()(
  'projectEnterInfo',
  { ...submitter, biz_model: json(newOrStoredProject) },
  call => {
    const { merchants, invitedMerchant } = submitterOf(call)
    const { entry_id, detail: _, inviteCode: __, ...fields } = call.fields.biz_model
    // A sent `merchant_id` takes precedence over that of the invitation. Either way `merchantById`
    // refuses a company that isn't in the operator's list.
    const { merchant_id = invitedMerchant?.merchant_id ?? '', withdraw_timespan, permit_papers } = fields
    const { projects } = merchantById(merchants, merchant_id)
    const index = projects.findIndex(entry => entry.entry_id === entry_id)
    if (entry_id && index < 0) refuse('入驻信息不存在')
    // Looks at the status of the stored entry, not at the `audit_status` that the client sent
    // along.
    if (entry_id) refuseClosed(projects[index])
    // The order matters: a stored project brings its own `create_time`, which replaces today's,
    // while `awaitingAudit` comes after the sent fields and overrides their audit state. The time
    // spans and papers were parsed for checking and are stored as JSON text again.
    const entry = {
      create_time: daysAgo(0),
      ...fields,
      ...awaitingAudit,
      entry_id: entry_id ?? guid('project entry', `${Date.now()}`),
      merchant_id,
      withdraw_timespan: JSON.stringify(withdraw_timespan),
      permit_papers: JSON.stringify(permit_papers),
    }
    // An edited entry keeps its position, a new one goes to the front.
    if (entry_id) projects[index] = entry
    else projects.unshift(entry)
  },
)
