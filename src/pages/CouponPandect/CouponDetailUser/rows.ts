// The rows with the details of a resident's coupon, and of the resident.
import type { StaffCashCoupon } from '@/api/coupon'
import type { StaffRecord } from '@/api/resident'
import { fromTo, withUnit, type InfoRows } from '@/components/record'
import { EnumSex, EnumStaffStatus } from '@/utils/residents'
import { couponStatusLabels, NO_GIFT, payTypeLabels, REFUNDED } from '../coupons'

/**
 * An empty gift name becomes `NO_GIFT`, and both rows about collecting compare with that same
 * constant, so they disappear together. The refund remark is added only once the status is
 * `REFUNDED`.
 */
export function heldCouponRows(coupon: StaffCashCoupon): InfoRows {
  const gift = coupon.gift_goods_name || NO_GIFT
  // Until the gift is collected, the row for the time shows the text 待领取 instead of a time, so it
  // must go without the time icon as well.
  const isCollected = !!coupon.gift_goods_get_status
  return [
    { label: '名称', value: coupon.cash_coupon_name },
    { label: '编号', value: coupon.id, kind: 'copy' },
    { label: '使用顺序', value: coupon.use_order === 1 ? '优先用余额' : '优先用券' },
    { label: '支付方式', value: payTypeLabels[coupon.pay_type], kind: 'channel' },
    { label: '支付流水号', value: coupon.trade_no },
    { label: '获取时间', value: coupon.pay_time, icon: 'time' },
    { label: '赠品', value: gift },
    gift !== NO_GIFT && { label: '赠品领取状态', value: isCollected ? '已领取' : '待领取' },
    gift !== NO_GIFT && {
      label: '赠品领取时间',
      value: isCollected ? coupon.gift_goods_get_time : '待领取',
      icon: isCollected ? 'time' : undefined,
    },
    { label: '状态', value: couponStatusLabels[coupon.status] },
    { label: '使用范围', value: coupon.use_limit, kind: 'services' },
    { label: '使用期限', value: fromTo(coupon.start_at, coupon.expire_at) },
    coupon.status === REFUNDED && { label: '退款备注', value: coupon.refund_desc },
  ]
}

/**
 * Unlike the coupon's rows, these don't depend on any state. Sex and account status are codes that
 * are looked up in tables, so a code without an entry leaves its row with an undefined value.
 */
export const holderRows = (resident: StaffRecord): InfoRows => [
  { label: '用户名称', value: resident.name },
  { label: '手机号码', value: resident.phone, kind: 'phone' },
  { label: '性别', value: EnumSex[resident.sex] },
  { label: '账户状态', value: EnumStaffStatus[resident.status] },
  { label: '账户余额', value: withUnit(resident.balance, '元') },
  { label: '注册时间', value: resident.create_at, icon: 'time' },
]
