// Reporting a card as lost or found, replacing it, and returning it.
import type {
  ReallocCloudCard,
  RefundCloudCard,
  ReportLossCloudCard,
  UnReportLossCloudCard,
} from '../../src/api/cloud-card'
import { answer, needs, type Caller } from '../answer'
import { userId } from '../data'
import { matching, number, text } from '../fields'
import { refuse } from '../protocol'
import { update } from '../seed'
import { writeEntry } from './books'
import { formerCardsOf, unusedCardId, holderOf, recordCardEvent } from './cards'

/**
 * Changes the state of a resident's card and adds each change to the card history. Every request
 * names both the card and its holder, and `usableHolder` checks the pair before anything else
 * happens. A card must be reported as lost before it can be marked as found or replaced. Replaced
 * and returned cards move to the former cards, which keeps their ids from being issued again.
 */
const cardAndHolder = { cloud_card_id: text, staff_id: text }

/** Returns the card's holder. Rejects the request if they are frozen. */
function usableHolder({ project }: Caller, card: { staff_id: string; cloud_card_id: string }) {
  // Must run before any change, as `holderOf` also has the history generated from the state of the
  // cards.
  const resident = holderOf(project, card)
  return resident.status === 1 ? refuse('error_staff_frozen') : resident
}

answer<typeof ReportLossCloudCard>()(
  'reportlosscloudcard',
  cardAndHolder,
  needs(105, call => {
    const resident = usableHolder(call, call.fields)
    if (resident.card_status === 1) refuse('error_cloud_card_status')
    resident.card_status = 1
    recordCardEvent(call, { kind: 'loss', cloud_card_id: resident.cloud_card_id, resident })
  }),
)

answer<typeof UnReportLossCloudCard>()(
  'unreportlosscloudcard',
  cardAndHolder,
  needs(106, call => {
    const resident = usableHolder(call, call.fields)
    if (resident.card_status !== 1) refuse('error_card_no_loss_reported')
    resident.card_status = 0
    recordCardEvent(call, { kind: 'found', cloud_card_id: resident.cloud_card_id, resident })
  }),
)

answer<typeof ReallocCloudCard>()(
  'realloccloudcard',
  {
    new_card_id: text,
    old_card_id: text,
    staff_id: text,
    system_user_id: text,
    deposit: matching(/^(\d+(\.\d{1,3})?)?$/),
  },
  needs(53, call => {
    const { project, operator, fields } = call
    const { staff_id, old_card_id, system_user_id } = fields
    const resident = usableHolder(call, { staff_id, cloud_card_id: old_card_id })
    if (system_user_id !== userId(operator.phone, project))
      refuse('error_args', 'system_user_id is not the operator')
    if (resident.card_status !== 1) refuse('error_card_no_loss_reported')
    // Checked while the resident still has the old card, so the old id can't be chosen as the new
    // one.
    const cloud_card_id = unusedCardId(project, fields.new_card_id)
    // The pattern allows an empty text, which becomes 0. Then no entry is written.
    const deposit = Number(fields.deposit)
    formerCardsOf(project).unshift({ cloud_card_id: old_card_id, status: 2, resident })
    // The loss concerned the old card, so the new one starts with status 0. The balance stays with
    // the resident.
    update(resident, { cloud_card_id, cloud_card_source: 2, card_status: 0 })
    if (deposit) writeEntry(call, { kind: 'deposit', resident, money: deposit, channel: 1 })
    recordCardEvent(call, { kind: 'reissue', cloud_card_id, resident, deposit })
  }),
)

answer<typeof RefundCloudCard>()(
  'refundcloudcard',
  { ...cardAndHolder, refund_balance: number, refund_deposit: number },
  needs(107, call => {
    const { cloud_card_id, refund_balance: refund, refund_deposit: deposit } = call.fields
    const resident = usableHolder(call, call.fields)
    // Part of the balance may be paid back. With a balance of 12.5, a refund of 12.5 or 5 is
    // accepted, and 12.6 is refused.
    if (refund < 0 || refund > resident.balance) refuse('error_refund_balance')
    // The deposit is paid back in full or not at all: for a deposit of 20, only 20 and 0 are
    // accepted.
    if (deposit && deposit !== resident.card_deposit) refuse('error_back_deposit')
    if (refund) writeEntry(call, { kind: 'cardReturn', resident, money: refund, channel: 1 })
    // Negative because the money goes out. Replacing a card writes the same kind of entry with a
    // positive amount.
    if (deposit) writeEntry(call, { kind: 'deposit', resident, money: -deposit, channel: 1, withCard: true })
    formerCardsOf(call.project).unshift({ cloud_card_id, status: 3, resident })
    update(resident, { cloud_card_id: '', cloud_card_source: 0, card_status: 0 })
    // The resident no longer has the id at this point, so it comes from the request.
    recordCardEvent(call, { kind: 'return', cloud_card_id, resident, deposit, refund })
  }),
)
