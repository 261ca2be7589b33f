// The history of cards, in five lists. They have different names for the same fields.
import type {
  GetCloudCardBindRecord,
  GetCloudCardIssueRecord,
  GetReallocCloudCardRecord,
  ListRefundCardReport,
  ListReportLossCardDetail,
} from '../../src/api/card-records'
import { answer, needs, type Call } from '../answer'
import { dateTime, integer, oneOf, optional, text } from '../fields'
import { paginate } from '../protocol'
import { sumMoney } from '../seed'
import { cardEventsOf, type CardEvent } from './cards'

/**
 * Answers five requests from the one history in `cardEventsOf`, each picking its kind of event.
 * Four of them share these fields and `listEvents`, which filters, paginates and adds up, and
 * differ in the function that names the fields of a row. The record of bound cards has other
 * filters and does the same steps itself. Nothing here changes the history, but the first call may
 * generate it.
 */
const common = {
  page_index: integer,
  page_size: integer,
  start_time: dateTime,
  end_time: dateTime,
  createby_name: text,
  is_all_card: oneOf('0', '1'),
  staff_name: optional(text),
  phone: optional(oneOf('')),
}

/** `operatorField` is the field of the operator by which the list can be filtered. */
const listEvents =
  <Row>(kind: CardEvent['kind'], operatorField: 'name' | 'id', toRow: (event: CardEvent) => Row) =>
  ({ fields, project }: Call<typeof common>) => {
    const { start_time, end_time, createby_name, is_all_card, staff_name = '' } = fields
    // If searched by name, the list of returned cards only finds residents who have another card now, unless
    // `is_all_card` is set.
    const isListed = ({ resident }: CardEvent) =>
      kind !== 'return' || !staff_name || is_all_card === '1' || !!resident.cloud_card_id
    // Times are compared as text, and both ends of the range are included. Depending on
    // `operatorField`, `createby_name` holds the operator's name or their id.
    const found = cardEventsOf(project).filter(
      event =>
        event.kind === kind &&
        event.create_at >= start_time &&
        event.create_at <= end_time &&
        (!createby_name || event.operator?.[operatorField] === createby_name) &&
        event.resident.name.includes(staff_name) &&
        isListed(event),
    )
    const { rows, total_count: count } = paginate(found, fields, toRow)
    // The sums are taken over all events found, so they stay the same from page to page.
    return {
      rows,
      count,
      total_deposit: sumMoney(found, ({ deposit }) => deposit),
      total_refund_money: sumMoney(found, ({ refund }) => refund),
    }
  }

/**
 * The balance is the one stored with the event, whereas the name is read from the resident when
 * the list is requested.
 */
const issueOf = ({ id, cloud_card_id, resident, balance, deposit, operator, create_at }: CardEvent) => ({
  id,
  cloud_card_id,
  staff_name: resident.name,
  balance,
  deposit,
  createby_name: operator?.name,
  createat: create_at,
})

const lossOf = ({ id, cloud_card_id, resident, operator, create_at }: CardEvent) => ({
  ID: id,
  CloudCardId: cloud_card_id,
  StaffName: resident.name,
  Sex: resident.sex,
  Phone: resident.phone,
  CreateByName: operator?.name,
  CreateAt: create_at,
})

/**
 * Names the resident's sex differently from `lossOf`, so the two can't share a function.
 */
const returnOf = ({ id, cloud_card_id, resident, refund, deposit, operator, create_at }: CardEvent) => ({
  ID: id,
  CloudCardId: cloud_card_id,
  StaffName: resident.name,
  StaffSex: resident.sex,
  RefundMoney: refund,
  Deposit: deposit,
  CreateByName: operator?.name,
  CreateAt: create_at,
})

answer<typeof GetCloudCardIssueRecord>()(
  'alloccloudcardrecord',
  common,
  needs(52, listEvents('issue', 'name', issueOf)),
)
answer<typeof GetReallocCloudCardRecord>()(
  'realloccloudcardrecord',
  common,
  needs(54, listEvents('reissue', 'name', issueOf)),
)
answer<typeof ListRefundCardReport>()(
  'listrefundcardreport',
  common,
  needs(51, listEvents('return', 'id', returnOf)),
)
// The kind depends on a field of the request, so the handler is built for each call and run at
// once.
answer<typeof ListReportLossCardDetail>()(
  'listreportlosscarddetail',
  { ...common, type: oneOf('0', '1') },
  needs(50, call => listEvents(call.fields.type === '0' ? 'loss' : 'found', 'id', lossOf)(call)),
)

/**
 * Used as the operator's id if an event has no operator, as when residents bind a card themselves.
 */
const nobody = '00000000-0000-0000-0000-000000000000'

answer<typeof GetCloudCardBindRecord>()(
  'cloudcardbindrecord',
  {
    page_index: integer,
    page_size: integer,
    type: oneOf('1', '2'),
    start: dateTime,
    end: dateTime,
    cloud_card_id: text,
    staff_name: optional(text),
    staff_phone: optional(text),
  },
  needs(134, ({ fields, project }) => {
    const { type, start, end, cloud_card_id, staff_name = '', staff_phone = '' } = fields
    const kind = type === '1' ? 'bind' : 'unbind'
    // The card id must match completely, while parts of a name or phone number are enough. Filters
    // that are left empty let every event through.
    const found = cardEventsOf(project).filter(
      event =>
        event.kind === kind &&
        event.create_at >= start &&
        event.create_at <= end &&
        (!cloud_card_id || event.cloud_card_id === cloud_card_id) &&
        event.resident.name.includes(staff_name) &&
        event.resident.phone.includes(staff_phone),
    )
    // A resident without a name is shown as the text `NULL`, and a missing operator gets an empty
    // name.
    const { rows, total_count: count } = paginate(found, fields, event => ({
      type: Number(type),
      create_at: event.create_at,
      create_by: event.operator?.id ?? nobody,
      create_by_name: event.operator?.name ?? '',
      staff_name: event.resident.name || 'NULL',
      staff_phone: event.resident.phone,
      staff_sex: event.resident.sex,
      cloud_card_id: event.cloud_card_id,
    }))
    // `bind_count` repeats the number of events found, for either type.
    return { rows, count, external_fields: { bind_count: count } }
  }),
)
