// Actions on consumption orders. Only one can run on an order at a time, whichever page starts it.
import { GetDeviceDetailById } from '@/api/device'
import {
  ConsumeRefund,
  ConsumeForceStart,
  FinishConsume,
  GetConsumeRecordById,
  IgnoreConsumeUnusualOrder,
  type RefundRequest,
  type UnusualOrder,
} from '@/api/order'
import { mutate, type MutateOptions } from '@/api/run-call'
import { emit } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { EnumPermissionNames } from '@/utils/permissions'
import { requirePermission } from './permission'

type Order = Pick<UnusualOrder, 'order_id' | 'device_id'>

/** Also reloads what shows residents, because their balances change with the order. */
const mutateOrder = <T, SearchKey>(
  order_id: string,
  call: () => Promise<T>,
  options: Pick<MutateOptions<SearchKey>, 'busy' | 'done' | 'once'>,
) => mutate(call, { ...options, topic: ['order', 'resident'], recordId: order_id, name: `订单${order_id}` })

/** For `once`: finds an order if it is in this state. */
const findInState = (state: string) => async (orderid: string) => {
  requirePermission(EnumPermissionNames.消费记录查询)
  const { status } = await GetConsumeRecordById({ orderid })
  return status === state ? [status] : []
}

/** Refunds an order. `done` is the toast after a success, `name` the resident who gets the money. */
export async function refundOrder(request: RefundRequest, { name, done }: { name?: string; done: string }) {
  const { order_id, refund_money } = request
  const outcome = await mutateOrder(order_id, () => ConsumeRefund(request), {
    busy: '退款中...',
    done,
    once: {
      kind: 'refund',
      what: `${name ?? ''}退款${refund_money}元`,
      alwaysNamed: true,
      searchKey: order_id,
      find: findInState('refund'),
      alreadyDone: '该订单已退款~',
      sent: request,
    },
  })
  if (outcome.ok || outcome.kind === 'alreadyDone') emit('order refunded', order_id)
  return outcome
}

export const endOrder = ({ order_id }: Order) =>
  mutateOrder(order_id, () => FinishConsume({ orderId: order_id }), {
    busy: '消费结算中...',
    done: '结算成功',
    once: { kind: 'end', what: '结束消费', searchKey: order_id, find: findInState('finished') },
  })

/** For `once`: finds a device if it is in use. */
async function findRunning(id: number) {
  requirePermission(EnumPermissionNames.设备查询)
  const { consume_status } = await GetDeviceDetailById({ id })
  return consume_status === 2 ? [id] : []
}

/**
 * When each device was last started. It takes a while to report that it is running, and must not be started again
 * meanwhile.
 */
const startedAt = new Map<number, number>()

export async function startOrder({ order_id, device_id }: Order) {
  if (Date.now() - (startedAt.get(device_id) ?? 0) < 10_000) {
    toast('设备繁忙,请更换设备或稍后再试')
    return true
  }
  const outcome = await mutateOrder(order_id, () => ConsumeForceStart({ order_id }), {
    busy: '启动中...',
    done: '启动成功',
    once: {
      kind: 'start',
      what: `强启设备${device_id ?? ''}`,
      searchKey: device_id,
      find: findRunning,
      findsState: true,
    },
  })
  if (outcome.ok) startedAt.set(device_id, Date.now())
  return outcome
}

/** Removes an order from the list of abnormal ones. */
export const ignoreOrder = ({ order_id }: Order) =>
  mutateOrder(order_id, () => IgnoreConsumeUnusualOrder({ order_id, remarks: '' }), { busy: '加载中...' })
