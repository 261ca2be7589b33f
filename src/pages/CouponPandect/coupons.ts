// The servers' codes for coupons, and the cards that show them.
import type { CashCoupon, StaffCashCoupon, UserGroup } from '@/api/coupon'
import { fromTo, toText } from '@/components/record'
import { yuan } from '@/utils/money'
import { options, type Table } from '@/utils/options'
import { toList } from '@/utils/values'

/** How residents can get a coupon. */
export const EnumCondition: Table = {
  0: '购买',
  1: '充值返利',
  2: '注册',
  3: '按天赠送',
  4: '按月赠送',
  5: '人工发放',
  6: '消费返利',
  7: '第三方赠送',
  8: '支卡通签约',
  10: '维修补偿券',
  11: '随机立减',
  13: '累计消费',
}
export const [BUY, REGISTRATION, BY_HAND, RANDOM] = [0, 2, 5, 11]

/** The conditions for a coupon that the project offers. Only the manufacturer's staff can select a random value. */
export const conditionList = (withRandom: boolean) =>
  options(EnumCondition, { codes: [0, 1, 2, 3, 4, 5, 6, 7, 8, ...(withRandom ? [RANDOM] : [])] })

export const couponStatusLabels: Table = { 0: '未生效', 1: '已生效', 2: '已过期', 3: '已退款', 4: '已冻结' }

/** The statuses of a resident's coupon on which the possible actions depend. */
export const [VALID, REFUNDED, FROZEN] = [1, 3, 4]

export const payTypeLabels: Table = {
  0: '支付宝',
  1: '微信',
  2: '赠送',
  3: '线下支付',
  4: '支付宝小程序',
  5: '微信小程序',
  6: '农行',
}

export const NO_GIFT = '无赠品'

/** The largest number that servers can store. */
export const MAX_COUNT = 2147483647

/**
 * Whether all fields of a coupon can be edited. Once it is available or was sold, only the number can be changed.
 * Coupons with a random value can't be edited at all.
 */
export const isEditable = ({ condition, sell_count, status }: CashCoupon) =>
  condition !== RANDOM && !(sell_count > 0) && !status

/** Returns the user groups that can get a coupon. */
export const groupsOf = ({ staff_group }: Partial<CashCoupon>) =>
  toList<UserGroup>(staff_group).flatMap(({ id, name }) => (id ? [{ id, name }] : []))

/** The content of a `CouponShow`. */
export interface CouponCard {
  money: number
  /** Texts below the value. */
  notes: string[]
  title: string
  /** The keys of the services, separated by commas. */
  services: string
  rows: string[]
  /** No coupon is left, so the card is grey. */
  isUsedUp?: boolean
}

/** `sell_count` can be missing if the coupon was never sold. */
const salesRows = ({ price, sell_count }: CashCoupon) => [
  `售出金额：￥${yuan(price * sell_count)}`,
  `售出数量：${sell_count || 0}`,
]

export const couponCard = (coupon: CashCoupon): CouponCard => ({
  money: coupon.money,
  notes: [`单人限购：${coupon.limit_count || '不限购'}`, `剩余数量：${toText(coupon.total_count)}`],
  title: coupon.name,
  services: coupon.use_limit,
  rows: [
    ...salesRows(coupon),
    `获取途径：${toText(EnumCondition[coupon.condition])}`,
    `赠品：${coupon.gift_goods_name || NO_GIFT}`,
    `创建时间：${toText(coupon.createat)}`,
  ],
})

/** The card of a coupon that can be given to a resident. */
export const offerCard = (coupon: CashCoupon): CouponCard => ({
  ...couponCard(coupon),
  rows: [
    ...salesRows(coupon),
    `使用顺序：${coupon.use_order === 1 ? '优先用余额' : '优先用券'}`,
    `创建时间：${toText(coupon.createat)}`,
  ],
  isUsedUp: !coupon.total_count,
})

export const heldCard = (coupon: StaffCashCoupon): CouponCard => ({
  money: coupon.total_money,
  notes: ['单位：元'],
  title: coupon.staff_phone || '无',
  services: coupon.use_limit,
  rows: [
    `获取途径：${toText(EnumCondition[coupon.condition])}`,
    fromTo(coupon.start_at, coupon.expire_at),
    `赠品：${coupon.gift_goods_name || NO_GIFT}`,
  ],
})
