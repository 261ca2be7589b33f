// What operators do about consumption orders. To one order one thing is done at a time, whichever page it is asked on.
import { act } from '@/api/act'
import { Consumeforcestart, FinishedConsume, IgnoreConsumeUnusualOrder } from '@/api/order'
import { changed, emit } from '@/platform/events'
import { toast } from '@/platform/feedback'

/** Balances and figures change with it. Refused: somebody else may have seen to the order meanwhile, so it loads anew. */
export async function actOnOrder<T>(
  order_id: string,
  call: () => Promise<T>,
  showing: { busy: string; done?: string },
) {
  const outcome = await act(call, { ...showing, topic: ['order', 'resident'], of: order_id })
  if (outcome.text && !outcome.lost) void changed('order')
  if (outcome.ok || outcome.lost || outcome.text) emit('order handled', order_id)
  return outcome
}

export const endOrder = (order_id: string) =>
  actOnOrder(order_id, () => FinishedConsume({ orderId: order_id }), {
    busy: '消费结算中...',
    done: '结算成功',
  })

/** A machine takes its time to start: nobody starts it twice meanwhile. */
const startedAt = new Map<string, number>()

export async function startOrder(order_id: string) {
  if (Date.now() - (startedAt.get(order_id) ?? 0) < 10_000) {
    toast('设备繁忙,请更换设备或稍后再试')
    return true
  }
  const outcome = await actOnOrder(order_id, () => Consumeforcestart({ order_id }), {
    busy: '启动中...',
    done: '启动成功',
  })
  if (outcome.ok || outcome.lost) startedAt.set(order_id, Date.now())
  return outcome
}

/** Takes it off the list of those that went wrong. */
export const ignoreOrder = (order_id: string) =>
  actOnOrder(order_id, () => IgnoreConsumeUnusualOrder({ order_id, remarks: '' }), { busy: '加载中...' })
