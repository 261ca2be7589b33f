// How far an application has come.
import {
  GetApplyments,
  GetMerchantShipmentsHistoryList,
  type Applicant,
  type ApplymentHistoryRow,
} from '@/api/applyment'
import { toList } from '@/utils/values'

type Kind = Pick<Applicant, 'project_id' | 'organization_type'>

export const isFiled = ({ submit_status }: ApplymentHistoryRow) => [1, 2].includes(submit_status)

/** A project's applications of one type, the newest first. */
export async function applicationsOf({ project_id, organization_type }: Kind) {
  const rows = toList<ApplymentHistoryRow>(await GetMerchantShipmentsHistoryList({ project_id }))
  return rows
    .filter(row => row.organization_type === organization_type)
    .sort((one, other) => (one.created_time < other.created_time ? 1 : -1))
}

/** The numbers of those that are filed. One that is filed `again` was sent back, with reasons, and has none after that. */
export async function findFiled({ again, ...kind }: Kind & { again?: string }) {
  if (!again) return (await applicationsOf(kind)).filter(isFiled).map(({ out_request_no }) => out_request_no)
  const { audit_detail } = await GetApplyments({ out_request_no: again })
  return toList(audit_detail).length ? [] : [again]
}
