// The rows with the details of a coupon that the project offers.
import type { CashCoupon } from '@/api/coupon'
import { fromTo, withUnit, type InfoRows } from '@/components/record'
import { EnumCondition, groupsOf, NO_GIFT, RANDOM } from '../coupons'

/**
 * The rows come in display order, and an entry is `false` where its row doesn't apply to the
 * condition. For a random coupon, the remaining value is `total_price_limit` minus `sell_price`,
 * with a missing one counted as 0: a limit of 100 with 30 sold leaves 70.
 */
export function couponRows(coupon: CashCoupon): InfoRows {
  const { condition, min_price, max_price, total_price_limit, sell_price } = coupon
  // Decides between two sets of rows: the order of use, gift, purchase limit and number sold, or
  // the range and totals of the random value. A `limit_count` of 0 means unlimited.
  const isRandom = condition === RANDOM
  return [
    { label: '优惠券名称', value: coupon.name },
    { label: '获取条件', value: EnumCondition[condition] },
    !isRandom && { label: '使用顺序', value: coupon.use_order === 1 ? '优先用余额' : '优先用券' },
    !isRandom && { label: '赠品', value: coupon.gift_goods_name || NO_GIFT },
    { label: '用户分组', value: groupsOf(coupon).map(({ name }) => name), kind: 'chips' },
    !isRandom && { label: '限购数量', value: coupon.limit_count || '不限购' },
    !isRandom && { label: '已售数量', value: coupon.sell_count || 0 },
    { label: '状态', value: coupon.status ? '已开放' : '未开放' },
    { label: '使用范围', value: coupon.use_limit, kind: 'services' },
    { label: '使用期限', value: fromTo(coupon.start_at, coupon.expire_at) },
    { label: '有效天数', value: coupon.validated_days },
    isRandom && { label: '随机面额下限', value: withUnit(min_price, '元', String) },
    isRandom && { label: '随机面额上限', value: withUnit(max_price, '元', String) },
    isRandom && {
      label: '剩余面额',
      value: withUnit((total_price_limit ?? 0) - (sell_price ?? 0), '元'),
    },
    isRandom && { label: '累计面额', value: withUnit(total_price_limit, '元', String) },
    { label: '创建人', value: coupon.createby_name },
    { label: '备注', value: coupon.description },
  ]
}
