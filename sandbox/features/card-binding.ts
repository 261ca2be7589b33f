// Operators can bind a card to a resident who has registered in an app.
import type { BindCloudCard } from '../../src/api/cloud-card'
import { answer, needs } from '../answer'
import { text } from '../fields'
import { refuse } from '../protocol'
import { exactYuan, update } from '../seed'
import { unusedCardId, recordCardEvent } from './cards'
import { residentOf, residentsOf, type Resident } from './residents'

/**
 * Moves a card to another resident, with its balance and deposit. The money stays within the project, so the books get
 * no entry.
 */
function handOver(from: Resident, to: Resident) {
  const { cloud_card_id, card_status } = from
  const balance = exactYuan(to.balance + from.balance)
  const card_deposit = exactYuan(to.card_deposit + from.card_deposit)
  update(to, { cloud_card_id, card_status, balance, card_deposit })
  update(from, {
    cloud_card_id: '',
    cloud_card_source: 0,
    card_status: 0,
    balance: 0,
    card_deposit: 0,
  })
}

answer<typeof BindCloudCard>()(
  'bindcloudcard',
  { staff_id: text, cloud_card_id: text },
  needs(98, call => {
    const { project, fields } = call
    const resident = residentOf(project, fields.staff_id)
    if (resident.cloud_card_id) refuse('error_staff_binded_cloud_card')
    if (resident.status || resident.registration_channels === 3) refuse('error_staff_status')
    // The card may have been issued to somebody who gave no phone number. That resident has no other account, so
    // everything moves with the card.
    const holder = residentsOf(project).find(
      ({ cloud_card_id, phone }) => cloud_card_id === fields.cloud_card_id && !phone,
    )
    if (holder) handOver(holder, resident)
    else resident.cloud_card_id = unusedCardId(project, fields.cloud_card_id)
    resident.cloud_card_source = 1
    recordCardEvent(call, { kind: 'bind', cloud_card_id: resident.cloud_card_id, resident })
  }),
)
