// Unbinds the card of the resident whom a page shows.
import { shallowReactive, watch } from 'vue'
import { load } from '@/api/run-call'
import { Failure, precheck } from '@/api/failure'
import { GetCloudCardDetails, UnbindCloudCard, type CloudCardDetails } from '@/api/cloud-card'
import type { StaffRecord } from '@/api/resident'
import { notifyChanged } from '@/platform/events'
import { startWaiting } from '@/platform/page'
import { mutateWithPermission } from '@/store/mutate-with-permission'
import { checkPermission } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { isFormerCard } from '@/utils/residents'
import { toRecord } from '@/utils/values'

const { 云卡解绑 } = EnumPermissionNames

/**
 * Checks that the card still belongs to the resident. Servers unbind whichever card a resident has, so it could be a
 * new one that the page doesn't show yet.
 */
async function checkHolder({ id, cloud_card_id = '' }: StaffRecord) {
  const card = await GetCloudCardDetails({ cloud_card_id })
  const { staff_id, cloud_card_status } = toRecord<CloudCardDetails>(card)
  if (String(staff_id) !== String(id) || isFormerCard(cloud_card_status))
    throw new Failure('该云卡已不属于此用户', 'refused')
}

export function useUnbinding(resident: () => StaffRecord | undefined) {
  const unbinding = shallowReactive({
    /** The resident in the dialog. It is open while there is one. */
    holder: undefined as StaffRecord | undefined,
    async ask() {
      const holder = resident()!
      if (!(await checkPermission(云卡解绑))) return
      const stillWaits = startWaiting()
      const { ok, kind } = await load(() => checkHolder(holder), { busy: '加载中...' })
      if (kind === 'refused') void notifyChanged('card')
      if (ok && stillWaits()) unbinding.holder = holder
    },
    confirm(holder: StaffRecord) {
      async function send() {
        await precheck(checkHolder(holder))
        return UnbindCloudCard({ staff_id: holder.id })
      }
      return mutateWithPermission(send, {
        needs: 云卡解绑,
        topic: 'card',
        recordId: holder.id,
        name: holder.name,
        record: { ...holder, cloud_card_id: '', cloud_card_source: 0 },
        busy: '修改中...',
        done: '解绑成功~',
      })
    },
  })
  // The dialog stays open if the server rejects the change, but not if the resident doesn't have the card any more.
  watch(
    () => resident()?.cloud_card_id,
    () => (unbinding.holder = undefined),
  )
  return unbinding
}
