import { expect } from 'vitest'
import { daysAgo } from '../sandbox/seed'
import { pause } from '../src/utils/timing'
import { requestsTo, test, type App } from './app'

const PAGE = '/pages/StatisticalAnalysis/StatisticalAnalysis?indexTab=1'
const PROJECT = '南山职业技术学院'

const wholeDay = (days: number) => {
  const day = daysAgo(days).slice(0, 10)
  return { start: `${day} 00:00:00`, end: `${day} 23:59:59` }
}

const overview = (total: number, newResidents: number) => ({
  staff_count: { total_count: total, male_count: total / 2, female_count: total / 4 },
  newstaff_count: newResidents,
  sleeping_user_count: 0,
  consume_count: { total_count: 0 },
})

function parts({ page }: App) {
  const top = page.locator('.open-page').last()
  const card = (title: string) =>
    top.locator('.charts-box').filter({ has: page.getByRole('heading', { name: title }) })
  return {
    top,
    card,
    figure: async (label: string) =>
      (await card('用户总览').getByRole('listitem').filter({ hasText: label }).innerText()).replace(
        /\s+/g,
        ' ',
      ),
    /** Opens the filter of a card, and confirms its default period. */
    async filter(title: string) {
      await card(title).getByRole('button', { name: '筛选' }).click()
      await page.getByRole('dialog', { name: '选择时间段' }).getByRole('button', { name: '确定' }).click()
    },
  }
}

test('resident figures are compared with the previous day, and never appear in another project', async ({
  app,
}) => {
  const { page, sandbox } = app
  const { top, card, figure, filter } = parts(app)
  const serveOverview = (data: object) => sandbox.next('getstaffoverview', { data })
  await app.enter(PROJECT)
  // The requests for both days are sent at the same time. Delay the one for the previous day, so that it comes second.
  await page.route(new RegExp(`staff.*start=${wholeDay(2).start.slice(0, 10)}`), async route => {
    await pause(200)
    await route.continue()
  })
  serveOverview(overview(320, 5))
  serveOverview(overview(320, 8))
  await app.open(PAGE)
  await expect.poll(() => figure('新增用户')).toBe('5 新增用户 较之前 -3')
  expect(await figure('男')).toBe('160 男 50.00%')
  expect(requestsTo(app, 'getstaffoverview')).toEqual([wholeDay(1), wholeDay(2)])

  // If the server returns no residents, the last known total stays.
  serveOverview(overview(0, 7))
  serveOverview(overview(0, 7))
  await filter('用户总览')
  await expect.poll(() => figure('新增用户')).toBe('7 新增用户 较之前 +0')
  expect([await figure('总用户'), await figure('在校用户')]).toEqual(['320 总用户', '0 在校用户 较之前 +0'])

  // After an error, another period of the page reloads these figures, and those to compare with. Otherwise, it doesn't
  // affect this card.
  sandbox.next('getstaffoverview', { drop: true })
  sandbox.next('getstaffoverview', { drop: true })
  await filter('用户总览')
  await card('用户总览').getByText('数据未更新').waitFor()
  await expect.poll(() => requestsTo(app, 'getstaffoverview').length).toBe(6)
  serveOverview(overview(400, 9))
  serveOverview(overview(400, 1))
  await top.getByRole('button', { name: '近7天' }).click()
  await expect.poll(() => figure('新增用户')).toBe('9 新增用户 较之前 +8')
  await top.getByRole('button', { name: '近30天' }).click()
  // If there are many days, only the last ones are shown at first.
  const days = card('活跃/新增').locator('tbody tr')
  const unfold = card('活跃/新增').getByRole('button', { name: '展开' })
  await unfold.waitFor()
  expect(await days.last().innerText()).toContain(daysAgo(1).slice(5, 10))
  await unfold.click()
  await expect.poll(() => days.count()).toBe(30)
  expect(requestsTo(app, 'getstaffoverview').slice(2)).toEqual([1, 2, 1, 2, 1, 2].map(days => wholeDay(days)))

  await page.goBack()
  await page.getByRole('button', { name: '切换项目' }).click()
  await app.chooseProject('新校区')
  await app.open(PAGE)
  await expect.poll(() => figure('总用户')).toBe('0 总用户')
})

test('a card without data stays on the page if that is due to its own filter', async ({ app }) => {
  const { sandbox } = app
  const { top, card, filter } = parts(app)
  const [days, buildings] = [card('活跃/新增'), card('楼栋用户')]
  await app.enter(PROJECT)
  await app.open(PAGE)
  await buildings.getByText('1号楼').waitFor()
  expect(await days.count()).toBe(0)

  await top.getByRole('button', { name: '近7天' }).click()
  await expect.poll(() => days.locator('tbody tr').count()).toBe(7)
  sandbox.next('getnewstafftrend', { data: {} })
  await filter('活跃/新增')
  sandbox.next('getbuildingstaffcountstatistics', { data: '[]' })
  await filter('楼栋用户')
  await days.getByText('该时间段暂无数据').waitFor()
  await buildings.getByText('该时间段暂无数据').waitFor()

  // Another period of the page resets the filters of both cards. A card that still has no data disappears.
  sandbox.next('getbuildingstaffcountstatistics', { data: '[]' })
  await top.getByRole('button', { name: '近30天' }).click()
  await days.getByRole('button', { name: '展开' }).waitFor()
  await expect.poll(() => buildings.count()).toBe(0)
})
