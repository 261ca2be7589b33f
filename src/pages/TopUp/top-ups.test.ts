/*
 * Checks the labels and order of the chart data for top-ups, and which detail rows an order has in
 * each status.
 */
import { expect, test } from 'vitest'
import type { RechargeOrder } from '@/api/recharge'
import { byAmount, byChannel } from './charts'
import { topUpRows } from './orders'

// The last limit, 1001, is never shown. A single group counts as the first, not the last.
test.each([
  [
    [1, 20, 50, 1000, 1001],
    ['1元以下', '1~20元', '20~50元', '50~1000元', '1000元以上'],
  ],
  [[0.5], ['0.5元以下']],
  [[], []],
])('the groups of top-ups up to %j yuan are labelled %j', (bounds, names) => {
  expect(byAmount(bounds.map(money => ({ money, total_count: 1 }))).chartData.yData).toEqual(names)
})

test('each channel keeps its place in the ring chart, in whatever order the server sends them', () => {
  // Code 0 belongs to no channel and is dropped. Channels 2 and 5 have no row and count as 0.
  const counts = [6, 0, 3, 1].map(code => ({ recharge_type: code, count: code + 10 }))
  expect(byChannel(counts).data).toEqual([11, 0, 13, 0, 16])
})

test.each([
  [0, '姓名 手机号 楼栋信息 账户余额 交易号 退款金额'],
  [11, '姓名 手机号 楼栋信息 交易号 退款金额'],
  [12, '姓名 手机号 楼栋信息'],
  [5, ''],
])('a top-up order with the status %i has the rows "%s"', (status, labels) => {
  const rows = topUpRows({ status } as RechargeOrder)
  // Leaves out the `false` entries of rows that don't apply.
  expect(rows.flatMap(row => (row ? row.label : [])).join(' ')).toBe(labels)
})
