// The capital flow: income and expenses, as a list and as totals for each payment channel.
import type { GetCashFlow, GetCashFlowDetail, GetCashFlowList } from '../../src/api/cash-flow'
import { answer, needs } from '../answer'
import { dateTime, day, integer, matching, oneOf, optional, text } from '../fields'
import { paginate, refuse } from '../protocol'
import { sumMoney } from '../seed'
import { findEntry, newestFirst, tally } from './books'
import { detailOf, flowOfRefund, flowsOf, numbersOf } from './flows'

// Turns the flows of a project into totals for each channel, a filtered list, and the details of
// one flow. All three requests read `flowsOf` with a start and an end, and nothing is changed.
// Where no flow is found, the totals and the list are the text `[]` instead of an object, so
// callers have to handle both forms.
answer<typeof GetCashFlow>()(
  'cashFlow',
  { range: matching(/^[-\d]{10} [:\d]{8} ?~ ?[-\d]{10} [:\d]{8}$/) },
  needs(149, ({ fields, project }) => {
    const [start, end] = fields.range.split(/ ?~ ?/)
    // One tally covers both directions, because the sign is the first character of the key. Income
    // and expenses of a channel x are added up under `+x` and `-x`.
    const flows = tally(
      flowsOf(project, { start, end }),
      ({ isIncome, channel }) => (isIncome ? '+' : '-') + channel,
    )
    if (!flows.size) return '[]'
    // Picks the keys with this sign and cuts it off again, which leaves the channel as the name.
    const side = (sign: string) => {
      const channels = [...flows].filter(([sort]) => sort[0] === sign)
      const items = channels.map(([sort, { money }]) => ({ name: sort.slice(1), value: money }))
      return { total: sumMoney(items, ({ value }) => value), items }
    }
    const [income, expenditure] = [side('+'), side('-')]
    return {
      on_line: {
        total_income: income.total,
        items_income: income.items,
        total_expenditure: expenditure.total,
        items_expenditure: expenditure.items,
      },
      off_line: {},
    }
  }),
)

/** A time, or a whole day. */
const time = (value: unknown) => dateTime(value) ?? day(value)

answer<typeof GetCashFlowList>()(
  'cashFlowList',
  {
    start_time: time,
    end_time: time,
    trade_type: text,
    channel: text,
    trade_no_or_out_trade_no: text,
    line_type: oneOf('线上', ''),
    direction: optional(oneOf('', '全部', '入账', '出账')),
    page_index: integer,
    page_size: integer,
  },
  needs(149, ({ fields, project }) => {
    const { trade_type, channel, trade_no_or_out_trade_no: number, direction = '' } = fields
    // A day has 10 characters, so padding to 19 adds exactly the time: `2026-03-02` becomes
    // `2026-03-02 00:00:00`. A full time already has 19 and stays as it is.
    const start = fields.start_time.padEnd(19, ' 00:00:00')
    // A day as the end includes its last second.
    const end = fields.end_time.padEnd(19, ' 23:59:59')
    // An empty direction and `全部` both mean no filter. Otherwise `入账` keeps income and `出账` keeps
    // expenses.
    const found = newestFirst(flowsOf(project, { start, end })).filter(
      flow =>
        (!trade_type || flow.trade_type === trade_type) &&
        (!channel || flow.channel === channel) &&
        (!number || numbersOf(flow.entry).includes(number)) &&
        (!direction || direction === '全部' || flow.isIncome === (direction === '入账')),
    )
    if (!found.length) return '[]'
    // The order of `true` and `false` decides which list is which: income comes first.
    const [incomeFlows, expenseFlows] = [true, false].map(side =>
      found.filter(({ isIncome }) => isIncome === side),
    )
    const { rows } = paginate(found, fields, ({ id, create_at, trade_type, channel, money, entry }) => ({
      id,
      create_at,
      trade_type,
      channel,
      amount: money,
      staff_phone: entry.resident.phone,
    }))
    return {
      rows,
      income: sumMoney(incomeFlows, ({ money }) => money),
      income_count: incomeFlows.length,
      expenditure: sumMoney(expenseFlows, ({ money }) => money),
      expenditure_count: expenseFlows.length,
    }
  }),
)

// Finds an entry by its time and id. Refunds to a balance can be found, too, although the list doesn't contain them.
answer<typeof GetCashFlowDetail>()(
  'cashFlowDetail',
  { id: text, date: dateTime },
  needs(149, ({ fields: { id, date }, project }) => {
    // With the same start and end, only flows of that very second are compared.
    for (const flow of flowsOf(project, { start: date, end: date })) if (flow.id === id) return detailOf(flow)
    const refund = findEntry(project, 'refund', id)
    // The time must match as well as the id. If there is no refund, the comparison fails and the
    // request is refused.
    return refund?.create_at === date ? detailOf(flowOfRefund(refund)) : refuse('info_not_exist')
  }),
)
