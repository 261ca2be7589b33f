// Gives coupons to a resident by hand, and shows which ones they have got recently.
import dayjs from 'dayjs'
import { watch } from 'vue'
import { GetUserCouponPandect, GiveOutCoupon, type CashCoupon, type StaffCashCoupon } from '@/api/coupon'
import { Failure } from '@/api/failure'
import type { Period } from '@/api/home'
import { GetUserWhiteListDetail, type StaffRecord } from '@/api/resident'
import { toText, type InfoRow } from '@/components/record'
import { useAsyncData } from '@/components/useAsyncData'
import { useRootStore } from '@/store'
import { mutateWithPermission } from '@/store/mutate-with-permission'
import { requirePermission } from '@/store/permission'
import { lastDays } from '@/utils/periods'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList } from '@/utils/values'
import { BY_HAND } from './coupons'

const { 现金券查询, 用户现金券查询, 现金券发放 } = EnumPermissionNames

/** The content of the dialog that asks before a coupon is given to a resident. */
export interface Offer {
  coupon: CashCoupon
  resident: StaffRecord
}

/** Names a resident so that they can't be confused with another one of the same name. */
export const residentLabel = ({ name, phone, cloud_card_id }: StaffRecord) =>
  [name || '无', phone || cloud_card_id].filter(Boolean).join(' ')

/**
 * Sends the request. The server could give the coupon to several residents, so its response lists who got it and who
 * didn't.
 */
async function send({ coupon, resident }: Offer) {
  const { success, failed } = await GiveOutCoupon({
    cash_coupon_id: coupon.id,
    staff_id: JSON.stringify([resident.id]),
    systemuser_id: String(useRootStore().userInfo.id),
  })
  if (toList(failed).length) throw new Failure('发放失败，超出限购数量！', 'refused')
  if (!toList(success).length) throw new Failure('发放失败', 'refused')
}

type Holder = Pick<StaffRecord, 'id' | 'name' | 'phone'>

/**
 * Returns the coupons that a resident got within seven days, which is the longest period that the server allows. It
 * searches by phone number or name, so the results are filtered by id.
 */
async function findRecentCoupons({ id, name, phone }: Holder, days = lastDays(7)) {
  requirePermission({ oneOf: [现金券查询, 用户现金券查询] })
  const reply = await GetUserCouponPandect({
    status: 0,
    pay_type: '',
    condition: -1,
    ...days,
    uselimit: '',
    name: '',
    phone: phone ?? '',
    staff_name: phone ? '' : (name ?? ''),
    page_index: 1,
    page_size: 50,
  })
  return toList<StaffCashCoupon>(reply).filter(({ staff_id }) => staff_id === id)
}

/**
 * For `once`: returns the ids of all coupons with this name and value that the resident was given by hand, in the week
 * from `start`.
 */
async function findGiven(
  { id, coupon, money }: { id: string; coupon: string; money: number },
  { start }: Period,
) {
  // Load the current phone number and name, which may have been corrected since.
  const holder = await GetUserWhiteListDetail({ id })
  const end_time = dayjs(start).add(6, 'day').format('YYYY-MM-DD 23:59:59')
  const matches = (held: StaffCashCoupon) =>
    held.condition === BY_HAND && held.cash_coupon_name === coupon && held.total_money === money
  const coupons = await findRecentCoupons(holder, { start_time: start, end_time })
  return coupons.filter(matches).map(({ id }) => id)
}

/**
 * For pages that give coupons to a resident. `recentCouponsRow` returns a row with the coupons that the resident
 * got in the last seven days, and `giveOut` gives them one.
 */
export function useGiveOut(holder: () => Holder | undefined) {
  const recentCoupons = useAsyncData(
    findRecentCoupons,
    { id: '', name: '', phone: '' },
    { topic: 'held coupon', when: () => !!holder(), previous: 'hidden' },
  )
  watch(
    holder,
    resident =>
      resident &&
      Object.assign(recentCoupons.query, { id: resident.id, name: resident.name, phone: resident.phone }),
    {
      immediate: true,
      flush: 'sync',
    },
  )

  return {
    recentCouponsRow(): InfoRow | undefined {
      const row = { label: '近7天获券', wide: true }
      if (recentCoupons.loading && !recentCoupons.value) return
      if (recentCoupons.outdated || !recentCoupons.value)
        return { ...row, value: '未能查询', tap: recentCoupons.reload, link: '重试' }
      const names = recentCoupons.value.map(
        ({ cash_coupon_name, pay_time }) => `${toText(cash_coupon_name)} ${pay_time ?? ''}`,
      )
      return { ...row, value: names, kind: 'chips' }
    },

    giveOut(offer: Offer) {
      const { id, name } = offer.resident
      const { name: coupon, money } = offer.coupon
      return mutateWithPermission(() => send(offer), {
        needs: 现金券发放,
        topic: ['held coupon', 'coupon'],
        recordId: id,
        busy: '发放中...',
        done: '发放成功~',
        once: {
          kind: 'given coupon',
          what: `给${name || '用户'}发放“${coupon}”`,
          searchKey: { id, coupon, money },
          find: findGiven,
        },
      })
    },
  }
}
