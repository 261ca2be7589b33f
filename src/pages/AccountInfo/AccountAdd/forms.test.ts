/*
 * Checks which texts pass as an account: a phone number or an email address in lower case.
 */
import { expect, test } from 'vitest'
import { isAlipayAccount } from './forms'

test.each([
  ['13800000001', true],
  ['12800000001', false],
  ['abc', false],
  ['pay.east_1@mail.example-pay.com', true],
  ['Pay@example.com', false],
  ['pay.@example.com', false],
  ['pay@example', false],
  ['pay@-example.com', false],
])('%s is a valid Alipay account: %s', (text, valid) => expect(isAlipayAccount(text)).toBe(valid))

// With a careless regular expression, this would take minutes.
test('checks a very long text at once', () => expect(isAlipayAccount('a'.repeat(5000) + '!')).toBe(false))
