import { expect, test } from 'vitest'
import type { StaffRecord } from '@/api/resident'
import type { Check } from '@/platform/feedback'
import { newCardChecks, operationChecks, refundChecks, type Operation } from './operations'

const refusal = (checks: Check[]) => checks.find(([holds]) => !holds)?.[1]
const [frozen, lost, returned] = [{ status: 1 }, { card_status: 1 }, { card_status: 3 }]

test.each<[Operation, Partial<StaffRecord>, string?]>([
  ['挂失', {}],
  ['挂失', { ...frozen, ...lost, cloud_card_id: '' }, '用户已被冻结，无法挂失'],
  ['挂失', lost, '挂失失败,云卡状态错误'],
  ['挂失', returned, '该卡片已退卡'],
  ['解挂', {}, '该卡片未挂失'],
  ['解挂', lost],
  ['解挂', { card_status: 2 }],
  ['补卡', {}, '该卡片未挂失'],
  ['补卡', lost],
  ['退卡', { cloud_card_id: undefined, balance: -1 }, '该用户未绑定卡片'],
  ['退卡', { ...returned, balance: -1 }, '该卡片已退卡'],
  ['退卡', { balance: -0.01 }, '余额为负，请充值后再退卡'],
  ['退卡', { status: 3 }, '此卡不允许退卡'],
  ['退卡', lost],
])('%s of %o: %s', (operation, changes, text) => {
  const resident = { status: 0, card_status: 0, cloud_card_id: 'C1', balance: 0, ...changes } as StaffRecord
  expect(refusal(operationChecks(operation, resident))).toBe(text)
})

test.each([
  ['', '', '请输入云卡编号'],
  ['AB_1', '', '云卡编号错误(只能为数字和字母)'],
  ['A'.repeat(101), '', '云卡编号错误(长度最多为100位)'],
  ['A'.repeat(100), '', undefined],
  ['A1', '-1', '押金必须大于0'],
  ['A1', '1e1', '押金最多只能有三位小数'],
])('a new card %s with a deposit of %s: %s', (id, deposit, text) =>
  expect(refusal(newCardChecks({ id, deposit }))).toBe(text),
)

test.each([
  ['', '请填写正确的退还余额'],
  ['-5', '请填写正确的退还余额'],
  ['1.2.3', '请填写正确的退还余额'],
  ['10.01', '退还金额不得大于余额'],
  ['10', undefined],
  ['0', undefined],
])('a refund of %s from 10: %s', (typed, text) => expect(refusal(refundChecks(typed, 10))).toBe(text))
