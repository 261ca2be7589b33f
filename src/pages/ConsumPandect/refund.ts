import type { ConsumeRecord } from '@/api/order'

/** An order that is to be paid back. */
export interface Refund {
  order: ConsumeRecord
  /** The way it was paid, or with a coupon. */
  way: '退单' | '退券'
  money: string
  desc: string
}

/** All of it is offered, with two decimals where that is the same. */
export function toRefund(order: ConsumeRecord, way: Refund['way'] = '退单'): Refund {
  const consume_money = order.consume_money ?? 0
  const written = consume_money.toFixed(2)
  return { order, way, money: Number(written) === consume_money ? written : String(consume_money), desc: '' }
}
