// Withdrawals: residents apply for a refund of their balance, and operators approve or reject it. Also sets which
// residents may apply.
import dayjs from 'dayjs'
import type { UpdateUserWhiteList } from '../../src/api/resident'
import type {
  DepositApplyResult,
  GetDepositData,
  GetDepositList,
  GetDepositListDetail,
  GetWithdrawStatistics,
  RefundEntry,
} from '../../src/api/withdrawal'
import { answer, needs } from '../answer'
import { operatorOf, phones, userId, type Operator, type Project } from '../data'
import { bit, dateTime, integer, optional, orEmpty, phone, text } from '../fields'
import { paginate, refuse } from '../protocol'
import { daysAgo, exactYuan, guid, perProject, sumMoney, update } from '../seed'
import { entriesOf, newestFirst, paidTopUps, tally, writeEntry, type Entry, type Query } from './books'
import { residentsOf, type Resident } from './residents'

/**
 * The list, the detail view and the books share these objects, and an answer changes them in
 * place. recordOf passes on every field except resident, money and refunds, so a field added here
 * also appears in the responses.
 */
interface Withdrawal {
  id: string
  resident: Resident
  money: number
  create_at: string
  /** 1: waiting, 2: paid, 3: rejected, 4: cancelled. */
  status: number
  /**
   * Stays 0 until settle writes the type of the answer. For an answer of type 2, settle may
   * replace it with the type of the first refunded top-up.
   */
  type: number
  refund_method: number | null
  refunds: RefundEntry[]
  /**
   * Empty while the application waits. settle doesn't set it: both of its callers do so right
   * afterwards.
   */
  finish_at: string
  finish_by_name: string
  finish_desc: string
  /**
   * Whether the application was already answered in the sample data. Payments for all others are stored in the books.
   */
  past: boolean
}

/** The `type` of an online refund, by the channel of the top-up. */
const refundTypes: Record<number, number | undefined> = { 2: 2, 3: 3, 6: 5 }

/** Returns the latest top-ups from which the money can be refunded. Empty if they aren't enough. */
function topUpsFor(project: Project, { resident, money, create_at }: Withdrawal) {
  // Has the same text format as create_at, because the periods in this file are compared as text.
  // Top-ups from more than 180 days before the application don't count.
  const start = dayjs(create_at).subtract(180, 'day').format('YYYY-MM-DD HH:mm:ss')
  let remaining = money
  const refunds: RefundEntry[] = []
  for (const topUp of newestFirst(paidTopUps(project, { start, end: create_at, resident }))) {
    // Channels without an entry in refundTypes can't be refunded online and are passed over. Once
    // the money is covered, the older top-ups are skipped too.
    if (!refundTypes[topUp.channel] || remaining <= 0) continue
    // A top-up gives back at most its own amount. For a withdrawal of 30 with top-ups of 20 and
    // 50, newest first, the refunds are 20 and 10.
    const refund_money = Math.min(remaining, topUp.money)
    // Subtracting decimals can leave a tiny rest, as in 0.3 - 0.1 = 0.19999999999999998, which
    // matters here because the rest is compared with 0.
    remaining = exactYuan(remaining - refund_money)
    refunds.push({
      refund_channel: topUp.channel,
      order_id: topUp.id,
      out_trade_no: `42000${topUp.id}`,
      buyer_logon_id: topUp.channel === 2 ? resident.alipay_account : '',
      out_merchant_id: topUp.channel === 3 ? '1600000001' : undefined,
      recharge_value: topUp.money.toFixed(2),
      refund_money,
    })
  }
  // All or nothing: if 30 are wanted and the top-ups cover 20, the list is empty, and settle makes
  // one transfer of 30 instead of a partial refund.
  return remaining > 0 ? [] : refunds
}

/**
 * Comes from usualAnswers or directly from the fields of a depositApplyResult call. A type of 2
 * asks for an online payment, and settle then finds out how it is made.
 */
interface Answer {
  status: number
  type: number
  desc: string
}

/**
 * Writes the outcome into the application. It neither checks the status or the balance nor makes
 * an entry in the books, so the caller must do that.
 */
function settle(
  project: Project,
  withdrawal: Withdrawal,
  { status, type, desc }: Answer,
  operator?: Operator,
) {
  update(withdrawal, { status, type, finish_desc: desc, finish_by_name: operator?.name ?? '' })
  // Cash payments, rejections and cancellations keep their type, and their list of refunds stays
  // empty.
  if (type !== 2) return
  const refunds = topUpsFor(project, withdrawal)
  const transfer = {
    refund_channel: 2,
    order_id: `20260${withdrawal.id.slice(0, 8)}`,
    out_trade_no: withdrawal.id,
  }
  const { money } = withdrawal
  // The newest refunded top-up decides the type of the whole application: channel 3 gives type 3,
  // channel 6 gives type 5. A transfer keeps type 2 and has a single entry for the full amount.
  update(
    withdrawal,
    refunds.length
      ? { refund_method: 2, refunds, type: refundTypes[refunds[0].refund_channel] }
      : { refund_method: 1, refunds: [{ ...transfer, recharge_value: money, refund_money: money }] },
  )
}

/**
 * Assigned in turn by position, so three of five past applications are paid, one is rejected and
 * one is cancelled.
 */
const usualAnswers: Answer[] = [
  { status: 2, type: 2, desc: '' },
  { status: 3, type: 4, desc: '与本人联系后确认：暑假后继续使用，不需要提现' },
  { status: 2, type: 1, desc: '现金已当面付清' },
  { status: 4, type: 6, desc: '' },
  { status: 2, type: 2, desc: '毕业离校' },
]

/**
 * Newest first. Every eighth resident with a balance has applied. A third of the applications are waiting, and for some
 * of them, the balance is no longer high enough.
 */
export const withdrawalsOf = perProject('withdrawals', (dice, project) => {
  const accountant = operatorOf(phones.accountant)
  return residentsOf(project)
    .filter(({ balance, status }) => balance >= 2 && status === 0)
    .filter((_, at) => at % 8 === 0)
    .slice(0, 150)
    .map((resident, at, { length }) => {
      // The length is that of the list after the cut to 150. With 150 applications, those at 0 to
      // 49 are waiting.
      const isWaiting = at < length / 3
      // Waiting applications come two per day, starting today. The others begin one day back: with
      // 150 in total, number 50 is 1 day old and number 149 is 40 days old.
      const days = Math.floor(isWaiting ? at / 2 : 1 + (60 * (at - length / 3)) / length)
      // Older applications get a time between 08:10 and 09:59. Today's get the current time, since
      // a fixed morning hour could still lie ahead.
      const create_at = days
        ? daysAgo(days).slice(0, 11) + `0${9 - (at % 2)}:${10 + dice(50)}:07`
        : daysAgo(0)
      // The applications at 4, 13, 22 and so on ask for 5 more than the balance, so approving them
      // is refused. Past applications ignore this amount.
      const amount = at % 9 === 4 ? exactYuan(resident.balance + 5) : resident.balance
      const withdrawal: Withdrawal = {
        id: guid('withdrawal', project.projectappid, String(at)),
        resident,
        money: isWaiting ? amount : 5 + dice(4000) / 100,
        create_at,
        status: 1,
        type: 0,
        refund_method: at % 2 ? 1 : null,
        refunds: [],
        finish_at: '',
        finish_by_name: '',
        finish_desc: '',
        past: !isWaiting,
      }
      if (!isWaiting) {
        const usualAnswer = usualAnswers[at % usualAnswers.length]
        // Status 4 is passed without an operator, which leaves finish_by_name empty.
        settle(project, withdrawal, usualAnswer, usualAnswer.status === 4 ? undefined : accountant)
        // Later than the time of the application, which is in the morning of the same day. A past
        // application is at least one day old, so this isn't in the future.
        withdrawal.finish_at = create_at.slice(0, 11) + '17:05:00'
      }
      return withdrawal
    })
    .sort((a, b) => b.create_at.localeCompare(a.create_at))
})

const WAITING = 1
/** The waiting applications from a period, or all of them. */
export const waitingOf = (project: Project, { start = '', end = '9' } = {}) =>
  withdrawalsOf(project).filter(
    ({ status, create_at }) => status === WAITING && create_at >= start && create_at <= end,
  )

/** The entries in the books for the applications that were paid in the sample data. */
export function pastWithdrawals(project: Project, { start, end, resident }: Query): Entry<'withdrawal'>[] {
  // Applications answered during the session are left out, because depositApplyResult writes their
  // entries itself and they would count twice. An entry is dated by the payment, not by the
  // application.
  return withdrawalsOf(project)
    .filter(({ past, status, finish_at }) => past && status === 2 && finish_at >= start && finish_at <= end)
    .filter(withdrawal => !resident || withdrawal.resident === resident)
    .map(withdrawal => ({
      ...payoutOf(withdrawal),
      id: withdrawal.id,
      create_at: withdrawal.finish_at,
      operator: operatorOf(phones.accountant),
    }))
}

/**
 * The entry in the books for a payment. Online payments are refunds of earlier top-ups, or transfers if these aren't
 * enough.
 */
const payoutOf = ({ resident, money, refunds, refund_method }: Withdrawal) => ({
  kind: 'withdrawal' as const,
  resident,
  money,
  channel: refunds[0]?.refund_channel ?? 1,
  isTransfer: refund_method !== 2,
})

/**
 * Replaces the resident with single fields, read at the time of the call, so the balance is the
 * current one and not that of the application. The refunds become JSON text, or null if there are
 * none.
 */
function recordOf({ resident, money, refunds, ...withdrawal }: Withdrawal) {
  return {
    ...withdrawal,
    staff_name: resident.name,
    phone: resident.phone,
    staff_status: resident.status,
    balance: resident.balance,
    refund_money: money.toFixed(2),
    alipay_account: resident.alipay_account,
    alipay_account_real_name: resident.name,
    refund_info: refunds.length ? JSON.stringify(refunds) : null,
  }
}

const period = { start_time: orEmpty(dateTime), end_time: orEmpty(dateTime) }

/**
 * Times in this format sort correctly as text. An empty start lies before every time, but an empty
 * end would exclude everything and therefore needs its own check.
 */
const withdrawalsIn = (
  project: Project,
  { start_time, end_time }: { start_time: string; end_time: string },
) =>
  withdrawalsOf(project).filter(
    ({ create_at }) => create_at >= start_time && (!end_time || create_at <= end_time),
  )

answer<typeof GetDepositData>()(
  'getDepositData',
  period,
  needs(5, ({ fields, project }) => {
    const all = withdrawalsIn(project, fields)
    // Both figures are text: two matching applications of 12.5 and 7.5 give '20.00' and '2'. The
    // period applies to the time of the application, whatever its status.
    const figures = (wantedStatus: number) => {
      const matches = all.filter(({ status }) => status === wantedStatus)
      return {
        total_money: sumMoney(matches, ({ money }) => money).toFixed(2),
        total_count: `${matches.length}`,
      }
    }
    return { pend: figures(WAITING), finish: figures(2), refuse: figures(3), cancel: figures(4) }
  }),
)

answer<typeof GetWithdrawStatistics>()(
  'withdrawStatstics',
  { start: dateTime, end: dateTime },
  needs(5, ({ fields, project }) => {
    // Counts the entries in the books, so unlike getDepositData, this goes by the day of payment.
    const days = tally(entriesOf(project, 'withdrawal', fields), ({ create_at }) => create_at.slice(0, 10))
    // Sorting compares the pairs as text, which begins with the day, so the oldest day comes
    // first. Without payments, the response is the text '[]' and not an array.
    return days.size
      ? [...days].sort().map(([day, { count, money }]) => ({
          FinishDate: `${day} 00:00:00`,
          TotalRefundMoney: money,
          TotalCount: count,
        }))
      : '[]'
  }),
)

answer<typeof GetDepositList>()(
  'getDepositList',
  {
    ...period,
    status: integer,
    type: integer,
    refund_method: optional(integer),
    staff_name: text,
    phone: text,
    page_index: integer,
    page_size: integer,
  },
  needs(5, ({ fields, project }) => {
    // -1 switches a filter off, and a missing refund_method does the same. Applications without a
    // method are found with 0. An empty name or phone matches everybody.
    const { status, type, refund_method = -1 } = fields
    const found = withdrawalsIn(project, fields).filter(
      withdrawal =>
        (status === -1 || withdrawal.status === status) &&
        (type === -1 || withdrawal.type === type) &&
        (refund_method === -1 || (withdrawal.refund_method ?? 0) === refund_method) &&
        withdrawal.resident.name.includes(fields.staff_name) &&
        withdrawal.resident.phone.includes(fields.phone),
    )
    const { rows, total_count: count } = paginate(found, fields, recordOf)
    return { rows, count }
  }),
)

const withdrawalOf = (project: Project, id: string) =>
  withdrawalsOf(project).find(withdrawal => withdrawal.id === id) ?? refuse('info_not_exist')

answer<typeof GetDepositListDetail>()(
  'getDepositListDetail',
  { id: text },
  needs(5, ({ fields, project }) => recordOf(withdrawalOf(project, fields.id))),
)

answer<typeof DepositApplyResult>()(
  'depositApplyResult',
  { id: text, status: integer, type: integer, desc: text, systemUserId: text },
  needs(6, call => {
    const { fields, project, operator } = call
    const { status, type, systemUserId } = fields
    // The operator named in the call must be the one who is signed in.
    if (systemUserId !== userId(operator.phone, project))
      refuse('error_args', 'systemUserId is not the operator')
    // Payments go with type 1 or 2, rejections with type 4. Any other status has no valid type, so
    // an operator can't cancel an application or set it back to waiting.
    if (!(status === 2 ? [1, 2] : status === 3 ? [4] : []).includes(type))
      refuse('error_args', `type ${type} doesn't go with status ${status}`)
    const withdrawal = withdrawalOf(project, fields.id)
    const { resident, money } = withdrawal
    // Without this, a second answer could pay the same application again.
    if (withdrawal.status !== WAITING) refuse('该申请已处理')
    // A rejection is possible even if the balance has dropped below the amount. A payment may use
    // up the balance exactly.
    if (status === 2 && money > resident.balance) refuse('balance_not_enough')
    // Must come before payoutOf, which takes the channel and the kind of payment from the refunds
    // that are stored here.
    settle(project, withdrawal, fields, operator)
    withdrawal.finish_at = daysAgo(0)
    if (status === 2) writeEntry(call, payoutOf(withdrawal))
  }),
)

answer<typeof UpdateUserWhiteList>()(
  'updateUserWhiteList',
  { phone, refundcash_whitelist: bit },
  needs(6, ({ fields, project }) => {
    // Needs the complete number, whereas the list of applications also accepts a part of it.
    const resident = residentsOf(project).find(each => each.phone === fields.phone)
    if (!resident) return refuse('error_staff_phone_not_exist')
    resident.refundcash_whitelist = fields.refundcash_whitelist
  }),
)
