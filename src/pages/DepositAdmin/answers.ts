// The operators' answers to applications for withdrawals.
import { Failure, throwAsUnsent, throwIfFormClosed } from '@/api/failure'
import {
  DepositApplyResult,
  GetDepositListDetail,
  type WithdrawAnswer,
  type WithdrawApply,
} from '@/api/withdrawal'
import type { Check } from '@/platform/feedback'
import { isPlainText } from '@/utils/checks'
import { yuan } from '@/utils/money'
import type { Option } from '@/utils/options'
import { sumOf } from '@/utils/values'
import { WAITS } from './withdrawals'

/** The `type` of an approved withdrawal. By hand: the operator transfers the money outside of this app. */
export const BY_HAND = 1
export const ONLINE = 2
export type Way = typeof BY_HAND | typeof ONLINE

export const ways: Option<Way>[] = [
  { name: '支付宝/充值退款', value: ONLINE },
  { name: '人工提现', value: BY_HAND },
]

export interface Answer {
  applies: WithdrawApply[]
  grants: boolean
  way: Way
  remark: string
}

/** Whether a remark is required. Only an online refund that the operator has looked at individually needs none. */
export const needsRemark = ({ grants, way }: Answer, isBatch: boolean) =>
  !grants || way === BY_HAND || isBatch

export const checksOf = (answer: Answer, isBatch: boolean): Check[] => [
  [answer.remark.trim() || !needsRemark(answer, isBatch), '请输入备注'],
  [isPlainText(answer.remark.trim()), '请输入正确的备注'],
]

export const requestOf = (
  { id }: WithdrawApply,
  { grants, way, remark }: Answer,
  systemUserId: string,
): WithdrawAnswer => ({
  id,
  status: grants ? 2 : 3,
  type: grants ? way : 4,
  desc: remark.trim(),
  systemUserId,
})

/**
 * Sends an answer if the application is still waiting. If a colleague has approved it meanwhile, the resident could be
 * paid twice. `form` is the dialog from which the answer is sent.
 */
export async function sendAnswer(answer: WithdrawAnswer, form?: object) {
  const { status } = await GetDepositListDetail({ id: answer.id }).catch(throwAsUnsent)
  throwIfFormClosed(form)
  if (status !== WAITS) throw new Failure('该申请已处理', 'refused')
  return DepositApplyResult(answer)
}

/** Names an applicant so that they can't be confused with another one of the same name. */
export const residentLabel = ({ staff_name, phone }: WithdrawApply) => `${staff_name || '无'} ${phone ?? ''}`

/** The number and the total amount: "3笔，共¥120.50". */
export const totalOf = (applies: WithdrawApply[]) =>
  `${applies.length}笔，共¥${yuan(sumOf(applies, ({ refund_money }) => refund_money))}`
