/*
 * Tests how the app keeps, renews, shares and ends a sign-in, with one or several tabs against the
 * sandbox server. Responses queued with `sandbox.next` are used up in order for each endpoint, so
 * they have to be queued before the action that sends the request. `holdResponse` and promises
 * that never settle create late and hanging responses, and a controlled clock skips the waiting.
 * Tabs of one browser context share their storage, which is how they learn of each other's
 * sign-ins. Many tests count the recorded calls, to prove that a request was repeated or left out.
 */
import type { Locator } from 'playwright-core'
import { expect } from 'vitest'
import type { Endpoint } from '../src/api/paths'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
const SWITCH = '/views/Login/CutProject/CutProject'

test('stays signed in if the renewal gets no response, and lets the operator reconnect', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  const dialog = page.getByRole('dialog', { name: '连接失败' })
  const retry = dialog.getByRole('button', { name: '重新连接' })
  // The reload uses up the dropped response and the first retry the 502, so the second retry is
  // the first renewal to succeed.
  sandbox.next('refresh_token', { drop: true })
  sandbox.next('refresh_token', { status: 502, body: '<html>Bad Gateway</html>' })
  // Entering the project has already made calls, so only those after this point are counted.
  const before = sandbox.calls.length
  const count = (key: string) => sandbox.calls.slice(before).filter(call => call.key === key).length
  await page.reload()
  await retry.click()
  await expect.poll(() => count('refresh_token')).toBe(2)
  // The operator's record must not be requested before a renewal has succeeded.
  expect(count('userinfo')).toBe(0)
  await retry.click()
  await expect.poll(() => count('userinfo')).toBe(1)
  await dialog.waitFor({ state: 'hidden' })
  await page.getByRole('button', { name: PROJECT }).waitFor()
})

test('on a hanging connection, the start times out after 15 seconds and can be repeated', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  const clock = await app.takeClock()
  // This response never comes, so nothing but the app's own timeout can end the request.
  const never = new Promise<void>(() => {})
  const letTimeOut = async (key: Endpoint, action: () => Promise<unknown>) => {
    const before = requestsTo(app, key).length
    sandbox.next(key, { until: never })
    await action()
    // The clock may only jump once the request is under way. Otherwise the 15 seconds could pass
    // before its timeout has started.
    await expect.poll(() => requestsTo(app, key).length).toBe(before + 1)
    await clock.fastForward(15_000)
  }
  await letTimeOut('refresh_token', () => page.reload())
  // The dialog opens a little after the timeout.
  await letTimeOut('userinfo', () => page.getByRole('button', { name: '重新连接' }).click())
  // The sign-in has been renewed by now and only the operator's record is missing, so this is
  // another button than the one for reconnecting.
  await page.getByRole('button', { name: '重新加载' }).click()
  await page.getByText('设备总览').waitFor()
})

test('an expired sign-in is renewed while saving a form that was open overnight', async ({ app }) => {
  const { page, sandbox } = app
  await app.takeClock()
  await app.enter(PROJECT)
  await app.open('/pages/NoticeAdmin/NoticeAdmin')
  await page.getByRole('button', { name: '新增公告' }).click()
  await page.getByLabel('标题').fill('停水两天')
  await page.getByRole('textbox', { name: '内容' }).fill('请提前储水')

  // 25 hours later, the sign-in from the evening has expired, while the form is still open.
  const morning = Date.now() + 25 * 60 * 60_000
  await app.setTime(morning)
  // At first, there is no connection.
  const before = requestsTo(app, 'refresh_token').length
  sandbox.next('refresh_token', { drop: true })
  await page.getByRole('button', { name: '立即保存' }).click()
  await app.toast('没有提交')
  // Then the request that saves the notice is itself rejected because of the sign-in. So the notice can't have been
  // saved, and the app doesn't search for it.
  sandbox.next('savenotice', { error: 'login_timeout' })
  // The empty entry leaves the response as it is and takes one turn in the queue. So the renewal
  // before saving succeeds, and the one after the rejection gets no response.
  sandbox.next('refresh_token', {})
  sandbox.next('refresh_token', { drop: true })
  await page.getByRole('button', { name: '立即保存' }).click()
  // The first attempt failed at the renewal and never sent the notice, so this is the first
  // request that carries it.
  await expect.poll(() => requestsTo(app, 'savenotice').length).toBe(1)
  await app.toast('没有提交')
  // On the third attempt, the notice is rejected once more, but now the renewal works and the app
  // repeats the request by itself.
  sandbox.next('savenotice', { error: 'login_timeout' })
  await page.getByRole('button', { name: '立即保存' }).click()
  await app.toast('新增成功~')
  await page.getByRole('tab', { name: '草稿' }).click()
  await expect.poll(() => page.getByRole('article').filter({ hasText: '停水两天' }).count()).toBe(1)
  // Three requests in all: the first belongs to the second attempt, the other two to the third.
  // The repeated one must equal the rejected one, so nothing from the form is lost.
  const [, rejectedNotice, savedNotice, ...more] = requestsTo(app, 'savenotice')
  expect(savedNotice).toEqual(rejectedNotice)
  expect(more).toEqual([])
  // One renewal for the first attempt, two for the second and one for the third.
  expect(requestsTo(app, 'refresh_token').length).toBe(before + 4)
})

test("a wrong clock on the phone doesn't sign the operator out", async ({ app }) => {
  const { page } = app
  const clock = await app.takeClock()
  // Counts from the time of the test process, not from the phone's shifted time. So the shifts
  // don't add up, and 0 sets the right time again.
  const shiftClock = (days: number) => clock.setSystemTime(Date.now() + days * 24 * 60 * 60_000)
  const dialog = page.getByRole('dialog', { name: '连接失败' })
  await app.enter(PROJECT)
  await shiftClock(2)
  await app.open(SWITCH)
  await app.toast('通讯错误，请检查手机时间')
  await page.reload()
  await dialog.getByText('通讯错误，请检查手机时间').waitFor()
  // Once the time is right, reconnecting is enough. The sign-in must have survived the errors.
  await shiftClock(0)
  await dialog.getByRole('button', { name: '重新连接' }).click()
  await page.getByRole('button', { name: '北辰师范大学' }).waitFor()

  // A clock that is behind must lead to the dialog too, and the operator can leave it for the
  // sign-in page.
  await shiftClock(-2)
  await page.reload()
  await dialog.getByRole('button', { name: '返回登录' }).click()
  await page.getByRole('tab', { name: '登录' }).waitFor()
})

test('a tab takes over the newer sign-in of another tab', async ({ app }) => {
  const { page, sandbox } = app
  await app.signIn()
  await app.chooseProject(PROJECT)
  // A page of the same context shares the storage, so this tab starts in the project without
  // signing in.
  const otherTab = await page.context().newPage()
  await otherTab.goto(app.address)
  await otherTab.getByText('设备总览').waitFor()

  const { until, release } = holdResponse()
  // The first tab sends its request with the older sign-in, and the refusal is held back until the
  // other tab has renewed it.
  sandbox.next('getUserProjects', { error: 'login_timeout', until })
  const before = requestsTo(app, 'getUserProjects').length
  await app.open(SWITCH)
  await expect.poll(() => requestsTo(app, 'getUserProjects').length).toBe(before + 1)
  // Starts listening before the reload, because the response could otherwise arrive unnoticed.
  const renewal = otherTab.waitForResponse(/appautologin/)
  await otherTab.reload()
  await renewal
  await otherTab.getByText('设备总览').waitFor()
  // Now the first tab learns that its sign-in has expired. It has to find the newer one and load
  // the list with it.
  release()
  await page.getByRole('button', { name: '北辰师范大学' }).waitFor()
  // The other tab must still be signed in, so the first tab can't have made its sign-in useless.
  await otherTab.reload()
  await otherTab.getByText('设备总览').waitFor()
})

test('when a browser restores several tabs, all stay signed in, although the sign-in can only be renewal once', async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  // The renewal takes longer than the refusals.
  sandbox.next('refresh_token', { after: 2000 })
  // The first renewal to arrive succeeds after two seconds, and the next two are refused at once,
  // as if the sign-in had been used up. The refused tabs must wait for the first one's result
  // instead of signing out.
  for (const _ of ['second tab', 'third tab']) sandbox.next('refresh_token', { error: 'login_timeout' })
  const tabs = [page, await page.context().newPage(), await page.context().newPage()]
  // The tabs start together, so that their renewals overlap.
  await Promise.all(tabs.map(tab => (tab === page ? tab.reload() : tab.goto(app.address))))
  for (const tab of tabs) await tab.getByText('设备总览').waitFor()
})

test('a tab that the phone has suspended while it renewed the sign-in only blocks the others for a while', async ({
  app,
}) => {
  const { page } = app
  const clock = await app.takeClock()
  await app.enter(PROJECT)
  const suspendedTab = await page.context().newPage()
  await suspendedTab.goto(app.address)
  await suspendedTab.getByText('设备总览').waitFor()
  // Takes the lock that tabs share for renewing and never gives it back, like a tab that was
  // frozen halfway. `void` keeps the test from waiting for the endless promise.
  await suspendedTab.evaluate(() => void navigator.locks.request('renewal', () => new Promise(() => {})))
  await page.reload()
  // The reloaded tab is now waiting for the lock. Within the next 20 seconds, it has to go on
  // without it.
  await page.getByText('正在登录...').waitFor()
  await clock.fastForward(20_000)
  await page.getByText('设备总览').waitFor()
})

test('signing out in one browser tab signs out all others, too', async ({ app }) => {
  const { page } = app
  await app.enter(PROJECT)
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')
  await page.getByRole('heading', { name: '充值', exact: true }).waitFor()

  const otherTab = await page.context().newPage()
  await otherTab.goto(app.address + '#/views/Setting/Setting')
  await otherTab.getByRole('button', { name: '退出登录' }).click()
  await otherTab.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  // The first tab gets no tap at all. It has to notice the change in the shared storage.
  for (const tab of [otherTab, page]) await tab.getByRole('tab', { name: '登录' }).waitFor()
})

test("a page that the browser restores from its cache can't be used after signing out", async ({ app }) => {
  const { page } = app
  await app.enter(PROJECT)
  // Emptying the stored record stands for a sign-out that happened while the page lay in the
  // browser's cache.
  await page.evaluate(() => {
    // No event tells a tab about its own changes.
    localStorage.setItem('userSystemInfo', '{}')
    // The `persisted` flag is what tells a restored page from one that was just loaded.
    dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }))
  })
  await page.getByRole('tab', { name: '登录' }).waitFor()
})

test("a link to the sign-in page doesn't sign out, and a colleague's new sign-in has to be confirmed", async ({
  app,
}) => {
  const { page } = app
  const loginPage = '/views/Login/Login'
  await app.start()
  // This tab opens before anybody has signed in, so that it can show the sign-in page for the
  // colleague later on.
  const otherTab = await page.context().newPage()
  await otherTab.goto(app.address)
  await otherTab.getByRole('tab', { name: '登录' }).waitFor()
  await app.signIn()
  await app.chooseProject(PROJECT)
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')
  const name = page.getByLabel('姓名')
  // The entered text shows whether the page survives: after a restart, the field would be empty.
  await name.fill('王')
  await app.open(loginPage)
  // The link to the sign-in page leads back to the page that was open.
  await page.waitForURL(/ArtificialTopUp/)
  expect(await name.inputValue()).toBe('王')
  const thirdTab = await page.context().newPage()
  await thirdTab.goto(`${app.address}#${loginPage}`)
  await thirdTab.getByText('设备总览').waitFor()
  const thirdTabQuestion = thirdTab.getByRole('dialog', { name: '账户已切换' })
  /** Taps a button that stores another sign-in, and waits until the third tab has restarted because of it. */
  const restartThirdTab = async (tap: Locator) => {
    // A mark on the window is lost when the page reloads. It is set before the tap, because the
    // dialog alone could still be the one from before the restart.
    await thirdTab.evaluate(() => void Object.assign(window, { isOldPage: true }))
    await tap.click()
    await thirdTab.waitForFunction(() => !('isOldPage' in window))
    await thirdTabQuestion.waitFor()
  }

  // The colleague signs in on the second tab, which replaces the stored sign-in that the other two
  // tabs were using.
  await otherTab.getByLabel('手机号').first().fill(phones.inspector)
  await otherTab.getByLabel('验证码').first().fill('123456')
  await restartThirdTab(otherTab.getByRole('button', { name: '登录' }))
  await otherTab.getByRole('heading', { name: '切换项目' }).waitFor()
  const question = page.getByRole('dialog', { name: '账户已切换' })
  await question.getByText(phones.inspector).waitFor()
  const before = requestsTo(app, 'refresh_token').length
  // A reload must not get around the question. It stays until the operator confirms it.
  await page.reload()
  await restartThirdTab(question.getByRole('button', { name: '继续使用' }))
  await page.getByRole('heading', { name: '切换项目' }).waitFor()
  // Neither the reload nor the restart of the third tab renews the sign-in. The one renewal comes
  // from confirming.
  expect(requestsTo(app, 'refresh_token').length).toBe(before + 1)

  // The colleague selects another project. It must stay selected, even if the colleague's record in it loads later.
  const { until, release } = holdResponse()
  // Holds back the colleague's record until the choice of the project is stored and the third tab
  // has restarted because of it.
  app.sandbox.next('userinfo', { until })
  await restartThirdTab(otherTab.getByRole('button', { name: '北辰师范大学' }))
  release()
  await otherTab.getByText('设备总览').waitFor()
  await thirdTabQuestion.getByRole('button', { name: '继续使用' }).click()
  await thirdTab.getByText('设备总览').waitFor()
  // The header shows which project the third tab has really taken over.
  await thirdTab.locator('header').getByRole('button', { name: '北辰师范大学' }).waitFor()
})

test('after a reload, a tab opens the home page if another tab has switched projects', async ({ app }) => {
  const { page } = app
  const topUp = '/pages/ArtificialTopUp/ArtificialTopUp'
  await app.enter(PROJECT)
  // Puts another page below the one for topping up, so that the history has several entries from
  // the old project.
  await app.open('/pages/CommonEmpty/CommonEmpty')
  await app.open(topUp)
  const heading = page.getByRole('heading', { name: '充值', exact: true })
  await heading.waitFor()

  const otherTab = await page.context().newPage()
  await otherTab.goto(app.address)
  await otherTab.getByRole('button', { name: PROJECT }).click()
  await otherTab.getByRole('button', { name: '北辰师范大学' }).click()
  // The list of projects has a button with the same name. Only the one in the header proves that
  // the switch is complete.
  await otherTab.getByRole('button', { name: '北辰师范大学' }).and(otherTab.locator('header *')).waitFor()
  // Until it reloads, the tab stays in its own project.
  expect(await heading.isVisible()).toBe(true)
  await page.reload()
  await app.toast('当前项目已切换为北辰师范大学')
  await page.getByText('设备总览').waitFor()

  // The pages of the previous project can't be reached any more. Pages that are opened now survive a reload.
  await page.evaluate(() => history.forward())
  // Going forward should have no effect, and nothing signals that. So the test waits a moment
  // before it looks at the address.
  await page.waitForTimeout(400)
  expect(page.url()).toContain('/views/Home/Home')
  await app.open(topUp)
  await heading.waitFor()
  await page.reload()
  await heading.waitFor()
  // Below the page opened after the switch lies the home page, not a page of the old project.
  await page.goBack()
  await page.getByText('设备总览').waitFor()
})

test('if the server rejects the renewal of the sign-in, the sign-in page opens', async ({ app }) => {
  const { page, sandbox } = app
  await app.signIn()
  await app.chooseProject(PROJECT)
  // Unlike a lost response, this is a clear refusal, so the app must not offer to reconnect.
  sandbox.next('refresh_token', { error: 'error_user_frozen' })
  await page.reload()
  await page.getByRole('tab', { name: '登录' }).waitFor()
  expect(await page.getByLabel('手机号').first().inputValue()).toBe(phones.manager)
  // No refusal is queued this time. If the old sign-in were still stored, this reload would open
  // the project again.
  await page.reload()
  await page.getByRole('tab', { name: '登录' }).waitFor()
})

test('an operator who was removed from a project has to choose another one', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  const before = sandbox.calls.length
  sandbox.next('refresh_token', { error: '无权限,请联系管理员' })
  await page.reload()
  await app.toast('无权限,请联系管理员')
  // The reload must not bring the operator back into the project, even though the sign-in itself
  // remains and no new one is needed.
  sandbox.next('refresh_token', { error: '无权限,请联系管理员' })
  await page.reload()
  await app.chooseProject('北辰师范大学')
  // The record is loaded once, for the newly chosen project. The refused renewals must not lead to
  // any request for it.
  expect(sandbox.calls.slice(before).filter(({ key }) => key === 'userinfo')).toHaveLength(1)
})

test('ten requests with an expired sign-in lead to a single sign-in page', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  const { until, release } = holdResponse()
  for (let i = 0; i < 10; i++) sandbox.next('getUserProjects', { error: 'login_timeout', until })
  // These refusals come without delay, for requests that the app repeats after the first ten were
  // refused.
  for (let i = 0; i < 10; i++) sandbox.next('getUserProjects', { error: 'login_timeout' })
  for (let i = 0; i < 10; i++) {
    await app.open(`${SWITCH}?ObjectName=${i}`)
    // Each address has its own query, so each opens a further page above the home page: after the
    // first round there are 2, after the last 11.
    await expect.poll(() => page.locator('.open-page').count()).toBe(i + 2)
  }
  // The ten refusals arrive together, so each of them could try to open the sign-in page.
  release()
  await app.toast('登录超时，请重新登录')
  await page.getByLabel('手机号').first().fill('13700000000')
  await page.waitForTimeout(500)
  // If a further sign-in page replaced the first, the number that was just entered would be gone.
  expect(await page.getByLabel('手机号').first().inputValue()).toBe('13700000000')
  expect(await page.getByRole('tab', { name: '登录' }).count()).toBe(1)
  expect(await page.locator('.open-page').count()).toBe(1)
})

test("a late response from a previous sign-in doesn't end the new one", async ({ app }) => {
  const { page, sandbox } = app
  await app.signIn()
  const { until, release } = holdResponse()
  sandbox.next('userinfo', {
    error: 'login_timeout',
    until,
  })
  await app.chooseProject(PROJECT, false)
  // The request has to leave with the manager's sign-in before signing out. Its refusal then
  // belongs to a sign-in that is over.
  await expect.poll(() => sandbox.calls.map(({ key }) => key)).toContain('userinfo')
  await app.signOut()
  await app.signIn(phones.inspector)
  await app.chooseProject(PROJECT)
  release()
  // Gives the late refusal time to do harm. The header must still show the project of the new
  // sign-in.
  await page.waitForTimeout(500)
  await page.getByRole('button', { name: PROJECT }).waitFor()
})

/** Opens the list of projects to which a device can be moved, from the page of the device. */
async function startMoving({ page }: App) {
  await page.getByRole('button', { name: '设备操作' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '切换项目' }).click()
  await page.getByText('将此设备移到').waitFor()
}

const DEVICE = '/pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail?id=20000007'
const device = { device_id: 20000007, device_type: 0, net_type: 6, building_name: '3号楼' }

test('moving a device to another project needs permission, and no link can start it', async ({ app }) => {
  const { page, sandbox } = app
  for (let i = 0; i < 2; i++) sandbox.next('userinfo', { data: { id: 'x', permissions: [{ code: 20 }] } })
  // The device doesn't have to exist in the sandbox, since its page is filled from these
  // responses.
  for (let i = 0; i < 3; i++) sandbox.next('getdevicebyid', { data: device })
  await app.enter(PROJECT, phones.maintainer)
  // Goes through the whole dialog, because the refusal is expected after the confirmation.
  const moveTo = async (name: string) => {
    await page.getByRole('button', { name }).click()
    await page.getByRole('dialog', { name: '移动设备' }).getByRole('button', { name: '确定' }).click()
    await app.toast('权限不足')
  }
  await app.open(DEVICE)
  await startMoving(app)
  await moveTo('北辰师范大学')

  // The dashboard can open the same page.
  await app.open('/pages/WebView/WebView?page=/test')
  const dashboard = page.frameLocator('iframe')
  await dashboard.getByRole('button', { name: '发送请求' }).waitFor()
  // Runs inside the frame, so the message comes from the dashboard's window. The target '/'
  // delivers it only if the parent has the same origin as the frame.
  await dashboard.locator('body').evaluate(
    (_, payload) => {
      parent.postMessage({ action: 'openPage', payload }, '/')
    },
    { path: SWITCH, query: { ObjectName: PROJECT, deviceId: 20000007 } },
  )
  // Pages that were opened earlier stay in the document below the current one, so the search is
  // limited to the page that isn't covered.
  await page.locator('.open-page:not(.covered)').getByText('将此设备移到').waitFor()

  // A link must not be able to move a device. It only lets the operator switch projects.
  await app.open(`${SWITCH}?deviceId=20000007&autoBack=false&ObjectName=北辰师范大学`)
  // The app removes the query from the address, so the device and the project named in the link
  // are gone.
  await page.waitForURL(url => url.hash.endsWith('CutProject'))
  const projects = page.locator('.open-page:not(.covered)')
  await projects.getByRole('button', { name: '返回' }).waitFor()
  const currentProject = projects.getByRole('button').filter({ has: page.getByLabel('当前项目') })
  // The mark stays on the operator's own project, although the link named another. The list loads
  // after the page opens, hence the polling.
  await expect.poll(() => currentProject.allInnerTexts()).toEqual([PROJECT])
  await projects.getByRole('button', { name: '北辰师范大学' }).click()
  await page.getByRole('navigation').waitFor()
  // Covers the whole test: neither the refused move, the dashboard nor the link has sent the
  // request that moves a device.
  expect(sandbox.calls.map(({ key }) => key)).not.toContain('joinproject')
})

test('the app loads missing permissions before it rejects a tap, and asks before moving a device', async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.signIn(phones.maintainer)
  // One failure is for the home page and one for the page of the device, so the permissions are
  // still missing when that page opens.
  sandbox.next('userinfo', { status: 500, body: 'down' })
  sandbox.next('userinfo', { status: 500, body: 'down' })
  for (let i = 0; i < 2; i++) sandbox.next('getdevicebyid', { data: device })
  await app.chooseProject(PROJECT, false)
  // The home page couldn't load the permissions.
  await page.getByText('加载失败').waitFor()
  await app.open(DEVICE)
  // The home page below offers the same button, so the search leaves out pages that are tabs.
  await page.locator('.open-page:not(.tab)').getByRole('button', { name: '重新加载' }).click()
  await startMoving(app)

  const question = page.getByRole('dialog', { name: '移动设备' })
  const target = page.getByRole('button', { name: '北辰师范大学' })
  await target.click()
  await question.getByText('20000007（3号楼').waitFor()
  // Cancelling must leave the list usable, so the same project can be tapped again.
  await question.getByRole('button', { name: '取消' }).click()
  await target.click()
  // The second tap must not move the device twice. The check at the end accepts exactly one
  // request.
  await question.getByRole('button', { name: '确定' }).dblclick()
  await app.toast('设备已移到北辰师范大学')
  // The list of projects and the page of the device have closed. Then the device reboots.
  await page.getByRole('navigation').waitFor()
  await app.toast('重启成功~')
  expect(sandbox.calls.filter(({ key }) => key === 'joinproject')).toMatchObject([
    { fields: { device_id: '20000007', force: '1' } },
  ])
})

test('an operator who gives up reconnecting can sign in', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  sandbox.next('refresh_token', { drop: true })
  await page.reload()
  await page.getByRole('button', { name: '返回登录' }).click()
  // After giving up, signing in has to work in the same page, without another reload.
  await app.signIn()
  await app.chooseProject(PROJECT)
})

test("a hanging request doesn't block the next sign-in", async ({ app }) => {
  const { page, sandbox } = app
  const clock = await app.takeClock()
  await app.signIn()
  await app.chooseProject(PROJECT)
  await page.getByRole('button', { name: PROJECT }).click()
  const never = new Promise<void>(() => {})
  sandbox.next('selected_project', { until: never })
  await page.getByRole('button', { name: '北辰师范大学' }).click()
  // The first call came from choosing the project at the start, the second is the one that hangs.
  await expect.poll(() => sandbox.calls.filter(({ key }) => key === 'selected_project').length).toBe(2)
  // The loading indicator only blocks taps for 10 seconds.
  await clock.runFor(10_000)
  await app.signOut()
  await app.signIn()
  await app.chooseProject(PROJECT)
})
