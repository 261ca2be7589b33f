/*
 * Checks which codes `errorText` translates, which it returns as text, and which get the general
 * message.
 */
import { expect, test } from 'vitest'
import { errorText } from './tips'

// Plain objects inherit 'constructor' and '__proto__', so a bare property lookup would find
// something there.
test.each([
  ['staff_alipay_account_not_exists', '提现账户不正确'],
  ['merchant not exists', '邀请码错误'],
  ['merchant_not_exists', 'merchant_not_exists'],
  ['LOGIN_TIMEOUT', 'LOGIN_TIMEOUT'],
  ['无权限,请联系管理员', '无权限,请联系管理员'],
  ['constructor', 'constructor'],
  ['__proto__', '__proto__'],
  [500, '500'],
  ['', '服务器开小差了!'],
  [undefined, '服务器开小差了!'],
  [{ code: 'login_timeout' }, '服务器开小差了!'],
  [['login_timeout'], '服务器开小差了!'],
])('the code %j reads %s', (code, text) => {
  expect(errorText(code)).toBe(text)
})
