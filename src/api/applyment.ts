// Applications for taking payments: drafts and pictures, the audit, and the lists of banks and places to choose from. A
// filed application is identified by its number, a draft by its applicant.
import { toList, toRecord } from '@/utils/values'
import { call, SHORT_TIMEOUT, type Paging } from './call'

/**
 * The project that applies, and its legal form. "2": company, "3": institution, "4": sole trader, "2401": micro
 * business.
 */
export interface Applicant {
  project_id: string
  project_name: string
  organization_type: string
}

type TextField =
  | 'store_name'
  | 'merchant_shortname'
  | 'contact_name'
  | 'contact_id_doc_type'
  | 'contact_id_card_number'
  | 'contact_id_doc_period_begin'
  | 'contact_id_doc_period_end'
  | 'mobile_phone'
  | 'contact_email'
  | 'finance_institution'
  | 'finance_type'
  | 'id_doc_type'
  | 'cert_type'
  | 'business_license_number'
  | 'merchant_name'
  | 'legal_person'
  | 'company_address'
  | 'business_time_start'
  | 'business_time_end'
  | 'id_card_name'
  | 'id_card_number'
  | 'id_card_address'
  | 'id_card_valid_time_begin'
  | 'id_card_valid_time'
  | 'owner'
  | 'ubo_id_doc_type'
  | 'ubo_id_doc_name'
  | 'ubo_id_doc_number'
  | 'ubo_id_doc_address'
  | 'ubo_id_doc_period_begin'
  | 'ubo_id_doc_period_end'
  | 'id_holder_type'
  | 'account_bank'
  | 'account_name'
  | 'bank_address_code'
  | 'bank_branch_id'
  | 'bank_name'
  | 'account_number'
  | 'business_addition_desc'

/**
 * The fields of an application. Booleans are "true" and "false", dates look like 2030-04-01, and "长期" means that
 * something doesn't expire.
 */
export interface MerchantShipment extends Record<TextField, string> {
  /** 65: the legal representative, 66: an authorised person. */
  contact_type: number
  /** 74: a company account, 75: a personal account. */
  bank_account_type: number
}

export type PictureSlot =
  | 'contact_id_doc_copy_path'
  | 'contact_id_doc_copy_back_path'
  | 'business_authorization_letter_path'
  | 'finance_license_pics_path'
  | 'business_license_copy_path'
  | 'id_card_copy_path'
  | 'id_card_national_path'
  | 'ubo_id_doc_copy_path'
  | 'ubo_id_doc_copy_back_path'
  | 'authorize_letter_copy_path'
  | 'business_addition_pics_path'
  | `qualifications_path${'' | 2 | 3 | 4 | 5}`

/** An application as stored on the server, with the URLs of its pictures. Fields that were never saved are missing. */
export interface StoredShipment extends Partial<MerchantShipment & Record<PictureSlot, string>> {
  /** The start and end of the business licence, as JSON text. */
  business_time?: string
  /** Has the same meaning as `id_card_valid_time`. */
  id_card_valid_time_end?: string
}

/** Creates a draft unless there is one. Nothing can be saved before that. */
export const CreateMerchantShipment = call<Applicant>('createMerchantShipment', { timeout: SHORT_TIMEOUT })
export const GetSingleMerchantShipment = call<{ out_request_no: string }, StoredShipment>(
  'getSingleMerchantShipment',
  { numbers: { contact_type: Number, bank_account_type: Number }, timeout: SHORT_TIMEOUT },
)
type Fields = Applicant & Partial<Record<keyof MerchantShipment, string | number>>
/** Saves some fields of the draft. Saving twice does no harm, so the timeout is short. */
const save = call<Fields & { is_submit: 'false' }>('submit', { timeout: SHORT_TIMEOUT })
export const SaveFields = (fields: Fields) => save({ ...fields, is_submit: 'false' })
/** Files the application with everything that was saved. */
const file = call<Fields & { is_submit: 'true' }, { out_request_no: string } | true>('submit')
export const SubmitMerchantShipment = (fields: Fields) => file({ ...fields, is_submit: 'true' })
/** `file` is a picture as Base64, without the prefix of a data URL. */
export const UploadImg = call<Applicant & { file: string; desc: PictureSlot }>('uploadImg')

export interface ApplymentHistoryRow {
  out_request_no: string
  created_time: string
  organization_type: string
  /** 1: filed, 2: being audited. Anything else: a draft. */
  submit_status: number
}
export const GetMerchantShipmentsHistoryList = call<{ project_id: string }, ApplymentHistoryRow[]>(
  'getMerchantShipmentsHistoryList',
  { numbers: { submit_status: Number } },
)

export interface ApplymentState {
  applyment_state_desc: string
  /** A list of { reject_reason } as JSON text, or empty. */
  audit_detail?: string
}
export const GetApplyments = call<{ out_request_no: string }, ApplymentState>('applyments')

/** The responses with lists to choose from. The list is in a field of the response. */
interface ListReply<Row> {
  data: Row[]
  total_count: number
}
const countOptions = { numbers: { total_count: Number } }

const pageOf = <Row>(reply: ListReply<Row>) => {
  const { data, total_count } = toRecord<ListReply<Row>>(reply)
  return { rows: toList<Row>(data), total_count }
}

export interface ApplymentBankRow {
  account_bank: string
  /** The name of the bank that goes into the application. */
  bank_alias: string
  /** The code for loading the bank's branches. */
  bank_alias_code: string
  /** "true" if the application must also name a branch. */
  need_bank_branch: string
}
export const requestBanks = call<{ name: string; service_type: 1 | 2 } & Paging, ListReply<ApplymentBankRow>>(
  'getPersonalBanking',
  countOptions,
)
/** Banks for personal accounts (1) or company accounts (2), found by a part of their name. */
export const GetPersonalBanking = (query: Parameters<typeof requestBanks>[0]) =>
  requestBanks(query).then(pageOf)

export interface ApplymentBranchRow {
  /** The official number of the branch. */
  bank_branch_id: string
  bank_branch_name: string
}
export const requestBranches = call<
  { bank_alias_code: string; city_code: string; offset: number; limit: number },
  ListReply<ApplymentBranchRow>
>('getBankAlias', countOptions)
/** The branches of a bank in a city. */
export const GetBankAlias = ({
  page_index,
  page_size,
  ...place
}: { bank_alias_code: string; city_code: string } & Paging) =>
  requestBranches({ ...place, offset: (page_index - 1) * page_size, limit: page_size }).then(pageOf)

export interface ProvinceRow {
  province_name: string
  province_code: string
}
export const requestProvinces = call<object, { data: ProvinceRow[] }>('getProvince')
export const GetProvince = () => requestProvinces().then(({ data }) => toList<ProvinceRow>(data))

export interface CityRow {
  city_name: string
  city_code: string
}
export const requestCities = call<{ city: string }, { data: CityRow[] }>('getCity')
/** The cities of a province, by the province's code. */
export const GetCity = (query: { city: string }) =>
  requestCities(query).then(({ data }) => toList<CityRow>(data))
