// The project's accounts at payment services and banks.
import { call } from './call'

/** An account of the project at a payment service or a bank. */
export interface ProjectAccount {
  /** 1: Alipay, 2: WeChat, 3: a bank card. */
  type: number
  /** The account holder. */
  name: string
  /** The login name of the account, or the card number. Some servers mask it. */
  account: string
}

/** Accounts of type "收款账户" receive the residents' top-ups, those of type "付款账户" pay withdrawals. */
export interface AccountGroup {
  title: string
  accountList: ProjectAccount[]
}

export const GetSystemAccountInfo = call<object, AccountGroup[]>('getsystemaccount', {
  numbers: { type: Number },
})
