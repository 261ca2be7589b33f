// The sample applications of a project, newest first.
import { pathOf } from '../pictures'
import { slots } from './applyment-fields'

/** A company's application with all fields filled in. */
const company = {
  store_name: '清源校园热水服务站',
  merchant_shortname: '清源热水',
  contact_type: '66',
  contact_name: '许明远',
  contact_id_doc_type: 'IDENTIFICATION_TYPE_MAINLAND_IDCARD',
  contact_id_card_number: '330106199003076512',
  contact_id_doc_period_begin: '2018-05-20',
  contact_id_doc_period_end: '2038-05-20',
  mobile_phone: '13800000101',
  contact_email: 'xu@example.com',
  finance_institution: 'false',
  finance_type: '',
  id_doc_type: 'IDENTIFICATION_TYPE_MAINLAND_IDCARD',
  cert_type: '',
  business_license_number: '91330106MA00000001',
  merchant_name: '杭州清源校园生活服务与节能热水设备运营管理有限责任公司滨江第一分公司',
  legal_person: '沈雨晴',
  company_address: '浙江省杭州市滨江区长河街道清源路 18 号学生生活服务中心 3 楼 302 室',
  business_time_start: '2016-03-01',
  business_time_end: '长期',
  id_card_name: '沈雨晴',
  id_card_number: '330106198511204823',
  id_card_address: '浙江省杭州市滨江区江南大道 100 号',
  id_card_valid_time_begin: '2015-07-01',
  id_card_valid_time: '2035-07-01',
  owner: 'true',
  id_holder_type: 'LEGAL',
  bank_account_type: '74',
  account_bank: '工商银行',
  account_name: '杭州清源校园生活服务与节能热水设备运营管理有限责任公司',
  bank_address_code: '330108',
  bank_branch_id: '',
  bank_name: '',
  account_number: '1202020000000000001',
  business_addition_desc: '',
  ...Object.fromEntries(Object.entries(slots).map(([slot, word]) => [slot, pathOf(word)])),
}

/**
 * The draft below reuses only these four values. It doesn't spread `company`, because the fields
 * that it lacks have to stay unset.
 */
const { store_name, merchant_shortname, id_card_name, id_card_number } = company

/**
 * The order matters: `applicationsOf` derives numbers and dates from the position. With four
 * samples, the first gets the suffix 4 and is 3 days old, and the last gets the suffix 1 and is 30
 * days old. A sample without `submit_status` becomes a draft with 0. One with `reasons` can still
 * be edited although its status is 2, while the '2401' one, without reasons, cannot. Several
 * samples share the values of `company`, so `savedValues` must be copied for each project before
 * it is changed.
 */
export const samples = [
  // A draft. Its bank requires a branch, and none is set yet.
  {
    organization_type: '4',
    savedValues: {
      store_name,
      merchant_shortname,
      contact_type: '65',
      contact_name: '沈雨晴',
      mobile_phone: '13800000102',
      id_card_name,
      id_card_number,
      bank_account_type: '75',
      account_bank: '滨江农村商业银行',
      account_name: '沈雨晴',
      bank_address_code: '330108',
    },
  },
  {
    organization_type: '2401',
    submit_status: 2,
    savedValues: { ...company, contact_type: '65', bank_account_type: '75' },
  },
  {
    organization_type: '2',
    submit_status: 2,
    savedValues: company,
    reasons: [
      '营业执照照片模糊，请重新拍摄，四角须完整、无反光',
      '超级管理员与业务办理授权函上的姓名不一致；授权函需打印全部信息并加盖公章鲜章，不支持手写商户信息',
      '',
    ],
  },
  {
    organization_type: '3',
    submit_status: 1,
    savedValues: { ...company, cert_type: 'CERTIFICATE_TYPE_2388' },
  },
]
