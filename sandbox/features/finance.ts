// What comes in and goes out in a period.
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { moment } from '../fields'
import { noise, sum, sumMoney } from '../seed'
import { consumptionOf } from './consumption'
import { residentsOf } from './residents'

/** Residents top up what they use and a little more, in round sums. */
function topUpsOn({ number, money }: { number: number; money: number }) {
  const recharged = 10 * Math.round((money / 10) * (0.9 + 0.3 * noise(number, 1)))
  return { money: recharged, count: Math.ceil(recharged / (35 + 10 * noise(number, 2))) }
}

/** Some of those who no longer come want their money back. */
const withdrawing = (project: Project) =>
  residentsOf(project)
    .filter(({ active_status }) => active_status === 2)
    .slice(0, 12)

answer(
  'financialOverview',
  { start: moment, end: moment },
  needs(36, ({ fields, project }) => {
    const days = consumptionOf(project, fields.start, fields.end)
    const topUps = days.map(topUpsOn)
    return {
      total_consume_money: sumMoney(days, ({ money }) => money),
      total_recharge_money: sum(topUps, ({ money }) => money),
      total_recharge_count: sum(topUps, ({ count }) => count),
      total_wait_cash_refund_money: sumMoney(withdrawing(project), ({ balance }) => balance),
    }
  }),
)
