// The table of all rows of the application form, in the order of the page. It defines what is shown, checked, saved and
// loaded: see form.ts.
import { options } from '@/utils/options'
import { bank, branch, choice, day, flag, forever, hidden, only, picture, region, text } from './rows'
import type { Form, Row, When } from './rows'

/**
 * The codes are text, because they are compared with `===` and serve as keys of the two tables
 * below. A new legal form also needs an entry in `fixedValues`: useApplication.ts loads nothing
 * for a form without one.
 */
const [ENTERPRISE, INSTITUTION, INDIVIDUAL, MICRO] = ['2', '3', '4', '2401']

/** The possible legal forms of the applicant. */
export const subjects: Record<string, string | undefined> = {
  [ENTERPRISE]: '企业',
  [INSTITUTION]: '事业单位',
  [INDIVIDUAL]: '个体户',
  [MICRO]: '小微商户',
}

/** The values that the legal form determines, so that the operator can't choose them. */
export const fixedValues: Record<string, Partial<Form> | undefined> = {
  [ENTERPRISE]: { id_holder_type: 'LEGAL', cert_type: '', bank_account_type: 74 },
  [INSTITUTION]: { cert_type: 'CERTIFICATE_TYPE_2388', bank_account_type: 74 },
  [INDIVIDUAL]: { id_holder_type: 'LEGAL', cert_type: '' },
  [MICRO]: { id_holder_type: 'LEGAL', cert_type: '', bank_account_type: 75, contact_type: 65 },
}

const isEnterprise: When = form => form.organization_type === ENTERPRISE
const isInstitution: When = form => form.organization_type === INSTITUTION
/**
 * Excludes one form instead of listing the others, so an unknown or empty legal form counts as
 * licensed too.
 */
const isLicensed: When = form => form.organization_type !== MICRO
const isFinancial: When = form => form.finance_institution === 'true'
/**
 * Compares with a number, so the text '66' wouldn't match. `fixedValues` sets 65 for MICRO, which
 * rules out an agent there.
 */
const byAgent: When = form => form.contact_type === 66
const heldByOther: When = form => form.id_holder_type === 'SUPER'
/**
 * The exact opposite of `heldByOther`, so one of the two holds at any time. A holder type that
 * hasn't been chosen counts as the owner. That matters for INSTITUTION, which has no fixed value
 * for it.
 */
const heldByOwner: When = form => form.id_holder_type !== 'SUPER'
/**
 * Used only in the checks of the beneficiary. The rows themselves depend on `isEnterprise`, so
 * they remain when the owner is the beneficiary.
 */
const hasOtherBeneficiary: When = form => form.owner === 'false'
/**
 * The form doesn't contain the answer: useBank.ts derives it from the server's record of the bank.
 * So it is passed in as the second argument of every condition.
 */
const requiresBranch: When = (_, needsBranch) => needsBranch

const documents = options({
  IDENTIFICATION_TYPE_MAINLAND_IDCARD: '中国大陆居民-身份证',
  IDENTIFICATION_TYPE_OVERSEA_PASSPORT: '其他国家或地区居民-护照',
  IDENTIFICATION_TYPE_HONGKONG: '中国香港居民--来往内地通行证',
  IDENTIFICATION_TYPE_MACAO: '中国澳门居民--来往内地通行证',
  IDENTIFICATION_TYPE_TAIWAN: '中国台湾居民--来往大陆通行证',
  IDENTIFICATION_TYPE_FOREIGN_RESIDENT: '外国人居留证',
  IDENTIFICATION_TYPE_HONGKONG_MACAO_RESIDENT: '港澳居民证',
  IDENTIFICATION_TYPE_TAIWAN_RESIDENT: '台湾居民证',
})
const institutions = options({
  BANK_AGENT: '银行业',
  PAYMENT_AGENT: '支付机构',
  INSURANCE: '保险业',
  TRADE_AND_SETTLE: '交易及结算类金融机构',
  OTHER: '其他金融机构',
})

const identityAdvice = [
  '请上传彩色照片or彩色扫描件，复印件需加盖公章鲜章，可添加“微信支付”相关水印（如微信支付认证）。',
  '要求：正面拍摄、清晰、四角完整、无反光或遮挡；不得翻拍、截图、镜像、PS。',
]
const licenceAdvice = [
  '请上传彩色照片、彩色扫描件，复印件需加盖公章鲜章。',
  '照片应正面拍摄、清晰、四角完整、无反光或遮挡；不得翻拍、截图、镜像、PS；',
]
const long = { long: true }
const number = { withoutSpaces: true }

/**
 * The rows of an agent are split into two groups, because the number between them is needed for
 * both types of contact. With contact type 66, seven rows are added to those for 65.
 * `contact_id_doc_period_end` has two rows, one for "forever" and one for the date, so a name
 * doesn't identify a single row.
 */
const store: Row[] = [
  text('store_name', '店铺名称*', [1, '请填写店铺名称'], { long: true, placeholder: '请输入店铺名称' }),
  text('merchant_shortname', '商户简称*', [11, '请填写商户简称'], {
    long: true,
    placeholder: '请输入商户简称',
  }),
  choice('contact_type', '超级管理员类型*', options({ 65: '经营者/法人', 66: '经办人' }), [
    2,
    '请选择超级管理员类型',
  ]),
  text('contact_name', '超级管理员姓名*', [3, '请填写超级管理员姓名'], long),
  ...only(byAgent, [
    choice('contact_id_doc_type', '超级管理员证件类型', documents, [4, '请选择超级管理员证件类型']),
  ]),
  text('contact_id_card_number', '超级管理员证件号码*', [10, '请填写超级管理员证件号码'], number),
  ...only(byAgent, [
    picture('contact_id_doc_copy_path', '超级管理员证件正面照片', identityAdvice, [
      7,
      '请上传超级管理员证件正面照片',
    ]),
    picture('contact_id_doc_copy_back_path', '超级管理员证件反面照片', identityAdvice, [
      8,
      '请上传超级管理员证件反面照片',
    ]),
    forever('contact_id_doc_period_end', '超级管理员证件有效期是否长期*'),
    day('contact_id_doc_period_begin', '超级管理员证件有效期开始时间*', [
      5,
      '请填写超级管理员证件有效期开始时间',
    ]),
    day('contact_id_doc_period_end', '超级管理员证件有效期结束时间*', [
      6,
      '请填写超级管理员证件有效期结束时间',
    ]),
    picture('business_authorization_letter_path', '业务办理授权函', [], [9, '请上传业务办理授权函'], {
      template: true,
    }),
  ]),
  text('mobile_phone', '超级管理员手机号*', [12, '请填写超级管理员手机号'], { inputmode: 'tel' }),
  text('contact_email', '超级管理员邮箱', [13, '请填写超级管理员邮箱', isLicensed], {
    long: true,
    inputmode: 'email',
    withoutSpaces: true,
  }),
  flag('finance_institution', '是否金融机构*', 'false'),
  ...only(isFinancial, [
    choice('finance_type', '金融机构类型*', institutions, [14, '请选择金融机构类型']),
    picture('finance_license_pics_path', '金融机构许可证信息', licenceAdvice, [15, '请上传金融机构许可证'], {
      note: '(主体是金融机构时需要上传)',
    }),
  ]),
  hidden('id_doc_type'),
]

const LICENCE = { title: '事业单位法人证书' }
const CARD = { title: '请上传法人身份证正反面' }
/**
 * Set on two rows, because the basics don't begin with the same row for everyone: with `cert_type`
 * for an institution, and with `business_license_number` for the other licensed forms.
 */
const BASICS = { title: '企业商户基本信息' }

/**
 * The conditions run later, against the current form, so this table has the rows of all legal
 * forms at once. `business_license_copy_path` is listed twice with different labels, but its
 * conditions exclude each other: '3' gets the first, '2' and '4' the second, '2401' neither. For
 * '2401', only the seven rows of `heldByOwner` remain. If an institution chooses SUPER, those
 * seven disappear and the letter takes their place. Groups with the same condition are separate
 * where other rows stand between them on the page.
 */
const subject: Row[] = [
  ...only(isInstitution, [
    picture(
      'business_license_copy_path',
      '点击上传登记证书*',
      licenceAdvice,
      [2, '请上传营业执照扫描件'],
      LICENCE,
    ),
  ]),
  ...only(
    (form, needsBranch) => isLicensed(form, needsBranch) && !isInstitution(form, needsBranch),
    [
      picture(
        'business_license_copy_path',
        '点击上传营业执照*',
        licenceAdvice,
        [2, '请上传营业执照扫描件'],
        LICENCE,
      ),
    ],
  ),
  ...only(heldByOwner, [
    picture('id_card_copy_path', '点击上传人像面*', identityAdvice, [8, '请上传身份证人像面照片'], CARD),
    picture('id_card_national_path', '点击上传国徽面*', identityAdvice, [9, '请上传身份证国徽面照片'], CARD),
  ]),
  ...only(isInstitution, [
    choice(
      'cert_type',
      '证书类型*',
      options({ CERTIFICATE_TYPE_2388: '统一社会信用代码证书' }),
      undefined,
      BASICS,
    ),
  ]),
  ...only(isLicensed, [
    text('business_license_number', '营业执照注册号*', [5, '请填写营业执照注册号'], { ...BASICS, ...number }),
    text('merchant_name', '商户名称*', [1, '请填写商户名称'], long),
    text('legal_person', '经营者/法定代表人姓名*', [6, '请填写经营者/法定代表人姓名'], long),
    text('company_address', '注册地址*', [7, '请填写注册地址'], long),
    forever('business_time_end', '营业执照是否长期*'),
    day('business_time_start', '营业执照开始时间*', [3, '请填写营业执照开始时间']),
    day('business_time_end', '营业执照结束时间*', [4, '请填写营业执照结束时间']),
  ]),
  ...only(isInstitution, [
    choice('id_holder_type', '证件持有人类型*', options({ LEGAL: '法人', SUPER: '经办人' }), [
      14,
      '请选择证件持有人类型',
    ]),
  ]),
  ...only(heldByOwner, [
    text('id_card_name', '法人身份证姓名*', [10, '请填写法人姓名'], long),
    text('id_card_number', '法人身份证号码*', [11, '请填写法人身份证号码'], number),
  ]),
  ...only(isEnterprise, [text('id_card_address', '法人身份证居住地址*', undefined, long)]),
  ...only(heldByOwner, [
    forever('id_card_valid_time', '法人身份证是否长期*'),
    day('id_card_valid_time_begin', '法人身份证开始时间*', [12, '请填写身份证有效期开始时间']),
    day('id_card_valid_time', '法人身份证开始结束时间*', [13, '请填写身份证有效期结束时间']),
  ]),
  ...only(isEnterprise, [
    flag('owner', '经营者/法人是否为受益人*', 'true'),
    choice('ubo_id_doc_type', '证件类型', documents, [15, '请选择受益人证件类型', hasOtherBeneficiary], {
      placeholder: '请选择最终受益人证件类型',
    }),
    picture('ubo_id_doc_copy_path', '证件正面照片', identityAdvice, [
      16,
      '请上传受益人证件正面照片',
      hasOtherBeneficiary,
    ]),
    picture('ubo_id_doc_copy_back_path', '证件反面照片', identityAdvice, [
      17,
      '请上传受益人证件反面照片',
      hasOtherBeneficiary,
    ]),
    text('ubo_id_doc_name', '证件姓名', [18, '请填写受益人证件姓名', hasOtherBeneficiary], long),
    text('ubo_id_doc_number', '证件号码', [19, '请填写受益人证件号码', hasOtherBeneficiary], number),
    text('ubo_id_doc_address', '证件居住地址', [20, '请填写受益人证件地址', hasOtherBeneficiary], long),
    forever('ubo_id_doc_period_end', '证件是否长期'),
    day('ubo_id_doc_period_begin', '证件有效期开始时间', [
      21,
      '请填写受益人证件开始时间',
      hasOtherBeneficiary,
    ]),
    day('ubo_id_doc_period_end', '证件有效期结束时间', [22, '请填写受益人证件结束时间', hasOtherBeneficiary]),
  ]),
  ...only(heldByOther, [
    picture('authorize_letter_copy_path', '法定代表人说明函', [], undefined, { template: true }),
  ]),
]

/**
 * Only INDIVIDUAL can choose the account type, since `fixedValues` sets it for the other forms.
 * The type also decides which banks exist: useBank.ts looks the bank up again when it changes, and
 * may clear `account_bank`. `bank_name` has a check although it is hidden, because it belongs to
 * the branch: choosing another bank empties both.
 */
const account: Row[] = [
  choice('bank_account_type', '结算账户类型*', options({ 74: '对公账户', 75: '对私账户' }), [
    1,
    '请选择结算账户类型',
  ]),
  bank('account_bank', '开户银行*', [2, '请选择开户银行']),
  text('account_name', '开户名称*', [3, '请填写开户名称'], long),
  region('bank_address_code', '开户银行省市编码*', [4, '请选择开户银行省市编码']),
  branch('bank_branch_id', '开户银行联行号', [5, '请选择开户银行联行号', requiresBranch]),
  hidden('bank_name', [6, '请选择开户银行全称(含支行)', requiresBranch]),
  text('account_number', '银行账号*', [7, '请填写银行账号'], number),
]

/**
 * None of these rows has a check, so the step can stay empty. `as const` keeps the numbers as
 * literal types, so that the names are known to be `qualifications_path2` to
 * `qualifications_path5`. Together with the row above, that makes the five pictures that its note
 * allows.
 */
const rest: Row[] = [
  text('business_addition_desc', '补充说明', undefined, long),
  picture('business_addition_pics_path', '补充材料', [], undefined, {
    note: '根据实际审核情况，额外要求提供，默认不用上传',
  }),
  picture('qualifications_path', '特殊资质', [], undefined, { note: '最多可上传5张照片' }),
  ...([2, 3, 4, 5] as const).map(nth => picture(`qualifications_path${nth}`, '特殊资质')),
]

interface Step {
  name: string
  rows: Row[]
  notes?: string[]
  /** When the notes are shown. Always if omitted. */
  notesWhen?: When
}

/**
 * The position in this array is the step number that other code uses, counted from 0.
 * useApplication.ts reads `business_addition_desc` from step 3 when it files the application, so
 * that number must change if a step is inserted or moved. Saving covers whatever is listed here.
 */
export const steps: Step[] = [
  { name: '第一步', rows: store },
  {
    name: '第二步',
    rows: subject,
    notes: [
      '1、当证件持有人类型为经办人时，必须上传。其他情况，无需上传。',
      '2、若因特殊情况，无法提供法定代表人证件时，请参照示例图打印法定代表人说明函，全部信息需打印，不支持手写商户信息，并加盖公章。',
    ],
    notesWhen: isLicensed,
  },
  {
    name: '第三步',
    rows: account,
    notes: [
      '1、企业账户结算类型只能对工账户，个体工商户可对法人私人账户。',
      '2、开户银行联行号可拨打对应银行热线查询。',
    ],
  },
  { name: '完成', rows: rest },
]
