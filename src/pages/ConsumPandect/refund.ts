// The form for refunding an order.
import type { ConsumeRecord } from '@/api/order'

/** The content of `RefundDialog`. */
export interface Refund {
  order: ConsumeRecord
  /** How the resident gets the money back. "退单": in the way they have paid, "退券": as a coupon. */
  way: '退单' | '退券'
  money: string
  desc: string
}

/** Fills in the dialog with the complete amount. It is written with two decimals, unless it has more. */
export function toRefund(order: ConsumeRecord, way: Refund['way'] = '退单'): Refund {
  const consume_money = order.consume_money ?? 0
  const text = consume_money.toFixed(2)
  return { order, way, money: Number(text) === consume_money ? text : String(consume_money), desc: '' }
}
