// Paying back the deposits for cards by hand.
import type { GetRefundDepositRecords, RefundDeposit } from '../../src/api/deposit'
import { answer, needs } from '../answer'
import { userId } from '../data'
import { dateTime, integer, number, text } from '../fields'
import { paginate, refuse } from '../protocol'
import { sumMoney } from '../seed'
import { entriesOf, newestFirst, writeEntry } from './books'
import { residentOf } from './residents'

// Writes repayments of card deposits to the books and lists them from there, without any state of
// its own. A repayment is an entry of the kind `deposit` with a negative amount; the list finds it
// by that sign and turns it positive again for the answer.
answer<typeof RefundDeposit>()(
  'refunddeposit',
  { staff_id: text, system_user_id: text, refund_deposit: number },
  needs(120, call => {
    const { staff_id, system_user_id, refund_deposit } = call.fields
    const resident = residentOf(call.project, staff_id)
    // The caller has to send the operator's own id, which is worked out again here from the phone
    // number and the project.
    if (system_user_id !== userId(call.operator.phone, call.project))
      refuse('error_args', 'system_user_id is not the operator')
    // With a deposit of 20, amounts above 0 and up to 20 pass, so a part can be paid back as well;
    // 0 and 20.01 are refused.
    if (refund_deposit <= 0 || refund_deposit > resident.card_deposit) refuse('error_refund_deposit')
    writeEntry(call, { kind: 'deposit', resident, money: -refund_deposit, channel: 1 })
  }),
)

answer<typeof GetRefundDepositRecords>()(
  'refunddepositrecords',
  {
    staff_name: text,
    staff_phone: text,
    created_by: text,
    start_time: dateTime,
    end_time: dateTime,
    page_index: integer,
    page_size: integer,
  },
  needs(121, ({ fields, project }) => {
    const { staff_name, staff_phone, created_by, start_time: start, end_time: end } = fields
    // Positive entries are deposits paid in, and those `withCard` are left out too. Empty names
    // and phone numbers match everyone. If `created_by` is given, entries without an operator drop
    // out.
    const found = newestFirst(entriesOf(project, 'deposit', { start, end })).filter(
      ({ money, withCard, resident, operator }) =>
        money < 0 &&
        !withCard &&
        resident.name.includes(staff_name) &&
        resident.phone.includes(staff_phone) &&
        (!created_by || (operator && userId(operator.phone, project) === created_by)),
    )
    const { rows: records, total_count: total } = paginate(found, fields, entry => ({
      id: entry.id,
      staff_name: entry.resident.name,
      staff_phone: entry.resident.phone,
      // Assumes that the resident's complete deposit was paid back.
      account_deposit: -entry.money,
      refund_deposit: -entry.money,
      created_at: entry.create_at,
      created_by_name: entry.operator?.name ?? '',
    }))
    // Adds up all that was found, not just the page: entries of -20 and -15 give 35.
    return { records, total, total_refund_deposit: -sumMoney(found, ({ money }) => money) }
  }),
)
