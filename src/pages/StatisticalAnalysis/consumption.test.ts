/*
 * Checks the data for the consumption charts: the shares of the channels, and the rings for device
 * types, order states and payment channels. Rows are passed in directly, and the results show
 * which entries are kept, merged or dropped.
 */
import { expect, test } from 'vitest'
import { channelShares, deviceTypeRing, orderStatusRing, payChannelRing } from './consumption'

test('channels have a share of all orders, and unknown channels are combined', () => {
  const row = (source: number, count: number, total_money: number) => ({ source, count, total_money })
  // Codes 10 and 77 are both unknown, so they are added up: 1 + 1 orders, and 0.1 + 0.2 in money,
  // which must give exactly 0.3.
  const rows = [row(4, 6, 12.5), row(10, 1, 0.1), row(77, 1, 0.2), row(2, 2, 0), row(0, 0, 0)]
  const shares = (of: 'count' | 'total_money') =>
    channelShares(rows, of)?.map(({ name, value, share }) => [name, value, share])
  // Sorted by channel code, not by row. The sum is 10 orders, so 6 of them are 0.6. Channel 0 has
  // no orders and is left out.
  expect(shares('count')).toEqual([
    ['云卡消费', 2, 0.2],
    ['微信消费', 6, 0.6],
    ['其他渠道', 2, 0.2],
  ])
  // A channel whose orders were all free has no share of the money.
  expect(shares('total_money')?.map(([name, value]) => [name, value])).toEqual([
    ['微信消费', 12.5],
    ['其他渠道', 0.3],
  ])
  expect(channelShares([row(4, 0, 0)], 'count')).toBeUndefined()
  expect(channelShares([], 'count')).toBeUndefined()
})

test('ring charts keep the order of their segments, and are only missing if all values are 0', () => {
  const types = [
    { device_type: 3, count: 0, total_money: 0 },
    { device_type: 44, count: 2, total_money: 1.5 },
  ]
  expect(deviceTypeRing(types, 'total_money')).toEqual({
    chartData: [0, 1.5],
    legendData: ['洗衣机', '未知类型'],
  })
  expect(deviceTypeRing([], 'count')).toBeUndefined()

  const states = [
    { status: 'waiting_start', count: 9 },
    { status: 'refund', count: 1 },
    { status: 'finished', count: 7 },
  ]
  // The ring has seven fixed states. 'waiting_start' isn't one of them, so its 9 orders are not
  // counted, and alone they give no ring.
  expect(orderStatusRing(states)?.chartData).toEqual([0, 0, 7, 0, 1, 0, 0])
  expect(orderStatusRing(states.slice(0, 1))).toBeUndefined()

  // The code is the position in the ring. Channel 0 has no row and counts as 0.
  expect(payChannelRing([{ pay_channel: 1, count: 3 }])).toEqual({
    chartData: [0, 3],
    legendData: ['储值支付', '即时支付'],
  })
})
