// What comes in and goes out in a period.
import { answer, needs } from '../answer'
import { moment } from '../fields'
import { sumMoney } from '../seed'
import { entriesOf, paidTopUps } from './books'
import { waitingOf } from './withdrawals'

answer(
  'financialOverview',
  { start: moment, end: moment },
  needs(36, ({ fields, project }) => {
    const topUps = [...paidTopUps(project, fields)]
    return {
      total_consume_money: sumMoney(entriesOf(project, 'order', fields), ({ money }) => money),
      total_recharge_money: sumMoney(topUps, ({ money }) => money),
      total_recharge_count: topUps.length,
      total_wait_cash_refund_money: sumMoney(waitingOf(project), ({ money }) => money),
    }
  }),
)
