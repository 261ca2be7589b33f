// Topping up residents' accounts and deducting money from them. Also sets the amounts that residents can choose when
// they top up.
import type {
  AddRechargeQuota,
  ArtificialRecharge,
  DeductionBalance,
  DeleteRechargeQuota,
  GetRechargeList,
  GetRechargeQuotaMax,
  SetRechargeQuotaMax,
} from '../../src/api/recharge'
import { answer, needs } from '../answer'
import { userId } from '../data'
import { integer, matching, oneOf, orNull, text } from '../fields'
import { refuse } from '../protocol'
import { perProject } from '../seed'
import { writeEntry } from './books'
import { residentOf } from './residents'

/** The amounts that residents can choose for a top-up, and the maximum for a new amount. */
export const quotasOf = perProject('quotas', () => ({ all: [10, 20, 30, 50, 100, 200], max: 500 }))

answer<typeof GetRechargeList>()('getRechargeList', {}, ({ project }) => {
  const { all } = quotasOf(project)
  // With no amounts left, the answer is the text "[]" and not an array.
  return all.length ? all.map(quota => ({ quota, gift_value: 0 })) : '[]'
})

answer<typeof GetRechargeQuotaMax>()(
  'getrechargequotamax',
  {},
  needs(48, ({ project }) => String(quotasOf(project).max)),
)

/** Rejects amounts below 1 yuan. */
function checkQuota(quota: number) {
  if (quota < 1) refuse('error_recharge_value')
  return quota
}

answer<typeof SetRechargeQuotaMax>()(
  'setrechargequotamax',
  { quota: integer },
  needs(48, ({ fields, project }) => void (quotasOf(project).max = checkQuota(fields.quota))),
)

answer<typeof AddRechargeQuota>()(
  'addrechargequota',
  { quota: integer, gift_value: oneOf('0') },
  needs(48, ({ fields, project }) => {
    // `all` is the stored array itself, so the push and the sort below change the project's
    // amounts directly.
    const { all, max } = quotasOf(project)
    const quota = checkQuota(fields.quota)
    // The maximum itself is allowed: with 500, an amount of 500 passes and 501 is refused.
    if (quota > max) refuse('error_max_recharge')
    if (all.includes(quota)) refuse('error_quota_exists')
    all.push(quota)
    // Needs the comparison function, because a plain sort compares as text and would put 100
    // before 20.
    all.sort((one, other) => one - other)
  }),
)

answer<typeof DeleteRechargeQuota>()(
  'deleterechargequota',
  { quota: integer },
  needs(48, ({ fields, project }) => {
    const { all } = quotasOf(project)
    // Without this check, indexOf would give -1 for an unknown amount, and splice would remove the
    // last one instead.
    if (!all.includes(fields.quota)) refuse('error_args', 'there is no such amount')
    all.splice(all.indexOf(fields.quota), 1)
  }),
)

answer<typeof ArtificialRecharge>()(
  'artificialrecharge',
  {
    staff_id: text,
    systemuserid: text,
    money: matching(/^\d+(\.\d{1,2})?$/),
    cloud_card_id: orNull(text),
  },
  needs(97, call => {
    const { staff_id, systemuserid, cloud_card_id } = call.fields
    const { project, operator } = call
    const resident = residentOf(project, staff_id)
    // The operator's id is derived from the phone number of the signed-in operator, so a top-up
    // can't be booked under someone else's id.
    if (systemuserid !== userId(operator.phone, project))
      refuse('error_args', 'systemuserid is not the operator')
    // A null card id counts as an empty string, so it matches only a resident whose cloud_card_id
    // is empty.
    if ((cloud_card_id ?? '') !== resident.cloud_card_id) refuse('error_card_info')
    if (resident.card_status === 1) refuse('error_cloud_card_status')
    const money = Number(call.fields.money)
    // The pattern for money also lets "0" and "0.00" through, so zero is refused here.
    if (!money) refuse('error_recharge_value')
    writeEntry(call, { kind: 'topUp', resident, money, channel: 1, status: 0 })
  }),
)

answer<typeof DeductionBalance>()(
  'deductionBalance',
  { staff_id: text, systemuserid: text, money: matching(/^\d+(\.\d+)?$/) },
  needs(97, call => {
    const { staff_id, systemuserid } = call.fields
    const { project, operator } = call
    const resident = residentOf(project, staff_id)
    if (systemuserid !== userId(operator.phone, project))
      refuse('error_args', 'systemuserid is not the operator')
    const money = Number(call.fields.money)
    // Deducting the entire balance is allowed, only more than that is refused.
    if (money > resident.balance) refuse('error_money_greater_than_balance')
    // A deduction is booked as a top-up with a negative amount: "12.5" is written as -12.5.
    writeEntry(call, { kind: 'topUp', resident, money: -money, channel: 1, status: 0 })
  }),
)
