import { expect } from 'vitest'
import { asked, test } from './app'

test('the water of a week, compared with the week before, down to its buildings and to the whole screen', async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  const averages = () => asked(app, 'watertemperatureaverage')
  // The home page asks for that of today, too.
  await expect.poll(averages).toHaveLength(1)
  for (const _ of ['today', 'yesterday']) sandbox.next('watertemperatureaverage', { error: 'server_error' })
  await app.open('/pages/WebView/WebView?title=水温分析&page=dataAnalysisTemperature')
  const dashboard = page.frameLocator('iframe').first()
  await dashboard.getByRole('button', { name: '重新加载' }).click()
  // Yesterday is still missing: nobody may take it for a day of 0 degrees.
  await dashboard.getByText('较昨日 -').waitFor()
  expect(await dashboard.getByRole('heading', { name: '水温平均值统计' }).count()).toBe(0)

  // The app renews the sign-in for its frames, too.
  sandbox.next('watertemperatureaverage', { error: 'login_timeout' })
  await dashboard.getByRole('button', { name: '近7天' }).click()
  await dashboard.getByText(/较之前 [+-]?\d+\.\d℃/).waitFor()
  const [before, week] = averages()
    .slice(-2)
    .sort((a, b) => String(a.start_time).localeCompare(String(b.start_time)))
  expect(String(before.end_time) < String(week.start_time)).toBe(true)

  // Warmest first; the heading turns them round.
  const warmths = async () =>
    (await dashboard.getByRole('cell', { name: '℃' }).allInnerTexts()).map(text => parseFloat(text))
  await expect.poll(() => dashboard.locator('.former').count()).toBe(0)
  const falling = await warmths()
  expect(falling).toEqual(falling.toSorted((a, b) => b - a))
  await dashboard.getByRole('button', { name: '温度' }).click()
  expect(await warmths()).toEqual(falling.toReversed())

  await dashboard.getByRole('button', { name: '全屏查看水温平均值统计' }).click()
  const screen = page.frameLocator('iframe').last()
  await screen.getByText('平均水温(℃)').waitFor()
  await screen.getByRole('button', { name: '退出全屏' }).click()
  await dashboard.getByRole('button', { name: '温度' }).waitFor()
})

test('no more than a month can be asked for', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  // Orders of which nobody knows how fast the water ran: the page opens all the same.
  sandbox.next('getFlowSpeedRange', { data: [{ count: 3 }] })
  await app.open('/pages/WebView/WebView?title=流速分析&page=dataAnalysisWater')
  const dashboard = page.frameLocator('iframe')
  await dashboard.getByText('共3笔订单').waitFor()
  await dashboard.getByRole('button', { name: '选择时间' }).click()
  const dialog = dashboard.getByRole('dialog', { name: '选择时间段' })
  await dialog.getByRole('group', { name: '开始时间' }).getByRole('button').click()
  const wheel = dashboard.getByRole('dialog', { name: '开始时间' })
  await wheel.getByText(String(new Date().getFullYear() - 1)).click()
  await wheel.getByRole('button', { name: '确认' }).click()
  const before = asked(app, 'flowvelocityaverage').length
  await dialog.getByRole('button', { name: '确定' }).click()
  await dashboard.getByText('查询范围不得大于31天').waitFor()
  expect(asked(app, 'flowvelocityaverage')).toHaveLength(before)
})
