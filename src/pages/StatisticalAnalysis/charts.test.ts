/*
 * Checks how a server reply becomes the names, ids and three series of a bar chart. Malformed
 * replies go through the same function as good ones, and must give either clean bars or none.
 */
import { expect, test } from 'vitest'
import { buildingNames, placeBars } from './charts'

const row = { id: '7', name: '2号楼', money: 12.5, count: 3, consume_value: 1234.567 }

// Expected values are in the order id, name, money, orders, consumption. An amount of 0 stays the
// number 0, not '0.00'.
test.for<[what: string, reply: unknown, bars: unknown[]]>([
  ['amounts with two decimals', [row], ['7', '2号楼', '12.50', 3, '1234.57']],
  ['0 for 0 and for missing values', [{ ...row, money: 0, consume_value: null }], ['7', '2号楼', 0, 3, 0]],
  [
    'the same if numbers and texts are mixed up',
    [{ ...row, id: 7, money: '12.5' }],
    ['7', '2号楼', '12.50', 3, '1234.57'],
  ],
  ['an empty name for an unknown place', [{ ...row, id: null, name: null }], ['', '', '12.50', 3, '1234.57']],
  ['no bars if the server sends an empty list as text', '[]', []],
  ['no bars without data', true, []],
])('the chart shows %s', ([, reply, bars]) => {
  const { ids = [], yData = [], chartData = [] } = placeBars(reply) ?? {}
  // `flat` joins the ids, names and series into one list. Without bars, the defaults above make it
  // empty.
  expect([ids, yData, ...chartData.map(({ data }) => data)].flat()).toEqual(bars)
})

test('names the series after the charge mode, and adds a suffix to the rooms', () => {
  const room = { ...row, name: '302' }
  const { yData, chartData } = placeBars([room], { names: buildingNames(1), suffix: '号' })!
  expect(yData).toEqual(['302号'])
  expect(chartData.map(({ name }) => name)).toEqual(['消费金额(元)', '订单数量(笔)', '消费量(秒)'])
})
