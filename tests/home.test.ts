/*
 * Tests the home page: what an operator may see, which period its figures belong to, how its
 * panels load and fail, and which tiles each project keeps. Many cases depend on timing, so
 * responses are held back with a shared promise, or the clock is moved past midnight. A held
 * response has to be prepared before the tap that requests it. The screen is then compared with
 * the recorded requests, since a hidden figure could still have been loaded.
 */
import { expect } from 'vitest'
import type { Endpoint } from '../src/api/paths'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { periodOf } from '../src/utils/periods'
import { nextEvening, requestsTo, test, type App } from './app'

const money = (page: App['page']) => page.locator('.consumed strong').innerText()
/**
 * Covered pages stay in the document, so without this condition the tiles of the home page would
 * be counted along with those of the page above it.
 */
const tiles = (page: App['page']) => page.locator('.open-page:not(.covered) .tile').allInnerTexts()

test('an operator with two permissions only sees and loads what they allow', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院', phones.inspector)
  await page.getByText('设备总览').waitFor()
  await expect.poll(() => tiles(page)).toEqual(['设备管理'])
  expect(await page.locator('.home-content h2').allInnerTexts()).toEqual(['设备总览'])
  // Hiding a figure isn't enough. The app must not even request what the operator has no
  // permission for.
  const requestedKeys = sandbox.calls.map(({ key }) => key)
  expect(requestedKeys).not.toContain('financialOverview')
  expect(requestedKeys).not.toContain('staffAnalysisBalance')

  // Without exact, this would also match "添加常用功能".
  await page.getByRole('button', { name: '功能', exact: true }).click()
  await page.getByRole('heading', { name: '功能区' }).waitFor()
  expect(await tiles(page)).toEqual(['失约记录', '项目信息', '设备管理', '设备维护', '消费总览'])
  await page.getByRole('button', { name: '设备维护' }).click()
  await page.getByRole('heading', { name: '设备维护' }).waitFor()
})

test('the home page shows the figures of the period that was selected last', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  // Waits for the first figures, so that their request can't use up an answer prepared below.
  await expect.poll(() => money(page)).toMatch(/\d/)

  const { until, release } = holdResponse()
  // The answers are used in the order of the requests: 111 goes to the first period but is held
  // back, and 222.456 goes to the second at once.
  sandbox.next('financialOverview', { data: { total_consume_money: 111 }, until })
  sandbox.next('financialOverview', { data: { total_consume_money: 222.456 } })
  await page.getByRole('button', { name: '近7天' }).click()
  // The second tap must wait for this request, or the two answers could be mixed up.
  await expect.poll(() => requestsTo(app, 'financialOverview').at(-1)).toMatchObject(periodOf(2))
  await page.getByRole('button', { name: '近30天' }).click()
  await expect.poll(() => money(page)).toBe('222.46')
  release()
  // The right amount is already on the screen, so polling would succeed at once. The pause gives
  // the late 111 time to replace it, which would be the error.
  await page.waitForTimeout(300)
  expect(await money(page)).toBe('222.46')

  // If the new period can't be loaded, the figures of the previous one must disappear.
  sandbox.next('financialOverview', { error: 'error_server', after: 200 })
  await page.getByRole('button', { name: '昨天' }).click()
  await expect.poll(() => money(page)).toBe('暂无数据')
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect.poll(() => money(page)).toMatch(/\d/)
  // The figures that don't depend on the period reload, too.
  await expect.poll(() => requestsTo(app, 'gethomecontent')).toHaveLength(4)

  // A tap on a figure opens the details of the same period.
  const { start, end } = periodOf(1)
  // This endpoint names its fields differently from the other three, but the period is the same.
  const times = { start_time: start, end_time: end }
  for (const [figure, key, period] of [
    ['详情', 'financialajaxquery', { start, end }],
    ['总充值笔数', 'getRechargeRecord', { start, end }],
    ['水控机水温统计', 'watertemperaturestatistics', times],
    ['水控机流速统计', 'getFlowSpeedRange', { start, end }],
  ] as const) {
    await page.getByRole('button', { name: figure }).click()
    // Comparing with an array of one element also checks that each page requests its data only
    // once.
    await expect.poll(() => requestsTo(app, key)).toMatchObject([period])
    await page.goBack()
  }
})

test('a page that is visible at midnight shows the figures of the new day', async ({ app }) => {
  const { page } = app
  // Hour 24 rolls over to 0:00 of the following day.
  const midnight = new Date(nextEvening()).setHours(24, 0, 0, 0)
  const clock = await app.takeClock()
  await app.setTime(midnight - 30_000)
  await app.enter('南山职业技术学院')
  // The period is calculated anew at each call. This wait therefore looks for the old day, and the
  // same line below for the new one.
  await page.getByText(periodOf(0).end).waitFor()
  await app.setTime(midnight + 30_000)
  // Letting a minute pass gives the page's timers the chance to notice the new day, without any
  // tap.
  await clock.runFor(60_000)
  await page.getByText(periodOf(0).end).waitFor()
})

test('after a night in the background, the app shows the figures of the new day', async ({ app }) => {
  const { page } = app
  // The Swedish locale writes dates as year, month and day, such as 2026-03-01, like the texts on
  // the page.
  const day = (time: number) => new Date(time).toLocaleDateString('sv')
  const evening = nextEvening()
  await app.takeClock()
  await app.setTime(evening)
  await app.enter('南山职业技术学院')
  await page.getByText(day(evening) + ' 00:00:00').waitFor()
  await app.open('/pages/FinancialStatement/FinancialStatement')
  const statement = page.locator('.open-page').last()
  await statement.getByText(day(evening) + ' 00:00:00').waitFor()

  // Early enough, so that the sign-in hasn't expired.
  const morning = evening + 10 * 3600_000
  await app.returnAt(morning)
  await statement.getByText(day(morning) + ' 00:00:00').waitFor()
  // The home page lay beneath the statement when the app returned, and it must have moved on to
  // the new day as well.
  await page.goBack()
  await page.getByText(day(morning) + ' 00:00:00').waitFor()
})

test("a slow response doesn't delay the other figures, and each can reload by itself", async ({ app }) => {
  const { page, sandbox } = app
  const { until, release } = holdResponse()
  // Both responses wait for the same promise, as does the trend below, so a single release lets
  // all of them through.
  sandbox.next('financialOverview', { until })
  sandbox.next('findDeviceAlarmCountByDeviceType', { until })
  sandbox.next('getDeviceStatistics', { error: 'error_server' })
  await app.enter('南山职业技术学院')
  await page.getByText('热水机组监控').waitFor()
  // An empty text means that the amount is still loading. Neither an old figure nor "暂无数据" would
  // be true yet.
  expect(await money(page)).toBe('')
  const devices = page.locator('.panel', { hasText: '设备总览' })
  await devices.getByRole('button', { name: '重新加载' }).click()
  await devices.getByText('空闲').waitFor()
  // Reloading the devices must not request the other figures again.
  await expect.poll(() => requestsTo(app, 'staffAnalysisCount')).toHaveLength(1)

  // While the trend is loading, it must not say "暂无数据".
  sandbox.next('getconsumetrend', { data: [], until })
  await page.getByRole('button', { name: '近7天' }).click()
  const trend = page.locator('.trend')
  // This is read only once, while the response is certainly held back. Polling could miss a
  // message that appears too early.
  expect(await trend.innerText()).not.toContain('暂无数据')
  release()
  await trend.getByText('暂无数据').waitFor()
})

test('the home page preloads the pages of its tiles, and a tap loads one that failed', async ({ app }) => {
  const { page } = app
  const open = async (name: string) => {
    await page.getByRole('button', { name }).click()
    await page.getByRole('heading', { name }).waitFor()
  }
  const requestedUrls: string[] = []
  // Listening starts before the app does, as the preloading could otherwise be missed.
  page.on('request', request => requestedUrls.push(request.url()))
  await page.route(/UserAdmin-/, route => route.abort())
  // This request never gets a response. The pages must be preloaded all the same.
  app.sandbox.next('financialOverview', { until: new Promise(() => {}) })
  await app.enter('南山职业技术学院')
  // A request is reported even if it is then aborted, so the failed file counts as requested too.
  for (const file of [/UserAdmin-/, /TopUp-.*js/])
    await expect.poll(() => requestedUrls.some(url => file.test(url))).toBe(true)
  // The file can be loaded from now on, so the tap has to request it again instead of keeping the
  // earlier failure.
  await page.unroute(/UserAdmin-/)
  await open('用户列表')
  expect(await page.getByRole('alert').count()).toBe(0)

  await page.goBack()
  // No file can be loaded any more, so the next page only opens if it was preloaded completely.
  await page.route(/assets/, route => route.abort())
  // An earlier tap would count as a double tap.
  await page.waitForTimeout(500)
  await open('充值统计')
})

test('each project has its own favourite functions on the home page', async ({ app }) => {
  const { page } = app
  const defaultTiles = ['用户列表', '消费总览', '财务报表', '资金流水', '充值统计']
  const open = async (project: string) => {
    await page.getByRole('button', { name: '切换项目' }).click()
    await app.chooseProject(project)
  }
  await app.enter('南山职业技术学院')
  await expect.poll(() => tiles(page)).toEqual(defaultTiles)

  // Holding the button for 700 ms is a long press, which offers to remove the tile instead of
  // opening its page.
  await page.getByRole('button', { name: '财务报表' }).click({ delay: 700 })
  await page.getByRole('button', { name: '移除财务报表' }).click()
  await page.getByRole('button', { name: '添加常用功能' }).click()
  await page.getByRole('heading', { name: '常用功能编辑' }).waitFor()
  // The choice isn't finished yet. The page for editing and the removed tile must both survive the
  // reload.
  await page.reload()
  await page.getByRole('button', { name: '搜索' }).click()
  await page.keyboard.type('空房')
  await page.getByRole('button', { name: '添加空房间' }).click()
  // There can't be more than five.
  expect(await page.getByRole('button', { name: '添加' }).count()).toBe(0)
  await page.getByRole('button', { name: '保存' }).click()
  // One of five was removed and one added, so the limit is reached again. The new tile comes last.
  const chosenTiles = ['用户列表', '消费总览', '资金流水', '充值统计', '空房间']
  await expect.poll(() => tiles(page)).toEqual(chosenTiles)

  await open('北辰师范大学')
  await expect.poll(() => tiles(page)).toEqual(defaultTiles)
  await open('南山职业技术学院')
  await expect.poll(() => tiles(page)).toEqual(chosenTiles)
})

test('an operator with fewer permissions keeps the favourite functions of a colleague', async ({ app }) => {
  const { page } = app
  const enter = async (phone: string) => {
    await app.signIn(phone)
    await app.chooseProject('南山职业技术学院')
  }
  await enter(phones.manager)
  await page.getByRole('button', { name: '财务报表' }).click({ delay: 700 })
  await page.getByRole('button', { name: '移除财务报表' }).click()

  await app.signOut()
  await enter(phones.inspector)
  // Four favourites are left after the removal, and this operator may only see one of them. The
  // other three must be kept, though hidden.
  await expect.poll(() => tiles(page)).toEqual(['消费总览'])
  await page.getByRole('button', { name: '添加常用功能' }).click()
  await page.getByRole('button', { name: '添加设备管理' }).click()
  await page.getByRole('button', { name: '保存' }).click()
  await expect.poll(() => tiles(page)).toEqual(['消费总览', '设备管理'])

  await app.signOut()
  await enter(phones.manager)
  // Saving put the two visible tiles first and left the three hidden ones behind them in their old
  // order. Had only the visible ones been saved, the manager would find two tiles instead of five.
  const visibleTiles = ['消费总览', '设备管理', '用户列表', '资金流水', '充值统计']
  await expect.poll(() => tiles(page)).toEqual(visibleTiles)
})

test('an update of the app is offered before the renewal of data cards', async ({ app }) => {
  const { page, sandbox } = app
  const update = { versionName: '9.0.0', versionInfo: '', forceUpdate: 0, downloadUrl: 'https://app.example' }
  // The delay gives the renewal dialog time to open first, which it must not do while the update
  // is unknown.
  sandbox.next('CheckAppVersion', { data: update, after: 500 })
  await app.enter('梅园学生公寓')
  await page.getByRole('dialog', { name: '发现新版本' }).waitFor()
  await page.getByText('去续费').waitFor({ state: 'hidden' })
  // Declining the update makes way for the renewal, which must not be lost.
  await page.getByRole('button', { name: '暂不升级' }).click()
  await page.getByRole('button', { name: '去续费' }).click()
  await page.getByRole('heading', { name: '续费清单' }).waitFor()
})

test("the home page doesn't break if responses have an unexpected format", async ({ app }) => {
  const { page, sandbox } = app
  const keys: Endpoint[] = [
    'financialOverview',
    'staffAnalysisBalance',
    'staffAnalysisCount',
    'getconsumetrend',
    'gethomecontent',
    'listconsumeunusualorder',
    'findDeviceAlarmCountByDeviceType',
    'getDeviceStatistics',
    'getDeviceOverviewStatistics',
    'watertemperatureaverage',
    'flowvelocityaverage',
  ]
  await app.enter('南山职业技术学院')
  // Each round gives all endpoints the same odd value: a boolean, a list with null, an object with
  // wrong types, or plain text.
  for (const [at, data] of [true, [null, 3, {}], { total_count: 'x', rows: 7 }, '热水'].entries()) {
    for (const key of keys) sandbox.next(key, { data })
    // The rounds alternate between two periods, because the figures are only requested again when
    // the selection changes. Rounds 0 and 2 take 30 days, 1 and 3 take 7.
    await page.getByText(at % 2 ? '近7天' : '近30天').click()
    await page.waitForTimeout(300)
    await page.getByText('工单系统').waitFor()
    // These words would appear if a missing or wrong value were turned into text without a check.
    expect(await page.locator('.home-content').innerText()).not.toMatch(/NaN|undefined|null|object/)
  }
})
