// Paying back the deposits for cards by hand. Money is in yuan.
import { call, type Paging } from './call'

export const RefundDeposit = call<{
  staff_id: string
  /** The operator's id. */
  system_user_id: string
  refund_deposit: number
}>('refunddeposit')

export interface RefundDepositRecord {
  id: string
  staff_name: string
  staff_phone: string
  /** The deposit on the resident's account. */
  account_deposit: number
  refund_deposit: number
  created_at: string
  created_by_name: string
}

/** Other endpoints call these fields `rows` and `count`. */
export interface RefundDepositReply {
  records: RefundDepositRecord[]
  total: number
  total_refund_deposit?: number
}

export const GetRefundDepositRecords = call<
  {
    staff_name: string
    staff_phone: string
    /** The operator's id. Empty: all. */
    created_by: string
    start_time: string
    end_time: string
  } & Paging,
  RefundDepositReply
>('refunddepositrecords', {
  numbers: { account_deposit: Number, refund_deposit: Number, total: Number, total_refund_deposit: Number },
})
