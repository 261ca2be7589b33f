// A batch of cards: the settings that all of them share, and how many were issued.
import { reactive } from 'vue'
import type { Check } from '@/platform/feedback'
import { addResident } from '../../UserAdmin/add-resident'
import { isMoney } from '../../UserAdmin/resident-form'

export const emptySettings = () => ({
  cardNum: '',
  /** The beginning of the residents' names. A number follows. */
  name: '',
  recharge: '',
  cardDeposit: '',
  groupid: '',
  groupName: '',
})
type BatchIssueSettings = ReturnType<typeof emptySettings>

const MAX_AMOUNT = 100_000_000

export const batchChecks = (form: BatchIssueSettings): Check[] => [
  [form.name.length <= 20, '用户名前缀最大长度为20'],
  [!(Number(form.recharge) > MAX_AMOUNT), `充值金额最大为${MAX_AMOUNT}`],
  [!(Number(form.cardDeposit) > MAX_AMOUNT), `卡片押金最大为${MAX_AMOUNT}`],
  [form.cardNum, '请输入发卡张数'],
  [/^\+?[1-9]\d*$/.test(form.cardNum), '发卡张数只能是正整数'],
  [Number(form.cardNum) <= 100_000, '发卡张数最多100000'],
  [form.name, '请输入用户名前缀'],
  [!/\s/.test(form.name), '用户名前缀不能有空格'],
  [!(Number(form.recharge) < 0), '充值金额必须大于0'],
  [!(Number(form.cardDeposit) < 0), '卡片押金必须大于0'],
  [isMoney(form.recharge), '充值金额最多只能有三位小数'],
  [isMoney(form.cardDeposit), '卡片押金最多只能有三位小数'],
  [form.groupid, '请选择用户分组'],
]

export function useBatch() {
  const batch = reactive({
    form: emptySettings(),
    /** The number of cards in the batch. 0 until the settings are saved. */
    presetsNum: 0,
    sendedNum: 0,
    /** The id of the card that was issued last. */
    issuedCard: '',
    issue,
  })

  /** Adds a resident with this card, and a number in their name. Returns whether the card was issued. */
  async function issue(cloud_card_id: string): Promise<boolean> {
    const { name, groupid: group_id, recharge: money, cardDeposit: deposit } = batch.form
    const staff = { name: `${name}_${batch.sendedNum}`, group_id }
    const newcomer = { staff, cloud_card_id, money, deposit }
    const { text, kind } = await addResident(newcomer, {
      recordId: cloud_card_id,
      done: '发卡成功',
      failed: '发卡失败',
    })
    // Without a `text`, the card was issued, either now or by an earlier request that the operator didn't want to
    // repeat. The exception is an earlier request that is still running: its result is unknown.
    if (text || kind === 'notStarted') return false
    batch.sendedNum++
    batch.issuedCard = cloud_card_id
    return true
  }

  return batch
}
export type Batch = ReturnType<typeof useBatch>
