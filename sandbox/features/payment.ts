// The payment service, where operators register companies, and then their projects. Operators only see their own
// registrations.
import type {
  GetAccountList,
  GetMerchantEntryDetail,
  GetMerchantEntryList,
  GetProjectEntryDetail,
  GetProjectEntryList,
  GetPromiseLetterTemp,
  MerchantVerifyCode,
  ProjectQuery,
} from '../../src/api/payment'
import type { Endpoint } from '../../src/api/paths'
import { answer, type AppCall, type Call, type ServerResponse } from '../answer'
import { adminId, isEmpty, operators, type Project } from '../data'
import { phone, record, text, type Field, type Fields, type Values } from '../fields'
import { letterPath } from '../letter-template'
import { refuse } from '../protocol'
import { invitedBy, merchantsOf, type Merchant } from './merchants'

/**
 * The index is `project_id % 3`, so project 7 gets the second company. The divisor has to change
 * with the length of this list.
 */
const companies = ['滨江水务有限公司', '清源校园服务有限公司', '暖心生活科技']
/** The company that runs a project. */
export const merchantOf = ({ project_id }: Project) => companies[project_id % 3]

/** Reads a field from JSON text. */
export function json<T>(field: Field<T>): Field<T> {
  // Wraps a field in a new one, so it can be nested: a record read from JSON text can itself
  // contain fields with JSON text.
  return value => {
    try {
      return field(JSON.parse(String(value)))
    } catch (error) {
      // Malformed text counts as an invalid value, which fields report as undefined. A missing
      // value becomes the text 'undefined' and ends up here too. Other errors are passed on, so
      // that they aren't mistaken for bad input.
      if (error instanceof SyntaxError) return undefined
      throw error
    }
  }
}

export type PaymentCall = Pick<Call, 'projects'> & { operator?: Call['operator']; fields: { uid: string } }

/**
 * Returns the operator who is calling, and their companies. Operators without a project can only be identified by the
 * `uid`.
 */
export function callerOf({ operator, fields, projects }: PaymentCall) {
  const caller = operator ?? operators.find(each => adminId(each) === fields.uid)
  // The `uid` is also compared if the operator is already known, so nobody can call with the `uid`
  // of someone else.
  if (!caller || adminId(caller) !== fields.uid) return refuse('error_permission_denied', 'uid is unknown')
  return { operator: caller, merchants: merchantsOf(caller, projects) }
}

/** Defines the answer of an endpoint whose fields are sent as JSON text. */
const answerJson =
  <C extends AppCall>() =>
  <F extends Fields>(
    key: Endpoint,
    fields: F,
    reply: (query: Values<F>, merchants: Merchant[]) => ServerResponse<C>,
  ) =>
    answer<C>()(key, { uid: text, biz_model: json(record(fields)) }, call =>
      reply(call.fields.biz_model, callerOf(call).merchants),
    )

/**
 * Searches just the given companies. With the list from `callerOf`, the company of another
 * operator is refused like one that doesn't exist.
 */
export const merchantById = (merchants: Merchant[], id: string) =>
  merchants.find(({ merchant_id }) => merchant_id === id) ?? refuse('merchant not exists')

/** If a list is empty, the response doesn't contain it. */
const list = <Row>(rows: Row[]) => ({ rows: rows.length ? rows : undefined })

answer<typeof ProjectQuery>()(
  'projectQuery',
  { uid: text, biz_model: json(record({ project_id: text })) },
  call => {
    // Called for its check of the `uid`; the result isn't needed.
    callerOf(call)
    const { project_id } = call.fields.biz_model
    const project = call.projects.find(({ projectappid }) => projectappid === project_id)
    // A project that is empty gets the same refusal as an unknown one.
    if (!project || isEmpty(project)) return refuse('项目不存在')
    return { merchant_name: merchantOf(project), business: '孙经理' }
  },
)

// Replaces the nested lists by their lengths and picks three values from the papers, which keeps
// the pictures out of the list.
answerJson<typeof GetMerchantEntryList>()('merchantEntryList', {}, (_, merchants) =>
  list(
    merchants.map(({ papers, projects, accounts, ...merchant }) => ({
      ...merchant,
      legal_person_name: papers.legal_person_name,
      contact_name: papers.contact_name,
      contact_phone: papers.contact_phone,
      project_count: projects.length,
      account_count: accounts.length,
    })),
  ),
)
answerJson<typeof GetMerchantEntryDetail>()(
  'merchantEntryDetail',
  { merchant_id: text },
  ({ merchant_id }, merchants) => {
    // The papers are stored as a nested object but returned on the top level, with the names under
    // which they were submitted.
    const { projects: _, accounts: __, papers, ...merchant } = merchantById(merchants, merchant_id)
    return { ...merchant, ...papers }
  },
)
answerJson<typeof GetAccountList>()('getAccountList', { merchant_id: text }, ({ merchant_id }, merchants) =>
  list(merchantById(merchants, merchant_id).accounts),
)
// Names the fields one by one, so that the permit pictures and time spans are left to
// `projectEntryDetail`.
answerJson<typeof GetProjectEntryList>()(
  'projectEntryList',
  { merchant_id: text },
  ({ merchant_id }, merchants) =>
    list(
      merchantById(merchants, merchant_id).projects.map(
        ({ entry_id, project_name, admin_name, admin_phone, service_phone, audit_status, audit_desc }) => ({
          entry_id,
          project_name,
          admin_name,
          admin_phone,
          service_phone,
          audit_status,
          audit_desc,
        }),
      ),
    ),
)
// The request names no company, so the entries of all companies of the caller are searched. An
// entry outside of them is refused as missing.
answerJson<typeof GetProjectEntryDetail>()(
  'projectEntryDetail',
  { entry_id: text },
  ({ entry_id }, merchants) =>
    merchants.flatMap(({ projects }) => projects).find(entry => entry.entry_id === entry_id) ??
    refuse('入驻信息不存在'),
)

// Lets an operator look up the company behind an invitation code. The fields are sent directly
// here, not as JSON text, hence `answer` instead of `answerJson`.
answer<typeof MerchantVerifyCode>()('merchantVerifyCode', { uid: text, phone, invite_code: text }, call => {
  const { operator, merchants } = callerOf(call)
  if (call.fields.phone !== operator.phone) refuse('error_args', 'phone is not that of the operator')
  const invited = invitedBy(call.fields.invite_code, operator, merchants)
  if (!invited) return refuse('code invalid')
  const { merchant_id, merchant_name, audit_status, papers } = invited
  // A company without papers is still returned with its id, name and status, but without entry
  // details.
  const merchant_entry_info = papers && { merchant_id, merchant_name, ...papers }
  return { merchant_id, merchant_name, audit_status, merchant_entry_info }
})
// The `uid` is checked although the letter is the same for each caller.
answer<typeof GetPromiseLetterTemp>()('getPromiseletterTemp', { uid: text }, call => {
  callerOf(call)
  return call.origin + letterPath
})
