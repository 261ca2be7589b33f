// The list of refunds for consumption orders, with their total.
import type { ListConsumeRefundDetail } from '../../src/api/order'
import { answer, needs } from '../answer'
import { userId } from '../data'
import { dateTime, integer, oneOf, text } from '../fields'
import { paginate } from '../protocol'
import { sumMoney } from '../seed'
import { entriesOf, newestFirst } from './books'
import { refundRecordOf } from './orders'

// Filters the refunds of a period, newest first, and pages the result. The total is taken from the
// whole filtered list, so it stays the same on each page.
answer<typeof ListConsumeRefundDetail>()(
  'listconsumerefunddetail',
  {
    start: dateTime,
    end: dateTime,
    phone: text,
    status: oneOf('refund'),
    create_by: text,
    user_name: text,
    refund_type: oneOf('', 'balance', 'coupon'),
    page_index: integer,
    page_size: integer,
  },
  needs(33, ({ fields, project }) => {
    const { phone, create_by, user_name, refund_type } = fields
    // An empty `phone` or `user_name` matches everybody, because each string includes ''. Once
    // `create_by` is given, refunds without an operator drop out. The refund type isn't stored in
    // the entry, so it is compared as `refundRecordOf` derives it.
    const found = newestFirst(entriesOf(project, 'refund', fields)).filter(
      refund =>
        refund.resident.phone.includes(phone) &&
        refund.resident.name.includes(user_name) &&
        (!create_by || (refund.operator && userId(refund.operator.phone, project) === create_by)) &&
        (!refund_type || refundRecordOf(refund).refund_type === refund_type),
    )
    const { rows, total_count: count } = paginate(found, fields, refundRecordOf)
    return { rows, count, total_decimal: sumMoney(found, ({ money }) => money) }
  }),
)
