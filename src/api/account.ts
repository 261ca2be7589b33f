import { call } from './call'

/** An account of the project at a payment service or a bank. */
export interface ProjectAccount {
  /** 1: Alipay, 2: WeChat, 3: a bank card. */
  type: number
  /** Its holder. */
  name: string
  /** What it is signed in with, or the number of the card. The server masks it or not. */
  account: string
}

/** "收款账户" take the residents' top-ups, "付款账户" pay withdrawals. */
export interface AccountGroup {
  title: string
  accountList: ProjectAccount[]
}

export const GetSystemAccountInfo = call<object, AccountGroup[]>('getsystemaccount', {
  numbers: { type: Number },
})
