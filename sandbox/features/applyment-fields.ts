// The fields of an application for taking payments, and which of them are required.
import type { PictureSlot } from '../../src/api/applyment'
import { matching, oneOf, optional, orEmpty, text, type Field } from '../fields'
import { isValidBank } from './applyment-banks'

/**
 * Splits on any run of whitespace, so a list of names can span several lines of a template
 * literal. The list must not start or end with whitespace, or an empty name would become a key.
 * The compiler doesn't know the resulting keys, so it won't notice a misspelled name.
 */
const optionalFields = (names: string, field: Field<string>) =>
  Object.fromEntries(names.split(/\s+/).map(name => [name, optional(orEmpty(field))]))

/** A text without spaces at the start or end. */
const trimmedText = matching(/^\S(.*\S)?$/s)

/**
 * These become parameters of `submit`, which writes their values into the application's
 * `savedValues` under the same names. All are optional here, because a draft may be saved half
 * filled in; `missingFields` checks completeness only when the application is filed. The pictures
 * are absent, since they arrive one by one through `uploadImg`.
 */
export const savedFields = {
  ...optionalFields(
    `store_name merchant_shortname contact_name contact_id_doc_type contact_id_card_number mobile_phone contact_email
    finance_type business_license_number merchant_name legal_person company_address id_card_name id_card_number
    id_card_address ubo_id_doc_type ubo_id_doc_name ubo_id_doc_number ubo_id_doc_address account_bank account_name
    bank_branch_id bank_name account_number`,
    trimmedText,
  ),
  ...optionalFields('business_addition_desc', text),
  ...optionalFields(
    'contact_id_doc_period_begin business_time_start id_card_valid_time_begin ubo_id_doc_period_begin',
    matching(/^\d{4}-\d\d-\d\d$/),
  ),
  ...optionalFields(
    'contact_id_doc_period_end business_time_end id_card_valid_time ubo_id_doc_period_end',
    matching(/^(\d{4}-\d\d-\d\d|长期)$/),
  ),
  ...optionalFields('finance_institution owner', oneOf('true', 'false')),
  ...optionalFields('contact_type', oneOf('65', '66')),
  ...optionalFields('bank_account_type', oneOf('74', '75')),
  ...optionalFields('bank_address_code', matching(/^\d{6}$/)),
  ...optionalFields('id_doc_type', oneOf('IDENTIFICATION_TYPE_MAINLAND_IDCARD')),
  ...optionalFields('cert_type', oneOf('CERTIFICATE_TYPE_2388')),
  ...optionalFields('id_holder_type', oneOf('LEGAL', 'SUPER')),
}

/** The text on the sample picture for each slot. */
export const slots: Record<PictureSlot, string> = {
  contact_id_doc_copy_path: '证件正面',
  contact_id_doc_copy_back_path: '证件反面',
  business_authorization_letter_path: '授权函',
  finance_license_pics_path: '许可证',
  business_license_copy_path: '营业执照',
  id_card_copy_path: '人像面',
  id_card_national_path: '国徽面',
  ubo_id_doc_copy_path: '证件正面',
  ubo_id_doc_copy_back_path: '证件反面',
  authorize_letter_copy_path: '说明函',
  business_addition_pics_path: '补充材料',
  qualifications_path: '资质一',
  qualifications_path2: '资质二',
  qualifications_path3: '资质三',
  qualifications_path4: '资质四',
  qualifications_path5: '资质五',
}

/** Returns the names of the required fields that are missing. */
export function missingFields(type: string, values: Record<string, string>) {
  const isMicro = type === '2401'
  const hasAgent = values.contact_type === '66'
  const isBank = values.finance_institution === 'true'
  // Only an explicit 'false' asks for the `ubo_` fields. If `owner` is unset, they are not
  // required, and for legal forms other than '2' they never are.
  const hasOtherOwner = type === '2' && values.owner === 'false'
  // Each item is either `false` or names separated by exactly one space, as the split below
  // expects. For example, type '2401' with contact type '65' and nothing else set needs 6 + 4 + 2
  // + 5 = 17 names. The identity card is among them, because an unset `id_holder_type` also
  // differs from 'SUPER'.
  const requiredNames = [
    'store_name merchant_shortname contact_type contact_name contact_id_card_number mobile_phone',
    hasAgent && 'contact_id_doc_type contact_id_doc_period_begin contact_id_doc_period_end',
    hasAgent && 'contact_id_doc_copy_path contact_id_doc_copy_back_path business_authorization_letter_path',
    isBank && 'finance_type finance_license_pics_path',
    !isMicro &&
      'contact_email merchant_name business_license_copy_path business_time_start business_time_end',
    !isMicro && 'business_license_number legal_person company_address',
    values.id_holder_type !== 'SUPER' &&
      'id_card_copy_path id_card_national_path id_card_name id_card_number',
    values.id_holder_type !== 'SUPER' && 'id_card_valid_time_begin id_card_valid_time',
    type === '3' && 'id_holder_type',
    hasOtherOwner && 'ubo_id_doc_type ubo_id_doc_copy_path ubo_id_doc_copy_back_path ubo_id_doc_name',
    hasOtherOwner && 'ubo_id_doc_number ubo_id_doc_address ubo_id_doc_period_begin ubo_id_doc_period_end',
    'bank_account_type account_bank account_name bank_address_code account_number',
  ]
  // An empty text counts as missing, just like a name that was never saved. The text 'false' is
  // not empty, so it counts as present.
  const missing = requiredNames
    .flatMap(names => (names ? names.split(' ') : []))
    .filter(name => !values[name])
  const { bank_account_type, account_bank, bank_branch_id } = values
  // The branch is not in the lists above, because whether one is needed depends on the bank. 'its
  // bank' is no field name, but words for the message that `submit` builds. It also makes the
  // result non-empty, so an otherwise complete application is still refused.
  return isValidBank(bank_account_type, account_bank, bank_branch_id) ? missing : [...missing, 'its bank']
}
