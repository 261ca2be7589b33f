// Adds a resident, with a card, a deposit and a first top-up if needed. Several pages do this. `once` keeps them from
// adding the same resident twice.
import { AddUserByArtificial, type NewStaff } from '@/api/cloud-card'
import { GetUserWhiteList, type StaffRecord } from '@/api/resident'
import { mutate, type MutateOptions } from '@/api/run-call'
import { requirePermission } from '@/store/permission'
import { isSameCard, widenCardId } from '@/utils/codes'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList } from '@/utils/values'

/** The search key for finding a new resident. Servers store the long form of a card's id. */
const searchKeyOf = ({ staff, cloud_card_id }: NewStaff) => ({
  phone: staff.phone ?? '',
  cloud_card_id: widenCardId(cloud_card_id),
})

/**
 * Returns the ids of the residents whom an operator has added with this phone number and this card. If one of the two
 * is empty, it is ignored.
 */
async function find({ phone, cloud_card_id }: ReturnType<typeof searchKeyOf>) {
  requirePermission(EnumPermissionNames.用户信息查询)
  const found = await GetUserWhiteList({ phone, cloud_card_id, status: 0, page_index: 1, page_size: 20 })
  const isMatch = (resident: StaffRecord) =>
    resident.registration_channels === 3 &&
    (!phone || resident.phone === phone) &&
    (!cloud_card_id || isSameCard(resident.cloud_card_id, cloud_card_id))
  return toList<StaffRecord>(found)
    .filter(isMatch)
    .map(({ id }) => id)
}

/** The id of a resident who was just added. */
export const findNewcomer = async (newcomer: NewStaff) => (await find(searchKeyOf(newcomer))).at(0)

/**
 * When issuing a batch of cards, pass the card's id as `recordId`. If the response is lost and the operator scans the
 * same card again, that counts as the same request, even if the resident's name has got another number meanwhile.
 */
export const addResident = (
  newcomer: NewStaff,
  options: Pick<MutateOptions, 'recordId' | 'failed'> & { done: string },
) =>
  mutate(() => AddUserByArtificial(newcomer), {
    ...options,
    done: options.done + (Number(newcomer.money) ? `，已充值${newcomer.money}元` : ''),
    busy: '处理中...',
    topic: 'resident',
    once: {
      kind: 'newcomer',
      what: `新用户${newcomer.staff.name} ${newcomer.staff.phone || newcomer.cloud_card_id}`,
      alwaysNamed: !options.recordId,
      searchKey: searchKeyOf(newcomer),
      find,
      sent: options.recordId ? undefined : newcomer,
    },
  })
