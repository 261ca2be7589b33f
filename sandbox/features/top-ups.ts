// The residents' top-ups: the list and the statistics.
import type { GetRechargeOverview } from '../../src/api/home'
import type {
  GetRechargeDetail,
  GetRechargeDistribution,
  GetRechargeRecord,
  GetRechargeTrend,
  GetRechargeType,
  GetRecordDetail,
} from '../../src/api/recharge'
import { answer, needs, type Call } from '../answer'
import { userId, type Project } from '../data'
import { dateTime, integer, matching, oneOf, optional, text } from '../fields'
import { paginate, refuse } from '../protocol'
import { sumMoney } from '../seed'
import { entriesOf, findEntry, isPaid, newestFirst, paidTopUps, tally, type Entry } from './books'
import { placeFields } from './buildings'

/**
 * Serves residents' top-ups as a filtered list, as single records and as statistics. The list and
 * both detail requests shape their rows with recordOf. isMatch searches with the same numberOf and
 * paymentOf that fill these rows, so a number copied from a row finds it again. The statistics
 * start from paidTopUps, and the grouped ones answer with the text '[]' when there is nothing to
 * group.
 */
type TopUp = Entry<'topUp'>

/**
 * getRecordDetail reverses this by checking for the prefix and cutting off two characters, so a
 * change here must be made there as well.
 */
export const numberOf = ({ id }: TopUp) => `CZ${id}`
/** The id of the payment at the payment provider. Empty if there is none. */
export const paymentOf = ({ id, channel, status }: TopUp) =>
  channel === 1 || status === 7 || status === 12 ? '' : `${id}22001476591${channel}`
/**
 * Used as the creator's name when no operator is recorded. Other channels then show an empty name.
 */
const providerNames: Record<number, string | undefined> = { 2: '支付宝', 3: '微信' }

/**
 * A refund is all or nothing here: status 11 reports the full amount as refunded and any other
 * status reports 0. getRechargeDetail passes no pay_time, so it stays undefined there.
 */
function recordOf(topUp: TopUp, pay_time?: string) {
  const { id, create_at, resident, money, channel, status, operator } = topUp
  const { building_name, floor_name, room_name } = placeFields(resident.place)
  return {
    id,
    out_trade_no: numberOf(topUp),
    trade_no: paymentOf(topUp),
    staff_name: resident.name,
    phone: resident.phone,
    building_name,
    floor_name,
    room_name,
    balance: resident.balance,
    recharge_value: money,
    refund_value: status === 11 ? money : 0,
    recharge_type: channel,
    status,
    create_at,
    create_by_name: operator?.name ?? providerNames[channel] ?? '',
    pay_time,
  }
}

/**
 * Some values switch their filter off in isMatch: '4' for status, and '-1' for type and way.
 */
const filters = {
  start: dateTime,
  end: dateTime,
  staff_name: text,
  phone: matching(/^\d*$/),
  status: oneOf('4', '0', '2', '7', '11', '12'),
  type: oneOf('-1', '1', '2', '3', '5', '6'),
  way: optional(oneOf('-1', '0', '1')),
  createby: text,
  trade_no: optional(text),
  out_trade_no: optional(text),
}

/**
 * Each condition passes if its filter is empty or switched off; an empty name or phone is
 * contained in every text. For way, '1' keeps negative amounts and '0' keeps the rest, including
 * zero. Once createby is set, top-ups without an operator no longer match.
 */
function isMatch(topUp: TopUp, { fields, project }: Call<typeof filters>) {
  const { staff_name, phone, status, type, way = '-1', createby, trade_no, out_trade_no } = fields
  const { resident, operator, money } = topUp
  return (
    resident.name.includes(staff_name) &&
    resident.phone.includes(phone) &&
    (status === '4' || topUp.status === Number(status)) &&
    (type === '-1' || topUp.channel === Number(type)) &&
    (way === '-1' || money < 0 === (way === '1')) &&
    (!createby || (operator && userId(operator.phone, project) === createby)) &&
    (!trade_no || paymentOf(topUp) === trade_no) &&
    (!out_trade_no || numberOf(topUp) === out_trade_no)
  )
}

answer<typeof GetRechargeRecord>()(
  'getRechargeRecord',
  { ...filters, page_index: integer, page_size: integer },
  needs(34, call => {
    // isMatch gets the whole call, because comparing createby needs the project for the user id.
    const found = newestFirst(entriesOf(call.project, 'topUp', call.fields)).filter(each =>
      isMatch(each, call),
    )
    const { rows, total_count: count } = paginate(found, call.fields, recordOf)
    // The total covers all matches, not just the page. Unpaid ones are left out of it although
    // they are listed and counted.
    return { rows, count, total_balance: sumMoney(found.filter(isPaid), ({ money }) => money) }
  }),
)

/**
 * Turns a missing entry into a refusal, so callers can use the result without a check.
 */
const findTopUp = (project: Project, id: string) =>
  findEntry(project, 'topUp', id) ?? refuse('info_not_exist')

answer<typeof GetRechargeDetail>()(
  'getRechargeDetail',
  { id: text },
  needs(34, ({ fields, project }) => recordOf(findTopUp(project, fields.id))),
)

answer<typeof GetRecordDetail>()(
  'getRecordDetail',
  { out_trade_no: matching(/^CZ/) },
  needs(34, ({ fields, project }) => {
    // CZ123 becomes 123. The pattern of the field ensures that the prefix is there.
    const topUp = findTopUp(project, fields.out_trade_no.slice(2))
    // Status 12 has an empty payment time; for all others the creation time is used.
    return recordOf(topUp, topUp.status === 12 ? '' : topUp.create_at)
  }),
)

// ---- Statistics. They also count top-ups that were refunded later

const period = { start: dateTime, end: dateTime }

answer<typeof GetRechargeOverview>()(
  'getrechargeoverview',
  period,
  needs(34, ({ fields, project }) => {
    // Copied into an array because it is read twice, for the sum and for the count.
    const topUps = [...paidTopUps(project, fields)]
    return { recharge_money: sumMoney(topUps, ({ money }) => money), recharge_count: topUps.length }
  }),
)

/** The upper limits of the groups. The last one stands for all higher amounts. */
const bounds = [10, 20, 50, 100, 1000, 1001]

answer<typeof GetRechargeDistribution>()(
  'getrechargedistribution',
  period,
  needs(34, ({ fields, project }) => {
    // Each amount goes to the first limit that is not below it: 10 counts under 10, 10.5 under 20.
    // An amount of 5000 exceeds them all and falls back to 1001.
    const sizes = tally(
      paidTopUps(project, fields),
      ({ money }) => bounds.find(bound => money <= bound) ?? bounds.at(-1),
    )
    // Once there is any top-up, every group is listed, with 0 for the empty ones.
    return sizes.size ? bounds.map(money => ({ money, total_count: sizes.get(money)?.count ?? 0 })) : '[]'
  }),
)

answer<typeof GetRechargeType>()(
  'getrechargeType',
  period,
  needs(34, ({ fields, project }) => {
    // Only channels that occur in the period get a row.
    const channels = tally(paidTopUps(project, fields), ({ channel }) => channel)
    return channels.size
      ? [...channels].map(([recharge_type, { count }]) => ({ recharge_type, count }))
      : '[]'
  }),
)

answer<typeof GetRechargeTrend>()(
  'getrechargetrend',
  period,
  needs([34, 205], ({ fields, project }) => {
    // Days without top-ups are missing from the result. The text order of the pairs is also their
    // order in time.
    const days = tally(paidTopUps(project, fields), ({ create_at }) => create_at.slice(0, 10))
    return days.size
      ? [...days].sort().map(([day, total]) => ({ date_time: `${day} 00:00:00`, ...total }))
      : '[]'
  }),
)
