// The card for a consumption order in the list.
import type { ConsumeRecord } from '@/api/order'
import { withNote, withUnit, type RecordCard } from '@/components/record'
import { useRootStore } from '@/store'
import { inMaintenanceGroup } from '@/store/permission'
import { recordPlace } from '@/utils/buildings'
import { deviceLook } from '@/utils/device-looks'
import { EnumConsumeOrderStatus } from '@/utils/orders'
import { branchCard, paidBy } from './payment'

/** Returns how the order was paid, apart from the balance. */
function waysOf(order: ConsumeRecord) {
  const { userInfo, isPayManage } = useRootStore()
  // Operators without this flag get no branch card at all, which also turns off the fallback to
  // 支付宝 below.
  const card = userInfo.is_show_zcard_label === 1 ? branchCard(order) : undefined
  // An absent deduction compares as false, so the assertion does no harm. During consumption the
  // coupon is left out.
  const usesCoupon = order.use_coupon === 1 && order.deduct_from_coupon! > 0 && order.status !== 'consuming'
  // A known payment service wins. Otherwise 免密 implies 支付宝, except for the maintenance group,
  // where the result is false and is filtered out below.
  const channel = paidBy(order)?.name ?? (card === '免密' && !inMaintenanceGroup() && '支付宝')
  return [channel, usesCoupon && '劵', isPayManage && card].filter(Boolean)
}

export function orderCard(order: ConsumeRecord): RecordCard {
  const { device_id, device_name, device_type, status, consume_money, create_at } = order
  // Computed once for two uses: the text of the last row, and its `kind`, which is set only if
  // there is at least one way.
  const ways = waysOf(order)
  return {
    title: recordPlace(order),
    icon: deviceLook(device_type).icon,
    status: { text: status === 'consuming' ? '待结算' : withUnit(consume_money, '￥', String) },
    rows: [
      { value: withNote(device_id, device_name) },
      // Some residents have no phone number.
      { value: order.mobile_phone || order.staff_name },
      { value: create_at },
      {
        value: [...ways, EnumConsumeOrderStatus[status]].join(' · '),
        kind: ways.length ? 'channel' : undefined,
      },
    ],
  }
}
