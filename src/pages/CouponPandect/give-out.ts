// Giving a coupon to a resident by hand, and what they have got of late.
import { watch } from 'vue'
import { Failure } from '@/api/failure'
import { giveOutCoupon, GetUserCouponPandect, type CashCoupon, type StaffCashCoupon } from '@/api/coupon'
import type { StaffRecord } from '@/api/resident'
import { fetched } from '@/components/fetched'
import type { InfoRow } from '@/components/record'
import { changed } from '@/platform/events'
import { useRootStore } from '@/store'
import { change } from '@/store/change'
import { lastDays } from '@/utils/periods'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList } from '@/utils/values'

/** What a `RecordDialog` asks about before a coupon is given. */
export interface Offer {
  coupon: CashCoupon
  resident: StaffRecord
}

/** The server answers with those who got it and those who didn't: here it is always one. */
async function send({ coupon, resident }: Offer) {
  const { success, failed } = await giveOutCoupon({
    cash_coupon_id: coupon.id,
    staff_id: JSON.stringify([resident.id]),
    systemuser_id: String(useRootStore().userInfo.id),
  })
  if (toList(failed).length) throw new Failure('发放失败，超出限购数量！', 'refused')
  if (!toList(success).length) throw new Failure('发放失败', 'refused')
}

type Holder = Pick<StaffRecord, 'id' | 'name' | 'phone'>

/** The server finds coupons by their holders' phones or names, within seven days. */
async function findLately({ id, name, phone }: Holder) {
  const reply = await GetUserCouponPandect({
    status: 0,
    pay_type: '',
    condition: -1,
    ...lastDays(7),
    uselimit: '',
    name: '',
    phone,
    staff_name: phone ? '' : name,
    page_index: 1,
    page_size: 50,
  })
  return toList<StaffCashCoupon>(reply).filter(({ staff_id }) => staff_id === id)
}

/**
 * Gives coupons to the resident that a page shows. A row of theirs tells what they have got in the last days: where the
 * reply to a give-out was lost, nothing more can be given to them before this has loaded anew.
 */
export function useGiveOut(holder: () => Holder | undefined) {
  const lately = fetched(
    findLately,
    { id: '', name: '', phone: '' },
    { topic: 'held coupon', when: () => !!holder(), strict: true },
  )
  watch(
    holder,
    now => now && Object.assign(lately.query, { id: now.id, name: now.name ?? '', phone: now.phone ?? '' }),
    { immediate: true, flush: 'sync' },
  )

  return {
    lately(): InfoRow | undefined {
      const row = { label: '近7天获券', wide: true }
      if (lately.loading && !lately.value) return
      if (lately.outdated || !lately.value)
        return { ...row, value: '未能查询', tap: lately.reload, link: '重试' }
      const got = lately.value.map(({ cash_coupon_name, pay_time }) => `${cash_coupon_name} ${pay_time}`)
      return { ...row, value: got, kind: 'chips' }
    },

    async GiveOutCoupon(offer: Offer) {
      const topic = ['held coupon', 'coupon']
      const { ok, text, lost } = await change(() => send(offer), {
        gate: EnumPermissionNames.现金券发放,
        topic,
        of: offer.resident.id,
        busy: '发放中...',
        done: '发放成功~',
      })
      // Refused: somebody else may have given it to them, or the last one to others.
      if (text && !lost) for (const each of topic) void changed(each)
      return ok
    },
  }
}
