/*
 * Checks the page with one resident's details: changing the white list, unbinding a card, showing
 * the group's name, and the tabs with records. The tests queue replies or faults with
 * sandbox.next, operate the page, and compare the requests that requestsTo returns with the
 * expected ones. Replies for the same endpoint are used up in order, so the order of steps decides
 * which request gets which reply. The resident comes from the sandbox's own data and therefore
 * matches the replies that aren't queued.
 */
import { expect } from 'vitest'
import { createProjects, operatorOf, phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { residentsOf } from '../sandbox/features/residents'
import { userGroupsOf } from '../sandbox/features/user-groups'
import { periodOf } from '../src/utils/periods'
import { requestsTo, test, type App } from './app'

const DETAIL = '/pages/UserAdmin/UserDetail/UserDetail'
const PROJECT = '东湖校区浴室'

/** Residents who have bound a card in an app, and aren't on the white list for withdrawals. */
const [resident, otherResident] = residentsOf(
  createProjects().find(({ projectname }) => projectname === PROJECT)!,
).filter(
  ({ cloud_card_source, refundcash_whitelist }) => cloud_card_source === 1 && refundcash_whitelist === 0,
)

/**
 * Pages beneath the open one stay in the document, so without :not(.covered) a button could be
 * matched twice or on the wrong page.
 */
const detail = ({ page }: App) => page.locator('.open-page:not(.covered)', { hasText: '用户详情' })
const tab = (app: App, name: string) => detail(app).getByRole('tab', { name })
const tabs = (app: App) => detail(app).getByRole('tab').allInnerTexts()

async function open(app: App, { id } = resident) {
  await app.open(`${DETAIL}?userId=${id}`)
  await detail(app).getByText('账户余额：').waitFor()
}

test('white list and card can only be changed for the resident whose page is open', async ({ app }) => {
  const { page, sandbox } = app
  const { id, phone, cloud_card_id } = resident
  const confirm = () => page.getByRole('dialog', { name: '提示' }).getByRole('button', { name: '确定' })
  await app.enter(PROJECT)
  await app.open('/pages/UserAdmin/UserAdmin')
  await page.getByRole('article').first().waitFor()
  await page.getByLabel('手机号').fill(phone)
  await page.getByLabel('手机号').press('Enter')
  await expect.poll(() => page.getByRole('article').count()).toBe(1)
  // If the server returns another resident than the requested one, the page must not show them.
  sandbox.next('getUserWhiteListDetail', { data: otherResident })
  await app.open(`${DETAIL}?userId=${id}`)
  // The page offers to load again instead of showing the other resident. Nothing is queued for the
  // second attempt, so the sandbox answers with the requested one.
  await detail(app).getByRole('button', { name: '重新加载' }).click()

  sandbox.next('updateUserWhiteList', { error: 'error_staff_status' })
  await page.getByRole('button', { name: '提现白名单' }).click()
  await page.getByText('确定要将该用户加入提现白名单吗?').waitFor()
  await confirm().click()
  await app.toast(`添加失败${phone}--用户状态异常`)
  // The dialog stays open after the rejection, so it can be confirmed again right away. The double
  // click must send one request, which together with the rejected one makes the two changes
  // expected below.
  await confirm().dblclick()
  await app.toast('添加成功~')
  await page.getByRole('button', { name: '移除白名单' }).waitFor()
  const change = { phone, refundcash_whitelist: '1' }
  expect(requestsTo(app, 'updateUserWhiteList')).toEqual([change, change])
  // After a rejection, the list below reloads, because a colleague may have changed the resident first.
  await page.goBack()
  await page.getByRole('heading', { name: '用户列表' }).waitFor()
  // Three requests: the first load of the list, the search by phone number, and the reload after
  // the rejection.
  await expect.poll(() => requestsTo(app, 'getUserWhiteList')).toHaveLength(3)
  await page.getByRole('article').getByRole('button').click()

  const unbind = detail(app).getByRole('button', { name: '解绑' })
  // The same text never comes twice in a row, or the test would take the previous toast for the next one.
  for (const [reply, text] of [
    [{ data: { staff_id: otherResident.id } }, '该云卡已不属于此用户'],
    [{ error: 'cloudcard_not_exist' }, '云卡不存在'],
    // This card was replaced. Unbinding it would take away the resident's new card.
    [{ data: { staff_id: id, cloud_card_status: 2 } }, '该云卡已不属于此用户'],
  ] as const) {
    // The app looks up the card before it asks for confirmation. Each of these replies must end in
    // a toast without the dialog, so no request to unbind is sent.
    sandbox.next('cloudcarddetails', reply)
    await unbind.click()
    await app.toast(text)
    expect(await confirm().isVisible()).toBe(false)
  }
  // After a lost response, the dialog closes and the resident reloads, because the card may have been unbound.
  sandbox.next('unbindcloudcard', { drop: true })
  await unbind.click()
  await Promise.all([page.waitForResponse(/staff\/detail/), confirm().click()])
  await app.toast('操作可能已完成')
  await confirm().waitFor({ state: 'hidden' })
  await unbind.click()
  await confirm().click()
  await app.toast('解绑成功~')
  await detail(app).getByRole('button', { name: '去绑卡' }).waitFor()
  expect(requestsTo(app, 'cloudcarddetails').at(-1)).toEqual({ cloud_card_id })
  expect(requestsTo(app, 'unbindcloudcard')).toEqual([{ staff_id: id }, { staff_id: id }])

  // A resident may complain about an order of last month.
  await detail(app).getByRole('button', { name: '更早的消费' }).click()
  await expect
    .poll(() => requestsTo(app, 'getstaffconsumerecord').at(-1))
    .toMatchObject({ ...periodOf(3), phone })
  await page.goBack()

  // The page for top-ups has already found the resident.
  await detail(app).getByRole('button', { name: '充值' }).click()
  await page.getByRole('button', { name: '确定', exact: true }).waitFor()
  expect(requestsTo(app, 'queryuserinfobyphoneorname')).toMatchObject([{ phone }])
})

test("groups are only loaded if a resident's record doesn't contain its group's name", async ({ app }) => {
  const { page, sandbox } = app
  const { name } = userGroupsOf(app.project(PROJECT)).find(({ id }) => id === resident.group_id)!
  await app.enter(PROJECT)
  await open(app)
  await detail(app).getByText(name, { exact: true }).waitFor()
  expect(requestsTo(app, 'listgroup')).toEqual([])
  // With an empty name, the page has to find it by group_id, which is unchanged, so the same text
  // must appear.
  sandbox.next('getUserWhiteListDetail', { data: { ...resident, group_name: '' } })
  await page.reload()
  await detail(app).getByText(name, { exact: true }).waitFor()
  expect(requestsTo(app, 'listgroup')).toHaveLength(1)
})

test('each tab shows its own records of the month, and keeps them if loading fails', async ({ app }) => {
  const { page, sandbox } = app
  const orders = Array.from({ length: 11 }, (_, at) => ({
    id: `${at}`,
    order_id: `DD${at}`,
    consume_type: 'retail',
    device_id: 7000 + at,
  }))
  const report = { id: 'a', status: 'untreat', device_addr: 0, create_at: '2026-03-01 08:00:00' }
  await app.enter(PROJECT, phones.maintainer)
  sandbox.next('getstaffconsumerecord', { data: { rows: orders.slice(0, 10), count: 11 } })
  sandbox.next('getstaffconsumerecord', { error: 'server_error' })
  await open(app)
  const cards = detail(app).locator('.block .alarm-item')
  await expect.poll(() => cards.count()).toBe(10)
  await detail(app).getByText('共 11 条').waitFor()
  // If the next page can't be loaded, the rows stay. An order that has moved to that page must be shown only once.
  await cards.last().scrollIntoViewIfNeeded()
  const retry = detail(app).getByText('加载失败，点击重试')
  await retry.waitFor()
  expect(await cards.count()).toBe(10)
  // slice(9) holds orders 9 and 10, and order 9 is already on the page. 10 rows plus 2 minus the
  // duplicate make 11.
  sandbox.next('getstaffconsumerecord', { data: { rows: orders.slice(9), count: 11 } })
  await retry.click()
  await expect.poll(() => cards.count()).toBe(11)

  // A late response about one tab must not appear on the next.
  const { until, release } = holdResponse()
  sandbox.next('listRepair', { data: { rows: [{ ...report, description: '漏水' }], count: 1 }, until })
  sandbox.next('listRepair', {
    data: { rows: [{ ...report, order_type: 1, description: '多扣费' }], count: 1 },
  })
  await tab(app, '设备报修').click()
  // The first tab must have taken the held reply before the switch, or the complaint tab would get
  // it.
  await expect.poll(() => requestsTo(app, 'listRepair').length).toBe(1)
  await tab(app, '订单投诉').click()
  await detail(app).getByText('多扣费').waitFor()
  const lateResponse = page.waitForResponse(/list_repair/)
  release()
  await (await lateResponse).finished()
  // Gives the page time to show the late rows by mistake, since the check below doesn't wait.
  await page.waitForTimeout(200)
  expect(await cards.allInnerTexts()).toEqual([expect.stringContaining('投诉描述')])
  sandbox.next('listRepair', { error: 'server_error' })
  await tab(app, '设备报修').click()
  await app.toast(/未获取到工单信息./)
  // This row came with the late response, which was kept for its own tab although another was
  // open. The failed reload must not remove it.
  await detail(app).getByText('漏水').waitFor()

  // 'x' isn't a date, which shows that create_at is passed on unchanged when the refund is opened,
  // while the numeric id becomes text.
  sandbox.next('staffrefundrecord', {
    data: { rows: [{ id: 70_007, trade_type: '退款', create_at: 'x' }], count: 1 },
  })
  await tab(app, '退款记录').click()
  await detail(app).getByText('消费退款').waitFor()
  expect(await cards.allInnerTexts()).toEqual([expect.not.stringContaining('支付宝')])
  await detail(app).getByText('消费退款').click()
  await page.getByRole('heading', { name: '订单详情' }).waitFor()
  await expect.poll(() => requestsTo(app, 'cashFlowDetail')).toEqual([{ id: '70007', date: 'x' }])

  // The Swedish locale writes dates like 2026-02-14, so the first 7 characters are 2026-02. Day 0
  // of the following month is the last day of this one: new Date(2026, 2, 0) is 28 February. In
  // December, month 12 runs over into January and gives the 31st.
  const today = new Date()
  const month = today.toLocaleDateString('sv').slice(0, 7)
  const lastDay = new Date(today.getFullYear(), today.getMonth() + 1, 0).getDate()
  const query = {
    staff_id: resident.id,
    start: `${month}-01 00:00:00`,
    end: `${month}-${lastDay} 23:59:59`,
    page_size: '10',
  }
  // Orders were requested for page 1, for page 2, which failed, and for page 2 again on retry. The
  // last entry is the first page of refunds.
  expect(requestsTo(app, 'getstaffconsumerecord', 'staffrefundrecord')).toEqual(
    ['1', '2', '2', '1'].map(page_index => ({ ...query, page_index })),
  )
  expect(requestsTo(app, 'listRepair').map(({ type }) => type)).toEqual(['0', '1', '0'])
})

test('refunds are only shown to the maintenance group, and need their own permission', async ({ app }) => {
  const { page, sandbox } = app
  const visibleTabs = ['消费记录', '设备报修', '订单投诉']
  await app.enter(PROJECT, phones.accountant)
  await open(app)
  expect(await tabs(app)).toEqual(visibleTabs)
  // The tab is visible without the permission for it, but opening it must stop at the toast,
  // before a request is sent.
  await tab(app, '设备报修').click()
  await app.toast('权限不足')
  expect(requestsTo(app, 'listRepair')).toEqual([])

  // The maintainer keeps the group and the other permissions, so the missing tab can only be due
  // to the removed code. The reload fetches the account again and takes the queued reply.
  const { group, permissions } = operatorOf(phones.maintainer)
  const codes = permissions.filter(code => code !== 149).map(code => ({ code }))
  sandbox.next('userinfo', { data: { id: '1', group_name: group, permissions: codes } })
  await page.reload()
  await detail(app).getByText('账户余额：').waitFor()
  expect(await tabs(app)).toEqual(visibleTabs)
})
