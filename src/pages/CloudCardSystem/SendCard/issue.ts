import { act, load } from '@/api/act'
import { AddUserByArtificial, type NewStaff } from '@/api/cloud-card'
import { QueryUserInfoByCardId } from '@/api/resident'
import { toast } from '@/platform/feedback'
import { widenCardId } from '@/utils/codes'

/** Issues cards to new residents, one by one. Where no answer came, whoever holds the card tells whether it was done. */
export function useCardIssue() {
  /** Sent without an answer, and the holder could not be asked for, either. */
  let unanswered: NewStaff | undefined

  /** Gives who has got a card by now: this resident, or the one before, who is settled first. */
  return async (resident: NewStaff): Promise<NewStaff | undefined> => {
    if (!unanswered) {
      const { ok, lost } = await act(() => AddUserByArtificial(resident), {
        busy: '处理中...',
        done: '发卡成功',
        failed: '发卡失败',
        topic: 'resident',
      })
      if (ok) return resident
      if (!lost) return undefined
      unanswered = resident
    }

    const sent = unanswered
    const { name } = sent.staff
    const card = { cloud_card_id: widenCardId(sent.cloud_card_id) }
    const holder = await load(() => QueryUserInfoByCardId(card), {
      busy: '核对中...',
      masked: true,
      silent: true,
    })
    // A refusal is an answer, too: nobody is known to hold it.
    if (!holder.ok && (holder.lost || !holder.text))
      return void toast(`没有收到回复，“${name}”可能已发卡。下次发卡前会先核对`)
    unanswered = undefined
    if (holder.value?.name !== name) return void toast(`没有查到“${name}”的云卡，请重试`)
    toast(`“${name}”发卡成功`, { icon: 'success' })
    return sent
  }
}
