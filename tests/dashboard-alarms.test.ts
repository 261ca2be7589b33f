/*
 * Operates the alarm pages, which run in an iframe inside the app, and checks them against the
 * requests that reach the sandbox. Alarms are reached by going down from buildings to floors to a
 * device, or closed in batches from the first page. Answers that fail, come late or get lost are
 * queued with sandbox.next, which has to happen before the tap that sends the request. Some
 * messages are awaited in the iframe and others in the app around it, which matters once the
 * dashboard page is covered or gone.
 */
import { toBuffer } from 'qrcode'
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
const MB = 1024 * 1024

/** The dashboard in the page that is on top. */
const dashboardOf = ({ page }: App) => page.frameLocator('iframe').last()
const openBuildings = (app: App) => app.open('/pages/WebView/WebView?title=楼栋预警&page=warningPrompt')

/** Creates a picture file of this size. */
async function picture(bytes: number) {
  // A real picture is padded with zero bytes behind its end, so that it can still be decoded at
  // the requested size. The size must not be below that of the picture itself, because
  // Buffer.alloc throws for a negative length.
  const png = await toBuffer('valve')
  return {
    name: 'valve.png',
    mimeType: 'image/png',
    buffer: Buffer.concat([png, Buffer.alloc(bytes - png.length)]),
  }
}

test("a device's alarms are found by building and floor, closed, and removed from the lists below", async ({
  app,
}) => {
  const { page } = app
  const dashboard = dashboardOf(app)
  const rows = dashboard.getByRole('article')
  // The first four characters of the tab are cut off because parseInt returns NaN for text that
  // starts with a label. Anything behind the digits is ignored.
  const pendingCount = async () => parseInt((await dashboard.getByRole('tab').first().innerText()).slice(4))
  await app.enter(PROJECT)
  await openBuildings(app)
  const counts: number[] = []
  // Each title belongs to the page that the tap opens, while the count is read before the tap. The
  // array therefore holds the counts of the three lists above the details, outermost first.
  for (const title of ['楼栋预警统计', '楼层预警列表', '预警详情']) {
    await rows.first().waitFor()
    counts.push(await pendingCount())
    await rows.first().click()
    await page.getByRole('heading', { name: title }).waitFor()
  }

  // The only entry in this answer has status 2, and the history is expected to show no alarms for
  // it.
  app.sandbox.next('deviceAlarmHandles', { data: { handles: [{ id: '1', status: 2 }] } })
  await dashboard.getByRole('button', { name: '预警处理记录' }).click()
  const history = dashboard.getByRole('dialog', { name: '预警处理记录' })
  await history.getByText('累计预警:无').waitFor()
  await history.getByRole('button', { name: '取消' }).click()

  const close = dashboard.getByRole('button', { name: '关闭预警' })
  await close.click()
  await dashboard.getByText('请输入处理说明').waitFor()
  await dashboard.getByLabel('处理说明').fill('已更换阀芯')
  await close.click()
  await app.toast('操作成功')
  await page.getByRole('heading', { name: '楼层预警列表' }).waitFor()
  const [{ result_id, images }] = requestsTo(app, 'closeDeviceAlarms')
  const closedCount = String(result_id).split(',').length
  expect(images).toEqual([])
  // Closing leads back to the innermost list, so the counts are compared in reverse while going
  // up. One tap can close several alarms of the device: with counts of 20, 8 and 5 and the
  // result_id "4,9", the lists must show 3, 6 and 18.
  for (const before of counts.toReversed()) {
    await expect.poll(pendingCount).toBe(before - closedCount)
    await page.getByRole('button', { name: '返回' }).click()
  }
})

test('alarms can be filtered by building without loading the rooms of all buildings', async ({ app }) => {
  const dashboard = dashboardOf(app)
  const rows = dashboard.getByRole('article')
  await app.enter(PROJECT)
  await openBuildings(app)
  // Some alarms don't belong to any building.
  const [name] = (await rows.filter({ hasText: '号楼' }).first().innerText()).match(/\d+号楼/)!
  await dashboard.getByRole('group', { name: '请选择楼栋' }).getByRole('button').click()
  await dashboard.getByRole('dialog').getByRole('button', { name }).click()
  await expect.poll(() => rows.count()).toBe(1)
  expect(await rows.innerText()).toContain(name)
  // The names to choose from have to come from somewhere other than this request.
  expect(requestsTo(app, 'listsimplifybuilding')).toEqual([])
})

test('all alarms of one type are closed in the selected buildings, with a picture', async ({ app }) => {
  const dashboard = dashboardOf(app)
  await app.enter(PROJECT)
  await openBuildings(app)
  await dashboard.getByRole('button', { name: '批量处理' }).click()
  const dialog = dashboard.getByRole('dialog', { name: '批量处理' })
  const next = dialog.getByRole('button', { name: '批量处理' })
  await next.click()
  await dashboard.getByText('请选择需要处理的楼栋').waitFor()
  expect(await dialog.getByRole('group', { name: '致命' }).count()).toBe(0)

  const [offlineAlarms, nutAlarms] = ['超长离线', '螺母拆卸'].map(name => dialog.getByRole('group', { name }))
  await offlineAlarms.getByRole('button', { name: '全选' }).click()
  // A batch covers one type of alarm. Selecting buildings for one type locks the checkboxes of the
  // other, until inverting the full selection empties it again.
  expect(await nutAlarms.getByRole('checkbox').first().isDisabled()).toBe(true)
  await offlineAlarms.getByRole('button', { name: '反选' }).click()
  await nutAlarms.getByRole('button', { name: '全选' }).click()
  await nutAlarms.getByRole('checkbox').last().uncheck()
  await next.click()
  await dialog.getByRole('button', { name: '移除1号楼' }).click()

  const file = dashboard.locator('input[type=file]')
  // The limit is inclusive: one byte more than 3 MB is rejected here, and exactly 3 MB is accepted
  // below.
  await file.setInputFiles(await picture(3 * MB + 1))
  await dashboard.getByText('文件大小不能超过 3mb').waitFor()
  // The name and type claim a PNG, so this is only noticed when the content is decoded. No preview
  // may remain from it.
  await file.setInputFiles({ name: 'a.png', mimeType: 'image/png', buffer: Buffer.from('no picture') })
  await dashboard.getByText('请重新上传').waitFor()
  expect(await dialog.getByRole('button', { name: '查看图片1' }).count()).toBe(0)
  await file.setInputFiles(await picture(3 * MB))
  await dialog.getByRole('button', { name: '查看图片1' }).waitFor()
  await dialog.getByLabel('处理说明').fill('已拧紧')
  await dialog.getByRole('button', { name: '关闭预警' }).click()
  await dashboard.getByText('操作成功').waitFor()
  await dialog.waitFor({ state: 'hidden' })
  const [{ expression, images }] = requestsTo(app, 'closeBuildingAlarms')
  // The pictures are sent as a JSON array in a string. The PNG arrives as a JPEG data URL, so the
  // page has converted it before sending.
  expect(JSON.parse(String(images))).toEqual([expect.stringMatching(/^data:image\/jpeg;base64,/)])

  // Only the alarms in the two buildings that were unticked or removed are still open.
  const openAlarms = dashboard.getByRole('article').filter({ hasText: '螺母拆卸' })
  await expect.poll(() => openAlarms.count()).toBe(2)
  await openAlarms.filter({ hasText: '1号楼' }).waitFor()
  expect(expression).toMatch(/^disassemble_nut:[^,]+/)
})

test('after a lost response, a batch is only sent again for alarms that are still open', async ({ app }) => {
  const { sandbox } = app
  const dashboard = dashboardOf(app)
  await app.enter(PROJECT)
  await openBuildings(app)
  await dashboard.getByRole('button', { name: '批量处理' }).click()
  const dialog = dashboard.getByRole('dialog', { name: '批量处理' })
  await dialog.getByRole('button', { name: '全选' }).first().click()
  await dialog.getByRole('button', { name: '批量处理' }).click()
  await dialog.getByLabel('处理说明').fill('已处理')
  const close = dialog.getByRole('button', { name: '关闭预警' })
  // Opening the page loads the statistics once, and each reload adds one. The expected 2 and 3
  // below are the reloads after the two unknown results.
  const statisticsRequests = () => requestsTo(app, 'buildingAlarms').length

  sandbox.next('closeBuildingAlarms', { drop: true })
  await close.click()
  await dashboard.getByText('结果未知，请刷新查看').waitFor()
  await expect.poll(statisticsRequests).toBe(2)
  expect(await dialog.getByLabel('处理说明').inputValue()).toBe('已处理')

  // This time the alarms are closed, but only after the page has reloaded. The next tap finds that out.
  const { until, release } = holdResponse()
  // The statistics must reload before the release. Otherwise they would already show the alarms as
  // closed, and the next tap would have nothing outdated to discover.
  sandbox.next('closeBuildingAlarms', { late: until })
  await close.click()
  await expect.poll(statisticsRequests).toBe(3)
  release()
  await expect.poll(() => requestsTo(app, 'closeBuildingAlarms').length).toBe(2)
  await close.click()
  // The dialog closes this time, because its selection is out of date. After the lost response it
  // stayed open and kept the typed text.
  await dashboard.getByText('关闭失败，请刷新后重试').waitFor()
  await dialog.waitFor({ state: 'hidden' })
})

test("alarms that didn't load can't be closed, and a rejection isn't shown as success", async ({ app }) => {
  const { page, sandbox } = app
  const dashboard = dashboardOf(app)
  await app.enter(PROJECT)
  await openBuildings(app)
  for (const title of ['楼栋预警统计', '楼层预警列表', '预警详情']) {
    // The error is queued just before the tap that opens the details, since that page is the one
    // whose alarms must fail to load.
    if (title === '预警详情') sandbox.next('deviceAlarmResults', { error: 'server_error' })
    await dashboard.getByRole('article').first().click()
    await page.getByRole('heading', { name: title }).waitFor()
  }
  await dashboard.getByText('服务端错误').waitFor()
  const close = dashboard.getByRole('button', { name: '关闭预警' })
  expect(await close.count()).toBe(0)
  await dashboard.getByRole('button', { name: '重新加载' }).click()

  await dashboard.getByLabel('处理说明').fill('已更换阀芯')
  // The request itself succeeds here, and only the data says that nothing was closed. The page has
  // to look at the data, and must keep the typed text for another attempt.
  sandbox.next('closeDeviceAlarms', { data: 'False' })
  await close.click()
  await dashboard.getByText('关闭失败').waitFor()
  expect(await dashboard.getByLabel('处理说明').inputValue()).toBe('已更换阀芯')

  // The operator opens another page meanwhile, or goes back, and is still told the result.
  const [first, second] = [holdResponse(), holdResponse()]
  // Queued answers are used in order: the first tap gets the refusal in the data, the second the
  // permission error. Each has its own release, so that the page can be covered or left before the
  // answer arrives.
  sandbox.next('closeDeviceAlarms', { data: 'False', until: first.until })
  sandbox.next('closeDeviceAlarms', { error: 'error_permission', until: second.until })
  await close.click()
  await app.open('/pages/CommonEmpty/CommonEmpty?title=上面')
  await page.getByRole('heading', { name: '上面' }).waitFor()
  first.release()
  await app.toast('关闭失败')
  await page.getByRole('button', { name: '返回' }).click()
  await close.click()
  await page.getByRole('button', { name: '返回' }).click()
  // Releasing the answer before the page has gone would not test that the result outlives it.
  await page.getByRole('heading', { name: '预警详情' }).waitFor({ state: 'hidden' })
  second.release()
  await app.toast('操作失败，权限不足')
})

test('an operator without permission can see alarms, but not close them', async ({ app }) => {
  const dashboard = dashboardOf(app)
  await app.enter(PROJECT, phones.technician)
  await openBuildings(app)
  for (const title of ['楼栋预警统计', '楼层预警列表', '预警详情']) {
    await dashboard.getByRole('article').first().click()
    await app.page.getByRole('heading', { name: title }).waitFor()
  }
  // The page says so before the operator fills in the form, not only afterwards.
  await dashboard.getByText('权限不足').waitFor()
  await dashboard.getByLabel('处理说明').fill('已更换阀芯')
  await dashboard.getByRole('button', { name: '关闭预警' }).click()
  await dashboard.getByRole('alert').filter({ hasText: '权限不足' }).waitFor()
  // The tap is stopped in the page, so the server never has to reject it.
  expect(requestsTo(app, 'closeDeviceAlarms')).toEqual([])
})
