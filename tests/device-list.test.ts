/*
 * Drives the device pages in a browser and checks them from two sides: what the page shows, and
 * which requests reached the sandbox. Each test begins with openType, which enters a project and
 * picks one device type on the overview page. Faults queued with sandbox.next apply to later
 * requests, so they are set before the step that sends them.
 */
import { toBuffer } from 'qrcode'
import { expect } from 'vitest'
import { requestsTo, test, type App } from './app'

const OVERVIEW = '/pages/DeviceManage/DeviceManage'

async function openType(app: App, name: string) {
  await app.enter('东湖校区浴室')
  await app.open(OVERVIEW)
  await app.page.getByRole('button', { name }).click()
}

test('the list has all devices of a type, even if a page failed first, and can be filtered by state', async ({
  app,
}) => {
  const { page, sandbox } = app
  const cards = page.getByRole('article').filter({ hasText: '已运行' })
  const end = page.getByText('没有更多数据了')
  // The window is so high that all pages load without scrolling.
  await page.setViewportSize({ width: 390, height: 5000 })
  // Queued replies are used up in order: the empty one lets page 1 through unchanged, so that the
  // dropped connection hits page 2.
  sandbox.next('getdevicelist', {})
  sandbox.next('getdevicelist', { drop: true })
  sandbox.next('getDeviceListStatisticsConsume', { error: 'server_error' })
  await openType(app, '开水器')
  await page.getByText('加载失败，点击重试').click()
  await end.waitFor()
  const pages = requestsTo(app, 'getdevicelist').map(({ page_index }) => page_index)
  // Page 2 appears twice, once dropped and once retried. The retry must not load page 1 again.
  expect(pages).toEqual(['1', '2', '2', '3'])
  const total = await page.getByRole('button', { name: '开水器' }).innerText()
  expect(await cards.count()).toBe(parseInt(total))
  // The figures for the first page of devices couldn't be loaded, so they are 0.
  expect(await cards.nth(9).innerText()).toMatch(/\n0\s+消费金额\(元\)/)
  // Indexes start at 0 and a page has ten devices, so this is the first card of page 2, whose
  // figures did load.
  expect(await cards.nth(10).innerText()).toMatch(/\n[1-9][\d.]+\s+消费金额\(元\)/)

  const maintenanceTab = page.getByRole('button', { name: '维护' })
  await maintenanceTab.click()
  await expect.poll(() => cards.count()).toBe(parseInt(await maintenanceTab.innerText()))
  // The state is sent to the server and paging starts again at 1, so the filter also covers
  // devices that weren't loaded yet.
  expect(requestsTo(app, 'getdevicelist').at(-1)).toMatchObject({
    device_type: '2',
    status: '6',
    page_index: '1',
  })
})

test('buildings show their usage in a period, and a custom one has to be confirmed', async ({ app }) => {
  const { page } = app
  const periods = () =>
    requestsTo(app, 'getBuildingListStatisticsConsume').map(({ start, end }) => [start, end])
  await openType(app, '吹风设备')
  await page.getByRole('tab', { name: '楼栋视图' }).click()
  await page.getByText('在校用户(人)').first().waitFor()
  // The date is taken from the app's own first request, so the test needn't compute it or know its
  // format.
  const [[today]] = periods()
  expect(periods()).toEqual([[today, today]])

  const dialog = page.getByRole('dialog', { name: '选择时间段' })
  const lastYear = String(Number((today as string).slice(0, 4)) - 1)
  const pick = async (field: string) => {
    await dialog.getByRole('group', { name: field }).getByRole('button').click()
    const wheel = page.getByRole('dialog', { name: field })
    await wheel.getByText(lastYear).click()
    await wheel.getByRole('button', { name: '确认' }).click()
  }
  const customPeriod = page.getByRole('button', { name: '选择时间' })
  const confirm = dialog.getByRole('button', { name: '确定' })
  await customPeriod.click()
  await pick('结束时间')
  await confirm.click()
  await app.toast('结束时间不能早于开始时间~')
  // Cancelling must discard the end date. If it were kept, picking the start date next would give
  // a valid period within last year, and the message about 30 days wouldn't appear.
  await dialog.getByRole('button', { name: '取消' }).click()
  await page.getByText(`${today} 至 ${today}`).waitFor()
  await customPeriod.click()
  await pick('开始时间')
  await confirm.click()
  await app.toast('查询时间范围最大为30天~')
  await pick('结束时间')
  await confirm.click()
  // Neither rejected period sent a request, so this is only the second one.
  await expect.poll(periods).toHaveLength(2)
  expect(periods()[1]).toEqual(Array(2).fill(expect.stringMatching(lastYear)))
  await page.getByRole('button', { name: '今天' }).click()
  await expect.poll(periods).toHaveLength(3)
  expect(periods()[2]).toEqual([today, today])
})

test('a device is found by its number, and an unknown code leads back to the home page', async ({ app }) => {
  const { page } = app
  const search = page.getByLabel('设备编号')
  const findDevice = async (number: string) => {
    await search.fill(number)
    await search.press('Enter')
  }
  await openType(app, '零售设备')
  // Cards that were not rendered yet have no `innerText`.
  const number = (await page
    .getByText(/^\d{8}$/)
    .first()
    .textContent())!
  await page.goBack()
  await findDevice('1')
  await app.toast('设备不存在')
  // The failed search has stayed on this page, so the same field can be used again.
  await findDevice(number)
  await expect
    .poll(() => requestsTo(app, 'getdevicelist').at(-1))
    .toMatchObject({ device_type: '1', device_addr: number })
  await page.goBack()

  await page.getByRole('button', { name: '扫一扫' }).click()
  const buffer = await toBuffer('https://device.test/#1')
  await page.getByLabel('相册').setInputFiles({ name: 'code.png', mimeType: 'image/png', buffer })
  await app.toast('设备不存在')
  await page.getByRole('navigation').waitFor()
})
