// What can be done with a coupon that a resident holds.
import { UserCouponFreeze, UserCouponRefund, userCouponUnFreeze } from '@/api/coupon'

interface Way {
  busy: string
  /** It needs a remark. */
  remark: boolean
  notes: string[]
  send: (fields: { id: string; desc: string }) => Promise<unknown>
}

export const ways = {
  冻结: { busy: '操作中...', remark: true, notes: ['冻结的优惠券在有效期内不可用'], send: UserCouponFreeze },
  解冻: { busy: '操作中...', remark: false, notes: [], send: ({ id }) => userCouponUnFreeze({ id }) },
  退款: {
    busy: '退款中...',
    remark: true,
    notes: ['人工发放购买的优惠券仅支持线下退款', '支付宝、微信购买的优惠券默认原路返回，无需线下退款'],
    send: UserCouponRefund,
  },
} satisfies Record<string, Way>
