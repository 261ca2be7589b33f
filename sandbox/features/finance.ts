// What comes in and goes out in a period: the figures of the reports.
import dayjs from 'dayjs'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { moment } from '../fields'
import { exactYuan, sum, sumMoney } from '../seed'
import { entriesOf, paidTopUps, type Entry, type Query } from './books'
import { paidAtOnce, partsOf, uses } from './orders'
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

const moneyOf = <E extends Entry>(entries: E[], isMeant: (entry: E) => boolean = () => true) =>
  sumMoney(entries.filter(isMeant), ({ money }) => money)

function consumptionOf(orders: Entry<'order'>[]) {
  const partsBy = (part: keyof ReturnType<typeof partsOf>) => sumMoney(orders, order => partsOf(order)[part])
  const typed = (type: string) => moneyOf(orders, ({ device }) => uses[device.device_type][0] === type)
  const count = (status: string) => sum(orders, order => Number(order.status === status))
  return {
    total_from_balance: partsBy('deduct_from_balance'),
    total_from_coupon: partsBy('deduct_from_coupon'),
    total_from_pay: partsBy('deduct_from_pay'),
    total_from_withhold: partsBy('deduct_from_withhold'),
    total_money_by_bathing: typed('bath'),
    total_money_by_drinking: typed('drinking'),
    total_money_by_blowing: typed('blower'),
    total_money_by_washing: typed('laundry'),
    total_money_by_shoe: typed('shoe'),
    total_money_by_dryer: typed('dryer'),
    total_money_by_retail: typed('retail'),
    total_finished_count: count('finished'),
    total_refund_count: count('refund'),
    total_waiting_pay_count: count('waiting_pay'),
    total_prepare_pay_count: count('prepare_pay'),
  }
}

/** What came in, by its sort, less what went back the same way; and what was paid out. */
function moneyIn(project: Project, query: Query) {
  const orders = [...entriesOf(project, 'order', query)]
  const refunds = [...entriesOf(project, 'refund', query)]
  const atOnce = (withheld: boolean) => {
    const isMeant = (order: Entry<'order'>) => paidAtOnce(order) && !!order.withheld === withheld
    const paid = sumMoney(orders.filter(isMeant), order => order.money - (order.coupon ?? 0))
    const back = moneyOf(refunds, ({ order, channel }) => channel === order.channel && isMeant(order))
    return exactYuan(paid - back)
  }
  const coupons = [...entriesOf(project, 'coupon', query)]
  const deposits = [...entriesOf(project, 'deposit', query)]
  const topUps = [...paidTopUps(project, query)]
  const income = {
    TotalRechargeValue: moneyOf(topUps),
    TotalCashCouponMoney: moneyOf(coupons, ({ money }) => money > 0),
    TotalInstantPaymentMoney: atOnce(false),
    TotalInstantWithholdMoney: atOnce(true),
    TotalDeposit: moneyOf(deposits, ({ money }) => money > 0),
  }
  const expenditure = {
    TotalCashCouponRefundMoney: -moneyOf(coupons, ({ money }) => money < 0),
    TotalCashRefund: moneyOf([...entriesOf(project, 'withdrawal', query)]),
    TotalRefundMoney: moneyOf([...entriesOf(project, 'cardReturn', query)]),
    TotalRefundDeposit: -moneyOf(deposits, ({ money }) => money < 0),
  }
  return { orders, coupons, topUps, income, expenditure }
}

const total = (figures: object) => sumMoney(Object.values(figures), Number)

answer(
  'financialajaxquery',
  { start: moment, end: moment },
  needs(36, ({ fields, project }) => {
    const { orders, coupons, topUps, income, expenditure } = moneyIn(project, fields)
    const toppedUp = (...channels: number[]) => moneyOf(topUps, ({ channel }) => channels.includes(channel))
    const sold = (by: number) => moneyOf(coupons, ({ channel, money }) => channel === by && money > 0)
    return {
      TotalIncome: exactYuan(total(income) - total(expenditure)),
      ...income,
      ...expenditure,
      TotalWaitCashRefund: sumMoney(waitingOf(project), ({ money }) => money),
      random_reduction_money: sumMoney(orders, ({ reduction = 0 }) => reduction),
      RechargeAmount: {
        alipay: toppedUp(2),
        wechat: toppedUp(3),
        abc: toppedUp(6),
        artificial: toppedUp(1, 4),
      },
      cash_coupon: {
        alipay_pay_money: sold(2),
        alipay_applet_pay_money: 0,
        wechat_pay_money: 0,
        wechat_applet_pay_money: sold(3),
        bank_card_pay_money: sold(6),
        artificial_pay_money: sold(1),
      },
      consume_record: consumptionOf(orders),
    }
  }),
)

answer(
  'dailyRevenue',
  { start: moment, end: moment },
  needs(36, ({ fields: { start, end }, project }) => {
    const days = dayjs(end).diff(start, 'day') + 1
    return Array.from({ length: days }, (_, at) => {
      const date = dayjs(start).add(at, 'day').format('YYYY-MM-DD')
      const { income, expenditure } = moneyIn(project, { start: `${date} 00:00:00`, end: `${date} 23:59:59` })
      return { date, income: total(income), disburse: -total(expenditure) }
    })
  }),
)
