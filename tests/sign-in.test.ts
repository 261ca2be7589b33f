import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { requestsTo, test } from './app'

const LONG_NAME = /^滨江大学城东区/
const ODD_NAME = 'A&deviceId=5#楼 100%热水'

test('signs in with the right code, chooses a project, and is still signed in after a reload', async ({
  app,
}) => {
  const { page } = app
  await app.start()
  await page.getByLabel('手机号').first().fill(phones.manager)
  await page.getByText('获取').first().click()
  await app.toast('验证码已发送')
  await page.getByText(/^\d\ds$/).click()
  await app.toast(/\d+s后重新获取/)
  await page.getByLabel('验证码').first().fill('000000')
  await page.getByRole('button', { name: '登录' }).click()
  await app.toast('验证码错误')
  await page.getByLabel('验证码').first().fill('123456')
  // The second tap of a double tap must not hit a button on the next page.
  await page.getByRole('button', { name: '登录' }).dblclick({ delay: 80 })
  await app.toast('登录成功')
  await page.getByRole('heading', { name: '切换项目' }).waitFor()
  expect(await page.getByRole('button', { name: '返回' }).count()).toBe(0)

  const projects = (await page.$('.projects'))!
  await app.chooseProject(ODD_NAME)
  // A list that was still scrolling may send its last event after its page was closed.
  await projects.dispatchEvent('scroll')
  await page.reload()
  // The name contains "&deviceId=5". In the page's address, it must not be taken for the number of a device.
  await page.getByRole('button', { name: ODD_NAME }).click()
  await page.getByLabel('当前项目').waitFor()
  expect(await page.locator('.project', { has: page.getByLabel('当前项目') }).innerText()).toBe(ODD_NAME)
  // The browser's list of requests must not contain any tokens, because the next operator could read them in this tab.
  const requestedUrls = await page.evaluate(() => performance.getEntries().map(({ name }) => name))
  expect(requestedUrls.filter(name => /token|sign=/.test(name))).toEqual([])
})

test('a hanging sign-in times out after 15 seconds, and taps before that show a toast', async ({ app }) => {
  const { page, sandbox } = app
  const clock = await app.takeClock()
  await app.start()
  await page.getByLabel('手机号').first().fill(phones.manager)
  await page.getByLabel('验证码').first().fill('123456')
  sandbox.next('login', { until: new Promise(() => {}) })
  const submit = page.getByRole('button', { name: '登录' })
  await submit.click()
  await expect.poll(() => requestsTo(app, 'login')).toHaveLength(1)
  // The loading indicator only blocks taps for 10 seconds.
  await clock.fastForward(10_000)
  await submit.click()
  await app.toast('正在处理，请稍候')
  await clock.fastForward(5000)
  await app.toast('请求失败')
  await submit.click()
  await page.getByRole('heading', { name: '切换项目' }).waitFor()
  expect(sandbox.calls.filter(({ key }) => key === 'login')).toHaveLength(2)
})

test('registers a new operator', async ({ app }) => {
  const { page, sandbox } = app
  await app.start()
  await page.getByRole('tab', { name: '注册' }).click()
  const form = page.locator('form').filter({ has: page.getByText('实名注册') })
  const submit = form.getByRole('button', { name: '注册' })
  const name = '王 "小" 明'
  for (const [message, fillField] of [
    ['请先勾选同意协议', () => form.getByRole('checkbox').click()],
    ['请输入姓名', () => form.getByLabel('姓名').fill(name)],
    ['请输入正确的手机号', () => form.getByLabel('手机号').fill('13912345678')],
    ['请输入正确的验证码', () => form.getByLabel('验证码').fill('123456')],
  ] as const) {
    await submit.click()
    await app.toast(message)
    await fillField()
  }
  await form.getByText('获取').click()
  await app.toast('验证码已发送')
  // The app can't look up whether the registration has arrived, so it asks the operator.
  sandbox.next('regadmin', { drop: true })
  await submit.click()
  await app.toast('操作可能已完成')
  await submit.click()
  const question = page.getByRole('dialog').filter({ hasText: '可能已完成。' })
  await question.getByRole('button', { name: '确定' }).click()
  await page.getByText('请联系管理员审核...').waitFor()
  const registration = { admininfo: { name, phone: '13912345678', code: '123456' } }
  expect(requestsTo(app, 'regadmin')).toEqual([registration, registration])
})

test('finds projects by name, initials and id', async ({ app }) => {
  const { page, sandbox } = app
  // A quick operator searches before the list has loaded.
  sandbox.next('getUserProjects', { after: 1000 })
  await app.signIn()
  const search = async (text: string) => {
    await page.getByPlaceholder('请输入项目名称/项目编号').fill(text)
    await page.getByRole('button', { name: '搜索' }).click()
  }
  const rows = () => page.locator('.project').allInnerTexts()
  await search('nszy')
  await expect.poll(rows).toEqual(['南山职业技术学院'])
  await page.getByPlaceholder('请输入项目名称/项目编号').fill('北辰')
  await page.keyboard.press('Enter')
  await expect.poll(rows).toEqual(['北辰师范大学'])
  await search('没有这个')
  await expect.poll(rows).toEqual([])
  await page.getByText('暂无相关数据').waitFor()
  await search('')
  await expect.poll(rows).toHaveLength(12)
})

test('leads an operator without a project to the payment service', async ({ app }) => {
  // `signIn` waits for the list of projects, which this operator doesn't get to see.
  void app.signIn(phones.newcomer).catch(() => {})
  await app.page.waitForURL(/PaymentServer\/EntryList/)
})

test('if the next page fails to load after signing in, it can be loaded again', async ({ app }) => {
  const { page } = app
  const script = (name: string) => `**/assets/${name}-*.js`
  const blockScript = (name: string) => page.route(script(name), route => route.abort())
  const tapAgain = async (name: string, button: string) => {
    await page.getByRole('button', { name: button }).waitFor()
    await page.unroute(script(name))
    await page.getByRole('button', { name: button }).click()
  }
  const entries = page.getByRole('heading', { name: '进件管理' })
  await blockScript('CutProject')
  await blockScript('EntryList')
  // Don't wait for it, because it waits for the next page.
  void app.signIn(phones.newcomer).catch(() => {})
  await tapAgain('CutProject', '重新连接')
  await tapAgain('EntryList', '重新加载')
  await entries.waitFor()
  expect(requestsTo(app, 'login')).toHaveLength(1)

  // Without a project, a start also leads to the list of projects.
  await blockScript('CutProject')
  await app.start()
  await tapAgain('CutProject', '重新连接')
  await entries.waitFor()
})

test('an operator who goes back before the project has switched stays in the current one', async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  await page.getByRole('button', { name: '南山职业技术学院' }).click()
  const { until, release } = holdResponse()
  sandbox.next('selected_project', { until })
  await page.getByRole('button', { name: LONG_NAME }).click()
  await expect.poll(() => sandbox.calls.map(({ key }) => key)).toContain('selected_project')
  await page.goBack()
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')
  const heading = page.getByRole('heading', { name: '充值' })
  await heading.waitFor()
  release()
  await app.toast('已取消')
  expect(await heading.isVisible()).toBe(true)
  await page.goBack()
  await page.getByRole('button', { name: '南山职业技术学院' }).waitFor()
})

test('after switching projects, nothing of the previous one is shown or requested', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  const [previousProject] = sandbox.calls
    .filter(({ key }) => key === 'userinfo')
    .map(({ project }) => project)
  // The previous project's server responds late, after the switch.
  const { until, release } = holdResponse()
  sandbox.next('getAdminList', {
    error: 'login_timeout',
    until,
  })
  const start = sandbox.calls.length
  await page.reload()
  await expect.poll(() => sandbox.calls.slice(start).map(({ key }) => key)).toContain('getAdminList')
  await page.getByRole('button', { name: '南山职业技术学院' }).click()
  const before = sandbox.calls.length
  // Watch the requests when they are sent. Earlier ones may reach the sandbox only now.
  const requestedUrls: string[] = []
  page.on('request', request => void requestedUrls.push(request.url()))
  await page.getByRole('button', { name: LONG_NAME }).click()
  await page.getByRole('navigation').waitFor()
  await expect.poll(() => sandbox.calls.slice(before).map(({ key }) => key)).toContain('getAdminList')
  release()
  await page.waitForTimeout(300)

  await page.getByRole('button', { name: LONG_NAME }).waitFor()
  const laterCalls = sandbox.calls.slice(before).filter(({ server }) => server === 'project')
  expect(laterCalls.map(({ key }) => key)).toEqual(
    expect.arrayContaining(['userinfo', 'listsimplifybuilding']),
  )
  expect(requestedUrls.filter(url => url.includes(`/project/${previousProject}/`))).toEqual([])
})
