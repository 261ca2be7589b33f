/*
 * Drives the pages that list repairs and compares what they show with numbers worked out from the
 * sandbox's own data. The expected numbers come from `repairs`, which is built once when the
 * module loads, while the app's side is read from the page or from the requests that the sandbox
 * received. Replies set with `sandbox.next` have to be queued before the tap or key press that
 * causes the request. Cards and requests arrive some time after an action, so they are mostly
 * polled.
 */
import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { workOrdersOf } from '../sandbox/features/work-orders'
import { requestsTo, test, type App } from './app'

const PROJECT = '滨江大学城东区'
const WATER_CONTROLLER = 0
/**
 * Answers given in a test don't change this list: the last test still subtracts 1 from
 * `count('untreat')` after its answer has been sent.
 */
const repairs = workOrdersOf(
  createProjects().find(({ projectname }) => projectname.startsWith(PROJECT))!,
).filter(({ order_type }) => !order_type)
/**
 * The type is compared with undefined because `WATER_CONTROLLER` is 0. A plain truth check would
 * take 0 for "no type" and count the repairs of all devices.
 */
const count = (state: string, type?: number) =>
  repairs.filter(
    ({ status, device_type }) => status === state && (type === undefined || device_type === type),
  ).length

const cards = ({ page }: App) => page.locator('.block .alarm-item')
const tab = ({ page }: App, name: string) => page.getByRole('tab', { name })

test('all filters for the repairs of one device type only find repairs of that type', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  await app.open('/pages/RepairComplaint/RepairComplaint?isSwitchOrderType=true')
  const allRepairs = page.getByRole('article').filter({ hasText: '全部报修' })
  // Without `exact`, a count of 5 would also be found in 15.
  await allRepairs.getByText(`${count('untreat')}`, { exact: true }).waitFor()
  await page.getByRole('button', { name: '水控机报修' }).click()
  await page.getByRole('heading', { name: '水控机报修' }).waitFor()
  await tab(app, `待处理 ${count('untreat', WATER_CONTROLLER)}`).waitFor()

  const filter = page.getByRole('button', { name: '筛选' })
  const query = page.getByRole('button', { name: '查询' })
  await filter.click()
  // A number that is too short is refused with a message, and the filter stays open: the next
  // steps use its fields without tapping the filter button again.
  await page.getByLabel('手机号').fill('1610')
  await query.click()
  await app.toast('请输入正确的手机号')
  await page.getByRole('button', { name: '重置' }).click()
  await page.getByLabel('损坏症状').fill('不出水')
  await query.click()
  await expect.poll(() => requestsTo(app, 'listRepair').at(-1)?.damage_status).toBe('不出水')
  // The symptom has to be cleared first, as the tab is then expected to show the full count for
  // the device type.
  await filter.click()
  await page.getByRole('button', { name: '重置' }).click()
  await query.click()
  await tab(app, `处理中 ${count('handling', WATER_CONTROLLER)}`).click()
  await expect.poll(() => cards(app).count()).toBe(count('handling', WATER_CONTROLLER))
  const filteredQueries = requestsTo(app, 'listRepair', 'status_statistics')
  // The set covers the queries before, during and after filtering. A single one without the device
  // type would add "0 undefined" and fail the comparison.
  expect(new Set(filteredQueries.map(({ type, device_type }) => `${type} ${device_type}`))).toEqual(
    new Set([`0 ${WATER_CONTROLLER}`]),
  )

  // The page below updates its numbers when the operator goes back.
  sandbox.next('device_repair_statistics', { data: '[]' })
  await page.goBack()
  await page.getByText('--暂无未处理报修订单--').waitFor()
  await page.getByRole('button', { name: '查看更多' }).click()
  await app.toast('暂无更多数据')
})

test('work orders load page by page, despite odd contents, and again after an error', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  // One work order has symptoms that can't be read, and another has no device.
  await app.open('/pages/WorkOrderSystem/WorkOrderSystem')
  await page.getByRole('heading', { name: '全部报修' }).waitFor()
  await expect.poll(() => cards(app).count()).toBe(20)
  await page.locator('.paged-list').evaluate(list => list.scrollTo(0, list.scrollHeight))
  await expect.poll(() => cards(app).count()).toBe(count('untreat'))
  await page.getByText('没有更多数据了').waitFor()

  const search = page.getByRole('searchbox')
  // One more than the largest signed 32-bit number, so the smallest that must be refused.
  await search.fill('2147483648')
  await search.press('Enter')
  await app.toast('设备号不能大于2147483647')
  // Passes over a repair without a device, as there would be no number to search for.
  const { device_addr } = repairs.find(({ device_addr, status }) => device_addr && status === 'untreat')!
  // Each fault is used up by one request, so the reload below gets normal replies.
  sandbox.next('listRepair', { error: 'server_error' })
  sandbox.next('status_statistics', { error: 'server_error' })
  await search.fill(`${device_addr}`)
  await search.press('Enter')
  await app.toast(/未获取到工单信息./)
  await page.getByRole('button', { name: '重新加载' }).click()
  const deviceRepairs = repairs.filter(
    order => order.device_addr === device_addr && order.status === 'untreat',
  )
  await tab(app, `待处理 ${deviceRepairs.length}`).waitFor()
  await expect.poll(() => cards(app).count()).toBe(deviceRepairs.length)

  // Some servers have numbers as ids, and send null for a missing text and "[]" for an empty list.
  const [report] = deviceRepairs
  const workOrderResponse = (id: number) => ({ data: { ...report, id, extend: null, record: '[]' } })
  sandbox.next('listRepair', { data: { rows: [7, 8, 9].map(id => workOrderResponse(id).data), count: 3 } })
  await search.press('Enter')
  await expect.poll(() => cards(app).count()).toBe(3)
  sandbox.next('getrepairdetail', workOrderResponse(8))
  await cards(app).nth(1).click()
  await page.getByText('用户报修信息').waitFor()
  // `count()` doesn't wait, so the line before makes sure that the work order is already on the
  // page.
  expect(await page.getByText('处理记录').count()).toBe(0)
  sandbox.next('getrepairdetail', workOrderResponse(9))
  await page.getByRole('button', { name: '下一条' }).click()
  // The second card has id 8, and the next one 9. The numeric ids of the list are requested as
  // text.
  await expect.poll(() => requestsTo(app, 'getrepairdetail').map(({ id }) => id)).toEqual(['8', '9'])

  // If the device's state can't be loaded, its alarm can still be ended.
  sandbox.next('getdevicebyid', { data: '' })
  await page.getByRole('button', { name: '设备操作' }).click()
  await page.getByRole('button', { name: '解除报警' }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => requestsTo(app, 'systemNotifyClose')).toEqual([{ device_id: `${device_addr}` }])
})

test('the list keeps its scroll position when its last work order is answered', async ({ app }) => {
  const { page } = app
  await app.enter(PROJECT)
  await app.open('/pages/WorkOrderSystem/WorkOrderSystem')
  // Scrolling before the first page is there would go to the end of an empty list, and load
  // nothing.
  await expect.poll(() => cards(app).count()).toBe(20)
  await page.locator('.paged-list').evaluate(list => list.scrollTo(0, list.scrollHeight))
  await expect.poll(() => cards(app).count()).toBe(count('untreat'))
  await cards(app).last().click()
  await page.getByLabel('处理备注').fill('已修好')
  await page.getByRole('button', { name: '提交处理' }).click()
  // The page returns to the list by itself after the answer. The expected number is above 20, so a
  // list cut back to its first page would fail here.
  await expect.poll(() => cards(app).count()).toBe(count('untreat') - 1)
  expect(await page.getByText('没有更多数据了').isVisible()).toBe(true)
  await expect.poll(() => page.locator('.paged-list').evaluate(list => list.scrollTop)).toBeGreaterThan(600)
})
