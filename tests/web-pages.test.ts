/*
 * Checks how the app hosts other web pages in frames: the dashboard, which gets its data and
 * responses from the app, and the ecology page, which has its own navigation. Routes delay, hold
 * or abort the loading of these pages, so that the order of events is fixed. The tests then look
 * at both sides of the frame: what the page inside received, and whether the app's history, focus
 * and back button still work.
 */
import type { Route } from 'playwright-core'
import { expect } from 'vitest'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'

test('the dashboard gets no more data than it needs, and can only call the endpoints of its own pages', async ({
  app,
}) => {
  const { page } = app
  await app.enter(PROJECT)
  const storedSession = JSON.parse(await page.evaluate(() => localStorage.userSystemInfo))
  // The dashboard loads more than a second late, and its data must still reach it.
  await page.route('**/brellin_manage_pages/index.html?*', async route => {
    await new Promise(resolve => setTimeout(resolve, 1200))
    await route.continue()
  })
  // '100%25' has to be decoded exactly once, to '100%'. Decoding it again would fail, because a
  // single percent sign isn't a valid escape.
  await app.open('/pages/WebView/WebView?title=看板&page=/test&data={"name":"3栋 100%25"}')
  const dashboard = page.frameLocator('iframe')
  const textOf = (name: string) => dashboard.getByLabel(name, { exact: true }).innerText()
  expect(await textOf('页面数据')).toBe('{"name":"3栋 100%"}')
  // No tokens and keys, and only those fields of the operator that the pages need.
  expect(JSON.parse(await textOf('user_info'))).toEqual({ permissions: expect.any(Array) })
  // toEqual rejects additional fields, so anything else from the stored session that reached the
  // frame would fail here.
  const { userinfo, project } = storedSession
  expect(JSON.parse(await textOf('user_system_info'))).toEqual({
    userinfo: { adminid: userinfo.adminid, is_pm: userinfo.is_pm },
    project: { projectname: project.projectname },
  })

  await dashboard.getByRole('button', { name: '发送请求' }).click()
  await dashboard.getByText('"pay_channel":0').waitFor()
  expect(requestsTo(app, 'consumepaychanneldistribution')).toMatchObject([{ device_type: '-1' }])

  // An endpoint that no page of the dashboard needs is rejected, although this operator may call it.
  const answer = await dashboard.locator('body').evaluate(
    () =>
      new Promise(resolve => {
        const url = '/adminapi/device/list'
        // The response is an event named after the requested URL, so the listener has to exist
        // before the message is sent.
        addEventListener(url, event => resolve((event as CustomEvent).detail.res))
        // The target '/' only delivers the message if the parent has the same origin as the frame.
        parent.postMessage({ action: 'request', payload: { platform: 'brellinServer', url } }, '/')
      }),
  )
  expect(answer).toBe('"请求地址错误"')
  // The app must refuse the request itself, before anything reaches the server.
  expect(requestsTo(app, 'getdevicelist')).toEqual([])

  await dashboard.getByRole('button', { name: '打开新webview页面' }).click()
  await page.getByRole('heading', { name: '水温分析' }).waitFor()
})

test("the ecology page gets responses from the app, and its own history doesn't disturb the app's", async ({
  app,
}) => {
  const { page } = app
  await app.enter(PROJECT)
  // The first load fails, so the button for reloading appears. The route is removed again before
  // it is clicked.
  await page.route('**/sandbox/ecology*', route => route.abort())
  await page.getByRole('button', { name: '生态' }).click()
  const retry = page.getByRole('button', { name: '重新加载' })
  await retry.waitFor()
  await page.unroute('**/sandbox/ecology*')
  await retry.click()

  const ecology = page.frameLocator('iframe')
  const waitForHeading = (name: string) => ecology.locator('h1', { hasText: name }).waitFor()
  const goBack = () => page.evaluate(() => history.back())
  await ecology.getByRole('button', { name: '今日打卡' }).click()
  await ecology.getByRole('button', { name: '已打卡' }).waitFor()
  await ecology.getByRole('link', { name: '节水小知识' }).click()
  await waitForHeading('节水小知识')

  // The ecology page opens its next page while another page covers it.
  await app.open('/pages/CommonEmpty/CommonEmpty?title=上面')
  await page.getByRole('heading', { name: '上面' }).waitFor()
  // Another page covers the frame, so a normal click would wait until the link can be reached. For
  // the same reason, the heading is only awaited as attached.
  await ecology.locator('a').evaluate(link => (link as HTMLElement).click())
  await ecology.locator('h1', { hasText: '本月生态报告' }).waitFor({ state: 'attached' })
  await page.getByRole('button', { name: '返回' }).click()
  await page.waitForURL(url => url.hash === '#/views/Zoology/Zoology')
  await page.getByRole('navigation').waitFor()
  // Going back has closed the covering page and also undone the step inside the frame, so the
  // report is no longer shown. The next step back leads to the first ecology page, still within
  // the app's home page.
  await waitForHeading('节水小知识')
  await goBack()
  await waitForHeading('绿色校园')
  await page.getByRole('navigation').waitFor()
})

test('the ecology page stays open if a request from before it had loaded fails late', async ({ app }) => {
  const { page } = app
  await app.enter(PROJECT)
  // The page takes so long to load that the app asks its server whether it responds at all.
  const checks: Route[] = []
  await page.route('**/sandbox/ecology*', async route => {
    const isCheck = route.request().method() === 'HEAD'
    // push() returns the new length, so only the first check is held. Later ones go through.
    if (isCheck && checks.push(route) === 1) return
    // The page itself loads only after a check has been caught, which guarantees that the check is
    // older than the loaded page.
    if (!isCheck) await expect.poll(() => checks.length).toBe(1)
    await route.continue()
  })
  await page.getByRole('button', { name: '生态' }).click()
  const button = page.frameLocator('iframe').getByRole('button', { name: '今日打卡' })
  await button.waitFor()
  // Starts listening before the abort, since the event could otherwise be missed.
  const failed = page.waitForEvent('requestfailed')
  await checks[0].abort()
  await failed
  await button.click()
})

test('the ecology page gets nothing that the operator types on other pages', async ({ app }) => {
  const { page } = app
  await app.enter(PROJECT)
  await page.getByRole('button', { name: '生态' }).click()
  const ecology = page.frameLocator('iframe').first()
  // Grabs the focus every 5 ms for as long as the frame exists. Without void, evaluate() would
  // return the timer's id.
  const takeFocus = () =>
    ecology.locator('button').evaluate(button => void setInterval(() => button.focus(), 5))
  await ecology.getByRole('button', { name: '今日打卡' }).waitFor()
  await app.open('/pages/UserAdmin/AddUser/AddUser')
  const amount = page.getByLabel('充值金额')
  await amount.click()
  await page.keyboard.type('1')
  await takeFocus()
  // The app has to remove the frame and return the focus to the field. Only then do '1' and '00'
  // add up to '100'.
  await page.locator('iframe').waitFor({ state: 'detached' })
  await amount.and(page.locator(':focus')).waitFor()
  await page.keyboard.type('00')
  expect(await amount.inputValue()).toBe('100')
  await page.goBack()
  await ecology.getByRole('button', { name: '今日打卡' }).waitFor()

  // The dashboard is in a frame, too.
  await app.open('/pages/WebView/WebView?page=/costControl')
  const cost = page.frameLocator('iframe').last().getByLabel('用电成本')
  await cost.click()
  await takeFocus()
  // Only the ecology frame may be removed. The one that remains is the dashboard, in which the
  // operator is typing.
  await expect.poll(() => page.locator('iframe').count()).toBe(1)
  await page.keyboard.type('12')
  expect(await cost.inputValue()).toBe('12')
})

test("the operator can go back if the dashboard can't be loaded", async ({ app }) => {
  const { page } = app
  await app.enter(PROJECT)
  await page.route('**/brellin_manage_pages/index.html?*', route => route.abort())
  const failed = page.waitForEvent('requestfailed')
  await app.open('/pages/WebView/WebView?page=/test')
  await failed
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('navigation').waitFor()
})

test('the dashboard waits until the permissions in the selected project have loaded', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  await app.open('/views/Login/CutProject/CutProject')
  // The first request is from the home page, the second one from the page with the dashboard.
  sandbox.next('userinfo', { error: 'server_error' })
  sandbox.next('userinfo', { error: 'server_error' })
  await app.chooseProject('北辰师范大学', false)
  // Waiting for the first error makes sure that the home page has used it up, and the second one
  // is left for the dashboard.
  await page.getByText('服务端错误').waitFor()
  await app.open('/pages/WebView/WebView?page=test')
  await app.toast('服务端错误')
  await page.getByRole('button', { name: '重新加载' }).click()
  // A permission code appears only after the reload, so the dashboard wasn't filled with missing
  // permissions.
  await page.frameLocator('iframe').getByLabel('user_info').getByText('"code":').waitFor()
})
