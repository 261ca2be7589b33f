// What operators do about consumption orders. To one order one thing is done at a time, whichever page it is asked on.
import { act } from '@/api/act'
import { Consumeforcestart, FinishedConsume, IgnoreConsumeUnusualOrder } from '@/api/order'

/** Balances and figures change with it. */
export const aboutOrder = (order_id: string) => ({ topic: ['order', 'resident'], of: order_id })

export const endOrder = (order_id: string) =>
  act(() => FinishedConsume({ orderId: order_id }), {
    ...aboutOrder(order_id),
    busy: '消费结算中...',
    done: '结算成功',
  })

export const startOrder = (order_id: string) =>
  act(() => Consumeforcestart({ order_id }), {
    ...aboutOrder(order_id),
    busy: '启动中...',
    done: '启动成功',
  })

/** Takes it off the list of those that went wrong. */
export const ignoreOrder = (order_id: string) =>
  act(() => IgnoreConsumeUnusualOrder({ order_id, remarks: '' }), {
    ...aboutOrder(order_id),
    busy: '加载中...',
  })
