/*
 * Checks `entryLayout` from two sides. Sandbox entries of every type must lose no value on their
 * way to the page, and small handmade replies pin down the exact card texts for empty, odd or
 * unknown input.
 */
import { expect, test } from 'vitest'
import { createProjects } from '../../../../sandbox/data'
import { detailOf, flowsOf, payout } from '../../../../sandbox/features/flows'
import { daysAgo } from '../../../../sandbox/seed'
import { entryLayout } from './layouts'

/**
 * Flattens nested objects and arrays to the text of their values. A null would make
 * `Object.values` throw, since its type is also 'object'.
 */
const leaves = (value: object): string[] =>
  Object.values(value).flatMap(each => (typeof each === 'object' ? leaves(each) : String(each)))

const month = { start: daysAgo(30), end: daysAgo(0) }
/** One entry of each type. */
const entries = Object.values({
  ...Object.fromEntries(
    [...flowsOf(createProjects()[2], month)].map(flow => [flow.trade_type, detailOf(flow)]),
  ),
  payout,
})

// Keying by `trade_type` keeps one detail per type, so a type without a flow in the month lowers
// the count.
test('the sandbox has an entry of each type', () => expect(entries).toHaveLength(11))

test.each(entries)('the details of a $trade_type entry contain all its values', (detail: object) => {
  const pageText = JSON.stringify(entryLayout(detail))
  // The type selects the layout and needn't appear as text itself.
  const { trade_type: _, ...facts } = detail as Record<string, unknown>
  expect(leaves(facts).filter(fact => !pageText.includes(fact))).toEqual([])
})

const cardTexts = (reply: unknown) =>
  entryLayout(reply)?.content.map(rows => rows.map(({ label, value }) => `${label}${value}`).join(' '))

const noRefund = '退款金额：￥0'

// Channel '3' changes the label to 原微信交易号, and a card without any filled row disappears, as with
// the null `ext_user`.
test.each<[object | string | true, string[] | undefined]>([
  [{ trade_type: '优惠券购买', ext_info: { 赠品: '无赠品', 赠品领取状态: '未领取' } }, ['赠品：无赠品']],
  [{ trade_type: '提现转账' }, ['处理备注：无', `商户订单号：无 支付宝交易号：无 ${noRefund}`]],
  [
    { trade_type: '提现退款', channel: '3', ext_mgr: '[]', ext_info: { 原支付宝交易号: 'W1', 充值金额: 5 } },
    ['处理备注：无', `原充值订单号：无 原微信交易号：W1 充值金额：￥5 ${noRefund}`],
  ],
  [
    { trade_type: '充值', 充值方式: '支付宝', ext_user: null, ext_mgr: { 交易号: 'A1' } },
    ['支付宝订单号：A1'],
  ],
  [{ trade_type: '新类型' }, undefined],
  [true, undefined],
])('the response %j is shown as %j', (reply, cards) => expect(cardTexts(reply)).toEqual(cards))
