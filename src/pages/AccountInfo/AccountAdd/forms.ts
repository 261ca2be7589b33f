// The fields and checks of the form for a new account, by type of account.
import type { Check } from '@/platform/feedback'
import { isPhone } from '@/utils/checks'

export const emptyEntries = () => ({ name: '', account: '', phone: '', code: '' })
export type Entries = ReturnType<typeof emptyEntries>

interface AccountForm {
  title: string
  note: string
  fields: {
    /** 'bank' has a picker instead of a text field, so it isn't one of the entries. */
    field: keyof Entries | 'bank'
    label: string
    placeholder?: string
    maxlength?: number
    digits?: boolean
    type?: 'email'
    phone?: boolean
  }[]
  checks?: (entries: Entries) => Check[]
}

/**
 * An email address in lower case. Before the "@", dots, hyphens and underscores must stand between letters or digits.
 */
const EMAIL = /^[a-z\d]+([._-]+[a-z\d]+)*@([a-z\d][a-z\d-]*[a-z\d]\.){1,63}[a-z\d]+$/
export const isAlipayAccount = (text: string) => isPhone(text) || EMAIL.test(text)

const name = { field: 'name', label: '姓名', placeholder: '请输入本人姓名', maxlength: 10 } as const
const code = {
  field: 'code',
  label: '验证码',
  placeholder: '请输入验证码',
  maxlength: 6,
  digits: true,
} as const

const AliAccount: AccountForm = {
  title: '添加支付宝',
  note: '请绑定本人的支付宝账号',
  fields: [
    name,
    { field: 'account', label: '账号', placeholder: '请输入您的支付宝账号', type: 'email' },
    code,
  ],
  checks: ({ name, account, code }) => [
    [name, '请输入姓名'],
    [isAlipayAccount(account), '请输入正确的支付宝账号'],
    [code, '请输入验证码'],
  ],
}

const WxAccount: AccountForm = {
  title: '添加微信账户',
  note: '请绑定微信账号',
  fields: [name, { field: 'account', label: '账号', placeholder: '请输入您的微信账号' }, code],
}

const BankCardAccount: AccountForm = {
  title: '添加银行卡',
  note: '请绑定持卡人本人的银行卡',
  fields: [
    { field: 'name', label: '持卡人', placeholder: '请输入持卡人姓名' },
    { field: 'account', label: '卡号', placeholder: '请输入银行卡号', digits: true },
    { field: 'bank', label: '开户行' },
    { field: 'phone', label: '手机号', placeholder: '请输入银行预留手机号码', phone: true },
    code,
  ],
}

export const forms: { [type: string]: AccountForm | undefined } = {
  1: AliAccount,
  2: WxAccount,
  3: BankCardAccount,
}
