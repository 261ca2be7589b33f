// The actions on a resident's coupon: freeze, unfreeze and refund.
import {
  GetUserCouponDetail,
  UserCouponFreeze,
  UserCouponRefund,
  UserCouponUnfreeze,
  type StaffCashCoupon,
} from '@/api/coupon'
import type { Once } from '@/api/once'
import { toText } from '@/components/record'
import { yuan } from '@/utils/money'
import { REFUNDED } from '../coupons'

interface Action {
  busy: string
  /** The operator must enter a remark. */
  remark: boolean
  notes: string[]
  send: (fields: { id: string; desc: string }) => Promise<unknown>
  /** Set if the action must not be done twice. See once.ts. */
  once?: (coupon: StaffCashCoupon, desc: string) => Once<string>
}

/** For `once`: returns the id of a coupon if it was refunded. */
async function findRefund(id: string) {
  const { status } = await GetUserCouponDetail({ staff_cash_coupon_id: id })
  return status === REFUNDED ? [id] : []
}

export const actions: Record<'冻结' | '解冻' | '退款', Action> = {
  冻结: { busy: '操作中...', remark: true, notes: ['冻结的优惠券在有效期内不可用'], send: UserCouponFreeze },
  解冻: { busy: '操作中...', remark: false, notes: [], send: ({ id }) => UserCouponUnfreeze({ id }) },
  退款: {
    busy: '退款中...',
    remark: true,
    notes: ['人工发放购买的优惠券仅支持线下退款', '支付宝、微信购买的优惠券默认原路返回，无需线下退款'],
    send: UserCouponRefund,
    once: ({ id, cash_coupon_name, pay_money }, desc) => ({
      kind: 'refund',
      what: `优惠券“${toText(cash_coupon_name)}”退款${yuan(pay_money)}元`,
      searchKey: id,
      find: findRefund,
      alreadyDone: '该优惠券已退款',
      sent: desc,
    }),
  },
}
