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
])('%s as an Alipay account: %s', (text, valid) => expect(isAlipayAccount(text)).toBe(valid))

// A careless pattern takes minutes for it.
test('a long text is judged at once', () => expect(isAlipayAccount('a'.repeat(5000) + '!')).toBe(false))
