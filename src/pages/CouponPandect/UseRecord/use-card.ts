// The card for one use of a coupon.
import type { CouponUseRecord } from '@/api/coupon'
import { withUnit, type RecordCard } from '@/components/record'
import { recordPlace } from '@/utils/buildings'
import type { Table } from '@/utils/options'
import { EnumConsumeOrderType } from '@/utils/orders'

/** The kinds of use by `action_type`. If a record lacks that, it has a `consume_type`. */
const actions: Table = {
  0: '饮水',
  1: '洗浴',
  2: '洗衣',
  3: '吹风',
  4: '退款',
  5: '人工操作',
  6: '洗鞋',
  7: '烘衣',
}

export const usageCard = (record: CouponUseRecord): RecordCard => ({
  title: actions[record.action_type ?? -1] ?? EnumConsumeOrderType[record.consume_type ?? ''],
  rows: [
    { label: '订单号', value: record.consume_record_id, kind: 'copy', copied: '复制成功~', wide: true },
    { label: '地址', value: recordPlace(record.device_info ?? record), wide: true },
    { label: '时间', value: record.create_at, wide: true },
    { label: '使用金额', value: withUnit(record.value, '元', value => String(-Number(value) || 0)) },
    { label: '券余额', value: withUnit(record.coupon_balance, '元') },
  ],
})
