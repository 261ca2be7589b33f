/*
 * Drives the app's pages against the sandbox and compares the figures on screen with each other
 * and with the recorded requests. The two statistics tests follow one path: open the page, queue a
 * server error with `sandbox.next`, pick another period through `choose`, and reload after the
 * failure. The error has to be queued before `choose`, because confirming the period sends the
 * request. The third test expects no calls to the project server after its starting point.
 */
import dayjs from 'dayjs'
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
const thisYear = new Date().getFullYear()

/** Changes these ends of the period to another year, or to a month like "2024-03". */
async function choose({ page }: App, buttonName: string, time: string, fields: string[]) {
  const dialog = page.getByRole('dialog', { name: '选择时间段' })
  await page.getByRole('button', { name: buttonName }).last().click()
  for (const field of fields) {
    await dialog.getByRole('group', { name: field }).getByRole('button').click()
    const wheel = page.getByRole('dialog', { name: field })
    // "2024-03" clicks "2024" in column 0 and "03" in column 1. A bare year such as "2023" touches
    // column 0 only, so the month stays as it was. The match is exact, so a month needs its
    // leading zero.
    for (const [at, text] of time.split('-').entries())
      await wheel.locator('.van-picker-column').nth(at).getByText(text, { exact: true }).click()
    await wheel.getByRole('button', { name: '确认' }).click()
  }
  await dialog.getByRole('button', { name: '确定' }).click()
}

const sum = (amounts: number[]) => amounts.reduce((before, amount) => before + amount, 0)

test('the daily turnover adds up to the totals, and disappears if another period fails', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT, phones.accountant)
  await app.open('/pages/FinancialStatement/childCpn/CycleTurnover')
  await page.getByRole('button', { name: '上月' }).click()
  const rows = page.locator('tbody tr')
  // A month has at least 28 days, so this bound holds for any previous month.
  await expect.poll(() => rows.count()).toBeGreaterThan(27)

  // Index -1 is the last row. The first ten characters of a row are its date, like "2024-03-01".
  const day = async (at: number) => (await rows.nth(at).innerText()).slice(0, 10)
  expect(requestsTo(app, 'dailyRevenue')).toContainEqual({
    start: `${await day(0)} 00:00:00`,
    end: `${await day(-1)} 23:59:59`,
  })
  // "￥-12.5" becomes -12.5. Any other text in a cell would give NaN and fail the comparison.
  const amounts = async (selector: string) =>
    (await page.locator(selector).allInnerTexts()).map(text => Number(text.replace('￥', '')))
  const totals = await amounts('.totals strong')
  expect(totals[1]).toBeLessThan(0)
  // CSS counts columns from 1 and the first one holds the date, so total 0 belongs to column 2.
  // Comparing to five decimals absorbs rounding errors of the floating-point sum.
  for (const [at, total] of totals.entries())
    expect(sum(await amounts(`td:nth-child(${at + 2})`))).toBeCloseTo(total, 5)

  sandbox.next('dailyRevenue', { error: 'error_server' })
  // Not last year, because the month above can be part of it.
  await choose(app, '自定义', `${thisYear - 2}`, ['开始时间', '结束时间'])
  // A trial click waits until the button is usable without pressing it. Only then is it certain
  // that the request has failed, and `count()`, which doesn't wait, can check that the old amounts
  // are gone.
  await page.getByRole('button', { name: '重新加载' }).click({ trial: true })
  expect(await page.getByText('￥').count()).toBe(0)
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect.poll(() => rows.count()).toBeGreaterThan(27)
  expect(await day(0)).toContain(`${thisYear - 2}`)
})

test('the maintenance group sees income and expenses, and a trend from two days on', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT, phones.maintainer)
  await app.open('/pages/SubAccountDetail/SubAccountDetail')
  const top = page.locator('.open-page').last()
  const income = top.locator('.charts-box').filter({ hasText: '收入' }).locator('text')
  // Takes the first text that consists of digits and dots only. Without one the result is NaN,
  // which fails the comparison below, so the poll goes on until the chart is drawn.
  const total = async () => Number((await income.allTextContents()).find(text => /^[\d.]+$/.test(text)))
  // Right after midnight, there is no income yet.
  await expect.poll(total).toBeGreaterThanOrEqual(0)
  const today = await total()
  expect(await top.getByText('消费走势').count()).toBe(0)

  sandbox.next('financialajaxquery', { error: 'error_server' })
  // Only the start moves back, so the new period still includes today and its total must exceed
  // today's.
  await choose(app, '筛选', dayjs().subtract(1, 'month').format('YYYY-MM'), ['开始时间'])
  await top.getByRole('button', { name: '重新加载' }).click({ trial: true })
  expect(await income.count()).toBe(0)
  await top.getByRole('button', { name: '重新加载' }).click()
  await top.getByText('消费走势').waitFor()
  await expect.poll(total).toBeGreaterThan(today)
  // The label "(元)" has three characters, so "(元)12.5" is cut to 12.5. These parts must add up to
  // the total.
  const parts = (await income.allTextContents()).filter(text => text.startsWith('(元)'))
  expect(sum(parts.map(text => Number(text.slice(3))))).toBeCloseTo(await total(), 5)
  // The last trend request and the last totals request must be about the same period, or the two
  // charts would contradict each other.
  const [{ start, end }] = requestsTo(app, 'getconsumetrend').slice(-1)
  expect(requestsTo(app, 'financialajaxquery').at(-1)).toEqual({ start, end })
})

test("the tally book and the settings of hot-water units are samples, and say that they can't save yet", async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter(PROJECT, phones.maintainer)
  // Start the app on this page, so that there is no home page that sends requests.
  await app.start('/pages/TallyBook/TallyBook')
  await page.getByRole('button', { name: '添加记账' }).click()
  // Calls are counted from here across both pages, until the check after the settings have been
  // "saved".
  const before = sandbox.calls.length
  await page.getByRole('button', { name: '添加', exact: true }).click()
  await page.goBack()
  await page.getByRole('button', { name: '人工工资' }).click()
  await page.getByText('¥300.00').waitFor()
  await page.getByRole('button', { name: '龙头' }).click()
  await page.getByRole('button', { name: '删除', exact: true }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await app.toast('暂未开放')

  await app.start('/pages/UnitMonitoring/HostSettings/HostSettings')
  await page.getByRole('button', { name: '继电器设置' }).click()
  await page.getByRole('group', { name: '继电器3' }).getByRole('button').click()
  await page.getByRole('dialog').getByText('水箱水位').click()
  await page.getByRole('group', { name: '继电器3' }).getByText('水箱水位').waitFor()
  expect(await page.getByText('请选择继电器类型').count()).toBe(5)
  await page.getByRole('button', { name: '保存' }).click()
  await app.toast('暂未开放')
  expect(sandbox.calls.slice(before).filter(({ server }) => server === 'project')).toEqual([])

  // The buttons say so immediately, before the operator fills in a form.
  await app.start('/pages/UnitMonitoring/UnitMonitoring')
  // Both buttons are tapped before the toast is awaited. That no dialog is open afterwards shows
  // that neither led to a form.
  for (const name of ['添加机组', '成本设置']) await page.getByRole('button', { name }).click()
  await app.toast('暂未开放')
  expect(await page.getByRole('dialog').count()).toBe(0)
})
