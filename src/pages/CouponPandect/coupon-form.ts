// The form of a coupon, and its conversion to the fields that are sent.
import type { CashCoupon, CouponFields } from '@/api/coupon'
import type { FormPart } from '@/api/merge-with-stored'
import { scopesOf } from '@/utils/scopes'
import { dateText } from '@/utils/times'
import { groupsOf, NO_GIFT, RANDOM, REGISTRATION } from './coupons'

/**
 * Gives a field the right type: it is a text if the operator has typed it, and a number if it was stored or set by the
 * form.
 */
const textOrNumber = (stored: number | string = '') => stored

export const toForm = (coupon: Partial<CashCoupon> = {}) => ({
  condition: coupon.condition,
  name: coupon.name ?? '',
  money: textOrNumber(coupon.money),
  price: textOrNumber(coupon.price),
  total_count: textOrNumber(coupon.total_count),
  use_limit: scopesOf(coupon.use_limit).map(({ name }) => name),
  period: { start: coupon.start_at ?? '', end: coupon.expire_at ?? '' },
  validated_days: textOrNumber(coupon.validated_days ?? 0),
  use_order: coupon.use_order ?? 0,
  staff_group: groupsOf(coupon),
  min_price: textOrNumber(),
  max_price: textOrNumber(),
  total_price_limit: textOrNumber(),
  gift_goods_id: coupon.gift_goods_id ?? 0,
  gift_goods_name: coupon.gift_goods_name || NO_GIFT,
  is_limited: coupon.limit_count !== 0,
  limit_count: textOrNumber(coupon.limit_count || 1),
  description: coupon.description ?? '',
})
export type CouponForm = ReturnType<typeof toForm>

/**
 * For `mergeWithStored`: the parts of the form. The first one contains all fields that depend on the condition, because
 * they only make sense together.
 */
export const couponParts: FormPart<CouponForm>[] = [
  [
    '获取条件、售价、数量、赠品或限购',
    'condition',
    'price',
    'total_count',
    'gift_goods_id',
    'gift_goods_name',
    'is_limited',
    'limit_count',
  ],
  ['名称', 'name'],
  ['面额', 'money'],
  ['使用范围', 'use_limit'],
  ['使用期限', 'period'],
  ['有效天数', 'validated_days'],
  ['使用顺序', 'use_order'],
  ['用户分组', 'staff_group'],
  ['备注', 'description'],
]

// ---- Fields that depend on the condition, i.e. on how residents can get the coupon

export const isRandom = ({ condition }: CouponForm) => condition === RANDOM
/** Whether the coupon has a price, a gift and a limit per resident. All others are given away by the system. */
export const isOffered = ({ condition }: CouponForm) =>
  ![1, REGISTRATION, 3, 4, 6, RANDOM].includes(condition!)
export const isCounted = (form: CouponForm) => isOffered(form) || form.condition === REGISTRATION

/**
 * Resets the dependent fields when another condition was selected. Fields that it doesn't have become 0, and those that
 * the operator has to fill in become empty.
 */
export function reset(form: CouponForm) {
  form.price = isOffered(form) ? '' : 0
  form.total_count = isCounted(form) ? '' : 0
  // Coupons with a random value have 0 here. Empty the field if the previous condition has left that.
  form.money = isRandom(form) ? 0 : form.money || ''
  Object.assign(form, { min_price: '', max_price: '', total_price_limit: '' })
  if (!isOffered(form)) Object.assign(form, { gift_goods_id: 0, gift_goods_name: NO_GIFT, is_limited: false })
}

/** The fields for adding or editing a coupon. Without a period, it is valid from now on, and practically forever. */
export const toFields = (form: CouponForm): CouponFields => ({
  name: form.name,
  limit_count: form.is_limited ? Number(form.limit_count) : 0,
  money: Number(form.money),
  price: Number(form.price),
  use_limit: form.use_limit.join(','),
  total_count: Number(form.total_count),
  start_at: form.period.start || dateText(Date.now(), true),
  expire_at: form.period.start ? form.period.end : '2099-01-01 00:00:00',
  gift_goods_id: form.gift_goods_id,
  condition: form.condition!,
  description: form.description,
  staff_group: form.staff_group,
  validated_days: Number(form.validated_days),
  use_order: form.use_order,
})

export const toNewCoupon = (form: CouponForm) => ({
  ...toFields(form),
  total_price_limit: Number(form.total_price_limit),
  min_price: Number(form.min_price),
  max_price: Number(form.max_price),
})
