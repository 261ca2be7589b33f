// The coupons that a project offers, those that residents hold, and the gifts that some of them include.
import { call, type Numbers, type Paging } from './call'

/** A group of residents. */
export interface UserGroup {
  id: string
  name: string
}

/** A coupon that the project offers. Money is in yuan. */
export interface CashCoupon {
  id: string
  name: string
  /** How residents can get it; see `EnumCondition`. */
  condition: number
  /** The value of the coupon. */
  money: number
  price: number
  /** The number that is left. */
  total_count: number
  sell_count: number
  /** The maximum per resident. 0: no limit. */
  limit_count: number
  /** The services for which it can be used, separated by commas. */
  use_limit: string
  start_at: string
  expire_at: string
  /** For how many days it is valid after a resident gets it. */
  validated_days: number
  /** 1: the balance is used before the coupon. */
  use_order: number
  /** The id of the gift. 0: none. */
  gift_goods_id: number
  gift_goods_name?: string
  /** The groups of residents who can get it. */
  staff_group: (UserGroup | null)[] | null
  description: string
  /** 1: available to residents. */
  status: number
  createby: string
  createby_name?: string
  createat?: string
  /** For coupons with a random value between these two. No more are given out once their values add up to the limit. */
  min_price?: number
  max_price?: number
  total_price_limit?: number
  /** The sum of the random values so far. */
  sell_price?: number
}

/** A coupon that a resident holds. */
export interface StaffCashCoupon {
  id: string
  staff_id: string
  staff_phone?: string
  cash_coupon_name: string
  total_money: number
  pay_money: number
  balance: number
  condition: number
  use_order: number
  pay_type: number
  trade_no?: string
  pay_time: string
  gift_goods_id: string | number
  gift_goods_name?: string
  /** 1: the gift was collected. */
  gift_goods_get_status: number
  gift_goods_get_time?: string
  /** See `couponStatusLabels`. */
  status: number
  use_limit: string
  start_at: string
  expire_at: string
  refund_desc?: string
}

export interface GiftGoods {
  id: number
  name: string
  /** The URL of the gift's picture, or empty. */
  give_images: string
  /** 1: a physical gift, 2: a virtual one. */
  type: number
  use_limit: string
  /** The number that is left. */
  total_count: number
  give_out_count: number
  /** 1: only the number can be changed. */
  locking: number
  description: string
}

/** One use of a coupon that a resident holds. */
export interface CouponUseRecord extends Place {
  consume_record_id: string
  action_type?: number | null
  consume_type?: string
  /** Where the coupon was used. If this is missing, the record itself has the names. */
  device_info?: Place | null
  create_at: string
  /** By how much the coupon's balance has changed. */
  value: number
  coupon_balance: number
}
interface Place {
  building_name?: string
  floor_name?: string
  room_name?: string
}

const coupon: Numbers<CashCoupon> = {
  condition: Number,
  money: Number,
  price: Number,
  total_count: Number,
  sell_count: Number,
  limit_count: Number,
  validated_days: Number,
  use_order: Number,
  gift_goods_id: Number,
  status: Number,
  min_price: Number,
  max_price: Number,
  total_price_limit: Number,
  sell_price: Number,
}
const heldCoupon: Numbers<StaffCashCoupon> = {
  total_money: Number,
  pay_money: Number,
  balance: Number,
  condition: Number,
  use_order: Number,
  pay_type: Number,
  gift_goods_get_status: Number,
  status: Number,
}
const gift: Numbers<GiftGoods> = {
  id: Number,
  type: Number,
  total_count: Number,
  give_out_count: Number,
  locking: Number,
}

/** The total sales of all coupons. */
export interface CouponSales {
  total_count: number
  total_money: number
  month_count: number
  month_money: number
}

/**
 * Filters for coupons. An empty text and -1 mean all. With a resident, only the coupons that they can be given are
 * found.
 */
export interface CouponFilters {
  name: string
  condition: number
  status: number | ''
  expire_at: string
  uselimit: string
  staff_id?: string
  is_expire?: boolean
}

export const GetCouponList = call<
  CouponFilters & Paging,
  { rows: CashCoupon[]; total_count: number; external_fields?: CouponSales }
>('cashcouponlist', { numbers: { ...coupon, total_money: Number, month_count: Number, month_money: Number } })
export const GetCouponDetail = call<{ id: string }, CashCoupon>('getCouponDetail', { numbers: coupon })

/** The fields of a coupon that an operator can set. */
export type CouponFields = Pick<
  CashCoupon,
  | 'name'
  | 'limit_count'
  | 'money'
  | 'price'
  | 'use_limit'
  | 'total_count'
  | 'start_at'
  | 'expire_at'
  | 'gift_goods_id'
  | 'condition'
  | 'description'
  | 'staff_group'
  | 'validated_days'
  | 'use_order'
>
type RandomAmounts = Record<'total_price_limit' | 'min_price' | 'max_price', number>
export const AddCouponPandect = call<{ cash_coupon: CouponFields & RandomAmounts }>('addCouponPandect')
export const ChangeCouponInfo = call<{ cash_coupon: CouponFields & Pick<CashCoupon, 'id' | 'createby'> }>(
  'changeCouponInfo',
)
/** Changes the number of coupons that are left. */
export const ChangeCouponPandect = call<{ id: string; total_count: number }>('changeCouponPandect')
export const UpdateCouponStatus = call<Pick<CashCoupon, 'id' | 'status'>>('updateCouponStatus')
export const DeleteCouponPandect = call<{ id: string }>('deleteCouponPandect')

/**
 * `staff_id` is a list of residents' ids as JSON text. The response tells who got the coupon, and who already has the
 * maximum.
 */
export const GiveOutCoupon = call<
  { cash_coupon_id: string; staff_id: string; systemuser_id: string },
  { success: unknown[]; failed: unknown[] }
>('giveOutCoupon')

export interface HeldFilters {
  status: number
  pay_type: number | ''
  condition: number
  start_time: string
  end_time: string
  uselimit: string
  name: string
  phone: string
  staff_name: string
}

/** `total_decimal` is the total price of all coupons that match. */
export const GetUserCouponPandect = call<
  HeldFilters & Paging,
  { rows: StaffCashCoupon[]; total_count: number; total_decimal: number }
>('getUserCouponPandect', { numbers: { ...heldCoupon, total_count: Number, total_decimal: Number } })
export const GetUserCouponDetail = call<{ staff_cash_coupon_id: string }, StaffCashCoupon>(
  'getUserCouponDetail',
  { numbers: heldCoupon },
)
export const GetUserCouponRecord = call<{ id: string; date: string } & Paging, { rows: CouponUseRecord[] }>(
  'getUserCouponRecord',
  { numbers: { action_type: Number, value: Number, coupon_balance: Number } },
)
export const UserCouponFreeze = call<{ id: string; desc: string }>('userCouponFreeze')
export const UserCouponUnfreeze = call<{ id: string }>('userCouponUnFreeze')
export const UserCouponRefund = call<{ id: string; desc: string }>('userCouponRefund')

/** Marks the gift of a resident's coupon as collected. */
export const ReceiveGiftGoods = call<{ staff_cash_coupon_id: string }>('receivegiftgoods')
export const GetGiftGoodsList = call<
  Partial<{ id: string; name: string; type: number | ''; use_limit: string } & Paging>,
  { rows: GiftGoods[]; total_count: number }
>('getGiftGoodsList', { numbers: gift })
/** A new picture is sent as a data URL. */
export type GiftForm = Omit<GiftGoods, 'id' | 'give_out_count' | 'locking'>
export const AddGiftGoods = call<{ gift_goods: GiftForm }>('addGiftGoods')
export const UpdateGiftGoods = call<{ gift_goods: GiftForm & { id: number } }, GiftGoods>('updateGiftGoods', {
  numbers: gift,
})
export const DeleteGiftGoods = call<{ id: number }>('deleteGiftGoods')
