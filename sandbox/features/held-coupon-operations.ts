// Actions of operators on residents' coupons: giving them out, freezing and refunding them, and handing over the gifts.
import type {
  GiveOutCoupon,
  ReceiveGiftGoods,
  UserCouponFreeze,
  UserCouponRefund,
  UserCouponUnfreeze,
} from '../../src/api/coupon'
import { answer, needs } from '../answer'
import { userId, type Project } from '../data'
import { matching, text } from '../fields'
import { refuse } from '../protocol'
import { daysAgo } from '../seed'
import { writeEntry } from './books'
import { couponOf } from './coupons'
import { giftOf } from './gift-goods'
import {
  BY_HAND,
  changesOf,
  FROZEN,
  giveCoupon,
  givenCount,
  heldById,
  heldCouponReaders,
  ordersPaidWith,
  REFUNDED,
  statusOf,
  updateHeld,
  VALID,
} from './held-coupons'
import { residentOf, type Resident } from './residents'

// The residents' ids arrive as a JSON array in text form. The pattern requires at least one id.
answer<typeof GiveOutCoupon>()(
  'giveOutCoupon',
  { cash_coupon_id: text, staff_id: matching(/^\["[^"]+"(,"[^"]+")*\]$/), systemuser_id: text },
  needs(108, ({ fields, project, operator }) => {
    if (fields.systemuser_id !== userId(operator.phone, project))
      refuse('error_args', 'systemuser_id is not the operator')
    const coupon = couponOf(project, fields.cash_coupon_id)
    if (coupon.condition !== BY_HAND || !coupon.status) refuse('该优惠券未开放人工发放')
    const ids: string[] = JSON.parse(fields.staff_id)
    const residents = ids.map(each => residentOf(project, each))
    // One resident outside the coupon's groups rejects the whole request. These checks precede the
    // first coupon, so a refusal leaves nobody with one.
    if (!residents.every(({ group_id }) => coupon.staff_group.some(group => group.id === group_id)))
      refuse('该用户分组无法使用此优惠券')
    // Compares the stock with the number of ids requested, before the limit per resident is
    // applied.
    if (coupon.total_count < ids.length) refuse('error_cash_coupon_insufficient_quantity')

    const { limit_count } = coupon
    // A limit of 0 means no limit. With a limit of 2, a resident who was already given two is
    // reported as failed, while the others still get theirs.
    const hasEnough = (resident: Resident) =>
      limit_count > 0 && givenCount(project, coupon, resident) >= limit_count
    const failed = residents.filter(hasEnough)
    const success = residents.filter(resident => !failed.includes(resident))
    for (const resident of success) giveCoupon(project, coupon, resident)
    return { success: success.map(({ id }) => id), failed: failed.map(({ id }) => id) }
  }),
)

/** Returns a resident's coupon. Rejects the request if it isn't in the required state. */
function heldInState(project: Project, id: string, state: number) {
  // The state is worked out at the time of the request, so a coupon that has expired since the
  // page was loaded is refused.
  const heldCoupon = heldById(project, id)
  return statusOf(project, heldCoupon) === state ? heldCoupon : refuse('优惠券状态已变更，无法操作')
}

const remark = matching(/^\S+$/)

answer<typeof UserCouponFreeze>()(
  'userCouponFreeze',
  { id: text, desc: remark },
  needs(
    heldCouponReaders,
    ({ fields, project }) =>
      void updateHeld(project, heldInState(project, fields.id, VALID), { frozen: true }),
  ),
)

// Afterwards, the dates decide the state again: a coupon that ran out while frozen becomes
// expired, not valid.
answer<typeof UserCouponUnfreeze>()(
  'userCouponUnFreeze',
  { id: text },
  needs(
    heldCouponReaders,
    ({ fields, project }) =>
      void updateHeld(project, heldInState(project, fields.id, FROZEN), { frozen: false }),
  ),
)

answer<typeof UserCouponRefund>()(
  'userCouponRefund',
  { id: text, desc: remark },
  needs(heldCouponReaders, call => {
    const { fields, project } = call
    const heldCoupon = heldInState(project, fields.id, VALID)
    // Must run before the refund is stored, since `ordersPaidWith` returns nothing for a refunded
    // coupon.
    if (ordersPaidWith(project, heldCoupon).length) refuse('error_staff_cash_coupon_used')
    const { sale, resident, pay_money } = heldCoupon
    // Only bought coupons have a sale to reverse. The negative entry doesn't show up as another
    // coupon, because `heldOf` keeps only positive amounts.
    if (sale) writeEntry(call, { kind: 'coupon', resident, money: -pay_money, channel: sale.channel })
    // Storing a description is what makes `statusOf` report the coupon as refunded.
    updateHeld(project, heldCoupon, { refund_desc: fields.desc })
  }),
)

answer<typeof ReceiveGiftGoods>()(
  'receivegiftgoods',
  { staff_cash_coupon_id: text },
  needs(66, ({ fields, project }) => {
    const heldCoupon = heldById(project, fields.staff_cash_coupon_id)
    // Also refuses coupons without a gift, whose id is 0, as the gifts' ids start at 1.
    const gift = giftOf(project, heldCoupon.gift_goods_id) ?? refuse('info_not_exist')
    if (statusOf(project, heldCoupon) === REFUNDED) refuse('优惠券已退款')
    if (changesOf(project, heldCoupon).gift_goods_get_time) refuse('error_staff_cash_coupon_goods_got')
    if (!gift.total_count) refuse('赠品库存不足')
    // The counts change only after the checks above. This is the object in the project's list of
    // gifts, so the list shows the new stock.
    gift.total_count--
    gift.give_out_count++
    // Makes a second request for the same coupon fail at the check above.
    updateHeld(project, heldCoupon, { gift_goods_get_time: daysAgo(0) })
  }),
)
