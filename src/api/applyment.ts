// The application that lets a project take payments: its drafts and pictures, the audit, and the banks and places to
// choose from. The server tells applications apart by their number, and those that are still written by their subject.
import { toList, toRecord } from '@/utils/values'
import { call, SOON, type Paging } from './call'

/** The project that applies, and what it is in law: "2" a company, "3" an institution, "4" one person's, "2401" micro. */
export interface Applicant {
  project_id: string
  project_name: string
  organization_type: string
}

type Text =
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

/** What an application says. Flags are "true" and "false", days as 2030-04-01; what never ends, ends "长期". */
export interface MerchantShipment extends Record<Text, string> {
  /** 65: the legal person, 66: somebody who acts for them. */
  contact_type: number
  /** 74: a company's account, 75: a person's. */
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

/** As the server keeps it, with the addresses of its pictures. What was never saved is absent. */
export interface StoredShipment extends Partial<MerchantShipment & Record<PictureSlot, string>> {
  /** JSON text: when the licence begins and ends. */
  business_time?: string
  /** The same as `id_card_valid_time`. */
  id_card_valid_time_end?: string
}

/** Makes the one that is written from now on, unless there is one. All saves wait for it. */
export const CreateMerchantShipment = call<Applicant>('createMerchantShipment', { patience: SOON })
export const GetSingleMerchantShipment = call<{ out_request_no: string }, StoredShipment>(
  'getSingleMerchantShipment',
  { numbers: { contact_type: Number, bank_account_type: Number }, patience: SOON },
)
type Fields = Applicant & Partial<Record<keyof MerchantShipment, string | number>>
/** Saves some fields. It can be done twice, so nobody waits long for an answer. */
const save = call<Fields & { is_submit: 'false' }>('submit', { patience: SOON })
export const SaveFields = (fields: Fields) => save({ ...fields, is_submit: 'false' })
/** Files the application with all that was saved. */
const file = call<Fields & { is_submit: 'true' }, { out_request_no: string } | true>('submit')
export const SubmitMerchantShipment = (fields: Fields) => file({ ...fields, is_submit: 'true' })
/** The picture is Base64 without a prefix. */
export const UploadImg = call<Applicant & { file: string; desc: PictureSlot }>('uploadImg')

export interface ApplymentHistoryRow {
  out_request_no: string
  created_time: string
  organization_type: string
  /** 1: filed, 2: under audit; anything else: still written. */
  submit_status: number
}
export const GetMerchantShipmentsHistoryList = call<{ project_id: string }, ApplymentHistoryRow[]>(
  'getMerchantShipmentsHistoryList',
  { numbers: { submit_status: Number } },
)

export interface ApplymentState {
  applyment_state_desc: string
  /** JSON text: a list of { reject_reason }, or nothing. */
  audit_detail?: string
}
export const GetApplyments = call<{ out_request_no: string }, ApplymentState>('applyments')

/** The lists to choose from come in a field of their reply. */
interface Listed<Row> {
  data: Row[]
  total_count: number
}
const count = { numbers: { total_count: Number } }

const pageOf = <Row>(reply: Listed<Row>) => {
  const { data, total_count } = toRecord<Listed<Row>>(reply)
  return { rows: toList<Row>(data), total_count }
}

export interface ApplymentBankRow {
  account_bank: string
  /** What an application calls it. */
  bank_alias: string
  /** Its branches are found by this. */
  bank_alias_code: string
  /** "true": an application has to name a branch, too. */
  need_bank_branch: string
}
export const askBanks = call<{ name: string; service_type: 1 | 2 } & Paging, Listed<ApplymentBankRow>>(
  'getPersonalBanking',
  count,
)
/** Those that keep accounts of persons (1) or of companies (2), by a part of their name. */
export const GetPersonalBanking = (query: Parameters<typeof askBanks>[0]) => askBanks(query).then(pageOf)

export interface ApplymentBranchRow {
  /** The number that banks know it by. */
  bank_branch_id: string
  bank_branch_name: string
}
export const askBranches = call<
  { bank_alias_code: string; city_code: string; offset: number; limit: number },
  Listed<ApplymentBranchRow>
>('getBankAlias', count)
/** The branches that a bank has in a city. */
export const GetBankAlias = ({
  page_index,
  page_size,
  ...place
}: { bank_alias_code: string; city_code: string } & Paging) =>
  askBranches({ ...place, offset: (page_index - 1) * page_size, limit: page_size }).then(pageOf)

export interface ProvinceRow {
  province_name: string
  province_code: string
}
export const askProvinces = call<object, { data: ProvinceRow[] }>('getProvince')
export const GetProvince = () => askProvinces().then(({ data }) => toList<ProvinceRow>(data))

export interface CityRow {
  city_name: string
  city_code: string
}
export const askCities = call<{ city: string }, { data: CityRow[] }>('getCity')
/** Those of a province, by its code. */
export const GetCity = (query: { city: string }) => askCities(query).then(({ data }) => toList<CityRow>(data))
