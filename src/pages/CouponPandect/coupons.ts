// Coupons by the servers' codes, and as their cards show them.
import type { CashCoupon, StaffCashCoupon, UserGroup } from '@/api/coupon'
import { fromTo, toText } from '@/components/record'
import { yuan } from '@/utils/money'
import { options, type Table } from '@/utils/options'
import { toList } from '@/utils/values'

/** How a coupon is got. */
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

/** Those that a coupon of the catalogue can have; the last one is the maker's own. */
export const conditionList = (withRandom: boolean) =>
  options(EnumCondition, { codes: [0, 1, 2, 3, 4, 5, 6, 7, 8, ...(withRandom ? [RANDOM] : [])] })

export const couponStatusLabels: Table = { 0: '未生效', 1: '已生效', 2: '已过期', 3: '已退款', 4: '已冻结' }

/** Something can be done with those that are valid or frozen. */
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

/** Servers count no further. */
export const MOST = 2147483647

/** Once residents can get it or have done so, only its number can be changed; one of random amounts never. */
export const isEditable = ({ condition, sell_count, status }: CashCoupon) =>
  condition !== RANDOM && !(sell_count > 0) && !status

/** The groups whose residents can get a coupon. */
export const groupsOf = ({ staff_group }: Partial<CashCoupon>) =>
  toList<UserGroup>(staff_group).flatMap(({ id, name }) => (id ? [{ id, name }] : []))

/** What a `CouponShow` shows. */
export interface CouponCard {
  money: number
  /** Below it. */
  notes: string[]
  title: string
  /** Services, with commas between them. */
  services: string
  rows: string[]
  /** None is left. */
  gone?: boolean
}

/** One that was never sold may have no number. */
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

/** To be given to a resident. */
export const offerCard = (coupon: CashCoupon): CouponCard => ({
  ...couponCard(coupon),
  rows: [
    ...salesRows(coupon),
    `使用顺序：${coupon.use_order === 1 ? '优先用余额' : '优先用券'}`,
    `创建时间：${toText(coupon.createat)}`,
  ],
  gone: !coupon.total_count,
})

export const heldCard = (held: StaffCashCoupon): CouponCard => ({
  money: held.total_money,
  notes: ['单位：元'],
  title: held.staff_phone || '无',
  services: held.use_limit,
  rows: [
    `获取途径：${toText(EnumCondition[held.condition])}`,
    fromTo(held.start_at, held.expire_at),
    `赠品：${held.gift_goods_name || NO_GIFT}`,
  ],
})
