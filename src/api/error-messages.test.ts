/*
 * Checks which codes `errorText` translates, which it quotes or passes through, and when it falls
 * back to a general message.
 */
import { expect, test } from 'vitest'
import { errorText } from './error-messages'

// Plain objects inherit `constructor`, so a lookup by code must not take it for a known one.
test.each([
  ['staff_alipay_account_not_exists', '提现账户不正确'],
  ['merchant not exists', '邀请码错误'],
  ['merchant_not_exists', '操作失败（merchant_not_exists）'],
  ['LOGIN_TIMEOUT', '操作失败（LOGIN_TIMEOUT）'],
  ['无权限,请联系管理员', '无权限,请联系管理员'],
  ['constructor', '操作失败（constructor）'],
  [500, '操作失败（500）'],
  ['', '服务器开小差了!'],
  [undefined, '服务器开小差了!'],
  [{ code: 'login_timeout' }, '服务器开小差了!'],
  [['login_timeout'], '服务器开小差了!'],
])('the error code %j is shown as "%s"', (code, text) => {
  expect(errorText(code)).toBe(text)
})
