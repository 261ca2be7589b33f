// What was consumed in buildings, on floors, in rooms and at machines, as groups of bars.
import type { PlaceConsumption } from '@/api/statistics'
import { toList } from '@/utils/values'

/** The names of the three series. */
type Names = [money: string, orders: string, consumed: string]

/** Of buildings. `charged` is the billing method that was asked for: 1 by seconds. */
export const buildingNames = (charged?: number): Names => [
  '消费金额(元)',
  '订单数量(笔)',
  charged === 1 ? '消费量(秒)' : '消费量',
]
/** Of what stands in them. */
const NAMES: Names = ['消费金额', '订单数量', '消费量']

const written = (value: unknown) => (Number(value) ? Number(value).toFixed(2) : 0)

/** `suffix` follows the name of each place. Without places there are no bars. */
export function placeBars(reply: unknown, { names = NAMES, suffix = '' } = {}) {
  const [money, orders, consumed] = names
  const rows = toList<PlaceConsumption>(reply)
  if (!rows.length) return undefined
  return {
    yData: rows.map(({ name }) => (name ?? '') + suffix),
    chartData: [
      { name: money, data: rows.map(row => written(row.money)) },
      { name: orders, data: rows.map(({ count }) => count) },
      { name: consumed, data: rows.map(row => written(row.consume_value)) },
    ],
    ids: rows.map(({ id }) => String(id ?? '')),
  }
}
