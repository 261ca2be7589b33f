// The income and expenses of a project in a period, for the financial reports.
import dayjs from 'dayjs'
import type { GetDailyRevenue, GetFinancialAjaxQuery } from '../../src/api/financial-statement'
import type { GetFinancialOverview } from '../../src/api/home'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { dateTime } from '../fields'
import { exactYuan, sumMoney } from '../seed'
import { entriesOf, paidTopUps, tally, type Entry, type Order, type Query } from './books'
import { deductionsOf, isPaidDirectly, uses } from './orders'
import { waitingOf } from './withdrawals'

answer<typeof GetFinancialOverview>()(
  'financialOverview',
  { start: dateTime, end: dateTime },
  needs(36, ({ fields, project }) => {
    // Kept as an array because it is read twice, for the sum and for the count.
    const topUps = [...paidTopUps(project, fields)]
    return {
      total_consume_money: sumMoney(entriesOf(project, 'order', fields), ({ money }) => money),
      total_recharge_money: sumMoney(topUps, ({ money }) => money),
      total_recharge_count: topUps.length,
      // This is how much is waiting now, whatever the period.
      total_wait_cash_refund_money: sumMoney(waitingOf(project), ({ money }) => money),
    }
  }),
)

/**
 * Filters first, so it needs an array. Without `isMatch`, all entries count.
 */
const moneyOf = <E extends Entry>(entries: E[], isMatch: (entry: E) => boolean = () => true) =>
  sumMoney(entries.filter(isMatch), ({ money }) => money)

/**
 * Adds up consumption orders. A large project has a million per year, so they are processed one by one, and not stored.
 */
function consumptionOf(orders: Iterable<Order>) {
  // Sums of fractions such as 0.1 + 0.2 pick up tiny errors, so these totals stay raw during the
  // loop and go through `exactYuan` once, when they are returned.
  const total = { count: 0, money: 0, balance: 0, coupon: 0, pay: 0, withhold: 0 }
  // Filled in the same pass as the totals, because `orders` may be a generator that can be read
  // only once. A use or status that never occurs has no key and is reported as 0.
  const moneyByUse = new Map<string, number>()
  const countByStatus = new Map<string, number>()
  for (const order of orders) {
    const parts = deductionsOf(order)
    total.count++
    total.money += order.money
    total.balance += parts.deduct_from_balance
    total.coupon += parts.deduct_from_coupon
    total.pay += parts.deduct_from_pay
    total.withhold += parts.deduct_from_withhold
    // Each device type that has orders needs an entry in `uses`, or this line throws.
    const use = uses[order.device.device_type].consume_type
    // Counts the full price of the order, however it was paid. The split by source is only in
    // `total`.
    moneyByUse.set(use, (moneyByUse.get(use) ?? 0) + order.money)
    countByStatus.set(order.status, (countByStatus.get(order.status) ?? 0) + 1)
  }
  const moneyFor = (use: string) => exactYuan(moneyByUse.get(use) ?? 0)
  const countOf = (status: string) => countByStatus.get(status) ?? 0
  return {
    TotalConsumeCount: total.count,
    consume_record: {
      total_money: exactYuan(total.money),
      total_from_balance: exactYuan(total.balance),
      total_from_coupon: exactYuan(total.coupon),
      total_from_pay: exactYuan(total.pay),
      total_from_withhold: exactYuan(total.withhold),
      total_money_by_bathing: moneyFor('bath'),
      total_money_by_drinking: moneyFor('drinking'),
      total_money_by_blowing: moneyFor('blower'),
      total_money_by_washing: moneyFor('laundry'),
      total_money_by_shoe: moneyFor('shoe'),
      total_money_by_dryer: moneyFor('dryer'),
      total_money_by_retail: moneyFor('retail'),
      total_finished_count: countOf('finished'),
      total_refund_count: countOf('refund'),
      total_waiting_pay_count: countOf('waiting_pay'),
      total_prepare_pay_count: countOf('prepare_pay'),
    },
  }
}

/** Yields what residents paid directly for orders, not from their balance. Refunds by the same channel are negative. */
function* directPayments(project: Project, query: Query) {
  // The part that a coupon covered is no payment: an order of 5 yuan with a coupon of 2 yields 3.
  for (const order of entriesOf(project, 'order', query))
    if (isPaidDirectly(order))
      yield { isWithheld: !!order.isWithheld, money: order.money - (order.coupon ?? 0) }
  // A refund counts here only if it went back the way the order was paid. If an order was paid
  // through channel 3 but refunded to channel 0, the balance, it doesn't reduce the direct
  // payments.
  for (const { order, channel, money } of entriesOf(project, 'refund', query))
    if (isPaidDirectly(order) && channel === order.channel)
      yield { isWithheld: !!order.isWithheld, money: -money }
}

/**
 * Returns the income and expenses of a period by category. For direct payments, the income is reduced by their refunds.
 */
function incomeAndExpenses(project: Project, query: Query) {
  // Groups the payments by `isWithheld`, so the keys are booleans. A group without payments is
  // missing from the map, hence the fallback to 0 below.
  const directMoney = tally(directPayments(project, query), ({ isWithheld }) => isWithheld)
  // Coupons and deposits are arrays because each is read twice: positive amounts are income, and
  // negative ones are refunds. Coupon entries of 20, 20 and -20 give an income of 40 and a refund
  // of 20.
  const coupons = [...entriesOf(project, 'coupon', query)]
  const deposits = [...entriesOf(project, 'deposit', query)]
  const topUps = [...paidTopUps(project, query)]
  // `total` adds up all properties of this object and of `expenditure`. A new property therefore
  // changes the total income and the daily revenue, and must not repeat money that another one
  // contains.
  const income = {
    TotalRechargeValue: moneyOf(topUps),
    TotalCashCouponMoney: moneyOf(coupons, ({ money }) => money > 0),
    TotalInstantPaymentMoney: directMoney.get(false)?.money ?? 0,
    TotalInstantWithholdMoney: directMoney.get(true)?.money ?? 0,
    TotalDeposit: moneyOf(deposits, ({ money }) => money > 0),
  }
  // Each figure is meant to be subtracted from the income, so the negative coupon and deposit
  // amounts are negated. Withdrawals and returned cards are added up as they are.
  const expenditure = {
    TotalCashCouponRefundMoney: -moneyOf(coupons, ({ money }) => money < 0),
    TotalCashRefund: moneyOf([...entriesOf(project, 'withdrawal', query)]),
    TotalRefundMoney: moneyOf([...entriesOf(project, 'cardReturn', query)]),
    TotalRefundDeposit: -moneyOf(deposits, ({ money }) => money < 0),
  }
  return { coupons, topUps, income, expenditure }
}

/**
 * Works only for flat objects whose values are all amounts.
 */
const total = (figures: object) => sumMoney(Object.values(figures), Number)

answer<typeof GetFinancialAjaxQuery>()(
  'financialajaxquery',
  { start: dateTime, end: dateTime },
  needs(36, ({ fields, project }) => {
    // The coupons and top-ups are returned along with the figures, so that the split by channel
    // below uses the same entries as the totals.
    const { coupons, topUps, income, expenditure } = incomeAndExpenses(project, fields)
    const topUpsBy = (payChannel: number) => moneyOf(topUps, ({ channel }) => channel === payChannel)
    // Leaves out refunded coupons, which have negative amounts, so the channels show gross sales
    // like `TotalCashCouponMoney`.
    const couponSalesBy = (payChannel: number) =>
      moneyOf(coupons, ({ channel, money }) => channel === payChannel && money > 0)
    // Unlike in `financialOverview`, the waiting withdrawals are limited to the period here. The
    // orders are requested twice, once for the reductions and once for `consumptionOf`, so that
    // neither has to store them.
    return {
      TotalIncome: exactYuan(total(income) - total(expenditure)),
      ...income,
      ...expenditure,
      TotalWaitCashRefund: sumMoney(waitingOf(project, fields), ({ money }) => money),
      random_reduction_money: sumMoney(entriesOf(project, 'order', fields), ({ reduction = 0 }) => reduction),
      RechargeAmount: {
        alipay: topUpsBy(2),
        wechat: topUpsBy(3),
        abc: topUpsBy(6),
        artificial: topUpsBy(1),
      },
      cash_coupon: {
        alipay_pay_money: couponSalesBy(2),
        alipay_applet_pay_money: 0,
        wechat_pay_money: 0,
        wechat_applet_pay_money: couponSalesBy(3),
        bank_card_pay_money: couponSalesBy(6),
        artificial_pay_money: couponSalesBy(1),
      },
      ...consumptionOf(entriesOf(project, 'order', fields)),
    }
  }),
)

answer<typeof GetDailyRevenue>()(
  'dailyRevenue',
  { start: dateTime, end: dateTime },
  needs(36, ({ fields: { start, end }, project }) => {
    // `diff` counts only full days, so the last day has to be added: from March 1, 00:00:00 to
    // March 3, 23:59:59 it gives 2, and the list has 3 days.
    const days = dayjs(end).diff(start, 'day') + 1
    return Array.from({ length: days }, (_, at) => {
      const date = dayjs(start).add(at, 'day').format('YYYY-MM-DD')
      // Each day is evaluated from midnight to its last second. The times in `start` and `end`
      // thus don't shorten the first or last day.
      const { income, expenditure } = incomeAndExpenses(project, {
        start: `${date} 00:00:00`,
        end: `${date} 23:59:59`,
      })
      // Expenses are reported as a negative number here, whereas `financialajaxquery` reports them
      // as positive figures: expenses of 30 yuan become -30.
      return { date, income: total(income), disburse: -total(expenditure) }
    })
  }),
)
