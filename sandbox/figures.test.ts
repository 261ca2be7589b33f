// Checks the amounts that the sandbox returns: figures with the same name must be equal on all pages, and match the sum
// of the entries in the books.
import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import type { Endpoint } from '../src/api/paths'
import type { Sandbox } from '.'
import { clientOf, eachTest, type TextFields } from './client'
import { phones, userId, type Project } from './data'
import { entriesOf, paidTopUps, writeEntry, type Entry, type Order } from './features/books'
import { devicesOf } from './features/devices'
import { flowsOf } from './features/flows'
import { residentsOf } from './features/residents'
import { withdrawalsOf } from './features/withdrawals'
import { exactYuan, sumMoney } from './seed'

let sandbox: Sandbox
eachTest(new Date('2026-03-31T12:00:00'), newSandbox => void (sandbox = newSandbox))
/**
 * Gets a function instead of the value, so that the client uses whichever sandbox is assigned at
 * the time of a call.
 */
const { signIn } = clientOf(() => sandbox)

/**
 * Converts each value first, because some amounts arrive as text.
 */
const total = (figures: object) => sumMoney(Object.values(figures), Number)
const sumOf = <E extends Entry>(entries: E[], isCounted: (entry: E) => boolean = () => true) =>
  sumMoney(entries.filter(isCounted), ({ money }) => money)
/**
 * The sign tells the direction: a sale or top-up is positive, its return or a deduction is
 * negative.
 */
const isPaid = ({ money }: Entry) => money > 0
const isPaidBack = ({ money }: Entry) => money < 0

/**
 * The machines by their names in the financial report, with their `consume_type` in the list of orders and their device
 * types.
 */
const machines: Record<string, [use: string, ...types: number[]]> = {
  bathing: ['bath', 0],
  drinking: ['drinking', 2, 4],
  blowing: ['blower', 5],
  washing: ['laundry', 3],
  shoe: ['shoe', 8],
  dryer: ['dryer', 9],
  retail: ['retail', 1],
}
/**
 * The statuses that have a count of their own in the report. Running orders aren't among them.
 */
const states = ['finished', 'refund', 'waiting_pay', 'prepare_pay']

/**
 * Both ends belong to the period. They are text in the format of the books.
 */
interface Period {
  start: string
  end: string
}
type Operator = Awaited<ReturnType<typeof signIn>>

/** Compares all figures of a period with the entries in the books. Returns them by their names. */
async function figuresOf(operator: Operator, project: Project, { start, end }: Period) {
  const request = async (key: Endpoint, fields: TextFields) => (await operator.project(key, fields)).data
  const homeFigures = await request('financialOverview', { start, end })
  const report = await request('financialajaxquery', { start, end })
  const consumption = report.consume_record
  const withdrawalResponse = await request('withdrawStatstics', { start, end })
  const withdrawalDays: { TotalRefundMoney: number }[] = withdrawalResponse === '[]' ? [] : withdrawalResponse
  const days: Record<string, number>[] = await request('dailyRevenue', { start, end })
  // The field disburse holds negative amounts, so its sum is negated below to compare it with
  // expenses, and added to the income to get the turnover.
  const sumOfDays = (field: string) => sumMoney(days, day => day[field])
  const { on_line: flow } = await request('cashFlow', { range: `${start} ~ ${end}` })
  const sumOfChannels = (channels: { value: number }[]) => sumMoney(channels, ({ value }) => value)
  const flowQuery = { trade_type: '', channel: '', trade_no_or_out_trade_no: '', line_type: '线上' }
  // The totals in a paged response must cover the whole period, although a single page is
  // requested here and for the orders and top-ups.
  const page = { start_time: start, end_time: end, page_index: '1', page_size: '20' }
  const flows = await request('cashFlowList', { ...flowQuery, ...page })

  // An empty consume_type stands for all machines.
  const loadOrders = (consume_type = '') =>
    request('getstaffconsumerecord', { start, end, consume_type, page_index: '1', page_size: '10' })
  const allOrders = await loadOrders()

  // Arrays, because several sums below go through the same entries.
  const entries = <K extends Entry['kind']>(kind: K) => [...entriesOf(project, kind, { start, end })]
  const [orders, coupons, deposits] = [entries('order'), entries('coupon'), entries('deposit')]
  const topUps = [...paidTopUps(project, { start, end })]
  const waitingWithdrawals = withdrawalsOf(project).filter(({ status }) => status === 1)
  const waitingInPeriod = waitingWithdrawals.filter(({ create_at }) => create_at >= start && create_at <= end)
  const withdrawals = await request('getDepositData', { start_time: start, end_time: end })
  const filters = { staff_name: '', phone: '', status: '4', type: '-1', createby: '' }
  const listedTopUps = await request('getRechargeRecord', {
    ...filters,
    start,
    end,
    page_index: '1',
    page_size: '10',
  })
  // Leaves out the part that was paid with a coupon, which has its own figure: an order of 5 with
  // a coupon of 2 counts as 3. The condition can return a channel, where 0 means that the balance
  // was used.
  const moneyWithoutCoupons = (isCounted: (order: Order) => unknown) =>
    sumMoney(orders.filter(isCounted), ({ money, coupon = 0 }) => money - coupon)
  // Orders paid from the balance bring in no new money, as it was received with the top-up. For
  // orders in waiting_pay, none has arrived yet.
  const directPayments = moneyWithoutCoupons(({ channel, status }) => channel && status !== 'waiting_pay')
  // Refunds to the balance or as a coupon are no expense: the money stays in the project.
  const refundedMoney = sumOf(entries('refund'), ({ channel }) => channel !== 0 && channel !== 9)
  const [soldCoupons, newDeposits] = [sumOf(coupons, isPaid), sumOf(deposits, isPaid)]
  // Negated to get a positive amount: a deduction stored as -12.34 counts as 12.34.
  const deductedMoney = -sumOf(topUps, isPaidBack)
  // Takes only the positive top-ups. A deduction lowers the balance of a resident, but no money
  // leaves the project.
  const receivedMoney = sumOf(topUps, isPaid) + soldCoupons + newDeposits + directPayments
  // Returned coupons and deposits are negative in the books, so subtracting their sum adds them to
  // the expenses. Refunds of orders are kept apart, because the cash flow and the report treat
  // them differently.
  const paidOutMoney =
    sumOf(entries('withdrawal')) + sumOf(entries('cardReturn')) - sumOf([...coupons, ...deposits], isPaidBack)

  // The first two are also compared on their own below, by position.
  const income = [
    report.TotalRechargeValue,
    report.TotalCashCouponMoney,
    report.TotalInstantPaymentMoney,
    report.TotalInstantWithholdMoney,
    report.TotalDeposit,
  ]
  const expenditure = [
    report.TotalCashCouponRefundMoney,
    report.TotalCashRefund,
    report.TotalRefundMoney,
    report.TotalRefundDeposit,
  ]
  // Balance, coupon, direct payment and payment without password, in the order in which the table
  // below picks them by index. Together they must make up the consumption.
  const paymentParts = [
    consumption.total_from_balance,
    consumption.total_from_coupon,
    consumption.total_from_pay,
    consumption.total_from_withhold,
  ]
  const moneyByMachine = Object.keys(machines).map(machine => consumption[`total_money_by_${machine}`])
  // Promise.all keeps the order of the machines, so a machine has the same index here and in
  // moneyByMachine.
  const ordersByMachine = await Promise.all(Object.values(machines).map(([use]) => loadOrders(use)))

  // Each row has a name, the amount according to the books, and then the amounts from the
  // responses that must be equal to it.
  const figures: [name: string, counted: number, ...returned: number[]][] = [
    [
      '消费额',
      sumOf(orders),
      homeFigures.total_consume_money,
      consumption.total_money,
      allOrders.totaldeclmal,
      total(paymentParts),
      total(moneyByMachine),
    ],
    ['订单数量', orders.length, allOrders.count, report.TotalConsumeCount],
    ['退款总数', orders.filter(({ status }) => status === 'refund').length, allOrders.refund_count],
    ['余额支付', moneyWithoutCoupons(({ channel }) => !channel), paymentParts[0]],
    ['优惠券支付', sumMoney(orders, ({ coupon = 0 }) => coupon), paymentParts[1]],
    ['即时支付', moneyWithoutCoupons(({ channel, isWithheld }) => channel && !isWithheld), paymentParts[2]],
    ['免密支付', moneyWithoutCoupons(({ channel, isWithheld }) => channel && isWithheld), paymentParts[3]],
    ['随机立减', sumMoney(orders, ({ reduction = 0 }) => reduction), report.random_reduction_money],
    ...Object.entries(machines).map(([machine, [, ...types]], at): [string, number, number, number] => [
      machine,
      sumOf(orders, ({ device }) => types.includes(device.device_type)),
      moneyByMachine[at],
      ordersByMachine[at].totaldeclmal,
    ]),
    ...states.map((state): [string, number, number] => [
      state,
      orders.filter(({ status }) => status === state).length,
      consumption[`total_${state}_count`],
    ]),
    [
      '充值',
      sumOf(topUps),
      homeFigures.total_recharge_money,
      income[0],
      total(report.RechargeAmount),
      listedTopUps.total_balance,
    ],
    ['充值笔数', topUps.length, homeFigures.total_recharge_count],
    [
      '提现',
      sumOf(entries('withdrawal')),
      report.TotalCashRefund,
      sumMoney(withdrawalDays, ({ TotalRefundMoney }) => TotalRefundMoney),
    ],
    ['购买优惠券', soldCoupons, income[1], total(report.cash_coupon)],
    // The home page shows all waiting applications, the reports only those of the period.
    ['待提现', sumMoney(waitingWithdrawals, ({ money }) => money), homeFigures.total_wait_cash_refund_money],
    [
      '期间待提现',
      sumMoney(waitingInPeriod, ({ money }) => money),
      report.TotalWaitCashRefund,
      Number(withdrawals.pend.total_money),
    ],
    ['流水收入', receivedMoney, flow.total_income, sumOfChannels(flow.items_income), flows.income],
    [
      '流水支出',
      paidOutMoney + refundedMoney,
      flow.total_expenditure,
      sumOfChannels(flow.items_expenditure),
      flows.expenditure,
    ],
    // The report has no lines for refunds and deductions. It subtracts them from the income.
    ['报表收入', receivedMoney - refundedMoney - deductedMoney, total(income), sumOfDays('income')],
    ['报表支出', paidOutMoney, total(expenditure), -sumOfDays('disburse')],
    [
      '营业额',
      receivedMoney - refundedMoney - deductedMoney - paidOutMoney,
      report.TotalIncome,
      sumOfDays('income') + sumOfDays('disburse'),
    ],
  ]
  // Compares all returned values of a row at once, so a failure shows which of them differ. Both
  // sides are rounded alike, since sums of decimals can differ in the last digits.
  for (const [name, expected, ...actual] of figures)
    expect(actual.map(exactYuan), name).toEqual(actual.map(() => exactYuan(expected)))
  // Returns the amounts from the books, which at this point are known to match the responses.
  return Object.fromEntries(figures.map(([name, expected]) => [name, expected]))
}

/**
 * Covers whole days, so a period that ends today extends into the future.
 */
const days = (first: string, last: string) => ({ start: `${first} 00:00:00`, end: `${last} 23:59:59` })

// The third value sets the clock, which otherwise stands at noon on 31 March. The last case runs
// three minutes after midnight on New Year's Day, so its period spans two years.
test.each([
  ['today until noon', days('2026-03-31', '2026-03-31')],
  ['yesterday', days('2026-03-30', '2026-03-30')],
  ['a week', days('2026-03-24', '2026-03-30')],
  ['a month', days('2026-03-01', '2026-03-31')],
  ['a month and the first minutes of the next', days('2026-12-01', '2027-01-01'), '2027-01-01T00:03:00'],
])(
  'the figures of %s agree with each other and with the books',
  async (_, period, now = '2026-03-31T12:00:00') => {
    // Comes before the sign-in and the requests, so that all of them see the same time.
    vi.setSystemTime(new Date(now))
    const figures = await figuresOf(await signIn(phones.manager, 103), sandbox.projects[2], period)
    // Figures that are all 0 would agree as well, so this makes sure that there is something to
    // compare.
    expect(figures.消费额).toBeGreaterThan(100)
    const ids = [...flowsOf(sandbox.projects[2], period)].map(({ id }) => id)
    expect(new Set(ids).size).toBe(ids.length)
    // Nothing may be booked ahead of the clock. This matters for the periods that reach beyond the
    // current time. For those that have ended, the start lies after the end.
    const futurePeriod = { start: dayjs().add(1, 'second').format('YYYY-MM-DD HH:mm:ss'), end: period.end }
    expect([...flowsOf(sandbox.projects[2], futurePeriod)]).toEqual([])
  },
)

test('the devices in use are those with a running order', () => {
  const [projectRecord] = sandbox.projects
  const runningOrders = [...entriesOf(projectRecord, 'order', days('2026-03-31', '2026-03-31'))].filter(
    ({ status }) => status === 'consuming',
  )
  const usedDevices = devicesOf(projectRecord).filter(({ consume_status }) => consume_status === 2)
  // Keeps the comparison below from passing with two empty sets.
  expect(usedDevices.length).toBeGreaterThan(5)
  // Sets, because the order of the devices doesn't matter.
  expect(new Set(usedDevices)).toEqual(new Set(runningOrders.map(({ device }) => device)))
})

test('an order that an operator has ended stays unchanged when its usual end time comes', async () => {
  const { project } = await signIn(phones.manager, 101)
  const [projectRecord] = sandbox.projects
  const today = days('2026-03-31', '2026-03-31')
  // Collected before the orders are ended, since they can't be found by this status afterwards.
  const runningOrders = [...entriesOf(projectRecord, 'order', today)].filter(
    ({ status }) => status === 'consuming',
  )
  for (const { id } of runningOrders) await project('finishedconsume', { orderId: id })
  const isEnded = ({ id }: Order) => runningOrders.some(order => order.id === id)
  // Reads the books again on each call, so that the same orders can be compared at two times.
  const endedOrders = () => [...entriesOf(projectRecord, 'order', today)].filter(isEnded)
  const before = endedOrders()
  // Two hours later, the orders would have ended by themselves. Their status and amount must still
  // be those from the operator's action.
  vi.setSystemTime(new Date('2026-03-31T14:00:00'))
  expect(endedOrders()).toEqual(before)
  // Ending an order early must not lead to a later refund either.
  expect([...entriesOf(projectRecord, 'refund', today)].filter(({ order }) => isEnded(order))).toEqual([])
})

test('top-ups, deductions, deposits, coupons and refunds change their own figures, and no others', async () => {
  const manager = await signIn(phones.manager, 103)
  const projectRecord = sandbox.projects[2]
  const today = days('2026-03-31', '2026-03-31')
  // For calls that must succeed. A call that is expected to fail goes through manager.project
  // directly.
  const request = async (key: Endpoint, fields: TextFields) =>
    expect((await manager.project(key, fields)).error).toBe('')
  let before = await figuresOf(manager, projectRecord, today)
  // Returns the figures that have changed since the last call, and makes the current ones the new
  // basis. Each expectation therefore covers just the steps directly before it. As figuresOf runs
  // each time, all pages are compared again as well.
  async function changes() {
    const now = await figuresOf(manager, projectRecord, today)
    const differences = Object.entries(now).map(([name, value]) => [name, exactYuan(value - before[name])])
    before = now
    // Drops the differences of 0, so toEqual also proves that no other figure has moved.
    return Object.fromEntries(differences.filter(([, value]) => value))
  }

  const operatorId = userId(phones.manager, projectRecord)
  // The deposit of 20 is paid back below, and the manual top-up needs the id of a cloud card.
  const resident = residentsOf(projectRecord).find(
    ({ card_deposit, cloud_card_id }) => card_deposit === 20 && cloud_card_id,
  )!
  const residentAndOperator = { staff_id: resident.id, systemuserid: operatorId }
  await request('artificialrecharge', {
    ...residentAndOperator,
    money: '50',
    cloud_card_id: resident.cloud_card_id,
  })
  expect(await changes()).toEqual({ 充值: 50, 充值笔数: 1, 流水收入: 50, 报表收入: 50, 营业额: 50 })
  // This exceeds the operator's limit for manual top-ups.
  const excessiveTopUp = { ...residentAndOperator, money: '5000', cloud_card_id: resident.cloud_card_id }
  expect((await manager.project('artificialrecharge', excessiveTopUp)).error).toBe(
    'error_exceed_max_recharge',
  )
  expect(await changes()).toEqual({})
  await request('deductionBalance', { ...residentAndOperator, money: '12.34' })
  // A deduction counts as a top-up with a negative amount, so the number of top-ups rises by 1.
  // The cash flow stays the same.
  expect(await changes()).toEqual({ 充值: -12.34, 充值笔数: 1, 报表收入: -12.34, 营业额: -12.34 })
  await request('refunddeposit', { staff_id: resident.id, system_user_id: operatorId, refund_deposit: '20' })
  // An expense of its own: the income in the report is not reduced.
  expect(await changes()).toEqual({ 流水支出: 20, 报表支出: 20, 营业额: -20 })

  // Written directly to the books, as this test has no request for buying a coupon. The id of the
  // entry is needed for the refund.
  const sale = writeEntry({ project: projectRecord }, { kind: 'coupon', resident, money: 19.9, channel: 3 })
  expect(await changes()).toEqual({ 购买优惠券: 19.9, 流水收入: 19.9, 报表收入: 19.9, 营业额: 19.9 })
  await request('userCouponRefund', { id: `YHQ${sale.id}`, desc: '重复购买' })
  expect(await changes()).toEqual({ 流水支出: 19.9, 报表支出: 19.9, 营业额: -19.9 })

  // Orders of more than 1, so that the refund of 1 is a partial one.
  const orders = [...entriesOf(projectRecord, 'order', today)].filter(
    ({ status, money }) => status === 'finished' && money > 1,
  )
  const refund = ({ id, device, create_at }: Order, refund_type: string) =>
    request('returncash', {
      order_id: id,
      device_Id: `${device.device_id}`,
      create_at,
      create_by: operatorId,
      user_name: '陈晓岚',
      refund_money: '1',
      refund_desc: '水是冷的',
      refund_type,
    })
  // Two orders that weren't paid from the balance. For these, the money can leave the project.
  const [firstOrder, secondOrder] = orders.filter(({ channel }) => channel)
  await refund(firstOrder, 'balance')
  // The order moves from finished to refund, but the consumption keeps its full amount. The refund
  // is an expense in the cash flow, while the report subtracts it from the income. Although the
  // type is balance, the money goes out, because the order was paid directly.
  expect(await changes()).toEqual({
    finished: -1,
    refund: 1,
    退款总数: 1,
    流水支出: 1,
    报表收入: -1,
    营业额: -1,
  })
  // A refund as a coupon or to the balance is no expense.
  await refund(secondOrder, 'coupon')
  // The same type as for the first order, but this one was paid from the balance, so the amounts
  // stay as they are.
  await refund(
    orders.find(({ channel }) => !channel)!,
    'balance',
  )
  // Covers both refunds: two orders change their status, and no sum of money changes.
  expect(await changes()).toEqual({ finished: -2, refund: 2, 退款总数: 2 })
})
