import { ConsumeRefundDetail, GetConsumeRecordById, type ConsumeRecord } from '@/api/order'
import { fetched } from '@/components/fetched'
import { EnumPermissionNames } from '@/utils/permissions'
import { toRecord } from '@/utils/values'

/** The order of a page, by its number, and what is known of its refund. */
export function useOrder(id: string) {
  const order = fetched(
    id ? GetConsumeRecordById : undefined,
    { orderid: id },
    {
      gate: EnumPermissionNames.消费记录查询,
      topic: 'order',
      is: ({ order_id }) => String(order_id) === id,
      none: '未找到订单详情',
    },
  )
  const refund = fetched(
    async asked => toRecord((await ConsumeRefundDetail(asked)).rows),
    { order_id: id },
    { when: () => order.value?.status === 'refund' },
  )

  /** Known at once: should the order not load anew, nobody pays it back again. */
  function refunded({ status }: Partial<ConsumeRecord>) {
    if (order.value) order.value = { ...order.value, status: status || 'refund' }
  }

  return { order, refund, refunded }
}
