import { GetRefundDepositRecords, type RefundDepositRecord, type RefundDepositReply } from '@/api/deposit'
import type { Period } from '@/api/home'
import { requirePermission } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList, toRecord } from '@/utils/values'

interface Refund {
  name: string
  phone: string
  refund_deposit: number
  /** The id of the operator. */
  created_by: string
}

/**
 * For `once`: returns the ids of all refunds of this amount that the operator has made to the resident, newest first.
 */
export async function findRefunds({ name, phone, refund_deposit, created_by }: Refund, period: Period) {
  requirePermission(EnumPermissionNames.退押记录)
  const reply = await GetRefundDepositRecords({
    staff_name: '',
    staff_phone: phone,
    created_by,
    start_time: period.start,
    end_time: period.end,
    page_index: 1,
    page_size: 20,
  })
  const { records } = toRecord<RefundDepositReply>(reply)
  return toList<RefundDepositRecord>(records)
    .filter(
      record =>
        record.staff_name === name &&
        record.staff_phone === phone &&
        record.refund_deposit === refund_deposit,
    )
    .map(({ id }) => id)
}
