/*
 * Checks which error a change to otherwise valid batch settings leads to, taking the first failed
 * check as the result.
 */
import { expect, test } from 'vitest'
import { batchChecks, emptySettings } from './batch'

const settings = {
  ...emptySettings(),
  cardNum: '30',
  name: '新生',
  recharge: '0',
  cardDeposit: '0',
  groupid: '1',
}

// The second row has two faults and shows that the length of the name is checked before the number
// of cards. '1e3' is within the limits as a number, but is refused for its notation.
test.each<[string, Partial<typeof settings>]>([
  ['no error', { cardNum: '100000', name: '新'.repeat(20), recharge: '100000000', cardDeposit: '1.125' }],
  ['用户名前缀最大长度为20', { name: '新'.repeat(21), cardNum: '' }],
  ['充值金额最大为100000000', { recharge: '100000000.01' }],
  ['发卡张数只能是正整数', { cardNum: '0' }],
  ['发卡张数只能是正整数', { cardNum: '1.5' }],
  ['发卡张数最多100000', { cardNum: '100001' }],
  ['用户名前缀不能有空格', { name: '新 生' }],
  ['卡片押金必须大于0', { cardDeposit: '-1' }],
  ['充值金额最多只能有三位小数', { recharge: '1e3' }],
])('%s is shown for a batch of cards with %j', (text, changes) =>
  expect(batchChecks({ ...settings, ...changes }).find(([holds]) => !holds)?.[1] ?? 'no error').toBe(text),
)
