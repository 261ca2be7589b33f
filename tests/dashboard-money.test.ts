/*
 * Compares the figures on the finance and capital flow pages of the dashboard with the requests
 * behind them and with the app's own pages. Answers are queued before the tap that requests them,
 * and several for the same request are used in order. Switching the period while an answer is held
 * back shows whether outdated figures can appear. The request logs accumulate during a test, so
 * expected lists and lengths include the earlier steps.
 */
import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { periodOf } from '../src/utils/periods'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
/**
 * The order matters. The daily report with all services selected sends '1,2,0,5,6,7,8', and only
 * this difference keeps it from being filtered out together with the trend.
 */
const allServices = '0,1,2,5,6,7,8'

test('the finance page only shows the selected period, with the same figures as the app', async ({ app }) => {
  const { page, sandbox } = app
  const dashboard = page.frameLocator('iframe')
  const card = (title: string) => dashboard.locator('section').filter({ hasText: title }).first()
  const button = (name: string) => dashboard.getByRole('button', { name, exact: true })
  const selectedButtons = () => dashboard.getByRole('button', { pressed: true }).allInnerTexts()
  /**
   * The services in the requests for the daily report. Those for the trend always contain all services, so leave them
   * out.
   */
  const dailyReportServices = () =>
    requestsTo(app, 'getconsumetrend')
      .map(({ consume_types }) => consume_types)
      .filter(codes => codes !== allServices)
  await app.enter(PROJECT)

  // The response with today's report is delayed. Another report has failed, so the page can be used before it arrives.
  const { until, release } = holdResponse()
  // The amount is one that can be recognised. It belongs to today and is released after the switch
  // to seven days, when it must no longer be shown.
  sandbox.next('financialajaxquery', { until, data: { consume_record: { total_money: 98765.43 } } })
  sandbox.next('getrechargetrend', { error: 'server_error' })
  sandbox.next('getDeviceOverviewStatistics', { error: 'server_error' })
  await app.open('/pages/WebView/WebView?title=财务运营管理&page=financeOperateManage')
  await card('充值日报').getByRole('button', { name: '重新加载' }).waitFor()
  await expect.poll(dailyReportServices).toEqual(['1,2,0,5,6,7,8'])
  expect(await selectedButtons()).toEqual(['今日', '洗浴', '洗衣', '饮水', '吹风', '洗鞋', '烘干', '零售'])

  // One type is a string and the other a number, and both must be understood. They leave the
  // services 1 and 7, so device types are not the codes that the report uses.
  sandbox.next('getDeviceOverviewStatistics', { data: [{ device_type: '0' }, { device_type: 9 }] })
  sandbox.next('withdrawStatstics', { error: 'server_error' })
  await button('近7天').click()
  await card('支出').getByText('余额退款').waitFor()
  release()
  await card('提现统计').getByRole('button', { name: '重新加载' }).click()
  await card('提现统计').getByRole('cell').first().waitFor()
  expect(await dashboard.getByText('98765.43').count()).toBe(0)
  await dashboard.getByRole('heading', { name: '消费金额/订单趋势' }).waitFor()

  // The project only has two of these services. At least one has to stay selected.
  await expect.poll(selectedButtons).toEqual(['近7天', '洗浴', '烘干'])
  await button('洗浴').click()
  // The log shows all services, then the two of the project, then the one that is left.
  await expect.poll(dailyReportServices).toEqual(['1,2,0,5,6,7,8', '1,7', '7'])
  await button('烘干').click()
  await dashboard.getByText('至少选择一种消费类型').waitFor()
  await button('全部选择').click()
  const [money, count, paidOut] = await card('财务数据统计').locator('strong').allInnerTexts()
  const totals = () => card('消费日报').locator('tfoot td').allInnerTexts()
  await expect.poll(totals).toEqual(['汇总', money, count, expect.any(String)])
  // Neither the refused tap on the last service nor selecting both again has sent a fourth
  // request.
  expect(dailyReportServices()).toHaveLength(3)

  await app.open('/pages/FinancialStatement/FinancialStatement')
  const statement = page.locator('.open-page').last()
  await statement.getByRole('button', { name: '近7天' }).click()
  // The app shows two decimals, so an amount of 120.5 has to be looked up as ￥120.50.
  await statement.getByText(`￥${Number(paidOut).toFixed(2)}`, { exact: true }).waitFor()
})

test('the capital flow shows shares by channel, and its entries open in the app', async ({ app }) => {
  const { page, sandbox } = app
  const dashboard = page.frameLocator('iframe').last()
  const button = (name: string) => dashboard.getByRole('button', { name, exact: true })
  const entries = dashboard.getByRole('article')
  const listQueries = () => requestsTo(app, 'cashFlowList')
  const week = periodOf(2)
  await app.enter(PROJECT)

  const items_income = [
    { name: '微信', value: '100.00' },
    { name: '人工', value: 50 },
  ]
  // The values are a string and a number on purpose: 100 of 150 is 66.67 %, which needs both to be
  // added as numbers.
  sandbox.next('cashFlow', { data: { on_line: { total_income: 150, items_income } } })
  sandbox.next('cashFlow', { error: 'server_error' })
  // Elsewhere, the last 30 days have a button of their own. This page has the months instead, so it shows a custom
  // period.
  const month = JSON.stringify(periodOf(3))
  await app.open(`/pages/WebView/WebView?title=资金流水&page=capitalFlow&data=${month}`)
  await dashboard.getByText('微信 66.67 %').waitFor()
  expect(await dashboard.getByRole('button', { pressed: true }).allInnerTexts()).toEqual(['选择时间'])
  await button('昨日').click()
  await button('重新加载').waitFor()
  // Figures of the previous period must not remain next to the error.
  expect(await dashboard.getByText('元').count()).toBe(0)
  await button('近7天').click()
  const income = await dashboard.locator('strong').first().innerText()
  expect(requestsTo(app, 'cashFlow').at(-1)).toEqual({ range: `${week.start}~${week.end}` })

  const row = { id: 1, channel: '支付宝', create_at: week.start, staff_phone: '', amount: '50' }
  const kinds = ['分账支出', '充值', '退押']
  // The three entries have the same amount and differ in trade_type, which decides between no
  // sign, plus and minus. The texts are matched exactly, since '50 元' is also part of the other
  // two.
  sandbox.next('cashFlowList', {
    data: { rows: kinds.map((trade_type, id) => ({ ...row, id, trade_type })) },
  })
  await button('收支明细').click()
  for (const amount of ['50 元', '+50 元', '-50 元'])
    await entries.getByText(amount, { exact: true }).waitFor()
  expect(listQueries().map(({ start_time, end_time }) => [start_time, end_time])).toEqual([
    [week.start, week.end],
  ])

  // If the next page fails to load, the same page is requested again, so that no entry is missing.
  sandbox.next('cashFlowList', {})
  // The empty answer before this one changes nothing and uses up the reload of page 1, so that the
  // error hits page 2.
  sandbox.next('cashFlowList', { error: 'server_error' })
  await button('近7天').click() // reloads the same period
  await dashboard.getByText(income, { exact: true }).waitFor()
  const scrollToEnd = () =>
    dashboard.locator('.paged-list').evaluate(list => list.scrollTo(0, list.scrollHeight))
  await scrollToEnd()
  await dashboard.getByText('加载失败，点击重试').click()
  await expect.poll(() => entries.count()).toBe(40)
  // Page 1 is requested on opening and on reloading, page 2 when scrolling and again after the
  // failure. Two pages of 20 make the 40 entries.
  expect(listQueries().map(({ page_index }) => page_index)).toEqual(['1', '1', '2', '2'])
  expect(listQueries().at(-1)).toEqual({
    start_time: week.start,
    end_time: week.end,
    trade_type: '',
    channel: '',
    direction: '',
    trade_no_or_out_trade_no: '',
    line_type: '',
    page_index: '2',
    page_size: '20',
  })

  const year = String(new Date().getFullYear() - 1)
  await button('按月查询').click()
  const picker = dashboard.getByRole('dialog', { name: '选择月份' })
  await picker.getByRole('button', { name: year }).click()
  await picker.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => listQueries().at(-1)!.end_time).toMatch(year)
  await entries.first().waitFor()

  const last = await entries.last().textContent()
  await entries.last().click()
  await page.getByRole('heading', { name: '订单详情' }).waitFor()
  await expect.poll(() => requestsTo(app, 'cashFlowDetail')).toHaveLength(1)
  // The details are requested with the date of the tapped entry, so that date must appear in its
  // text.
  expect(last).toContain(requestsTo(app, 'cashFlowDetail')[0].date)
})
