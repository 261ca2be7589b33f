/*
 * Tests which message a new operator's data leads to first, starting from data that passes all
 * checks.
 */
import { expect, test } from 'vitest'
import { checks } from './operator'

const complete = {
  phone: '16612345678',
  true_name: '王芳',
  groupid: 'g',
  group_name: '财务',
  max_recharge: '0',
}

// The prefixes 154 and 194 are missing from `MOBILE`, and twelve digits are too many. A quota may
// have a plus sign but no leading zero: '+20' passes, '05' fails.
test.each<[string, Partial<typeof complete>]>([
  ['no error', { phone: '19912345678', true_name: 'Anna Maria 王', max_recharge: '+20' }],
  ['请输入手机号', { phone: '', true_name: '' }],
  ['请输入正确的手机号', { phone: '15412345678' }],
  ['请输入正确的手机号', { phone: '19412345678' }],
  ['请输入正确的手机号', { phone: '166123456789', true_name: '' }],
  ['请输入真实姓名', { true_name: '', groupid: '' }],
  ['请输入真实姓名', { true_name: '王芳2' }],
  ['请选择角色', { groupid: '', max_recharge: '1.5' }],
  ['最大充值额只能是0和正整数', { max_recharge: '05' }],
  ['最大充值额只能是0和正整数', { max_recharge: '1.5' }],
])('%s is shown for an operator with %j', (text, changes) =>
  expect(checks({ ...complete, ...changes }).find(([holds]) => !holds)?.[1] ?? 'no error').toBe(text),
)
