/*
 * Checks the validation of the form for a new resident, and the way refund accounts go from stored
 * text to an editable list and back. The table expects the first failing message, so it also fixes
 * the order of the checks: a name with a space is reported before a missing phone number.
 */
import { expect, test } from 'vitest'
import { newChecks, toNewForm, toPayAccount, toPayees } from './resident-form'

const newcomer = { ...toNewForm(), name: '张三', phone: '16100000001' }

test.each<[string, Parameters<typeof newChecks>[1], Partial<typeof newcomer>]>([
  ['no error', 'phone', { deposit: '0', credit: '1.234', cloud_card_id: 'C0000001' }],
  ['请输入真实姓名', 'phone', { name: '张 三', phone: '' }],
  ['请输入手机号', 'phone', { phone: '', cloud_card_id: 'C0000001' }],
  ['请输入云卡编号', 'cloud_card_id', {}],
  ['no error', 'cloud_card_id', { phone: '', cloud_card_id: 'C0000001' }],
  ['手机号格式不正确', 'phone', { phone: '12100000001' }],
  ['请输入正确的云卡编号', 'phone', { cloud_card_id: 'AB12-34' }],
  ['押金必须大于0', 'phone', { deposit: '-1' }],
  ['押金最多只能有三位小数', 'phone', { deposit: '1.' }],
  ['充值金额最多只能有三位小数', 'phone', { credit: '1.2345' }],
  ['充值金额最多只能有三位小数', 'phone', { credit: '1e3' }],
])('%s is shown for a new resident who must have a %s, with %j', (text, requiredField, changes) =>
  expect(
    newChecks({ ...newcomer, ...changes }, requiredField).find(([holds]) => !holds)?.[1] ?? 'no error',
  ).toBe(text),
)

test('payee accounts keep their unknown fields, and are saved as they were stored if nobody edits them', () => {
  const text = '[{"bank":"103", "platform":"abc", "account":"6228"}]'
  // `text` has spaces that `JSON.stringify` would drop, so getting it back proves that the stored
  // text itself is returned.
  for (const storedText of ['农行6228', '{"account":"6228"}', '["6228"]', text])
    expect(toPayAccount(toPayees(storedText), storedText)).toBe(storedText)
  expect(toPayAccount(toPayees(''), '')).toBe('[]')

  const [payee] = toPayees(text)
  // `bank` survives the edit, and `name` is added as an empty text by `toPayees`.
  expect(JSON.parse(toPayAccount([{ ...payee, account: '6229' }], text))).toEqual([
    { bank: '103', platform: 'abc', account: '6229', name: '' },
  ])
})
