/*
 * Checks the figures, periods and access rights of the financial statement, both in the text on
 * the page and in the queries that the sandbox receives. The first test walks through one long
 * session, in which the statement and its details hand the chosen period to each other. Its
 * queries are compared by index, so an additional or missing one shifts all later checks. The
 * second test signs in twice within one app, and the recorded queries of both users add up.
 */
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { daysAgo } from '../sandbox/seed'
import { periodOf } from '../src/utils/periods'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
const statement = '/pages/FinancialStatement/FinancialStatement'
const details = '/pages/FinancialStatement/FinancialStatementDetail/FinancialStatementDetail'

test('a financial statement shows negative amounts, and only figures of its own period', async ({ app }) => {
  const { page, sandbox } = app
  // Locators are evaluated at each use, so this follows the navigation: after a tap that opens
  // another page, the same variable means the new one.
  const top = page.locator('.open-page').last()
  const main = top.locator('main')
  const button = (name: string) => top.getByRole('button', { name, exact: true })
  // Line breaks become spaces, because the dot in the patterns below doesn't match a line break.
  const textOf = async () => (await main.innerText()).replace(/\s+/g, ' ')
  const reportQueries = () => requestsTo(app, 'financialajaxquery')
  const dayAgo = (days: number) => daysAgo(days).slice(0, 10)
  // With one argument, the period is a single day, from its first to its last second.
  const wholeDays = (first: string, last = first) => ({ start: `${first} 00:00:00`, end: `${last} 23:59:59` })
  await app.enter(PROJECT)

  sandbox.next('financialajaxquery', {
    data: {
      TotalIncome: '-42.84',
      TotalRechargeValue: '-12.34',
      TotalInstantPaymentMoney: '50',
      TotalCashRefund: -80.5,
      RechargeAmount: { alipay: '7.66', artificial: '-20.00' },
    },
  })
  await app.open(statement)
  await main.getByText('￥37.66').waitFor()
  // The income is the sum of the channels and the instant payments: 7.66 - 20.00 + 50 = 37.66. The
  // negative channel must reduce it.
  expect(await textOf()).toMatch(
    /营业额（元） .*-42\.84 收入 以下各项合计 ￥37\.66 .*总充值金额\(元\) ￥-12\.34 /,
  )
  // The refund arrives as -80.5, but counts as an expense here, so it is shown without its sign.
  expect(await textOf()).toMatch(/支出 ￥80\.50 .*已提现总额\(元\) ￥80\.5 /)

  // If loading fails, today's figures must disappear, or they would look like yesterday's.
  sandbox.next('financialajaxquery', { status: 502, body: '' })
  await button('昨天').click()
  await button('重新加载').waitFor()
  expect(await textOf()).not.toContain('￥')
  await button('重新加载').click()
  await main.getByText('报表详情').waitFor()
  // The query at index 0 was for today. The failed attempt and its repetition must both ask for
  // yesterday.
  expect(reportQueries().slice(1)).toEqual([wholeDays(dayAgo(1)), wholeDays(dayAgo(1))])

  // The details start with the same period. Another one that is chosen there applies here, too, and is loaded once.
  await button('报表详情').click()
  await top.getByText('消费类型(按金额)').waitFor()
  expect(reportQueries()[3]).toEqual(wholeDays(dayAgo(1)))
  await button('近7天').click()
  await button('自定义').click()
  await page.getByRole('dialog', { name: '选择时间段' }).getByRole('button', { name: '确定' }).click()
  await page.goBack()
  await main.getByText('日营业额').waitFor()
  const week = wholeDays(dayAgo(7), dayAgo(1))
  await main.getByText(`${week.start} 至 ${week.end}`, { exact: true }).waitFor()
  expect(await button('自定义').getAttribute('aria-pressed')).toBe('true')
  // Four queries were sent up to the opening of the details. The two choices there and the single
  // reload of the statement make seven.
  await expect.poll(() => reportQueries().length).toBe(7)
  await button('今天').click()
  await main.getByText('日营业额').click()
  await top.getByText('周期营业额统计').waitFor()
  await page.goBack()
  await main.getByText(`${dayAgo(0)} 00:00:00 至`).waitFor()
  await button('今天').click()
  // One query for each of the two taps on "今天". Visiting the other page in between must not add
  // one.
  await expect.poll(() => reportQueries().slice(7)).toEqual([wholeDays(dayAgo(0)), wholeDays(dayAgo(0))])
})

test("an accountant can open the financial statement, but a technician can't in any way", async ({ app }) => {
  const { page } = app
  const top = page.locator('.open-page').last()
  const tile = page.getByRole('button', { name: '财务报表' })
  await app.enter(PROJECT, phones.accountant)
  await tile.click()
  await top.getByText('报表详情').waitFor()
  await top.getByRole('button', { name: '昨天' }).click()
  await top.getByRole('button', { name: '各渠道收入' }).click()
  await page.frameLocator('iframe').getByText('微信').first().waitFor()
  const { start, end } = periodOf(1)
  expect(requestsTo(app, 'cashFlow')).toEqual([{ range: `${start}~${end}` }])

  await app.enter(PROJECT, phones.technician)
  await page.getByRole('navigation').getByRole('button', { name: '功能' }).click()
  await page.getByText('消费总览').waitFor()
  // `count` doesn't wait, so the text before it has to prove that the functions are already
  // displayed.
  expect(await tile.count()).toBe(0)
  for (const address of [statement, details]) {
    await app.start(address)
    await top.getByText('权限不足').waitFor()
  }
  // Both queries are the accountant's, for today and yesterday. Opening the addresses directly
  // must not send any for the technician.
  expect(requestsTo(app, 'financialajaxquery')).toHaveLength(2)
})
