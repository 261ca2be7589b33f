/*
 * Checks that the statistics show figures for the selected period, building and device type. The
 * tests change the filters by taps, then compare what is displayed with the logged requests or
 * with the same figure on another page. Requests are counted from the opening of the page, so an
 * additional tap that loads data would shift the later counts. Figures and buttons are looked up
 * in the last open page, because the pages below it stay in the document.
 */
import { expect } from 'vitest'
import { daysAgo } from '../sandbox/seed'
import type { Endpoint } from '../src/api/paths'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'

/** The figure above this label on the first card. */
const figure = async ({ page }: App, label: string) =>
  Number(
    await page.locator('.open-page').last().locator('li', { hasText: label }).locator('strong').innerText(),
  )
const card = ({ page }: App, title: string) =>
  page.locator('.charts-box').filter({ has: page.getByRole('heading', { name: title }) })

async function open(app: App) {
  await app.open('/pages/StatisticalAnalysis/StatisticalAnalysis?indexTab=0')
  await app.page.getByText('订单总量(单)').waitFor()
}

/** Selects a building in the dialog that is open. */
async function chooseBuilding({ page }: App, building: string) {
  await page.getByRole('group', { name: '选择楼栋' }).getByRole('button').click()
  const wheel = page.getByRole('dialog', { name: '选择楼栋' })
  await wheel.getByText(building, { exact: true }).click()
  await wheel.getByRole('button', { name: '确认' }).click()
  // The wheel has to be gone before the next tap, since it could still cover the dialog beneath.
  await wheel.waitFor({ state: 'hidden' })
}

const tap = ({ page }: App, name: string) =>
  page.locator('.open-page').last().getByRole('button', { name, exact: true }).click()

test('figures of another period are never shown, even if their response arrives late', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  await page.getByRole('button', { name: '昨天' }).click()
  // Faded figures don't match, so the text is read only once a current figure is displayed.
  const homeFigure = page.locator('.consumed:not(.faded) strong')
  await expect.poll(() => requestsTo(app, 'financialOverview').length).toBe(2)
  const yesterday = Number(await homeFigure.innerText())

  await open(app)
  // This delays the next request, the one for 30 days. The one for yesterday is answered first,
  // and the wait of 900 ms below outlasts the 700 ms, so a late overwrite would be noticed.
  sandbox.next('getconsumeoverview', { after: 700 })
  await tap(app, '近30天')
  await tap(app, '昨天')
  await expect.poll(() => requestsTo(app, 'getconsumeoverview').length).toBe(3)
  expect(await figure(app, '消费金额(元)')).toBe(yesterday)
  await page.waitForTimeout(900)
  expect(await figure(app, '消费金额(元)')).toBe(yesterday)

  // If loading fails, the figures of the previous period disappear.
  sandbox.next('getconsumeoverview', { error: 'error_server' })
  await tap(app, '近7天')
  await tap(app, '重新加载')
  // Had yesterday's figure been left in place, it would fail this comparison.
  expect(await figure(app, '消费金额(元)')).toBeGreaterThan(yesterday * 4)

  // The list of orders has the same total.
  await app.open('/pages/ConsumPandect/ConsumPandect')
  await page.locator('.totals').waitFor()
  await tap(app, '昨天')
  await page.locator('.totals').getByText(String(yesterday)).waitFor()
})

test('the building filter applies to all statistics, but only after it was confirmed', async ({ app }) => {
  const { page } = app
  await app.enter(PROJECT)
  await open(app)
  await page.getByRole('button', { name: '筛选' }).first().click()
  await chooseBuilding(app, '3号楼')
  await tap(app, '取消')
  await page.getByRole('tab', { name: '洗衣机' }).click()
  const lastRequest = async (key: Endpoint, count: number) => {
    await expect.poll(() => requestsTo(app, key).length).toBe(count)
    return requestsTo(app, key).at(-1)!
  }
  // The two requests come from opening the page and from changing the device type. The cancelled
  // choice of a building sends none.
  const unfilteredQuery = await lastRequest('getconsumeoverview', 2)
  expect(unfilteredQuery).toMatchObject({ device_type: '3' })
  expect(unfilteredQuery).not.toHaveProperty('building_id')

  await page.getByRole('button', { name: '筛选' }).first().click()
  await chooseBuilding(app, '3号楼')
  await tap(app, '确定')
  const { building_id } = await lastRequest('getconsumeoverview', 3)
  expect(building_id).toBeTruthy()
  await expect.poll(() => requestsTo(app, 'getconsumetrend').at(-1)).toMatchObject({ building_id })
  await page.getByText('3号楼/全部').waitFor()
  // The server only has these figures for all buildings.
  await page.getByText('以上三项为全部楼栋').waitFor()

  // The filter of a card keeps the page's device type. It is reset when the filter of the page changes.
  const paymentChannels = card(app, '消费支付渠道分布')
  await paymentChannels.getByRole('button', { name: '筛选' }).click()
  await tap(app, '确定')
  // The four requests are those on opening, for the device type, for the building of the page, and
  // for this card.
  expect(await lastRequest('consumepaychanneldistribution', 4)).toMatchObject({
    device_type: '3',
    building_id,
  })
  await paymentChannels.getByText('3号楼/全部').waitFor()
  await tap(app, '昨天')
  expect(await lastRequest('consumepaychanneldistribution', 5)).toMatchObject({
    device_type: '3',
    building_id,
  })
  // The label of the page's own filter remains, while that of the card is gone.
  expect(await page.getByText('3号楼/全部').count()).toBe(1)
})

test('after midnight, "今天" means the new day on the other tabs, too', async ({ app }) => {
  const clock = await app.takeClock()
  await app.enter(PROJECT)
  await open(app)
  // The page stays open while the date changes, so a date computed on opening would now be a day
  // behind.
  await clock.setSystemTime(Date.now() + 24 * 3600_000)
  await tap(app, '维修')
  await app.page.getByText(daysAgo(-1).slice(0, 10) + ' 00:00:00').waitFor()
})
