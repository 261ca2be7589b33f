/*
 * Checks which error text a resident's state or a typed value leads to, before a card operation,
 * for a replacement card and for a refund. Each table row goes through one of the check lists, and
 * `errorText` reduces the list to the text of its first failed check. The rows therefore fix the
 * order of the checks as well as their conditions.
 */
import { expect, test } from 'vitest'
import type { StaffRecord } from '@/api/resident'
import type { Check } from '@/platform/feedback'
import { newCardChecks, operationChecks, refundChecks, type Operation } from './operations'

/**
 * The first part of a check may be a plain value such as a card id, so '' or undefined counts as
 * failed.
 */
const errorText = (checks: Check[]) => checks.find(([holds]) => !holds)?.[1] ?? 'no error'
const [frozenAccount, lostCard, returnedCard] = [{ status: 1 }, { card_status: 1 }, { card_status: 3 }]

// Rows with two faults show which check comes first: with no card and a balance of -1, the missing
// card is reported.
test.each<[Operation, string, Partial<StaffRecord>]>([
  ['挂失', 'no error', {}],
  ['挂失', '用户已被冻结，无法挂失', { ...frozenAccount, ...lostCard, cloud_card_id: '' }],
  ['挂失', '挂失失败,云卡状态错误', lostCard],
  ['挂失', '该卡片已退卡', returnedCard],
  ['解挂', '该卡片未挂失', {}],
  ['解挂', 'no error', lostCard],
  ['解挂', 'no error', { card_status: 2 }],
  ['补卡', '该卡片未挂失', {}],
  ['补卡', 'no error', lostCard],
  ['退卡', '该用户未绑定卡片', { cloud_card_id: undefined, balance: -1 }],
  ['退卡', '该卡片已退卡', { ...returnedCard, balance: -1 }],
  ['退卡', '余额为负，请充值后再退卡', { balance: -0.01 }],
  ['退卡', '此卡不允许退卡', { status: 3 }],
  ['退卡', 'no error', lostCard],
])('%s shows %s for a resident with %o', (operation, text, changes) => {
  // `changes` is spread last, so an explicit undefined removes the card 'C1'.
  const resident = { status: 0, card_status: 0, cloud_card_id: 'C1', balance: 0, ...changes } as StaffRecord
  expect(errorText(operationChecks(operation, resident))).toBe(text)
})

test.each([
  ['', '', '请输入云卡编号'],
  ['AB_1', '', '云卡编号错误(只能为数字和字母)'],
  ['A'.repeat(101), '', '云卡编号错误(长度最多为100位)'],
  ['A'.repeat(100), '', 'no error'],
  ['A1', '-1', '押金必须大于0'],
  ['A1', '1e1', '押金最多只能有三位小数'],
])('a new card "%s" with the deposit "%s" shows %s', (id, deposit, text) =>
  expect(errorText(newCardChecks({ id, deposit }))).toBe(text),
)

test.each([
  ['', '请填写正确的退还余额'],
  ['-5', '请填写正确的退还余额'],
  ['1.2.3', '请填写正确的退还余额'],
  ['10.01', '退还金额不得大于余额'],
  ['10', 'no error'],
  ['0', 'no error'],
])('refunding "%s" from a balance of 10 shows %s', (typed, text) =>
  expect(errorText(refundChecks(typed, 10))).toBe(text),
)
