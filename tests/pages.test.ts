import { expect } from 'vitest'
import { test, type App } from './app'

const SWITCH = '/views/Login/CutProject/CutProject'

/** Waits until this page is on top of so many. */
async function shows({ page }: App, path: string, depth: number) {
  await page.waitForURL(url => url.hash.startsWith('#' + path))
  await expect.poll(() => page.locator('.open-page').count()).toBe(depth)
}

test('pages below keep their state, also for the browser’s own keys', async ({ app }) => {
  const { page } = app
  await app.signIn()
  await app.chooseProject('南山职业技术学院')
  await app.open(SWITCH)
  await page.setViewportSize({ width: 390, height: 500 })
  const search = page.getByPlaceholder('请输入项目名称/项目编号')
  await search.fill('只是看看')
  const list = page.locator('.projects')
  await list.evaluate(element => (element.scrollTop = 200))
  await app.open('/pages/CommonEmpty/CommonEmpty?title=一')
  await shows(app, '/pages/CommonEmpty', 3)
  await app.open('/pages/CommonEmpty/CommonEmpty?title=二')
  await page.getByRole('heading', { name: '二' }).waitFor()
  await page.goBack()
  await page.getByRole('heading', { name: '一' }).waitFor()
  await page.getByRole('button', { name: '返回' }).click()
  await shows(app, SWITCH, 2)
  expect(await search.inputValue()).toBe('只是看看')
  expect(await list.evaluate(element => element.scrollTop)).toBe(200)

  await page.goForward()
  await page.getByRole('heading', { name: '一' }).waitFor()
  await page.reload()
  await page.getByRole('heading', { name: '一' }).waitFor()
  // The second step back is quicker than the page that the first one leads to.
  await page.route(/CutProject/, async route => {
    await page.waitForTimeout(300)
    await route.continue()
  })
  await page.getByRole('button', { name: '返回' }).click()
  await shows(app, SWITCH, 1)
  await page.goBack()
  await page.waitForTimeout(600)
  await page.getByRole('navigation').waitFor()
})

test('a second back in a row leaves a chain of detail pages', async ({ app }) => {
  const { page } = app
  await app.signIn()
  await app.chooseProject('南山职业技术学院')
  const [list, order, user, device] = [
    '/pages/ConsumPandect/ConsumPandect',
    '/pages/ConsumPandect/ConsumPandectDetail/ConsumPandectDetail',
    '/pages/UserAdmin/UserDetail/UserDetail',
    '/pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail',
  ]
  for (const [at, path] of [list, order, user, device].entries()) {
    await app.open(path)
    await shows(app, path, at + 2)
  }
  await page.goBack()
  await shows(app, user, 4)
  await app.open(device)
  await shows(app, device, 5)
  await page.goBack()
  await shows(app, user, 4)
  await page.goBack()
  await shows(app, list, 2)
  await page.goBack()
  await page.getByRole('navigation').waitFor()
})

test('closed pages stay closed after a relaunch, and odd addresses do no harm', async ({ app }) => {
  const { page } = app
  await app.signIn()
  await app.chooseProject('南山职业技术学院')
  await app.open(SWITCH)
  await page.getByRole('button', { name: '北辰师范大学' }).click()
  await shows(app, '/views/Home/Home', 1)
  await page.evaluate(() => history.forward())
  await page.waitForTimeout(400)
  await shows(app, '/views/Home/Home', 1)

  await app.open('/no/such/page')
  await app.toast('页面不存在')
  await shows(app, '/views/Home/Home', 1)
  // What a page does not ask for never reaches it.
  await app.open('/pages/CommonEmpty/CommonEmpty?title=<b>x</b>&innerHTML=<i>y</i>&style=display:none')
  await page.getByRole('heading', { name: '<b>x</b>' }).waitFor()
})
