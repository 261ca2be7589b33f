// Finds a project's applications for taking payments, and tells whether they are filed.
import {
  GetApplyments,
  GetMerchantShipmentsHistoryList,
  type Applicant,
  type ApplymentHistoryRow,
} from '@/api/applyment'
import { toList } from '@/utils/values'

type Kind = Pick<Applicant, 'project_id' | 'organization_type'>

export const isFiled = ({ submit_status }: ApplymentHistoryRow) => [1, 2].includes(submit_status)

/** Loads a project's applications with one legal form, newest first. */
export async function applicationsOf({ project_id, organization_type }: Kind) {
  const rows = toList<ApplymentHistoryRow>(await GetMerchantShipmentsHistoryList({ project_id }))
  return rows
    .filter(row => row.organization_type === organization_type)
    .sort((one, other) => (one.created_time < other.created_time ? 1 : -1))
}

/**
 * For `once`: returns the numbers of the filed applications.
 *
 * `again` is the number of an application that the audit has sent back. It counts as filed again when the audit no
 * longer lists reasons for a rejection.
 */
export async function findFiled({ again, ...kind }: Kind & { again?: string }) {
  if (!again) return (await applicationsOf(kind)).filter(isFiled).map(({ out_request_no }) => out_request_no)
  const { audit_detail } = await GetApplyments({ out_request_no: again })
  return toList(audit_detail).length ? [] : [again]
}
