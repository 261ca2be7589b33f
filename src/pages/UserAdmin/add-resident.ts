// Adds a new resident once, whichever page it is done on: with their card, its deposit and a first top-up.
import { act, type Acting } from '@/api/act'
import { AddUserByArtificial, type NewStaff } from '@/api/cloud-card'
import { GetUserWhiteList, type StaffRecord } from '@/api/resident'
import { need } from '@/store/permission'
import { isSameCard, widenCardId } from '@/utils/codes'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList } from '@/utils/values'

/** What a newcomer can be found by. Servers write a card's id in full. */
const knownBy = ({ staff, cloud_card_id }: NewStaff) => ({
  phone: staff.phone ?? '',
  cloud_card_id: widenCardId(cloud_card_id),
})

/** The ids of those whom operators have added with this phone and card, or with the one that was given. */
async function find({ phone, cloud_card_id }: ReturnType<typeof knownBy>) {
  need(EnumPermissionNames.用户信息查询)
  const found = await GetUserWhiteList({ phone, cloud_card_id, status: 0, page_index: 1, page_size: 20 })
  const isIt = (resident: StaffRecord) =>
    resident.registration_channels === 3 &&
    (!phone || resident.phone === phone) &&
    (!cloud_card_id || isSameCard(resident.cloud_card_id, cloud_card_id))
  return toList<StaffRecord>(found)
    .filter(isIt)
    .map(({ id }) => id)
}

/** The id of somebody who was just added. */
export const findNewcomer = async (newcomer: NewStaff) => (await find(knownBy(newcomer))).at(0)

/** In a batch, a newcomer is `of` their card: held there again, it is the same one, whatever was issued meanwhile. */
export const addResident = (newcomer: NewStaff, showing: Pick<Acting, 'of' | 'failed'> & { done: string }) =>
  act(() => AddUserByArtificial(newcomer), {
    ...showing,
    done: showing.done + (Number(newcomer.money) ? `，已充值${newcomer.money}元` : ''),
    busy: '处理中...',
    topic: 'resident',
    once: {
      kind: 'newcomer',
      what: `新用户${newcomer.staff.name} ${newcomer.staff.phone || newcomer.cloud_card_id}`,
      named: !showing.of,
      sought: knownBy(newcomer),
      find,
      sent: showing.of ? undefined : newcomer,
    },
  })
