// The rows on the page of a resident. Those that may be the reason for a complaint are red.
import type { PayAccount, StaffRecord } from '@/api/resident'
import { isMissing, toText, type InfoRow, type InfoRows } from '@/components/record'
import { yuan } from '@/utils/money'
import {
  EnumCardSource,
  EnumRegistrationChannels,
  EnumSex,
  EnumStaffStatus,
  EnumZcardStatus,
} from '@/utils/residents'
import { toList } from '@/utils/values'

const money = (amount: unknown) => '￥' + yuan(amount)
/**
 * Takes raw values, not just booleans: a `status` of 1 or a frozen amount of 5 gives red, while 0
 * or undefined gives no color.
 */
const red = (hasProblem: unknown) => (hasProblem ? 'var(--red)' : undefined)

const BY_OPERATOR = 3
/**
 * `as const` keeps `kind` the literal type "copy" when this is spread into a row, instead of
 * widening it to `string`.
 */
const copy = { kind: 'copy', copied: '复制成功~' } as const

/** The rows of the card at the top. */
export const headRows = ({ name, sex, phone, balance }: StaffRecord, topUp?: () => void): InfoRow[] => [
  { label: '姓名：', value: `${toText(name)} (${EnumSex[sex] ?? '未知'})` },
  { label: '手机号：', value: phone, kind: 'phone', color: red(isMissing(phone)) },
  {
    label: '账户余额：',
    value: money(balance),
    color: red(!(balance > 0)),
    tap: topUp,
    link: topUp && '充值',
  },
]

/**
 * `accountRows` takes the two functions out of the object and attaches them as `tap`, so they must
 * work without `this`.
 */
interface CardActions {
  bind: () => void
  unbind: () => void
}

/**
 * The sections below the card. Only operators who manage the payment service see the one about payments without a
 * password.
 */
export const residentSections = (resident: StaffRecord, card: CardActions, isPayManage: boolean) =>
  [userRows(resident), accountRows(resident, card), isPayManage ? signRows(resident) : []].filter(rows =>
    rows.some(Boolean),
  )

/**
 * The last activity falls back from login to use with `||`, so that an empty login time is skipped
 * as well as a missing one. The entries of `extends` become rows of their own at the end, labelled
 * with their names.
 */
function userRows(resident: StaffRecord): InfoRows {
  const { status, registration_channels } = resident
  return [
    { label: '证件号', value: resident.code, ...copy, wide: true },
    { label: '状态', value: EnumStaffStatus[status], color: red(status), wide: true },
    { label: '班级/部门', value: resident.class_department },
    { label: '分组', value: resident.group_name },
    {
      label: '上次活跃',
      value: resident.last_login_time || resident.last_use_time,
      icon: 'time',
      wide: true,
    },
    { label: '注册时间', value: resident.create_at, icon: 'time', wide: true },
    { label: '注册渠道', value: EnumRegistrationChannels[registration_channels] },
    { label: '创建人', value: resident.create_by_name },
    { label: '备注', value: resident.description },
    ...toList<{ name: string; value: string }>(resident.extends).map(({ name, value }) => ({
      label: name,
      value,
      wide: true,
    })),
  ]
}

/** The first of the further accounts for refunds, if it is with the Agricultural Bank. */
function bankAccount({ pay_account }: StaffRecord) {
  // Only the first entry counts: an account with the platform "abc" in second place isn't shown.
  // Without entries, `first` is undefined, hence the `?.` below.
  const [first] = toList<PayAccount>(pay_account)
  return first?.platform === 'abc' ? first : undefined
}

/**
 * Residents who were added by an operator have no links for binding and unbinding a card, because theirs are changed on
 * other pages.
 */
function accountRows(resident: StaffRecord, { bind, unbind }: CardActions): InfoRows {
  // A resident without `cloud_card_source` is treated like one with 0: the state is 未绑定, in red,
  // with the link for binding if it is allowed.
  const { alipay_account, cloud_card_source = 0, frozen_balance, registration_channels } = resident
  const bank = bankAccount(resident)
  const isSelfRegistered = registration_channels !== BY_OPERATOR
  // Conditions leave falsy entries in the list instead of rows. In the card's state, spreading
  // `false` adds nothing, and at most one of the two spreads applies: source 0 gets the link for
  // binding, source 1 the one for unbinding, and an operator's resident neither.
  return [
    alipay_account && { label: '支付宝账号', value: alipay_account, ...copy, wide: true },
    alipay_account && { label: '支付宝姓名', value: resident.alipay_account_real_name, wide: true },
    bank && { label: '农行账号', value: bank.account, ...copy, wide: true },
    bank && { label: '农行姓名', value: bank.name, wide: true },
    { label: '冻结金额', value: money(frozen_balance), color: red(frozen_balance) },
    { label: '优惠劵余额', value: money(resident.cash_coupon_balance) },
    { label: '卡片编号', value: resident.cloud_card_id, ...copy, wide: true },
    {
      label: '云卡状态',
      value: EnumCardSource[cloud_card_source],
      color: red(!cloud_card_source),
      ...(isSelfRegistered && cloud_card_source === 0 && { tap: bind, link: '去绑卡' }),
      ...(isSelfRegistered && cloud_card_source === 1 && { tap: unbind, link: '解绑' }),
    },
    { label: '卡片押金', value: money(resident.card_deposit) },
  ]
}

/**
 * Without `withhold_info`, only the whitelist row can remain. If that is left out too, the list
 * holds nothing but `false`, and `residentSections` drops the whole section.
 */
function signRows({ withhold_info, zcard_agreement_whitelist }: StaffRecord): InfoRows {
  // If there is an `alipay` entry, the branch card is ignored even when it is signed. Both states
  // then read 未签约, and the rows for times and the agreement number disappear.
  const card = withhold_info?.alipay ? undefined : withhold_info?.branch_card
  // A missing status counts as 0. Comparing the text of the enum ties this to its wording: if 已签约
  // is renamed there, nobody counts as signed here.
  const isSigned = EnumZcardStatus[card?.zcard_status ?? 0] === '已签约'
  // Accepts a boolean as well as an agreement number, where an empty text means not signed.
  const agreementStatus = (hasAgreement: unknown) =>
    hasAgreement ? { value: '已签约', color: 'var(--blue)' } : { value: '未签约' }
  return [
    ...(withhold_info
      ? [
          { label: '支付宝用户ID', value: card?.user_id, wide: true },
          { label: '支卡通签约状态', ...agreementStatus(isSigned), wide: true },
          isSigned && { label: '支卡通签约时间', value: card?.zcard_agreement_time, wide: true },
          { label: '支卡通免密签约状态', ...agreementStatus(card?.agreement_no), wide: true },
          card?.agreement_no && { label: '支卡通免密签约协议号', value: card.agreement_no, wide: true },
          card?.agreement_no && {
            label: '支卡通免密签约时间',
            value: card.withhold_agreement_time,
            wide: true,
          },
        ]
      : []),
    (zcard_agreement_whitelist ?? 0) > 0 && { label: '是否支卡通白名单', value: '支卡通白名单', wide: true },
  ]
}
