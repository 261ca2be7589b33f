import { load } from '@/api/act'
import { ListConsumeUnusualOrder, type UnusualOrders } from '@/api/order'
import { toRecord } from '@/utils/values'
import { featureStore } from '.'

export const useConsumPandect = featureStore('ConsumPandect', {
  state: () => ({
    /** What was last asked for of the laundry orders that went wrong. Its `count` is that of all. */
    ConsumeUnusualOrderList: {} as Partial<UnusualOrders>,
  }),
  actions: {
    /** Only how many there are; nobody hears of a failure. */
    async countUnusualOrders(page: { page_index: number; page_size: number }) {
      const { ok, value } = await load(() => ListConsumeUnusualOrder(page), { silent: true })
      if (ok) this.ConsumeUnusualOrderList = toRecord(value)
    },
  },
})
