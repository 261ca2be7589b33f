// Checks the amounts that the sandbox returns: figures with the same name must be equal on all pages, and match the sum
// of the entries in the books.
import dayjs from 'dayjs'
import { expect, test, vi } from 'vitest'
import type { Endpoint } from '../src/api/paths'
import type { Sandbox } from '.'
import { clientOf, eachTest, type Texts } from './client'
import { phones, userId, type Project } from './data'
import { entriesOf, paidTopUps, writeEntry, type Entry, type Order } from './features/books'
import { devicesOf } from './features/devices'
import { flowsOf } from './features/flows'
import { residentsOf } from './features/residents'
import { withdrawalsOf } from './features/withdrawals'
import { exactYuan, sumMoney } from './seed'

let sandbox: Sandbox
eachTest(new Date('2026-03-31T12:00:00'), fresh => void (sandbox = fresh))
const { signIn } = clientOf(() => sandbox)

const total = (figures: object) => sumMoney(Object.values(figures), Number)
const add = <E extends Entry>(entries: E[], isCounted: (entry: E) => boolean = () => true) =>
  sumMoney(entries.filter(isCounted), ({ money }) => money)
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
const states = ['finished', 'refund', 'waiting_pay', 'prepare_pay']

interface Period {
  start: string
  end: string
}
type Operator = Awaited<ReturnType<typeof signIn>>

/** Compares all figures of a period with the entries in the books. Returns them by their names. */
async function figuresOf(operator: Operator, project: Project, { start, end }: Period) {
  const ask = async (key: Endpoint, fields: Texts) => (await operator.project(key, fields)).data
  const home = await ask('financialOverview', { start, end })
  const report = await ask('financialajaxquery', { start, end })
  const consumed = report.consume_record
  const withdrawn = await ask('withdrawStatstics', { start, end })
  const paidBack: { TotalRefundMoney: number }[] = withdrawn === '[]' ? [] : withdrawn
  const days: Record<string, number>[] = await ask('dailyRevenue', { start, end })
  const ofDays = (field: string) => sumMoney(days, day => day[field])
  const { on_line: flow } = await ask('cashFlow', { range: `${start} ~ ${end}` })
  const ofChannels = (channels: { value: number }[]) => sumMoney(channels, ({ value }) => value)
  const all = { trade_type: '', channel: '', trade_no_or_out_trade_no: '', line_type: '线上' }
  const page = { start_time: start, end_time: end, page_index: '1', page_size: '20' }
  const flows = await ask('cashFlowList', { ...all, ...page })

  const listed = (consume_type = '') =>
    ask('getstaffconsumerecord', { start, end, consume_type, page_index: '1', page_size: '10' })
  const list = await listed()

  const entries = <K extends Entry['kind']>(kind: K) => [...entriesOf(project, kind, { start, end })]
  const [orders, coupons, deposits] = [entries('order'), entries('coupon'), entries('deposit')]
  const topUps = [...paidTopUps(project, { start, end })]
  const waiting = withdrawalsOf(project).filter(({ status }) => status === 1)
  const waitingInPeriod = waiting.filter(({ create_at }) => create_at >= start && create_at <= end)
  const withdrawals = await ask('getDepositData', { start_time: start, end_time: end })
  const filters = { staff_name: '', phone: '', status: '4', type: '-1', createby: '' }
  const listedTopUps = await ask('getRechargeRecord', {
    ...filters,
    start,
    end,
    page_index: '1',
    page_size: '10',
  })
  const paidWith = (isCounted: (order: Order) => unknown) =>
    sumMoney(orders.filter(isCounted), ({ money, coupon = 0 }) => money - coupon)
  const paidDirectly = paidWith(({ channel, status }) => channel && status !== 'waiting_pay')
  // Refunds to the balance or as a coupon are no expense: the money stays in the project.
  const refunded = add(entries('refund'), ({ channel }) => channel !== 0 && channel !== 9)
  const [soldCoupons, newDeposits] = [add(coupons, isPaid), add(deposits, isPaid)]
  const deducted = -add(topUps, isPaidBack)
  const received = add(topUps, isPaid) + soldCoupons + newDeposits + paidDirectly
  const paidOut =
    add(entries('withdrawal')) + add(entries('cardReturn')) - add([...coupons, ...deposits], isPaidBack)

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
  const means = [
    consumed.total_from_balance,
    consumed.total_from_coupon,
    consumed.total_from_pay,
    consumed.total_from_withhold,
  ]
  const byMachine = Object.keys(machines).map(machine => consumed[`total_money_by_${machine}`])
  const ofMachines = await Promise.all(Object.values(machines).map(([use]) => listed(use)))

  const figures: [name: string, counted: number, ...returned: number[]][] = [
    [
      '消费额',
      add(orders),
      home.total_consume_money,
      consumed.total_money,
      list.totaldeclmal,
      total(means),
      total(byMachine),
    ],
    ['订单数量', orders.length, list.count, report.TotalConsumeCount],
    ['退款总数', orders.filter(({ status }) => status === 'refund').length, list.refund_count],
    ['余额支付', paidWith(({ channel }) => !channel), means[0]],
    ['优惠券支付', sumMoney(orders, ({ coupon = 0 }) => coupon), means[1]],
    ['即时支付', paidWith(({ channel, withheld }) => channel && !withheld), means[2]],
    ['免密支付', paidWith(({ channel, withheld }) => channel && withheld), means[3]],
    ['随机立减', sumMoney(orders, ({ reduction = 0 }) => reduction), report.random_reduction_money],
    ...Object.entries(machines).map(([machine, [, ...types]], at): [string, number, number, number] => [
      machine,
      add(orders, ({ device }) => types.includes(device.device_type)),
      byMachine[at],
      ofMachines[at].totaldeclmal,
    ]),
    ...states.map((state): [string, number, number] => [
      state,
      orders.filter(({ status }) => status === state).length,
      consumed[`total_${state}_count`],
    ]),
    [
      '充值',
      add(topUps),
      home.total_recharge_money,
      income[0],
      total(report.RechargeAmount),
      listedTopUps.total_balance,
    ],
    ['充值笔数', topUps.length, home.total_recharge_count],
    [
      '提现',
      add(entries('withdrawal')),
      report.TotalCashRefund,
      sumMoney(paidBack, ({ TotalRefundMoney }) => TotalRefundMoney),
    ],
    ['购买优惠券', soldCoupons, income[1], total(report.cash_coupon)],
    // The home page shows all waiting applications, the reports only those of the period.
    ['待提现', sumMoney(waiting, ({ money }) => money), home.total_wait_cash_refund_money],
    [
      '期间待提现',
      sumMoney(waitingInPeriod, ({ money }) => money),
      report.TotalWaitCashRefund,
      Number(withdrawals.pend.total_money),
    ],
    ['流水收入', received, flow.total_income, ofChannels(flow.items_income), flows.income],
    [
      '流水支出',
      paidOut + refunded,
      flow.total_expenditure,
      ofChannels(flow.items_expenditure),
      flows.expenditure,
    ],
    // The report has no lines for refunds and deductions. It subtracts them from the income.
    ['报表收入', received - refunded - deducted, total(income), ofDays('income')],
    ['报表支出', paidOut, total(expenditure), -ofDays('disburse')],
    [
      '营业额',
      received - refunded - deducted - paidOut,
      report.TotalIncome,
      ofDays('income') + ofDays('disburse'),
    ],
  ]
  for (const [name, counted, ...returned] of figures)
    expect(returned.map(exactYuan), name).toEqual(returned.map(() => exactYuan(counted)))
  return Object.fromEntries(figures.map(([name, counted]) => [name, counted]))
}

const days = (first: string, last: string) => ({ start: `${first} 00:00:00`, end: `${last} 23:59:59` })

test.each([
  ['today until noon', days('2026-03-31', '2026-03-31')],
  ['yesterday', days('2026-03-30', '2026-03-30')],
  ['a week', days('2026-03-24', '2026-03-30')],
  ['a month', days('2026-03-01', '2026-03-31')],
  ['a month and the first minutes of the next', days('2026-12-01', '2027-01-01'), '2027-01-01T00:03:00'],
])(
  'the figures of %s agree with each other and with the books',
  async (_, period, now = '2026-03-31T12:00:00') => {
    vi.setSystemTime(new Date(now))
    const figures = await figuresOf(await signIn(phones.manager, 103), sandbox.projects[2], period)
    expect(figures.消费额).toBeGreaterThan(100)
    const ids = [...flowsOf(sandbox.projects[2], period)].map(({ id }) => id)
    expect(new Set(ids).size).toBe(ids.length)
    const ahead = { start: dayjs().add(1, 'second').format('YYYY-MM-DD HH:mm:ss'), end: period.end }
    expect([...flowsOf(sandbox.projects[2], ahead)]).toEqual([])
  },
)

test('the devices in use are those with a running order', () => {
  const [here] = sandbox.projects
  const running = [...entriesOf(here, 'order', days('2026-03-31', '2026-03-31'))].filter(
    ({ status }) => status === 'consuming',
  )
  const inUse = devicesOf(here).filter(({ consume_status }) => consume_status === 2)
  expect(inUse.length).toBeGreaterThan(5)
  expect(new Set(inUse)).toEqual(new Set(running.map(({ device }) => device)))
})

test('an order that an operator has ended stays unchanged when its usual end time comes', async () => {
  const { project } = await signIn(phones.manager, 101)
  const [here] = sandbox.projects
  const today = days('2026-03-31', '2026-03-31')
  const running = [...entriesOf(here, 'order', today)].filter(({ status }) => status === 'consuming')
  for (const { id } of running) await project('finishedconsume', { orderId: id })
  const isEnded = ({ id }: Order) => running.some(order => order.id === id)
  const ended = () => [...entriesOf(here, 'order', today)].filter(isEnded)
  const before = ended()
  vi.setSystemTime(new Date('2026-03-31T14:00:00'))
  expect(ended()).toEqual(before)
  expect([...entriesOf(here, 'refund', today)].filter(({ order }) => isEnded(order))).toEqual([])
})

test('top-ups, deductions, deposits, coupons and refunds change their own figures, and no others', async () => {
  const manager = await signIn(phones.manager, 103)
  const here = sandbox.projects[2]
  const today = days('2026-03-31', '2026-03-31')
  const ask = async (key: Endpoint, fields: Texts) =>
    expect((await manager.project(key, fields)).refused).toBe('')
  let before = await figuresOf(manager, here, today)
  async function changes() {
    const now = await figuresOf(manager, here, today)
    const changed = Object.entries(now).map(([name, value]) => [name, exactYuan(value - before[name])])
    before = now
    return Object.fromEntries(changed.filter(([, value]) => value))
  }

  const own = userId(phones.manager, here)
  const resident = residentsOf(here).find(
    ({ card_deposit, cloud_card_id }) => card_deposit === 20 && cloud_card_id,
  )!
  const whom = { staff_id: resident.id, systemuserid: own }
  await ask('artificialrecharge', { ...whom, money: '50', cloud_card_id: resident.cloud_card_id })
  expect(await changes()).toEqual({ 充值: 50, 充值笔数: 1, 流水收入: 50, 报表收入: 50, 营业额: 50 })
  // This exceeds the operator's limit for manual top-ups.
  const beyond = { ...whom, money: '5000', cloud_card_id: resident.cloud_card_id }
  expect((await manager.project('artificialrecharge', beyond)).refused).toBe('error_exceed_max_recharge')
  expect(await changes()).toEqual({})
  await ask('deductionBalance', { ...whom, money: '12.34' })
  expect(await changes()).toEqual({ 充值: -12.34, 充值笔数: 1, 报表收入: -12.34, 营业额: -12.34 })
  await ask('refunddeposit', { staff_id: resident.id, system_user_id: own, refund_deposit: '20' })
  expect(await changes()).toEqual({ 流水支出: 20, 报表支出: 20, 营业额: -20 })

  const sale = writeEntry({ project: here }, { kind: 'coupon', resident, money: 19.9, channel: 3 })
  expect(await changes()).toEqual({ 购买优惠券: 19.9, 流水收入: 19.9, 报表收入: 19.9, 营业额: 19.9 })
  await ask('userCouponRefund', { id: `YHQ${sale.id}`, desc: '重复购买' })
  expect(await changes()).toEqual({ 流水支出: 19.9, 报表支出: 19.9, 营业额: -19.9 })

  const orders = [...entriesOf(here, 'order', today)].filter(
    ({ status, money }) => status === 'finished' && money > 1,
  )
  const refund = ({ id, device, create_at }: Order, refund_type: string) =>
    ask('returncash', {
      order_id: id,
      device_Id: `${device.device_id}`,
      create_at,
      create_by: own,
      user_name: '陈晓岚',
      refund_money: '1',
      refund_desc: '水是冷的',
      refund_type,
    })
  const [paidDirectly, another] = orders.filter(({ channel }) => channel)
  await refund(paidDirectly, 'balance')
  expect(await changes()).toEqual({
    finished: -1,
    refund: 1,
    退款总数: 1,
    流水支出: 1,
    报表收入: -1,
    营业额: -1,
  })
  // A refund as a coupon or to the balance is no expense.
  await refund(another, 'coupon')
  await refund(
    orders.find(({ channel }) => !channel)!,
    'balance',
  )
  expect(await changes()).toEqual({ finished: -2, refund: 2, 退款总数: 2 })
})
