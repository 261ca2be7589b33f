import { ref } from 'vue'
import { ConsumeRefundDetail, GetConsumeRecordById, type ConsumeRecord } from '@/api/order'
import { fetched } from '@/components/fetched'
import { EnumPermissionNames } from '@/utils/permissions'
import { toRecord } from '@/utils/values'
import { toRefund, type Refund } from './refund'

/** Some servers send null for what they don't know: here that is left out, as others do. */
const withoutNulls = (order: ConsumeRecord) =>
  Object.fromEntries(Object.entries(order ?? {}).filter(([, value]) => value !== null)) as ConsumeRecord

/** The order of a page, by its number, what is known of its refund, and what the dialog for one is about. */
export function useOrder(id: string) {
  const order = fetched(
    id ? async asked => withoutNulls(await GetConsumeRecordById(asked)) : undefined,
    { orderid: id },
    {
      needs: EnumPermissionNames.消费记录查询,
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

  const refunding = ref<Refund>()
  const askToRefund = (order: ConsumeRecord, way?: Refund['way']) =>
    void (refunding.value = toRefund(order, way))

  /** Known at once: should the order not load anew, nobody pays it back again. */
  function refunded({ status }: Partial<ConsumeRecord>) {
    if (order.value) order.value = { ...order.value, status: status || 'refund' }
  }

  return { order, refund, refunding, askToRefund, refunded }
}
