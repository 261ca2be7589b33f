/*
 * Answers the app's requests with data of the wrong shape, and checks that a page still shows
 * text, an error or a way to reload. The data is queued by endpoint before the action that
 * requests it. Most rounds then wait for a new request or a new heading, because content left from
 * the round before could otherwise pass the check. The dashboard test first opens a page with
 * normal data to learn which endpoints it uses, and then repeats this with odd replies.
 */
import type { Endpoint } from '../src/api/paths'
import { expect } from 'vitest'
import { devicesOf } from '../sandbox/features/devices'
import { test, type App } from './app'

/**
 * Ranges from plain values and empty ones to lists with null entries and objects whose fields have
 * the wrong type, such as the number 7 as a project name.
 */
const unexpectedData = [
  true,
  7,
  '',
  '热水',
  [],
  [null, 3, {}],
  {},
  { data: [null, {}, { project_name: 7 }] },
  { project: 'x' },
]

/** Runs an action, and waits until it has made the app call this endpoint. */
async function waitForRequest({ sandbox }: App, key: Endpoint, action: () => Promise<unknown>) {
  const count = () => sandbox.calls.filter(call => call.key === key).length
  // Calls from earlier rounds stay in the list, so the number before the action is the baseline:
  // after 2 calls, the poll waits for a third.
  const before = count()
  await action()
  await expect.poll(count).toBeGreaterThan(before)
}

/**
 * A blank page gives no signal to wait for, hence the fixed delay. Only visible text counts, so a
 * page with nothing but icons would fail.
 */
async function expectContent({ page }: App) {
  await page.waitForTimeout(200)
  expect((await page.locator('.open-page').last().innerText()).trim()).not.toBe('')
}

// Each of these tests also fails if a response leads to a script error. `app.ts` checks that.

test('unexpected responses to a sign-in are rejected, and signing in works afterwards', async ({ app }) => {
  const { page, sandbox } = app
  await app.start()
  await page.getByLabel('手机号').first().fill('13800000001')
  await page.getByLabel('验证码').first().fill('123456')
  // The form isn't filled in again between the rounds. Each rejected response must therefore leave
  // the inputs and the button usable, or the next request would never be made.
  for (const data of [...unexpectedData, { userinfo: [] }]) {
    sandbox.next('login', { data })
    await waitForRequest(app, 'login', () => page.getByRole('button', { name: '登录' }).click())
  }
  await app.toast('服务器开小差了!')
  await app.signIn()
})

test("unexpected responses to the list of projects don't lead to a blank page", async ({ app }) => {
  await app.enter('南山职业技术学院')
  for (const data of unexpectedData) {
    app.sandbox.next('getUserProjects', { data })
    await waitForRequest(app, 'getUserProjects', () => app.start('/views/Login/CutProject/CutProject'))
    await expectContent(app)
  }
})

test("unexpected responses at the start of the app don't lead to a blank page", async ({ app }) => {
  // This sign-in gets normal responses, so each reload below starts with a signed-in operator.
  await app.enter('南山职业技术学院')
  const keys: Endpoint[] = ['CheckAppVersion', 'userinfo', 'getAdminList', 'refresh_token']
  for (const data of unexpectedData) {
    keys.forEach(key => app.sandbox.next(key, { data }))
    await waitForRequest(app, 'refresh_token', () => app.page.reload())
    await expectContent(app)
  }
})

const dashboard = [
  'financeOperateManage',
  'capitalFlow',
  'incomeExpenditureDetails',
  'dataAnalysisTemperature',
  'dataAnalysisWater',
  'deviceDetail',
  'deviceRunLog',
  'warningPrompt',
  'buildingWarningPrompt',
  'floorWarningPrompt',
  'deviceWarningDetail',
]

test.for(dashboard)(
  'unexpected responses leave no blank page or endless loading indicator in the dashboard: %s',
  async (route, { app }) => {
    const { page, sandbox } = app
    await app.enter('南山职业技术学院')
    const project = app.project('南山')
    const { device_id } = devicesOf(project).find(({ device_type }) => device_type === 2)!
    const data = JSON.stringify({ device_id, building_id: '1', floor_id: '1' })
    // A locator is evaluated at each use, so this one finds the newest frame in each round, even
    // if frames of earlier pages are still in the document.
    const frame = page.frameLocator('iframe').last()
    const open = async (title: number) => {
      await app.open(`/pages/WebView/WebView?title=${title}&page=${route}&data=${encodeURIComponent(data)}`)
      // The title is a different number in each round, so this heading can't belong to the page
      // opened before.
      await page.getByRole('heading', { name: String(title) }).waitFor()
      // Some text must appear first. In a frame that is still empty, the count of loading
      // indicators would be 0 as well.
      await frame.locator('main').getByText(/./).first().waitFor()
      await expect.poll(() => frame.getByText('加载中').count()).toBe(0)
    }
    const before = sandbox.calls.length
    await open(0)
    const keys = new Set(sandbox.calls.slice(before).map(({ key }) => key))
    // This endpoint keeps its normal response in the rounds with odd data.
    keys.delete('getdevicebyid')
    const rows = [null, {}, { name: null, date_time: null, CreateAt: null, count: null }]
    // The same rows are sent as a bare list and then under several field names. With indexes 0 and
    // 1, the pages get the titles 1 and 2, after 0 for the normal one.
    for (const [title, reply] of [rows, { rows, data: rows, on_line: rows, untreat_list: rows }].entries()) {
      for (const key of keys) sandbox.next(key, { data: reply })
      await open(title + 1)
    }
  },
)

test('if a response breaks a part of a page, that part shows an error and can reload', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  const serveGateways = (gateways: unknown) =>
    sandbox.next('GetWirelessDeviceRateList', { data: [{ id: 1, rate_name: '宿舍', gateways }] })
  serveGateways(7)
  const info = encodeURIComponent('{"id":1,"type":"网关"}')
  await app.open('/pages/FuncIssue/FuncIssueRateDetail/FuncIssueRateDetail?info=' + info)
  await page.getByText('数据有误，无法显示').waitFor()
  await expect.poll(() => sandbox.logs.map(entry => entry.__topic__)).toContain('App.onError')
  // The error was provoked here, so its entry is removed before the rest of the test goes on.
  sandbox.logs.length = 0
  // The rate is searched by its name first, and then in the whole list.
  for (const data of [[], []]) sandbox.next('GetWirelessDeviceRateList', { data })
  await page.getByRole('button', { name: '重新加载' }).click()
  await page.getByText('暂无相关数据').waitFor()
  serveGateways('10230001')
  await page.getByRole('button', { name: '重新加载' }).click()
  await page.getByText('宿舍').waitFor()
})
