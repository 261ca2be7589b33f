import { shallowReactive } from 'vue'
import { load } from '@/api/act'
import { GetCloudCardDetails, UnbindCloudCard, type CloudCardDetails } from '@/api/cloud-card'
import type { StaffRecord } from '@/api/resident'
import { toast } from '@/platform/feedback'
import { startWaiting } from '@/platform/page'
import { change } from '@/store/change'
import { PermissionInterceptor } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { isFormerCard } from '@/utils/residents'
import { toRecord } from '@/utils/values'

const { 云卡解绑 } = EnumPermissionNames

/** Takes the card that a page shows off its holder. `reload` brings the page up to date where it isn't theirs any more. */
export function useUnbinding(reload: () => unknown) {
  const unbinding = shallowReactive({
    /** Who the dialog is about. */
    holder: undefined as StaffRecord | undefined,
    /** Servers unbind whatever card somebody has: so the card is asked first whose it is. */
    async ask(holder: StaffRecord) {
      if (!(await PermissionInterceptor(云卡解绑))) return
      const { id, cloud_card_id = '' } = holder
      const stillWaits = startWaiting()
      const { ok, value } = await load(() => GetCloudCardDetails({ cloud_card_id }), { busy: '加载中...' })
      if (!ok || !stillWaits()) return
      const { staff_id, cloud_card_status } = toRecord<CloudCardDetails>(value)
      if (String(staff_id) === String(id) && !isFormerCard(cloud_card_status)) unbinding.holder = holder
      else {
        toast('该云卡已不属于此用户')
        reload()
      }
    },
    confirm: (holder: StaffRecord) =>
      change(() => UnbindCloudCard({ staff_id: holder.id }), {
        gate: 云卡解绑,
        topic: 'card',
        of: holder.id,
        name: holder.name,
        record: { ...holder, cloud_card_id: '', cloud_card_source: 0 },
        busy: '修改中...',
        done: '解绑成功~',
      }),
  })
  return unbinding
}
