// For `once`: finds out whether a card was replaced or taken back.
import { GetCloudCardDetails } from '@/api/cloud-card'
import { GetUserWhiteListDetail } from '@/api/resident'
import { requirePermission } from '@/store/permission'
import { isSameCard } from '@/utils/codes'
import { EnumPermissionNames } from '@/utils/permissions'

export interface CardIds {
  staff_id: string
  cloud_card_id: string
}

/** Returns the id of the new card if the resident has it now. */
export async function findReplacement({ staff_id, cloud_card_id }: CardIds) {
  requirePermission(EnumPermissionNames.用户信息查询)
  const resident = await GetUserWhiteListDetail({ id: staff_id })
  return isSameCard(resident.cloud_card_id, cloud_card_id) ? [cloud_card_id] : []
}

/** Returns the id of the card if it was taken back. */
export async function findReturned({ cloud_card_id }: CardIds) {
  const { cloud_card_status } = await GetCloudCardDetails({ cloud_card_id })
  return cloud_card_status === 3 ? [cloud_card_id] : []
}
