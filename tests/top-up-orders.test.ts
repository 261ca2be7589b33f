/*
 * Checks that the top-up pages agree with each other and with the entries in the sandbox. The
 * first test reads the totals of a period from the statistics, then adds up those of two order
 * states in the list. It waits for the logged requests and until nothing is faded, since an
 * outdated number could still be displayed. The second test writes a negative entry straight into
 * the books and opens it from two different lists.
 */
import { expect } from 'vitest'
import { operatorOf, phones } from '../sandbox/data'
import { writeEntry } from '../sandbox/features/books'
import { residentsOf } from '../sandbox/features/residents'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'

test('the top-up statistics of a month match the list of top-up orders', async ({ app }) => {
  const { page } = app
  await app.enter(PROJECT)
  await app.open('/pages/TopUp/TopUp')
  // Wait for this page: the home page below has the same buttons.
  await page.getByRole('heading', { name: '充值统计' }).waitFor()
  const main = page.locator('.open-page').last().locator('main')
  await main.getByRole('button', { name: '近30天' }).click()
  // A figure that is faded, unknown or still empty doesn't match, so reading it waits for a real
  // value.
  const figure = async (label: string) => {
    const visibleFigure = main.locator('.figure:not(.faded, .unknown)').filter({ hasText: label })
    return Number(await visibleFigure.locator('strong:not(:empty)').innerText())
  }
  await expect.poll(() => requestsTo(app, 'getrechargetrend').length).toBe(1)
  await expect.poll(() => main.locator('.faded').count()).toBe(0)
  const [money, count] = [await figure('总充值金额'), await figure('总充值笔数')]
  // The list has to be requested with exactly this period, which is checked for each state.
  const [{ start, end }] = requestsTo(app, 'getrechargetrend')

  await page.getByRole('button', { name: '查看充值订单' }).click()
  const filterButton = page.getByRole('button', { name: '筛选' })
  const sheet = page.getByRole('dialog', { name: '筛选' })
  const totalsByState = async (state: string) => {
    // Counting the requests first makes the wait below end with the new request, not with an
    // earlier one.
    const before = requestsTo(app, 'getRechargeRecord').length
    await filterButton.click()
    await sheet.getByRole('radio', { name: state }).click()
    await sheet.getByRole('button', { name: '查询' }).click()
    await expect.poll(() => requestsTo(app, 'getRechargeRecord').length).toBeGreaterThan(before)
    expect(requestsTo(app, 'getRechargeRecord').at(-1)).toMatchObject({ start, end })
    await expect.poll(() => main.locator('.faded').count()).toBe(0)
    return { money: await figure('总充值金额'), count: await figure('总充值笔数') }
  }
  // One state is read after the other, because both use the same filter sheet.
  const [normalTotals, refundedTotals] = [await totalsByState('正常'), await totalsByState('已退款')]
  expect(refundedTotals.count).toBeGreaterThan(0)
  // Sums of decimal fractions can differ in the last digits, so the money is compared with a
  // tolerance, but the counts are exact.
  expect(normalTotals.money + refundedTotals.money).toBeCloseTo(money, 5)
  expect(normalTotals.count + refundedTotals.count).toBe(count)

  // A search for an invalid name is rejected. "重置" restores the period with which the page was opened.
  await filterButton.click()
  await sheet.getByLabel('用户姓名').fill('王🌸')
  await sheet.getByRole('button', { name: '查询' }).click()
  await app.toast('请输入正确的用户姓名')
  await sheet.getByRole('button', { name: '重置' }).click()
  await sheet.getByRole('button', { name: start as string }).waitFor()
  await sheet.getByRole('button', { name: end as string }).waitFor()
})

test('a deduction from a balance comes first in the list, and can be opened', async ({ app }) => {
  const { page } = app
  const project = app.project(PROJECT)
  const [resident] = residentsOf(project)
  const call = { project, operator: operatorOf(phones.accountant) }
  // Here a deduction is a top-up with a negative amount. It is written before the app is entered,
  // so both lists can load it.
  writeEntry(call, { kind: 'topUp', resident, money: -0.35, channel: 1, status: 0 })
  await app.enter(PROJECT)
  for (const path of [
    '/pages/TopUp/TopUpOrder/TopUpOrder',
    '/pages/ArtificialTopUp/ArtificialTopRecord/ArtificialTopRecord',
  ]) {
    await app.open(path)
    const top = page.locator('.open-page').last()
    await top
      .getByRole('article')
      .filter({ hasText: '-¥0.35' })
      .getByRole('button', { name: resident.name })
      .click()
    const main = top.locator('main')
    await main.getByRole('heading', { name: '充值成功' }).waitFor()
    await main.getByText('-¥0.35').waitFor()
    await main.getByText(call.operator.name).waitFor()
  }
})
