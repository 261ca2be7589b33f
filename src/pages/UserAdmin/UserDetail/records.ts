// The orders, repairs, complaints and refunds of a resident in this month, each on its own tab.
import { computed, ref } from 'vue'
import type { Paging } from '@/api/call'
import { GetStaffConsumeRecord, type ConsumeRecord } from '@/api/order'
import { GetStaffRefundRecord, type StaffRefund } from '@/api/resident'
import { GetListRepair } from '@/api/work-order'
import { flowIcon } from '@/components/flow-icons'
import { usageCard, workOrderCard } from '@/components/order-cards'
import { openOrder, openWorkOrder } from '@/components/open-record'
import { isMissing, type RecordCard } from '@/components/record'
import { usePagedList, type RecordSequence } from '@/components/usePagedList'
import type { Topic } from '@/platform/events'
import { openPage } from '@/platform/pages'
import { can, inMaintenanceGroup } from '@/store/permission'
import { monthOf, today } from '@/utils/periods'
import { EnumPermissionNames } from '@/utils/permissions'

const { 消费记录查询, 报修查询, 查询资金流水 } = EnumPermissionNames

/**
 * The title is put together from two fields: type 退款 becomes 消费退款, type 提现 with the name 退款
 * becomes 提现退款, and other types stay as they are. The row about the destination depends on this
 * title, so a change to the wording here must be repeated in the comparison below. An amount of 5
 * is shown as "-5", a missing one as 无.
 */
function refundCard({ trade_type, trade_name, create_at, amount }: StaffRefund): RecordCard {
  const prefix = trade_type === '退款' ? '消费' : ''
  const suffix = trade_type === '提现' && trade_name === '退款' ? '退款' : ''
  const title = prefix + trade_type + suffix
  return {
    title,
    icon: flowIcon(trade_type),
    status: { text: isMissing(amount) ? '无' : `-${amount}` },
    rows: [
      // The record of a refunded order doesn't say where the money went.
      title !== '消费退款' && { value: trade_type === '提现退款' ? '原支付方式退还' : '支付宝', wide: true },
      { value: create_at, wide: true },
    ],
  }
}

const openRefund = ({ id, create_at }: StaffRefund) =>
  openPage('/pages/CapitalFlow/CapitalFlowDetails/CapitalFlowDetails', { id, create_at })

interface Tab<Row = unknown> {
  name: string
  /** The texts before and after the number of records. */
  countTexts: [before: string, unit: string]
  list: ReturnType<typeof usePagedList<object, { rows: Row[]; count: number }>>
  /**
   * `card` and `open` are written as methods because TypeScript compares method parameters
   * loosely. As function properties under strict checks, a function for one kind of row wouldn't
   * fit into a `Tab[]`, whose rows are `unknown`.
   */
  card(row: Row): RecordCard
  open(row: Row, list: RecordSequence<Row>): void
}

export function useRecords(staff_id: string) {
  /** The index of the selected tab. */
  const selectedTab = ref(0)

  // A function, so that the month is worked out when it is called and not once at setup. The first
  // seven characters of a time such as "2026-03-01 23:59:59" are the month, "2026-03".
  const thisMonth = () => ({ staff_id, ...monthOf(today().end.slice(0, 7)) })
  // `tab` must be the position of the list in `tabs`: `shown` compares it with `selectedTab`,
  // which also picks the entry for `records`. After a reordering, a list with an old number would
  // count as shown while another tab is selected.
  const listOn = <Row extends { id: string }>(
    tab: number,
    call: (fields: ReturnType<typeof thisMonth> & Paging) => Promise<{ rows: Row[]; count: number }>,
    options: { topic: Topic; needs: number; failed: string },
  ) =>
    usePagedList(call, thisMonth, { ...options, key: ({ id }) => id, shown: () => selectedTab.value === tab })

  // Repairs and complaints come from the same call and differ only in `type`, 0 or 1, so they
  // share topic, permission and error text.
  const reports = { topic: 'work order' as const, needs: 报修查询, failed: '未获取到工单信息' }
  // Refunds must stay last, because `visibleTabs` hides them by cutting the array after three
  // entries. Their list is created even when the tab is hidden.
  const tabs: Tab[] = [
    {
      name: '消费记录',
      countTexts: ['本月消费记录', '条'],
      list: listOn(0, GetStaffConsumeRecord, {
        topic: 'order',
        needs: 消费记录查询,
        failed: '用户消费数据查询',
      }),
      card: usageCard,
      open: ({ order_id }: ConsumeRecord) => openOrder(order_id),
    },
    {
      name: '设备报修',
      countTexts: ['本月报修次数', '次'],
      list: listOn(1, fields => GetListRepair({ ...fields, type: 0 }), reports),
      card: workOrderCard,
      open: openWorkOrder,
    },
    {
      name: '订单投诉',
      countTexts: ['本月投诉次数', '次'],
      list: listOn(2, fields => GetListRepair({ ...fields, type: 1 }), reports),
      card: workOrderCard,
      open: openWorkOrder,
    },
    {
      name: '退款记录',
      countTexts: ['本月退款记录', '条'],
      list: listOn(3, GetStaffRefundRecord, {
        topic: 'order',
        needs: 查询资金流水,
        failed: '用户退款数据查询',
      }),
      card: refundCard,
      open: openRefund,
    },
  ]
  /** Refunds are only shown to the manufacturer's own staff. */
  const visibleTabs = computed(() => tabs.slice(0, inMaintenanceGroup() && can(查询资金流水) ? 4 : 3))

  // The value of an option is its index in the shortened array. It is also valid for `tabs`, since
  // entries are only cut off at the end.
  return {
    selectedTab,
    options: computed(() => visibleTabs.value.map(({ name }, value) => ({ name, value }))),
    records: computed(() => tabs[selectedTab.value]),
  }
}
