// The data of the forms for adding and editing a resident, and its checks.
import type { NewStaff } from '@/api/cloud-card'
import { ifChanged, type FormPart } from '@/api/merge-with-stored'
import type { PayAccount, StaffRecord } from '@/api/resident'
import type { Check } from '@/platform/feedback'
import { isPhone, isPlainText } from '@/utils/checks'
import { isCardId } from '@/utils/codes'
import { isRecord, toList } from '@/utils/values'

/** The fields that both forms have. */
export const toForm = (resident: Partial<StaffRecord> = {}) => ({
  name: resident.name ?? '',
  sex: resident.sex ?? 0,
  phone: resident.phone ?? '',
  building_id: resident.building_id ?? '',
  floor_id: resident.floor_id ?? '',
  room_id: resident.room_id ?? '',
  /** The names of the building, the floor and the room. */
  address: [resident.building_name ?? '', resident.floor_name ?? '', resident.room_name ?? ''],
  group_id: resident.group_id ?? '',
  group_name: resident.group_name ?? '',
  description: resident.description ?? '',
})
export type ResidentForm = ReturnType<typeof toForm>

export const toNewForm = () => ({ ...toForm(), cloud_card_id: '', deposit: '', credit: '' })
type NewForm = ReturnType<typeof toNewForm>

/** Converts the form to the request for adding a resident. Amounts are sent as they were typed. */
export function toNewStaff(form: NewForm): NewStaff {
  const { name, phone, sex, group_id, description, building_id, floor_id, room_id } = form
  const place = building_id ? { building_id, floor_id, room_id } : {}
  return {
    staff: { name, phone, sex, group_id, description, ...place },
    cloud_card_id: form.cloud_card_id,
    money: form.credit,
    deposit: form.deposit || 0,
    head_img: '',
  }
}

export const toEditForm = (resident: Partial<StaffRecord> = {}) => ({
  ...toForm(resident),
  status: Number(resident.status),
  alipay_account: resident.alipay_account ?? '',
  alipay_account_real_name: resident.alipay_account_real_name ?? '',
  /** The accounts for refunds: as the stored text, and as a list to edit. */
  pay_account: resident.pay_account,
  payees: toPayees(resident.pay_account),
  zcard_agreement_whitelist: resident.zcard_agreement_whitelist ?? 0,
})
export type EditForm = ReturnType<typeof toEditForm>

export const editParts: FormPart<EditForm>[] = [
  ['姓名', 'name'],
  ['性别', 'sex'],
  ['手机号', 'phone'],
  ['地址', 'building_id', 'floor_id', 'room_id', 'address'],
  ['分组', 'group_id', 'group_name'],
  ['状态', 'status'],
  ['支付宝收款账户', 'alipay_account', 'alipay_account_real_name'],
  ['农行收款账户', 'payees'],
  ['支卡通及免密签约白名单', 'zcard_agreement_whitelist'],
  ['备注', 'description'],
]

/** Whether a text is an amount with at most three decimals, or empty. */
export const isMoney = (text: string) => /^(\d+(\.\d{1,3})?)?$/.test(text)

/** The checks for the deposit of a card, which can be empty. */
export const depositChecks = (deposit: string): Check[] => [
  [!(Number(deposit) < 0), '押金必须大于0'],
  [isMoney(deposit), '押金最多只能有三位小数'],
]

/**
 * The checks for a new resident. `requiredField` is the field that must be filled in, so that the resident can be
 * found again.
 */
export const newChecks = (form: NewForm, requiredField: 'phone' | 'cloud_card_id'): Check[] => [
  [form.name, '请填写姓名'],
  [!/\s/.test(form.name), '请输入真实姓名'],
  [form.phone || requiredField !== 'phone', '请输入手机号'],
  [!form.phone || isPhone(form.phone), '手机号格式不正确'],
  [form.cloud_card_id || requiredField !== 'cloud_card_id', '请输入云卡编号'],
  [!form.cloud_card_id || isCardId(form.cloud_card_id), '请输入正确的云卡编号'],
  ...depositChecks(form.deposit),
  [!(Number(form.credit) < 0), '充值金额必须大于0'],
  [isMoney(form.credit), '充值金额最多只能有三位小数'],
]

/** Whether the phone number can't be changed. Residents who have registered themselves sign in with it. */
export const hasFixedPhone = ({ registration_channels }: Pick<StaffRecord, 'registration_channels'>) =>
  registration_channels !== 3

export const editChecks = (form: EditForm): Check[] => [
  ...ifChanged(form, 'description', [form.description !== 'null', '请输入正确的备注~']),
  ...ifChanged(
    form,
    'name',
    [form.name.trim() && isPlainText(form.name), '请输入正确的用户名'],
    [form.name.length <= 20, '用户名长度最大为20字符'],
  ),
  ...ifChanged(form, 'phone', [!form.phone || isPhone(form.phone), '请输入正确的手机号']),
  ...ifChanged(form, 'alipay_account', [form.alipay_account !== 'null', '请输入正确的收款账号']),
  ...ifChanged(form, 'alipay_account_real_name', [
    form.alipay_account_real_name !== 'null',
    '请输入正确的收款姓名',
  ]),
]

/** Reads the further accounts for refunds. If the text contains anything else, returns an empty list. */
export function toPayees(pay_account?: string): PayAccount[] {
  const payees = toList<PayAccount>(pay_account)
  if (!payees.every(isRecord)) return []
  return payees.map(payee => ({ ...payee, account: payee.account ?? '', name: payee.name ?? '' }))
}

/**
 * Converts the accounts for refunds back to a text. If they haven't changed, returns the stored one exactly as it was.
 * If there is none, that is "[]".
 */
export const toPayAccount = (payees: PayAccount[], storedText = '') =>
  storedText && JSON.stringify(payees) === JSON.stringify(toPayees(storedText))
    ? storedText
    : JSON.stringify(payees)
