/*
 * Follows the operator through the lists of renewal orders and their devices: abandoning renewals,
 * filtering, searching, and what an account with fewer permissions gets to see. Pages stay in the
 * document when another one opens over them, so the helpers look only at the top page. Slow, lost
 * and contradictory responses are planted in the sandbox before the tap that meets them. The tests
 * then compare the screen with the requests that were logged, because a message alone doesn't show
 * what was sent.
 */
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
const ORDERS = '/pages/FlowCardRenew/FlowCardRenew'
/** An open order of the project, with 32 devices. */
const ORDER = 'XF20240175000014'

/** The page on top. */
const topPage = ({ page }: App) => page.locator('.open-page:not(.covered)')
const tapButton = (app: App, name: string) => topPage(app).getByRole('button', { name, exact: true }).click()
const waitForHeading = (app: App, title: string) =>
  topPage(app).getByRole('heading', { name: title }).waitFor()
async function search(app: App, text: string) {
  await topPage(app).getByRole('searchbox').fill(text)
  // An emptied search box brings the full list back without a tap on the button, so only a real
  // text needs one.
  if (text) await tapButton(app, '搜索')
}

test('only the renewals of the selected devices are abandoned, and all lists show it', async ({ app }) => {
  const { page, sandbox } = app
  const boxes = topPage(app).getByRole('checkbox')
  const dialog = page.getByRole('dialog', { name: '提示' })
  const confirm = () => dialog.getByRole('button', { name: '确认放弃' }).click()
  // The checkbox is labelled with its device, and this label is used later to find the same
  // device's card after the list has changed.
  const numberOf = async (nth: number) => (await boxes.nth(nth).getAttribute('aria-label'))!
  // The clock is taken over before the project is entered, so that time can be moved forward
  // further down.
  const clock = await app.takeClock()
  await app.enter(PROJECT)
  await app.open(ORDERS)
  const order = topPage(app).getByRole('article').filter({ hasText: ORDER })
  await order.getByText('32台').waitFor()
  const abandonedFigure = topPage(app).getByRole('button', { name: '已放弃(台)' })
  // `parseInt` reads the figure at the start of the button's text and ignores the label after it.
  // Without a figure it returns NaN, which fails the comparison below, so the poll waits until the
  // number has loaded.
  const count = async () => parseInt(await abandonedFigure.innerText())
  await expect.poll(count).toBeGreaterThanOrEqual(0)
  const before = await count()
  await order.getByRole('button', { name: '查看详情' }).click()
  await waitForHeading(app, ORDER)

  await tapButton(app, '选择放弃')
  await tapButton(app, '一键放弃')
  await app.toast('请选择订单')
  const [first, second] = [await numberOf(0), await numberOf(3)]
  // A tap anywhere on the card selects the device, not just one on its checkbox.
  await topPage(app).getByRole('article').filter({ hasText: first }).click()
  // Searching for another device keeps the first one selected.
  await search(app, second)
  await expect.poll(() => boxes.count()).toBe(1)
  await boxes.click()
  await tapButton(app, '一键放弃')
  await dialog.getByText('是否放弃续费所选2台设备？').waitFor()
  // A blank counts as no reason at all, and an emoji as an invalid one. Both are refused with the
  // dialog still open.
  for (const [reason, message] of [
    [' ', '请填写放弃续费原因'],
    ['停用🌀', '请输入正确的放弃原因'],
  ]) {
    await dialog.getByRole('textbox').fill(reason)
    await confirm()
    await app.toast(message)
  }
  await dialog.getByRole('textbox').fill('楼栋停用')
  // The server can also reject a request with a normal response that says "False".
  sandbox.next('abandonRenew', { data: 'False' })
  await confirm()
  await app.toast('操作失败')
  // Then the response is slow. The operator selects another device meanwhile, and types a reason, which must stay.
  const { until, release } = holdResponse()
  sandbox.next('abandonRenew', { until })
  await confirm()
  // The first of the two requests is the one answered with "False", the second is the one being
  // held.
  await expect.poll(() => requestsTo(app, 'abandonRenew')).toHaveLength(2)
  // Moves the page's clock on by ten seconds without waiting for them. The dialog must then let
  // itself be cancelled although the response is still missing.
  await clock.fastForward(10_000)
  await dialog.getByRole('button', { name: '取消' }).click()
  await dialog.waitFor({ state: 'hidden' })
  await tapButton(app, '取消')
  await search(app, '')
  await expect.poll(() => topPage(app).getByRole('article').count()).toBeGreaterThan(3)
  await tapButton(app, '选择放弃')
  const third = await numberOf(1)
  await boxes.nth(1).click()
  await tapButton(app, '一键放弃')
  await dialog.getByRole('textbox').fill('停用')
  release()
  await app.toast('成功')
  // Skips the rejected request and looks at the held one. `more` has to be empty, since the third
  // device was selected but not yet confirmed when the response came.
  const [, abandonRequest, ...more] = requestsTo(app, 'abandonRenew')
  const ids = JSON.parse(String(abandonRequest.ids))
  expect(ids).toHaveLength(2)
  // The ids are sent twice, as a JSON list and joined by commas. Both forms must name the same two
  // devices.
  expect(abandonRequest).toMatchObject({ order_id: ORDER, detail_ids: ids.join(), desc: '楼栋停用' })
  expect(more).toEqual([])
  await topPage(app).getByRole('article').filter({ hasText: second }).getByText('已放弃').waitFor()

  // The renewal is abandoned, but the response is lost. The list shows the result, and the device is deselected. The
  // reason stays until the result is known.
  sandbox.next('abandonRenew', { drop: 'done' })
  await confirm()
  await app.toast('操作可能已完成')
  await topPage(app).getByRole('article').filter({ hasText: third }).getByText('已放弃').waitFor()
  expect(await dialog.getByRole('textbox').inputValue()).toBe('停用')
  // The third device is already abandoned at this point, so sending the same reason again must be
  // refused and must not count it twice.
  await confirm()
  await app.toast('设备已续费或已放弃')
  await dialog.getByRole('button', { name: '取消' }).click()
  await topPage(app).getByText('已选0台').waitFor()
  expect(await topPage(app).getByRole('checkbox', { name: third }).isDisabled()).toBe(true)

  await page.goBack()
  // Three of the 32 devices are abandoned, which leaves 29. The figure above the list grows by the
  // same three.
  await order.getByText('29台').waitFor()
  await expect.poll(count).toBe(before + 3)
  await abandonedFigure.click()
  await topPage(app).getByText('楼栋停用').first().waitFor()
})

test("the app asks before abandoning a renewal if it can't tell whether it was paid", async ({ app }) => {
  const { page, sandbox } = app
  const confirm = () => page.getByRole('button', { name: '确认放弃' }).click()
  const question = page.getByRole('dialog').filter({ hasText: '无法确认该订单是否已支付' })
  const answer = (name: string) => question.getByRole('button', { name }).click()
  // The list of open orders contains a paid order, but not the one being abandoned, so the app can
  // draw no conclusion about its own order.
  const serveOtherOrder = () =>
    sandbox.next('renewOrderListActive', {
      data: { rows: [{ order_id: 'XF20240175000099', pay_status: 1 }] },
    })
  await app.enter(PROJECT)
  await app.open(`/pages/FlowCardRenew/CardsDetail/CardsDetail?orderId=${ORDER}&status=0`)
  await tapButton(app, '选择放弃')
  await topPage(app).getByRole('checkbox').first().click()
  await tapButton(app, '一键放弃')
  await page.getByRole('dialog').getByRole('textbox').fill('停用')

  serveOtherOrder()
  await confirm()
  await answer('取消')
  // The order is settled while the dialog is open.
  serveOtherOrder()
  // The second check gets an empty list. Unlike a list of other orders, the app takes this as
  // proof that the order is no longer open, and refuses.
  sandbox.next('renewOrderListActive', { data: '[]' })
  await confirm()
  await answer('确定')
  await app.toast('该订单已支付或已完成，无法放弃')
  expect(requestsTo(app, 'abandonRenew')).toEqual([])

  // One reply is for the check before the question and one for the check after the answer. If both
  // stay inconclusive, the operator's decision stands and the request is sent.
  serveOtherOrder()
  serveOtherOrder()
  await confirm()
  await answer('确定')
  await app.toast('成功')
  expect(requestsTo(app, 'abandonRenew')).toMatchObject([{ order_id: ORDER, desc: '停用' }])
})

test('the selected device type also applies to searches and to the other tab', async ({ app }) => {
  const { page } = app
  const tab = (name: string) => topPage(app).getByRole('tab', { name })
  const selectedTabs = () => topPage(app).getByRole('tab', { selected: true }).allInnerTexts()
  // Only the latest request counts, since the list is loaded anew for each tab, search and filter.
  const requestedType = () => requestsTo(app, 'renewListDetail').at(-1)!.device_type
  await app.enter(PROJECT)
  await app.open(`/pages/FlowCardRenew/CardsDetail/CardsDetail?orderId=${ORDER}&status=0`)
  await tab('全部').getByText('32').waitFor()
  await tab('洗衣机').click()
  await expect.poll(requestedType).toBe('3')
  const washer = await topPage(app).getByRole('article').filter({ hasText: '洗衣机' }).first().textContent()
  // This is one more than 2147483647, the largest signed 32-bit number, so it is the first value
  // that must be refused.
  await search(app, '2147483648')
  await app.toast('设备号不能大于2147483647')
  // The card shows the device number in parentheses, and the expression takes the digits from
  // between them.
  await search(app, /\((\d+)\)/.exec(washer!)![1])
  await tab('全部').getByText('1', { exact: true }).waitFor()
  // The search found one device, but the tab must not have jumped back to 全部.
  expect(await selectedTabs()).toEqual([expect.stringContaining('洗衣机')])
  await tapButton(app, '筛选')
  const sheet = page.getByRole('dialog', { name: '筛选' })
  await sheet.getByRole('button', { name: '重置' }).click()
  await sheet.getByRole('button', { name: '查询' }).click()
  // Resetting the filters also resets the device type, which the request expresses as -2 and not
  // by leaving the field out.
  await expect.poll(requestedType).toBe('-2')
  expect(await selectedTabs()).toEqual([expect.stringContaining('全部')])

  // For a past order, the device type is selected in the filters. It stays selected on the other tab.
  await app.open('/pages/FlowCardRenew/OrderRenewRecord/OrderRenewRecord')
  await waitForHeading(app, '设备续费记录')
  await search(app, '000011')
  await expect.poll(() => topPage(app).getByRole('article').count()).toBe(1)
  await tapButton(app, '查看详情')
  await waitForHeading(app, '000011')
  await tapButton(app, '筛选')
  await sheet.getByRole('group', { name: '设备类型' }).getByRole('button').click()
  await page.getByRole('dialog', { name: '设备类型' }).getByRole('button', { name: '网关' }).click()
  await sheet.getByRole('button', { name: '查询' }).click()
  await tab('网关').waitFor()
  await expect.poll(requestedType).toBe('-1')
  await tab('已放弃').click()
  // Switching to the abandoned renewals changes only the status. The gateway type chosen in the
  // filters has to be sent along again.
  await expect
    .poll(() => requestsTo(app, 'renewListDetail').at(-1))
    .toMatchObject({ status: '9', device_type: '-1' })
  expect(await selectedTabs()).toEqual(['已放弃', expect.stringContaining('网关')])
})

test('all operators who are reminded can see the renewal orders, but not their totals and devices', async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter('梅园学生公寓', phones.inspector)
  await page.getByRole('button', { name: '去续费' }).click()
  await topPage(app).getByText('待续费(台)：60').waitFor()
  // The page has requested nothing that this operator has no permission for.
  expect(await page.getByRole('alert').count()).toBe(0)
  // `count` takes the page as it is, which works here because the line with the 60 devices was
  // awaited first.
  expect(
    await topPage(app)
      .getByText(/总金额|已续费\(台\)/)
      .count(),
  ).toBe(0)

  // After a payment, the receipt sets this flag to make the list reload.
  const listCount = () => sandbox.calls.filter(({ key }) => key === 'renewOrderListActive').length
  const reloadFlag = () => page.evaluate(() => localStorage.getItem('isRefreshRenew'))
  const before = listCount()
  await page.evaluate(() => localStorage.setItem('isRefreshRenew', 'true'))
  await app.open('/pages/FlowCardRenew/OrderRenewRecord/RenewRecord?order_id=1')
  await topPage(app).getByText('权限不足').waitFor()
  // The flag was set while the list was already open, so it takes effect when the list comes back
  // into view. It must cause exactly one reload and then be cleared, or each return would load the
  // list again.
  await page.goBack()
  await expect.poll(listCount).toBe(before + 1)
  await expect.poll(reloadFlag).toBe('false')
})
