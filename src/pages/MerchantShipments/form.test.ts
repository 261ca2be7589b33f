/*
 * Checks how a merchant's application gets from stored fields to a form, through the checks of
 * each step, and back to the fields for saving. Each test builds its form with `toForm`, which
 * fills every row and then applies the fixed values of the merchant type. The form then goes to
 * `checksOf`, `toFields` or `unchangedFields`. The rows come from the real table of steps, so a
 * changed name, place or condition there can fail these tests.
 */
import { expect, test } from 'vitest'
import { checksOf, toFields, toForm, unchangedFields } from './form'
import type { Form } from './rows'

// The messages for the missing fields of each step, in the order in which they are checked.
const messages = [
  `请填写店铺名称 请选择超级管理员类型 请填写超级管理员姓名 请选择超级管理员证件类型
  请填写超级管理员证件有效期开始时间 请填写超级管理员证件有效期结束时间 请上传超级管理员证件正面照片
  请上传超级管理员证件反面照片 请上传业务办理授权函 请填写超级管理员证件号码 请填写商户简称 请填写超级管理员手机号
  请填写超级管理员邮箱 请选择金融机构类型 请上传金融机构许可证`,
  `请填写商户名称 请上传营业执照扫描件 请填写营业执照开始时间 请填写营业执照结束时间 请填写营业执照注册号
  请填写经营者/法定代表人姓名 请填写注册地址 请上传身份证人像面照片 请上传身份证国徽面照片 请填写法人姓名
  请填写法人身份证号码 请填写身份证有效期开始时间 请填写身份证有效期结束时间 请选择证件持有人类型 请选择受益人证件类型
  请上传受益人证件正面照片 请上传受益人证件反面照片 请填写受益人证件姓名 请填写受益人证件号码 请填写受益人证件地址
  请填写受益人证件开始时间 请填写受益人证件结束时间`,
  `请选择结算账户类型 请选择开户银行 请填写开户名称 请选择开户银行省市编码 请选择开户银行联行号
  请选择开户银行全称(含支行) 请填写银行账号`,
  '',
].map(texts => texts.split(/\s+/).filter(Boolean))

/**
 * Values of `organization_type`. They are also the keys of the fixed values, so the type alone can
 * fill in a field: `MICRO` gets `contact_type` 65, and message 2 isn't expected for it.
 */
const [ENTERPRISE, INSTITUTION, INDIVIDUAL, MICRO] = ['2', '3', '4', '2401']
/** The numbers from `first` to `last`. They refer to the lists above, counted from 1. */
const range = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, at) => first + at)

// The enterprise with `contact_type` 66 has to fill in 4 to 9 too, the institution with 65
// doesn't. A `store_name` of one space still gives message 1, because `checksOf` trims texts
// before they are judged.
test.each<[step: number, type: string, changes: Partial<Form>, numbers: number[], needsBranch?: boolean]>([
  [0, ENTERPRISE, { contact_type: 66, finance_institution: 'true' }, [1, ...range(3, 15)]],
  [0, INDIVIDUAL, {}, [1, 2, 3, 10, 11, 12, 13]],
  [0, INSTITUTION, { contact_type: 65, store_name: ' ' }, [1, 3, 10, 11, 12, 13]],
  [0, MICRO, {}, [1, 3, 10, 11, 12]],
  [1, ENTERPRISE, {}, range(1, 13)],
  [
    1,
    ENTERPRISE,
    { owner: 'false', business_time_end: '长期' },
    [1, 2, 3, ...range(5, 13), ...range(15, 22)],
  ],
  [1, INSTITUTION, { owner: 'false' }, range(1, 14)],
  [1, INSTITUTION, { id_holder_type: 'SUPER' }, range(1, 7)],
  [1, INDIVIDUAL, { owner: 'false', business_license_copy_path: { url: '/1' } }, [1, ...range(3, 13)]],
  [1, MICRO, { owner: 'false' }, range(8, 13)],
  [2, INDIVIDUAL, {}, [1, 2, 3, 4, 7]],
  [2, MICRO, {}, range(2, 7), true],
  [3, ENTERPRISE, {}, []],
])(
  'step %i of a merchant of the type %s with %j requires the fields %j',
  (step, type, changes, numbers, needsBranch = false) => {
    // The changes are laid over the finished form. They reach `checksOf` as written here, without
    // the conversion in `toForm`, and win over fixed values.
    const checks = checksOf(step, { ...toForm({}, type), ...changes }, needsBranch)
    // The first item of a check is the value of the field itself. An empty text or a missing
    // picture fails, while an object like `{ url: '/1' }` passes.
    const failed = checks.filter(([holds]) => !holds).map(([, message]) => message)
    // Comparing whole lists also pins down the order of the messages. For [1, 2, 3, 4, 7], the
    // entries at 0, 1, 2, 3 and 6 are expected.
    expect(failed).toEqual(numbers.map(number => messages[step][number - 1]))
  },
)

test('each step saves only its own fields, without spaces around the values', () => {
  // One entry for each step. `organization_type` isn't listed, because it is part of the form but
  // has no row.
  const fieldNames = [
    `store_name merchant_shortname contact_type contact_name contact_id_doc_type contact_id_card_number
    contact_id_doc_period_begin contact_id_doc_period_end mobile_phone contact_email finance_institution finance_type
    id_doc_type`,
    `cert_type business_license_number merchant_name legal_person company_address business_time_start
    business_time_end id_card_name id_card_number id_card_address id_card_valid_time_begin id_card_valid_time owner
    ubo_id_doc_type ubo_id_doc_name ubo_id_doc_number ubo_id_doc_address ubo_id_doc_period_begin ubo_id_doc_period_end
    id_holder_type`,
    'bank_account_type account_bank account_name bank_address_code bank_branch_id bank_name account_number',
    'business_addition_desc',
  ]
  const form = toForm({}, ENTERPRISE)
  for (const [step, names] of fieldNames.entries())
    expect(Object.keys(toFields(form, [step])).sort()).toEqual(names.split(/\s+/).sort())
  // The line break goes first, then the spaces at both ends. The space inside the name stays.
  expect(toFields({ ...form, store_name: ' 清源 热\n水 ' }, [0]).store_name).toBe('清源 热水')
})

// An end date stored on its own wins over the one in `business_time`. Text that is no JSON, and
// JSON that is no list, both count as no dates. Fixed values replace stored ones: an individual's
// `id_holder_type` turns from SUPER into LEGAL, whereas an institution keeps SUPER.
test.each<[stored: object, type: string, fields: Partial<Form>]>([
  [{}, ENTERPRISE, { owner: 'true', finance_institution: 'false', bank_account_type: 74, store_name: '' }],
  [{ owner: 'false', store_name: null }, ENTERPRISE, { owner: 'false', store_name: '' }],
  [{ business_time: '["2020-01-01","2030-01-01"]' }, INDIVIDUAL, { business_time_end: '2030-01-01' }],
  [{ business_time: '[null,"2030-01-01"]' }, INDIVIDUAL, { business_time_start: '' }],
  [{ business_time: 'x', business_time_end: '长期' }, INDIVIDUAL, { business_time_end: '长期' }],
  [{ business_time_end: '2030-01-01' }, INDIVIDUAL, { business_time_end: '2030-01-01' }],
  [{ business_time: '{}' }, INDIVIDUAL, { business_time_start: '', business_time_end: '' }],
  [{ id_card_valid_time_end: '长期' }, INDIVIDUAL, { id_card_valid_time: '长期' }],
  [{ id_holder_type: 'SUPER', cert_type: 'x' }, INDIVIDUAL, { id_holder_type: 'LEGAL', cert_type: '' }],
  [{ id_holder_type: 'SUPER' }, INSTITUTION, { id_holder_type: 'SUPER', cert_type: 'CERTIFICATE_TYPE_2388' }],
  [{ bank_account_type: 75, contact_type: 66 }, INDIVIDUAL, { bank_account_type: 75, contact_type: 66 }],
  [{ bank_account_type: 0 }, INDIVIDUAL, { bank_account_type: '' }],
  [{ account_number: '\u202d1202 0200\u202c' }, INDIVIDUAL, { account_number: '12020200' }],
  [{ contact_type: 66 }, MICRO, { bank_account_type: 75, contact_type: 65 }],
  [{ id_card_copy_path: '/1', id_card_national_path: '' }, MICRO, { id_card_copy_path: { url: '/1' } }],
])('the stored fields %j of a merchant of the type %s are read as %j', (stored, type, fields) => {
  expect(toForm(stored, type)).toMatchObject(fields)
})

test("a colleague's changes are taken over, but never a branch of another bank", () => {
  const openedForm = toForm({ account_bank: '工商银行', account_name: '清源' }, INDIVIDUAL)
  const colleagueFields = { account_bank: '滨江村镇银行', bank_branch_id: '316', bank_name: '城东支行' }
  const stored = { ...openedForm, ...colleagueFields, account_name: '清源二店' }
  // Own changes and taken-over values don't overlap, since `unchangedFields` leaves out whatever
  // differs from the last saved fields.
  const merge = (ownChanges: Partial<Form>) => ({
    ...ownChanges,
    ...unchangedFields({ ...openedForm, ...ownChanges }, [2], toFields(openedForm, [2]), stored),
  })
  expect(merge({ account_number: '1202' })).toMatchObject({ ...colleagueFields, account_name: '清源二店' })
  // One changed bank field holds back all four that belong together. The account name isn't one of
  // them, so the colleague's value still arrives.
  const mergedForm = merge({ account_bank: '建设银行' })
  expect(mergedForm).toMatchObject({ account_bank: '建设银行', account_name: '清源二店' })
  expect(mergedForm).not.toHaveProperty('bank_branch_id')
})
