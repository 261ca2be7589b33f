// Functions that prepare the data for several charts.
import type { PlaceConsumption } from '@/api/statistics'
import { toList } from '@/utils/values'

/** The data for a ring chart. Undefined if all parts are 0. */
export function ringOf(parts: { name: string; count?: number }[]) {
  const chartData = parts.map(({ count = 0 }) => count)
  return chartData.some(Boolean) ? { chartData, legendData: parts.map(({ name }) => name) } : undefined
}

/** The names of the three series of `placeBars`. */
type Names = [money: string, orders: string, consumed: string]

/** The names for buildings. They depend on the billing method that was queried. 1: by time. */
export const buildingNames = (billingMethod?: number): Names => [
  '消费金额(元)',
  '订单数量(笔)',
  billingMethod === 1 ? '消费量(秒)' : '消费量',
]
/** The names for floors, rooms and devices. */
const NAMES: Names = ['消费金额', '订单数量', '消费量']

const format = (value: unknown) => (Number(value) ? Number(value).toFixed(2) : 0)

/**
 * The data for a bar chart of the consumption in buildings, on floors, in rooms or on devices. `suffix` is added to
 * their names. Undefined if there are none.
 */
export function placeBars(reply: unknown, { names = NAMES, suffix = '' } = {}) {
  const [money, orders, consumed] = names
  const rows = toList<PlaceConsumption>(reply)
  if (!rows.length) return undefined
  return {
    yData: rows.map(({ name }) => (name ?? '') + suffix),
    chartData: [
      { name: money, data: rows.map(row => format(row.money)) },
      { name: orders, data: rows.map(({ count }) => count) },
      { name: consumed, data: rows.map(row => format(row.consume_value)) },
    ],
    ids: rows.map(({ id }) => String(id ?? '')),
  }
}
