import { expect } from 'vitest'
import { periodOf, untilToday } from '../src/utils/periods'
import { requestsTo, test } from './app'

test('water temperatures are compared with the previous period, sorted, and shown on the whole screen', async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  const averageQueries = () => requestsTo(app, 'watertemperatureaverage')
  // The home page also loads the average of today.
  await expect.poll(averageQueries).toHaveLength(1)
  for (const _ of ['today', 'yesterday']) sandbox.next('watertemperatureaverage', { error: 'server_error' })
  await app.open('/pages/WebView/WebView?title=水温分析&page=dataAnalysisTemperature')
  const dashboard = page.frameLocator('iframe').first()
  await dashboard.getByRole('button', { name: '重新加载' }).click()
  // The figures of yesterday are missing. They must not be shown as 0 degrees.
  await dashboard.getByText('较昨日 -').waitFor()
  expect(await dashboard.getByRole('heading', { name: '水温平均值统计' }).count()).toBe(0)

  // The app also renews the sign-in when a request from one of its frames is rejected.
  sandbox.next('watertemperatureaverage', { error: 'login_timeout' })
  await dashboard.getByRole('button', { name: '近7天' }).click()
  await dashboard.getByText(/较之前 [+-]?\d+\.\d℃/).waitFor()
  const [previousPeriod, currentPeriod] = averageQueries()
    .slice(-2)
    .sort((a, b) => String(a.start_time).localeCompare(String(b.start_time)))
  expect(String(previousPeriod.end_time) < String(currentPeriod.start_time)).toBe(true)

  // The rows are sorted by temperature, highest first. A tap on the heading reverses them.
  const temperatures = async () =>
    (await dashboard.getByRole('cell', { name: '℃' }).allInnerTexts()).map(text => parseFloat(text))
  await expect.poll(() => dashboard.locator('.faded').count()).toBe(0)
  const sortedTemperatures = await temperatures()
  expect(sortedTemperatures).toEqual(sortedTemperatures.toSorted((a, b) => b - a))
  await dashboard.getByRole('button', { name: '温度' }).click()
  expect(await temperatures()).toEqual(sortedTemperatures.toReversed())

  await dashboard.getByRole('button', { name: '全屏查看水温平均值统计' }).click()
  const screen = page.frameLocator('iframe').last()
  await screen.getByText('平均水温(℃)').waitFor()
  await screen.getByRole('button', { name: '退出全屏' }).click()
  await dashboard.getByRole('button', { name: '温度' }).waitFor()
})

test('flow rates can only be shown for periods of up to 31 days', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  // These orders have no flow rate. The page must open all the same.
  sandbox.next('getFlowSpeedRange', { data: [{ count: 3 }] })
  // If the home page passes on a longer period, the page shows today instead.
  const data = encodeURIComponent(JSON.stringify(untilToday(32)))
  await app.open(`/pages/WebView/WebView?title=流速分析&page=dataAnalysisWater&data=${data}`)
  const dashboard = page.frameLocator('iframe')
  await dashboard.getByText('查询范围不得大于31天').waitFor()
  await dashboard.getByText('共3笔订单').waitFor()
  expect(requestsTo(app, 'getFlowSpeedRange')).toMatchObject([periodOf(0)])
  await dashboard.getByRole('button', { name: '选择时间' }).click()
  const dialog = dashboard.getByRole('dialog', { name: '选择时间段' })
  await dialog.getByRole('group', { name: '开始时间' }).getByRole('button').click()
  const wheel = dashboard.getByRole('dialog', { name: '开始时间' })
  await wheel.getByText(String(new Date().getFullYear() - 1)).click()
  await wheel.getByRole('button', { name: '确认' }).click()
  const before = requestsTo(app, 'flowvelocityaverage').length
  await dialog.getByRole('button', { name: '确定' }).click()
  await dashboard.getByText('查询范围不得大于31天').waitFor()
  expect(requestsTo(app, 'flowvelocityaverage')).toHaveLength(before)
})
