// The list of cards, with their total balance and deposit.
import type { GetCloudCardList } from '../../src/api/cloud-card'
import { answer, needs } from '../answer'
import { integer, oneOf, optional, orEmpty, phone, text } from '../fields'
import { paginate } from '../protocol'
import { sumMoney } from '../seed'
import { cardsOf } from './cards'

// Filters the cards of a project, both current and former ones, and returns one page of them with
// totals. Money and source belong to the resident, not to the card, so a former card is matched
// and shown with its last holder's present data.
answer<typeof GetCloudCardList>()(
  'cloudcardlist',
  {
    page_index: integer,
    page_size: integer,
    status: oneOf('0', '1', '2'),
    source: oneOf('-1', '1', '2'),
    staff_phone: orEmpty(phone),
    staff_name: optional(text),
    cloud_card_id: optional(text),
  },
  needs(1, ({ fields, project }) => {
    const { status, source, staff_phone, staff_name = '', cloud_card_id } = fields
    // The status is required and can't be 3, so returned cards are never listed. An empty
    // `staff_name` is part of every name and filters nothing.
    const found = cardsOf(project).filter(
      ({ resident, ...card }) =>
        card.status === Number(status) &&
        (source === '-1' || resident.cloud_card_source === Number(source)) &&
        (!staff_phone || resident.phone === staff_phone) &&
        resident.name.includes(staff_name) &&
        (!cloud_card_id || card.cloud_card_id === cloud_card_id),
    )
    const { rows, total_count: count } = paginate(found, fields, ({ resident, ...card }) => ({
      cloud_card_id: card.cloud_card_id,
      cloud_card_status: card.status,
      staff_name: resident.name,
      balance: resident.balance,
      registration_channels: resident.registration_channels,
    }))
    // The totals cover everything in `found`, not just the rows of this page.
    return {
      rows,
      count,
      total_balance: sumMoney(found, ({ resident }) => resident.balance),
      total_deposit: sumMoney(found, ({ resident }) => resident.card_deposit),
    }
  }),
)
