// The capital flow: what came in and went out, entry by entry and by channel.
import { answer, needs } from '../answer'
import { day, matching, moment, optional, text, whole, word } from '../fields'
import { sumMoney } from '../seed'
import { page, refuse } from '../wire'
import { entryOf, tally } from './books'
import { detailOf, flowOfRefund, flowsOf, type Flow } from './flows'

answer(
  'cashFlow',
  { range: matching(/^[-\d]{10} [:\d]{8} ?~ ?[-\d]{10} [:\d]{8}$/) },
  needs(149, ({ fields, project }) => {
    const [start, end] = fields.range.split(/ ?~ ?/)
    const flows = [...flowsOf(project, { start, end })]
    if (!flows.length) return '[]'
    const side = (isIncome: boolean) => {
      const some = flows.filter(flow => flow.isIncome === isIncome)
      const channels = tally(
        some.map(({ channel, amount }) => ({ channel, money: amount })),
        ({ channel }) => channel,
      )
      const items = [...channels].map(([name, { money }]) => ({ name, value: money }))
      return { total: sumMoney(some, ({ amount }) => amount), items }
    }
    const [income, expenditure] = [side(true), side(false)]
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

/** Its own number, or that of the order behind it. */
const numbersOf = ({ id, entry }: Flow) => [
  id,
  `CZ${id}`,
  `YHQ${id}`,
  entry.kind === 'refund' ? entry.order.id : '',
]

/** A time, or a day that counts whole. */
const time = (value: unknown) => moment(value) ?? day(value)

answer(
  'cashFlowList',
  {
    start_time: time,
    end_time: time,
    trade_type: text,
    channel: text,
    trade_no_or_out_trade_no: text,
    line_type: word('线上'),
    direction: optional(word('', '全部', '入账', '出账')),
    page_index: whole,
    page_size: whole,
  },
  needs(149, ({ fields, project }) => {
    const { trade_type, channel, trade_no_or_out_trade_no: number, direction = '' } = fields
    const start = fields.start_time.padEnd(19, ' 00:00:00')
    const end = fields.end_time.padEnd(19, ' 23:59:59')
    const found = [...flowsOf(project, { start, end })]
      .filter(flow => !trade_type || flow.trade_type === trade_type)
      .filter(flow => !channel || flow.channel === channel)
      .filter(flow => !number || numbersOf(flow).includes(number))
      .filter(({ isIncome }) => !direction || direction === '全部' || isIncome === (direction === '入账'))
      .sort((a, b) => b.create_at.localeCompare(a.create_at))
    if (!found.length) return '[]'
    const [come, gone] = [true, false].map(side => found.filter(({ isIncome }) => isIncome === side))
    const { rows } = page(found, fields, ({ id, create_at, trade_type, channel, amount, entry }) => ({
      id,
      create_at,
      trade_type,
      channel,
      amount,
      staff_phone: entry.resident.phone,
    }))
    return {
      rows,
      income: sumMoney(come, ({ amount }) => amount),
      income_count: come.length,
      expenditure: sumMoney(gone, ({ amount }) => amount),
      expenditure_count: gone.length,
    }
  }),
)

// An entry is found by its time together with its id. What was paid back to the balance has one, too.
answer(
  'cashFlowDetail',
  { id: text, date: moment },
  needs(149, ({ fields: { id, date }, project }) => {
    for (const flow of flowsOf(project, { start: date, end: date })) if (flow.id === id) return detailOf(flow)
    const refund = entryOf(project, 'refund', id)
    return refund?.create_at === date ? detailOf(flowOfRefund(refund)) : refuse('info_not_exist')
  }),
)
