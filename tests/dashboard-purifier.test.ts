/*
 * Drives the dashboard of a water purifier, which runs in an iframe of the app, and checks its
 * live values, its reports and its event log. The tests share openPurifier, which enters the
 * project, opens the page and returns locators bound to the first iframe. Faults are queued with
 * sandbox.next before the step that sends the request, and requestsTo tells what the app has sent.
 * Full-screen views and the event log open in a further iframe, so they are reached through the
 * last one.
 */
import dayjs from 'dayjs'
import { expect } from 'vitest'
import { rowOf } from '../sandbox/features/device-records'
import { devicesOf } from '../sandbox/features/devices'
import { holdResponse } from '../sandbox/faults'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'

/** Opens the page of a purifier that is working. */
async function openPurifier(app: App) {
  const project = app.project(PROJECT)
  // A status of 0 and a missing status both count as working. If no device matches, the
  // destructuring throws and the test stops here.
  const { device_id } = devicesOf(project).find(
    device => !device.status && rowOf(project, device).device_mode === 43,
  )!
  await app.enter(PROJECT)
  await app.open(`/pages/WebView/WebView?title=设备详情&page=deviceDetail&data={"device_id":${device_id}}`)
  const dashboard = app.page.frameLocator('iframe').first()
  const card = (text: string) => dashboard.locator('.panel').filter({ hasText: text })
  return { dashboard, card }
}

test("if the live values of a purifier can't be refreshed, the old ones are marked", async ({ app }) => {
  const { sandbox } = app
  // This must be queued before the page opens, because the page loads the live values by itself.
  sandbox.next('purifierData', { error: 'server_error' })
  const { dashboard, card } = await openPurifier(app)
  const liveValues = card('设备实时信息')
  await liveValues.getByText('服务端错误').waitFor()
  await liveValues.getByRole('button', { name: '重新加载' }).click()
  await liveValues.getByText('交流').waitFor()

  const refresh = liveValues.getByRole('button', { name: '刷新' })
  const waitForToast = (text: string) => dashboard.getByRole('alert').filter({ hasText: text }).waitFor()
  sandbox.next('purifierData', { error: 'server_error' })
  await refresh.click()
  await waitForToast('刷新失败')
  await liveValues.getByText('数据未更新').waitFor()
  await liveValues.getByText('交流').waitFor()

  // The temperature arrives in hundredths of a degree, so 1234 is shown as 12.34℃.
  sandbox.next('purifierData', { data: { WaterTemperature2: 1234, WaterPercentage: 50, EventType: 1 } })
  await refresh.click()
  await waitForToast('刷新成功')
  await liveValues.getByText('12.34℃').waitFor()
  await liveValues.getByText('进水中').waitFor()
  // count() doesn't wait, so it comes after the new values have appeared.
  expect(await liveValues.getByText('数据未更新').count()).toBe(0)
})

test('a report shows the period that was selected last, and can fill the whole screen', async ({ app }) => {
  const { page, sandbox } = app
  const { card } = await openPurifier(app)
  const reports = card('运行日志')
  await reports.getByText('订单笔数').waitFor()

  const { until, release } = holdResponse()
  sandbox.next('purifierReportDay', { until })
  // The card has already sent one request on opening, so 近7天 is the second and 昨日 the third.
  // Waiting for the second makes sure that it is the one held back.
  const waitForRequests = (times: number) =>
    expect.poll(() => requestsTo(app, 'purifierReportDay').length).toBe(times)
  await reports.getByRole('button', { name: '近7天' }).click()
  await waitForRequests(2)
  await reports.getByRole('button', { name: '昨日' }).click()
  await waitForRequests(3)
  await expect.poll(() => reports.locator('.faded').count()).toBe(0)
  // Start to listen before the release, or the response could slip by unnoticed.
  const lateResponse = page.waitForResponse(/get_purifier_report_day/)
  release()
  await (await lateResponse).finished()
  await reports.getByText('补水次数').waitFor()
  // The report for seven days is a table. If the late response had replaced the report of
  // yesterday, a table would be here.
  expect(await reports.getByRole('table').count()).toBe(0)

  await reports.getByRole('button', { name: '近7天' }).click()
  // One row of headings and seven days make 8 rows.
  await expect.poll(() => reports.getByRole('row').count()).toBe(8)
  const [, firstRow] = await reports.getByRole('row').allInnerTexts()
  await reports.getByRole('button', { name: '全屏查看报表' }).click()
  const screen = page.frameLocator('iframe').last()
  await screen.getByRole('columnheader', { name: '毛利(元)' }).waitFor()
  const [, firstWideRow] = await screen.getByRole('row').allInnerTexts()
  // The wide table begins with the same columns and adds others behind them.
  expect(firstWideRow.startsWith(firstRow)).toBe(true)
  await screen.getByRole('button', { name: '退出全屏' }).click()
  await reports.getByRole('table').waitFor()
})

test("the event log covers a year, and offers to retry if it can't load", async ({ app }) => {
  const { page, sandbox } = app
  const { card } = await openPurifier(app)
  const link = card('运行日志').getByRole('button', { name: /今日数据\s*\d+\s*查看/ })
  await link.waitFor()
  sandbox.next('purifierEvents', { error: 'server_error' })
  await link.click()
  const log = page.frameLocator('iframe').last()
  await log.getByText('服务端错误').waitFor()
  await log.getByRole('button', { name: '重新加载' }).click()
  await log.getByText('完成补水').first().waitFor()
  const { start_time, end_time } = requestsTo(app, 'purifierEvents').at(-1)!
  const [start, end] = [start_time, end_time].map(String)
  // The difference is counted between the two dates, so with both ends included the log covers 366
  // calendar days.
  expect(dayjs(end.slice(0, 10)).diff(start.slice(0, 10), 'day')).toBe(365)
  expect([start.slice(10), end.slice(10)]).toEqual([' 00:00:00', ' 23:59:59'])
})
