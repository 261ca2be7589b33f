import { act, load } from '@/api/act'
import { AddUserByArtificial, type NewStaff } from '@/api/cloud-card'
import { QueryUserInfoByCardId } from '@/api/resident'
import { toast } from '@/platform/feedback'
import { widenCardId } from '@/utils/codes'

/** Issues cards to new residents, one by one. Where no answer came, whoever holds the card tells whether it was done. */
export function useCardIssue() {
  /** Sent without an answer. It may also be done late. */
  let unanswered: NewStaff | undefined
  /** The holder could not be asked for, either. */
  let isOpen = false

  /** Gives the unanswered one if it was done. */
  async function settle() {
    const sent = unanswered!
    const { staff, cloud_card_id: card } = sent
    const holder = await load(() => QueryUserInfoByCardId({ cloud_card_id: widenCardId(card) }), {
      busy: '核对中...',
      masked: true,
      silent: true,
    })
    // A refusal is an answer, too: nobody is known to hold it.
    isOpen = !holder.ok && (holder.lost || !holder.text)
    if (isOpen) return void toast(`没有收到回复，“${staff.name}”可能已发卡。下次发卡前会先核对`)
    // The operator may have another card in hand by now.
    if (holder.value?.name !== staff.name) return void toast(`云卡${card}没有发出，请重试`)
    unanswered = undefined
    toast(`“${staff.name}”发卡成功，云卡${card}`, { icon: 'success' })
    return sent
  }

  /** Gives who has got a card by now: this resident, or the one before, who is settled first. */
  return async (resident: NewStaff): Promise<NewStaff | undefined> => {
    const isAgain = resident.cloud_card_id === unanswered?.cloud_card_id
    if (isOpen || isAgain) {
      const issued = await settle()
      if (issued || isOpen || !isAgain) return issued
    }
    const { ok, lost } = await act(() => AddUserByArtificial(resident), {
      busy: '处理中...',
      done: '发卡成功',
      failed: '发卡失败',
      topic: 'resident',
    })
    if (lost) {
      unanswered = resident
      return settle()
    }
    if (!ok) return undefined
    unanswered = undefined
    return resident
  }
}
