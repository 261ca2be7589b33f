// The cards with which residents pay: their holders and their history.
import type { QueryUserInfoByCardId, QueryUserInfoByPhoneOrName } from '../../src/api/resident'
import type { GetCloudCardDetails, UnbindCloudCard } from '../../src/api/cloud-card'
import { answer, needs, type Caller } from '../answer'
import { operatorOf, phones, userId, type Operator, type Project } from '../data'
import { integer, oneOf, optional, text } from '../fields'
import { daysAgo, guid, perProject, update } from '../seed'
import { refuse } from '../protocol'
import { residentOf, residentsOf, staffOf, type Resident } from './residents'

/** A card that is no longer in use. Status 2: replaced, 3: returned. */
interface FormerCard {
  cloud_card_id: string
  status: 2 | 3
  resident: Resident
}

/** Newest first. Initially, some residents have had a lost card replaced, and some have returned theirs. */
export const formerCardsOf = perProject('former cards', (_, project) =>
  residentsOf(project).flatMap((resident): FormerCard[] => {
    const { cloud_card_source, card_deposit, number } = resident
    const isReplaced = cloud_card_source === 2 && number % 6 === 0
    const isReturned = !cloud_card_source && !card_deposit && number % 4 === 0
    const cloud_card_id = `00000000L${String(number).padStart(7, '0')}0000`
    return isReplaced || isReturned ? [{ cloud_card_id, status: isReplaced ? 2 : 3, resident }] : []
  }),
)

export interface CardEvent {
  kind: 'issue' | 'reissue' | 'loss' | 'found' | 'return' | 'bind' | 'unbind'
  id: string
  create_at: string
  cloud_card_id: string
  resident: Resident
  /** The resident's balance after the event. */
  balance: number
  /** The deposit that was paid for the card, or paid back. */
  deposit: number
  /** How much of the balance was paid back. */
  refund: number
  /** Missing if the resident did it themselves. */
  operator?: { id: string; name: string }
  /**
   * Set for the generated history. `past-entries.ts` creates the entries in the books for it; those of later events are
   * written when they happen.
   */
  isGenerated?: true
}

const operatorIn = (project: Project, { phone, name }: Operator) => ({ id: userId(phone, project), name })

/**
 * The history of cards, newest first. It is generated from the state of the cards, so this must be called before a card
 * is changed for the first time.
 */
export const cardEventsOf = perProject('card events', (_, project) => {
  const manager = operatorIn(project, operatorOf(phones.manager))
  const event = (
    kind: CardEvent['kind'],
    resident: Resident,
    create_at: string,
    { cloud_card_id = resident.cloud_card_id, deposit = 0, refund = 0 } = {},
  ): CardEvent => ({
    kind,
    isGenerated: true,
    id: guid('card event', cloud_card_id, kind, create_at),
    create_at,
    cloud_card_id,
    resident,
    balance: resident.balance,
    deposit,
    refund,
    operator: kind === 'bind' && resident.number % 2 ? undefined : manager,
  })
  const events: CardEvent[] = residentsOf(project).flatMap(resident => {
    const { number, create_at, cloud_card_source, card_status, card_deposit: deposit } = resident
    const days = number % 20
    const wasFound = cloud_card_source && !card_status && number % 7 === 0
    return [
      ...(cloud_card_source === 1 ? [event('bind', resident, create_at)] : []),
      // Some residents only got their card recently.
      ...(cloud_card_source === 2
        ? [event('issue', resident, number % 3 ? create_at : daysAgo(days + 2), { deposit })]
        : []),
      ...(card_status === 1 || wasFound ? [event('loss', resident, daysAgo(days + 1))] : []),
      ...(wasFound ? [event('found', resident, daysAgo(days))] : []),
      // Some residents have moved their card to another app account.
      ...(cloud_card_source === 1 && number % 8 < 2
        ? [event('unbind', resident, daysAgo(days + 1)), event('bind', resident, daysAgo(days))]
        : []),
    ]
  })
  for (const { resident, cloud_card_id, status } of formerCardsOf(project)) {
    const days = resident.number % 25
    if (status === 2) {
      events.push(event('loss', resident, daysAgo(days + 1), { cloud_card_id }))
      events.push(event('reissue', resident, daysAgo(days), { deposit: resident.card_deposit }))
    } else {
      events.push(event('return', resident, daysAgo(days), { cloud_card_id, deposit: 20, refund: days / 2 }))
    }
  }
  return events.sort((a, b) => b.create_at.localeCompare(a.create_at))
})

/** Adds what the operator has just done to the history. */
export function recordCardEvent(
  { project, operator }: Pick<Caller, 'project' | 'operator'>,
  {
    deposit = 0,
    refund = 0,
    ...event
  }: Pick<CardEvent, 'kind' | 'cloud_card_id' | 'resident'> & Partial<CardEvent>,
) {
  const all = cardEventsOf(project)
  all.unshift({
    ...event,
    id: guid('card event', project.projectappid, String(all.length)),
    create_at: daysAgo(0),
    balance: event.resident.balance,
    deposit,
    refund,
    operator: operatorIn(project, operator),
  })
}

/**
 * Returns the complete id of a card, as older cards have short ones. Rejects the request if the card is or was in use.
 */
export function unusedCardId(project: Project, id: string) {
  cardEventsOf(project) // Generates the history before the card changes.
  const card = id.length === 8 ? `00000000${id}0000` : id
  if (card.length !== 20) refuse('error_cloud_card_id')
  if (residentsOf(project).some(({ cloud_card_id }) => cloud_card_id === card))
    refuse('error_cloud_card_binded')
  if (formerCardsOf(project).some(({ cloud_card_id }) => cloud_card_id === card))
    refuse('error_cloud_card_status_anomaly')
  return card
}

/** All cards, with their current or last holder. */
export const cardsOf = (project: Project) => [
  ...residentsOf(project)
    .filter(({ cloud_card_id }) => cloud_card_id)
    .map(resident => ({ cloud_card_id: resident.cloud_card_id, status: resident.card_status, resident })),
  ...formerCardsOf(project),
]

export const cardOf = (project: Project, id: string) =>
  cardsOf(project).find(({ cloud_card_id }) => cloud_card_id === id)

/** Returns the resident if this is their card. Otherwise rejects the request. */
export function holderOf(
  project: Project,
  { staff_id, cloud_card_id }: { staff_id: string; cloud_card_id: string },
) {
  cardEventsOf(project) // Generates the history before the card changes.
  const resident = residentOf(project, staff_id)
  return resident.cloud_card_id === cloud_card_id ? resident : refuse('error_card_info')
}

answer<typeof GetCloudCardDetails>()(
  'cloudcarddetails',
  { cloud_card_id: text },
  needs(1, ({ fields, project }) => {
    const card = cardOf(project, fields.cloud_card_id) ?? refuse('cloudcard_not_exist')
    const { cloud_card_id, status: cloud_card_status, resident } = card
    const { id: staff_id, card_deposit, balance } = resident
    return { cloud_card_id, cloud_card_status, card_deposit, balance, staff_id }
  }),
)

answer<typeof QueryUserInfoByCardId>()(
  'queryuserinfobycardid',
  { cloud_card_id: text },
  needs(1, ({ fields, project }) => {
    const card = cardOf(project, fields.cloud_card_id) ?? refuse('cloudcard_not_exist')
    return { ...staffOf(project, card.resident), GroupName: undefined }
  }),
)

/** -1, or missing: all. */
const all = optional(oneOf('-1'))

answer<typeof QueryUserInfoByPhoneOrName>()(
  'queryuserinfobyphoneorname',
  {
    channels: all,
    page_index: all,
    page_size: all,
    name: optional(text),
    phone: optional(text),
    cloud_card_id: optional(text),
    is_all_card: optional(integer),
  },
  needs(1, ({ fields, project }) => {
    const { name = '', phone = '', cloud_card_id, is_all_card, page_size } = fields
    const returnedCards = is_all_card ? formerCardsOf(project).filter(({ status }) => status === 3) : []
    const found = residentsOf(project)
      .map(resident => {
        const returnedCard = !resident.cloud_card_id && returnedCards.find(card => card.resident === resident)
        return returnedCard
          ? { ...resident, cloud_card_id: returnedCard.cloud_card_id, card_status: returnedCard.status }
          : resident
      })
      .filter(
        resident =>
          resident.name.includes(name) &&
          resident.phone.includes(phone) &&
          (!cloud_card_id || resident.cloud_card_id === cloud_card_id),
      )
      .slice(0, page_size ? undefined : 20)
    return {
      rows: found.length ? found.map(resident => staffOf(project, resident)) : '[]',
      count: found.length,
    }
  }),
)

answer<typeof UnbindCloudCard>()(
  'unbindcloudcard',
  { staff_id: text },
  needs(99, call => {
    const resident = residentOf(call.project, call.fields.staff_id)
    const { cloud_card_id } = resident
    if (!cloud_card_id) refuse('error_staff_not_bind')
    update(resident, { cloud_card_id: '', cloud_card_source: 0, card_status: 0 })
    recordCardEvent(call, { kind: 'unbind', cloud_card_id, resident })
  }),
)
