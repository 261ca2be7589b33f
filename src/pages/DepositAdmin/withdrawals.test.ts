/*
 * Checks how withdrawals are shown and how answers to them are validated and built, with plain
 * objects in place of the servers' replies. The first half passes applications and totals through
 * `boardOf`, `figuresOf` and `refundsOf`, including odd combinations of type, method and account,
 * and replies that hold no usable data. The second half runs the same three answers through
 * `checksOf` and then `requestOf`, so changing one of these constants affects both tests. No test
 * changes shared data, so they can run in any order.
 */
import { expect, test } from 'vitest'
import type { RefundEntry, WithdrawApply } from '@/api/withdrawal'
import { checksOf, requestOf, type Answer } from './answers'
import { boardOf, figuresOf, refundsOf } from './withdrawals'

/**
 * The cast lets each case name just the fields that matter to it. The others are undefined at run
 * time, even where the type requires them.
 */
const apply = (fields: Partial<WithdrawApply>) => fields as WithdrawApply

// Each case has the fields, the status number of the board, its text and the label of the first
// row. The second and third differ only in `type`, which is enough to turn the label from a
// withdrawal into a refund while the text stays the same.
test.each<[Partial<WithdrawApply>, number, string, string]>([
  [{ status: 1, type: 0 }, 2, '待处理', '提现姓名：'],
  [{ status: 2, type: 2, refund_method: 2, alipay_account: 'a' }, 0, '已退款', '提现姓名：'],
  [{ status: 2, type: 3, refund_method: 2, alipay_account: 'a' }, 0, '已退款', '退款姓名：'],
  [{ status: 2, type: 2, refund_method: 1 }, 0, '已提现', '退款姓名：'],
  [{ status: 2, type: 3, refund_method: 1, alipay_account: 'a' }, 0, '已退款', '退款姓名：'],
  [{ status: 2, type: 1, refund_method: null }, 0, '已提现', '提现姓名：'],
  [{ status: 3, type: 4, refund_method: 1, alipay_account: 'a' }, 1, '已拒绝', '退款姓名：'],
  [{ status: 3, type: 4, refund_method: 2 }, 1, '已拒绝', '提现姓名：'],
  [{ status: 4, type: 6, refund_method: 1 }, 2, '已取消', '提现姓名：'],
])('a withdrawal with %j has the status $2', (fields, status, statusText, title) => {
  const board = boardOf(apply(fields))
  expect(board).toMatchObject({ status, statusText })
  expect(board.rows[0]).toMatchObject({ label: title })
})

test('the total is the sum of pending and paid withdrawals, and 0 without data', () => {
  const values = (data: unknown) =>
    figuresOf(data as Parameters<typeof figuresOf>[0]).map(({ value }) => value)
  // Pending and paid add up to 10 + 30 = 40 and 2 + 5 = 7, while the last two figures repeat the
  // pending part alone.
  const pend = { total_money: 10, total_count: 2 }
  expect(values({ pend, paid: { total_money: 30, total_count: 5 } })).toEqual(['40.00', 7, '10.00', 2])
  // A reply that is the text of an empty list must give zeros, not an exception or NaN.
  expect(values('[]')).toEqual(['0.00', 0, '0.00', 0])
})

test('refunds are listed with their payment channel, except those without an order number', () => {
  const entry = { order_id: 'C1', out_trade_no: 'T1', recharge_value: 50, refund_money: '36.18' }
  // Rows that don't apply are `false` in the list, so they are filtered out before the texts are
  // compared.
  const refundTexts = (refund_method: number | null, ...entries: Partial<RefundEntry>[]) =>
    refundsOf(apply({ refund_method, refund_info: JSON.stringify(entries) })).map(({ title, rows }) => [
      title,
      ...rows.map(row => row && `${row.label} ${row.value}`).filter(Boolean),
    ])
  const wechat = { ...entry, refund_channel: 3 }
  // The entry in the middle has no order number and disappears. Of the two that are left, only the
  // first has a title.
  expect(refundTexts(2, wechat, { ...entry, order_id: '' }, { ...entry, refund_channel: 6 })).toEqual([
    ['退款记录', '原充值订单号 C1', '原微信交易号 T1', '充值金额 ￥50', '退款金额 ￥36.18'],
    [undefined, '原充值订单号 C1', '原农行交易号 T1', '充值金额 ￥50', '退款金额 ￥36.18'],
  ])
  // The same entry is labelled differently for a transfer: C1 is now the channel's transaction
  // number, and the top-up amount is gone.
  expect(refundTexts(1, wechat)).toEqual([
    ['转款记录', '原微信交易号 C1', '商户订单号 T1', '退款金额 ￥36.18'],
  ])
  // Without a refund method nothing is listed, although the entry itself is complete.
  expect(refundTexts(null, wechat)).toEqual([])
  expect(
    [null, undefined, '', '{}', '['].flatMap(refund_info =>
      refundsOf(apply({ refund_method: 2, refund_info })),
    ),
  ).toEqual([])
})

/**
 * The rejection has a way of payment too, which shows that it is ignored. `as const` keeps 1 and 2
 * as literal types, as `Way` requires.
 */
const [approval, approvalByHand, rejection] = [
  { grants: true, way: 2 },
  { grants: true, way: 1 },
  { grants: false, way: 1 },
] as const

// Remarks are trimmed first, so a single space counts as empty. It is accepted only for an online
// approval outside a batch.
test.each<[Pick<Answer, 'grants' | 'way'>, string, boolean, string]>([
  [approval, ' ', false, 'no error'],
  [approval, ' ', true, '请输入备注'],
  [approvalByHand, ' ', false, '请输入备注'],
  [rejection, '', false, '请输入备注'],
  [rejection, ' null ', false, '请输入正确的备注'],
  [approval, '好😀', true, '请输入正确的备注'],
  [rejection, '重复申请', true, 'no error'],
])(
  'answering withdrawals with %j and the remark "%s" (in a batch: %s) shows %s',
  (answer, remark, isBatch, message) => {
    // Takes the first failure, so the order of the checks decides the message. `checksOf` doesn't
    // read `applies`, so an empty list will do.
    const failedCheck = checksOf({ ...answer, remark, applies: [] }, isBatch).find(([holds]) => !holds)
    expect(failedCheck?.[1] ?? 'no error').toBe(message)
  },
)

test("approving a withdrawal sends the way of payment, rejecting it doesn't", () => {
  const sent = [approval, approvalByHand, rejection].map(answer =>
    requestOf(apply({ id: 'W1' }), { ...answer, remark: ' 好 ', applies: [] }, 'me'),
  )
  // The remark is expected without the spaces around it.
  const commonFields = { id: 'W1', desc: '好', systemUserId: 'me' }
  expect(sent).toEqual([
    { ...commonFields, status: 2, type: 2 },
    { ...commonFields, status: 2, type: 1 },
    { ...commonFields, status: 3, type: 4 },
  ])
})
