import { ref } from 'vue'
import { ConsumeRefundDetail, GetConsumeRecordById, type ConsumeRecord } from '@/api/order'
import { useAsyncData } from '@/components/useAsyncData'
import { EnumPermissionNames } from '@/utils/permissions'
import { toRecord } from '@/utils/values'
import { toRefund, type Refund } from './refund'

/** Removes fields that are null. Some servers send them, while others leave them out. */
const withoutNulls = (order: ConsumeRecord) =>
  Object.fromEntries(Object.entries(order ?? {}).filter(([, value]) => value !== null)) as ConsumeRecord

/** For pages that show an order: loads it, and its refund if there is one, and keeps the state of the refund dialog. */
export function useOrder(id: string) {
  const order = useAsyncData(
    id ? async query => withoutNulls(await GetConsumeRecordById(query)) : undefined,
    { orderid: id },
    {
      needs: EnumPermissionNames.消费记录查询,
      topic: 'order',
      isFound: ({ order_id }) => String(order_id) === id,
      emptyText: '未找到订单详情',
    },
  )
  const refund = useAsyncData(
    async query => toRecord((await ConsumeRefundDetail(query)).rows),
    { order_id: id },
    { when: () => order.value?.status === 'refund' },
  )

  const refundDraft = ref<Refund>()
  const askToRefund = (order: ConsumeRecord, way?: Refund['way']) =>
    void (refundDraft.value = toRefund(order, way))

  /** Updates the status immediately. Otherwise the order could be refunded again if it can't be reloaded. */
  function markRefunded({ status }: Partial<ConsumeRecord>) {
    if (order.value) order.value = { ...order.value, status: status || 'refund' }
  }

  return { order, refund, refundDraft, askToRefund, markRefunded }
}
