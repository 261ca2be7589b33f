// The operations on a resident's card, and the checks before each of them.
import type { StaffRecord } from '@/api/resident'
import type { Check } from '@/platform/feedback'
import { isCardId } from '@/utils/codes'
import { isPartOf, readAmount } from '@/utils/money'
import { EnumPermissionNames } from '@/utils/permissions'
import { depositChecks } from '../../UserAdmin/resident-form'

const { 云卡挂失, 云卡解挂, 云卡补卡, 云卡退卡 } = EnumPermissionNames

/** The permission for each operation, and the tab of `CardRecords` that shows its records. */
export const operations = {
  挂失: { needs: 云卡挂失, records: 2 },
  解挂: { needs: 云卡解挂, records: 3 },
  补卡: { needs: 云卡补卡, records: 1 },
  退卡: { needs: 云卡退卡, records: 4 },
}
export type Operation = keyof typeof operations

export const operationChecks = (
  operation: Operation,
  { status, card_status, cloud_card_id, balance }: StaffRecord,
): Check[] => [
  [status !== 1, `用户已被冻结，无法${operation}`],
  [operation !== '挂失' || card_status !== 1, '挂失失败,云卡状态错误'],
  [cloud_card_id, '该用户未绑定卡片'],
  [card_status !== 3, '该卡片已退卡'],
  [!['解挂', '补卡'].includes(operation) || card_status !== 0, '该卡片未挂失'],
  [operation !== '退卡' || !(balance < 0), '余额为负，请充值后再退卡'],
  [operation !== '退卡' || status !== 3, '此卡不允许退卡'],
]

/** Checks the card that replaces a lost one. The deposit is optional. */
export const newCardChecks = ({ id, deposit }: { id: string; deposit: string }): Check[] => [
  [id, '请输入云卡编号'],
  [isCardId(id), '云卡编号错误(只能为数字和字母)'],
  [id.length <= 100, '云卡编号错误(长度最多为100位)'],
  ...depositChecks(deposit),
]

/** Checks the part of the balance that is to be refunded. */
export const refundChecks = (typed: string, balance: number): Check[] => [
  [readAmount(typed) >= 0, '请填写正确的退还余额'],
  [isPartOf(balance, typed), '退还金额不得大于余额'],
]
