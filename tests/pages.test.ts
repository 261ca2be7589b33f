/*
 * Tests how pages are stacked, restored and closed as the operator moves through the app with its
 * own buttons, typed addresses and the browser's history. Open pages are .open-page elements,
 * normally with the home page at the bottom, and the hash of the address names the top one.
 * expectPage checks both, so a stack that doesn't fit the history is noticed. Several tests delay
 * a file or a response, since going back before it arrives is the difficult case.
 */
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { requestsTo, test, type App } from './app'

const SWITCH = '/views/Login/CutProject/CutProject'

/** Waits until this page is on top, and this many pages are open. */
async function expectPage({ page }: App, path: string, depth: number) {
  // The address may change before the page appears, so the stack is polled as well. startsWith
  // ignores the query, and the count includes covered pages.
  await page.waitForURL(url => url.hash.startsWith('#' + path))
  await expect.poll(() => page.locator('.open-page').count()).toBe(depth)
}

test("pages keep their state below others, and the browser's back and forward keys work", async ({ app }) => {
  const { page } = app
  await app.enter('南山职业技术学院')
  await app.open(SWITCH)
  // The low viewport makes the list overflow. A browser limits scrollTop to the scrollable range,
  // so 200 would not be kept if the whole list fitted.
  await page.setViewportSize({ width: 390, height: 500 })
  const search = page.getByPlaceholder('请输入项目名称/项目编号')
  await search.fill('只是看看')
  const list = page.locator('.projects')
  await list.getByRole('button').last().waitFor()
  await list.evaluate(element => (element.scrollTop = 200))
  await app.open('/pages/CommonEmpty/CommonEmpty?title=一')
  await expectPage(app, '/pages/CommonEmpty', 3)
  await app.open('/pages/CommonEmpty/CommonEmpty?title=二')
  await page.getByRole('heading', { name: '二' }).waitFor()
  await page.goBack()
  await page.getByRole('heading', { name: '一' }).waitFor()
  await page.getByRole('button', { name: '返回' }).click()
  await expectPage(app, SWITCH, 2)
  expect(await search.inputValue()).toBe('只是看看')
  expect(await list.evaluate(element => element.scrollTop)).toBe(200)

  await page.goForward()
  await page.getByRole('heading', { name: '一' }).waitFor()
  // After the reload, only the top page is open again, so the pages below have to be loaded when
  // the operator goes back to them.
  await page.reload()
  await page.getByRole('heading', { name: '一' }).waitFor()
  // The second step back comes before the page of the first one has loaded.
  await page.route(/CutProject/, async route => {
    await page.waitForTimeout(300)
    await route.continue()
  })
  await page.getByRole('button', { name: '返回' }).click()
  await expectPage(app, SWITCH, 1)
  await page.goBack()
  // These 600 ms outlast the 300 ms delay. If the late page still opened, it would cover the home
  // page by now.
  await page.waitForTimeout(600)
  await page.getByRole('navigation').waitFor()
})

test('going back leads to an address that was typed, even if its page had no time to open', async ({
  app,
}) => {
  const { page } = app
  const address = (title: string) => '/pages/CommonEmpty/CommonEmpty?title=' + title
  await app.enter('南山职业技术学院')
  // Both addresses are set within one script, so the app can't react to the first before the
  // second is there. The browser still keeps a history entry for each, which is why going back
  // shows them in reverse.
  await page.evaluate(([first, second]) => {
    location.hash = first
    location.hash = second
  }, ['一', '二'].map(address))
  for (const title of ['二', '一']) {
    await page.getByRole('heading', { name: title }).waitFor()
    await page.getByRole('button', { name: '返回' }).click()
  }
  await page.getByRole('navigation').waitFor()
})

test('lists of orders and withdrawals reload after 10 minutes in the background', async ({ app }) => {
  const lists = [
    ['/pages/ConsumPandect/ConsumPandect', 'getstaffconsumerecord'],
    ['/pages/ConsumeUnusualOrder/ConsumeUnusualOrder', 'listconsumeunusualorder'],
    ['/pages/DepositAdmin/DepositAdmin', 'getDepositList'],
    ['/pages/DepositAdmin/DepositApplyList/DepositApplyList', 'getDepositList'],
  ] as const
  const keys = lists.map(([, key]) => key)
  // The home page only requests a single row, for the total. Leave that out.
  const isFirstPage = ({ page_index, page_size }: Record<string, unknown>) =>
    page_index === '1' && page_size === '10'
  const listQueries = () => requestsTo(app, ...keys).filter(isFirstPage)
  await app.enter('南山职业技术学院')
  let now = Date.now()
  for (const [nth, [path]] of lists.entries()) {
    // Each earlier list has made 2 loads. For the third list, nth is 2, so 5 are expected after
    // opening it and 6 after the long absence. A reload after only 2 minutes, or of a list further
    // down, would make the count too high.
    const waitForLoads = (count: number) => expect.poll(() => listQueries().length).toBe(2 * nth + count)
    await app.open(path)
    await waitForLoads(1)
    await app.returnAt((now += 2 * 60_000))
    await app.returnAt((now += 10 * 60_000))
    await waitForLoads(2)
  }
})

test('going back twice in a row skips the other detail pages, and returns to the list', async ({ app }) => {
  const { page } = app
  await app.enter('南山职业技术学院')
  const [workOrders, workOrder, list, order, user, device] = [
    '/pages/WorkOrderSystem/WorkOrderSystem',
    '/pages/WorkOrderSystem/WorkOrderDetail/WorkOrderDetail',
    '/pages/ConsumPandect/ConsumPandect',
    '/pages/ConsumPandect/ConsumPandectDetail/ConsumPandectDetail',
    '/pages/UserAdmin/UserDetail/UserDetail',
    '/pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail',
  ]
  // The home page is at depth 1, so the page at index 0 is at depth 2, and the device page at
  // index 3 is at depth 5.
  for (const [at, path] of [list, order, user, device].entries()) {
    await app.open(path)
    await expectPage(app, path, at + 2)
  }
  await page.goBack()
  await expectPage(app, user, 4)
  await app.open(device)
  await expectPage(app, device, 5)
  await page.goBack()
  await expectPage(app, user, 4)
  // This is the second step in a row. It passes over the order at depth 3 and stops at the list at
  // depth 2.
  await page.goBack()
  await expectPage(app, list, 2)
  await page.goBack()
  await page.getByRole('navigation').waitFor()

  // If there is no list between them, going back twice leads to the first page above the tab.
  for (const [at, path] of [workOrders, workOrder, order, user].entries()) {
    await app.open(path)
    await expectPage(app, path, at + 2)
  }
  await page.goBack()
  await expectPage(app, order, 4)
  // A single step would lead to the work order at depth 3, but that is a detail page too.
  await page.goBack()
  await expectPage(app, workOrders, 2)
})

test('going back twice in a row keeps a half-written answer to a work order', async ({ app }) => {
  const { page } = app
  const [workOrder, device, orders] = [
    '/pages/WorkOrderSystem/WorkOrderDetail/WorkOrderDetail',
    '/pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail',
    '/pages/ConsumPandect/ConsumRecord/ConsumRecord',
  ]
  await app.enter('滨江大学城东区')
  await app.open('/pages/WorkOrderSystem/WorkOrderSystem')
  await page.getByRole('article').first().click()
  await page.getByLabel('处理备注').fill('水阀已换，等配件')
  // The field isn't in the document while another tab is selected.
  await page.getByRole('tab', { name: '设备消费' }).click()
  await app.open(device)
  await expectPage(app, device, 4)
  await app.open(orders)
  await expectPage(app, orders, 5)
  await page.goBack()
  await expectPage(app, device, 4)
  // Normally the second step in a row would skip the work order at depth 3. The unsaved text must
  // prevent that, even though its field isn't rendered at the moment.
  await page.goBack()
  await expectPage(app, workOrder, 3)
  await page.getByRole('tab', { name: '处理工单' }).click()
  expect(await page.getByLabel('处理备注').inputValue()).toBe('水阀已换，等配件')
})

test('a page needs its permission, unless a reminder on the home page has opened it', async ({ app }) => {
  const { page } = app
  const renewals = '/pages/FlowCardRenew/FlowCardRenew'
  // Covered pages stay in the document and may contain the same text, so only the top page is
  // searched.
  const noPermission = page.locator('.open-page:not(.covered)').getByText('权限不足')
  await app.enter('梅园学生公寓', phones.inspector)
  await page.getByRole('button', { name: '去续费' }).click()
  const heading = page.getByRole('heading', { name: '续费清单' })
  await heading.waitFor()
  // The permission given by the reminder must survive a reload and going back, but not a new start
  // at the same address, as tested further down.
  await page.reload()
  await heading.waitFor()

  await app.open('/pages/UserAdmin/UserAdmin')
  await noPermission.waitFor()
  await page.getByRole('heading', { name: '用户信息查询' }).waitFor()
  await page.reload()
  await noPermission.waitFor()
  await page.goBack()
  await heading.waitFor()
  await page.goForward()
  await noPermission.waitFor()
  await page.getByRole('button', { name: '返回' }).click()
  await heading.waitFor()
  // The dashboard also accepts its routes with a leading slash. They need the same permission.
  await app.start('/pages/WebView/WebView?page=/capitalFlow')
  await noPermission.waitFor()
  await app.start(renewals)
  await noPermission.waitFor()
  // The record for this page is handed over in memory. Without it there is nothing to show, so the page closes.
  await app.open('/pages/DeviceAdmin/DeviceDosageDetail/DeviceDosageDetail')
  await expectPage(app, renewals, 1)
})

test("a page doesn't open any more if the operator goes back while it is loading", async ({ app }) => {
  const { page } = app
  await app.enter('南山职业技术学院')
  await app.open('/pages/CommonEmpty/CommonEmpty?title=一')
  const top = () => page.locator('.open-page:not(.covered) h1').innerText()
  await expect.poll(top).toBe('一')
  const goBackWhileLoading = async (file: RegExp, openPage: () => Promise<unknown>) => {
    const { until, release } = holdResponse()
    await page.route(file, route => until.then(() => route.continue()))
    // The waiting has to begin before the page is opened, or a fast request would be missed. Once
    // the request is seen, its answer is held back, so the step back surely comes first.
    const request = page.waitForRequest(file)
    await openPage()
    await request
    // A start of the app isn't finished before the page has loaded.
    await page.goBack({ waitUntil: 'commit' })
    release()
    await page.waitForTimeout(300)
  }
  await goBackWhileLoading(/UserAgreement/, () => app.open('/views/Login/childCpn/UserAgreement'))
  expect(await top()).toBe('一')
  await app.open('/pages/ProjectQRCode/ProjectQRCode')
  // This page is opened by a button, and the step back closes the page with that button, so the
  // first one is on top again. With an address, as above, the step only takes back the address
  // itself.
  await goBackWhileLoading(/OperatorAdmin-/, () => page.getByRole('button', { name: '新增' }).click())
  expect(await top()).toBe('一')
  // After a reload, the forward key has to load its page again. Going back meanwhile leads to the page before it, and
  // not further.
  await page.reload()
  await expect.poll(top).toBe('一')
  await goBackWhileLoading(/ProjectQRCode-/, () => page.evaluate(() => history.forward()))
  expect(await top()).toBe('一')
  // The same while the app is starting.
  await page.goForward()
  await page.getByRole('heading', { name: '项目信息' }).waitFor()
  await goBackWhileLoading(/ProjectQRCode-/, () => page.reload({ waitUntil: 'commit' }))
  await expect.poll(top).toBe('一')
  await page.goBack()
  await page.getByRole('navigation').waitFor()
})

test('the back arrow of a page closes open filters first, like the back key', async ({ app }) => {
  const { page } = app
  await app.enter('南山职业技术学院')
  await app.open('/pages/UserAdmin/UserAdmin')
  const filters = page.getByRole('dialog', { name: '筛选' })
  const back = page.getByRole('button', { name: '返回' })
  await page.getByRole('button', { name: '筛选' }).click()
  await filters.waitFor()
  await back.click()
  await filters.waitFor({ state: 'hidden' })
  await page.getByRole('heading', { name: '用户列表' }).waitFor()
  await back.click()
  await page.getByRole('navigation').waitFor()
})

test('after leaving a page, only the results of changes are shown, not those of loading', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  await app.open('/pages/DeviceAdmin/DeviceAdmin')
  // Leave the list while it is loading its next page.
  await page.getByText('空闲').last().waitFor()
  sandbox.next('getdevicelist', { error: 'error_server', after: 300 })
  // The wheel acts on the element below the mouse, so it must be over the list. Scrolling to the
  // end requests the next page, and its error arrives after 300 ms, within the 500 ms of waiting.
  await page.mouse.move(200, 500)
  await page.mouse.wheel(0, 9000)
  await page.goBack()
  await page.waitForTimeout(500)
  expect(await page.getByRole('alert').count()).toBe(0)

  await app.open('/pages/DeviceAdmin/DeviceGroup/DeviceGroup')
  await page.getByRole('button', { name: '编辑' }).first().click()
  await page.getByLabel('备注').fill('七月起停用')
  // The change is still being saved when the operator leaves, since its response takes 500 ms. Its
  // result must be reported all the same.
  sandbox.next('updateDeviceGroup', { after: 500 })
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await page.goBack()
  await app.toast(/成功/)
})

test('closed pages stay closed after a relaunch, and unknown addresses show a toast', async ({ app }) => {
  const { page } = app
  await app.enter('南山职业技术学院')
  await app.open(SWITCH)
  await page.getByRole('button', { name: '北辰师范大学' }).click()
  await expectPage(app, '/views/Home/Home', 1)
  await page.evaluate(() => history.forward())
  // The page that was closed by the relaunch gets 400 ms to come back, which it must not do.
  await page.waitForTimeout(400)
  await expectPage(app, '/views/Home/Home', 1)

  await app.open('/no/such/page')
  await app.toast('页面不存在')
  await expectPage(app, '/views/Home/Home', 1)
  // A page only gets those fields of the address that it declares as props.
  await app.open('/pages/CommonEmpty/CommonEmpty?title=<b>x</b>&innerHTML=<i>y</i>&style=display:none')
  // The title has to appear as plain text. If style were passed on, display:none would hide the
  // heading, and the wait for a visible one would fail.
  await page.getByRole('heading', { name: '<b>x</b>' }).waitFor()
})
