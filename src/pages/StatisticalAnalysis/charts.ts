// What several charts are made of alike.
import type { PlaceConsumption } from '@/api/statistics'
import { toList } from '@/utils/values'

/** A ring of these parts, in their order; nothing where all are 0. */
export function ringOf(parts: { name: string; count?: number }[]) {
  const chartData = parts.map(({ count = 0 }) => count)
  return chartData.some(Boolean) ? { chartData, legendData: parts.map(({ name }) => name) } : undefined
}

/** The names of the three series of `placeBars`. */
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

/**
 * What was consumed in buildings, on floors, in rooms or at machines. `suffix` follows the name of each. Without any there
 * are no bars.
 */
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
