import { toBuffer } from 'qrcode'
import { expect } from 'vitest'
import { requestsTo, test, type App } from './app'

const LIST = '/pages/AlarmSystem/AlarmSystem'

async function openList(app: App, query = '') {
  await app.enter('南山')
  await app.open(LIST + query)
  const top = app.page.locator('.open-page').last()
  await top.getByRole('article').first().waitFor()
  return top
}

test('closing a warning also unlocks its device, even if the operator leaves before the response', async ({
  app,
}) => {
  const { page, sandbox } = app
  const top = await openList(app)
  const cards = top.getByRole('article')
  const lockedWarnings = cards.filter({ hasText: '进水口螺母拆卸报警' })
  const firstTip = async () => (await lockedWarnings.first().locator('dd').last().textContent())!
  const tip = await firstTip()
  expect(tip).toMatch(/\?.*%$/)
  await lockedWarnings.first().click()

  const note = top.getByLabel('关闭说明')
  const closeWarning = () => top.getByRole('button', { name: '关闭', exact: true }).click()
  const confirm = async () => {
    await closeWarning()
    await page.getByRole('dialog', { name: '提示' }).getByRole('button', { name: '确认' }).click()
  }
  const buffer = await toBuffer('photo')
  const addPhoto = () =>
    top.locator('input[type=file]').setInputFiles({ name: 'a.png', mimeType: 'image/png', buffer })
  for (const [text, message] of [
    ['', '请输入关闭说明'],
    ['null', '请输入正确的关闭说明'],
    ['已 拧紧', '不能输入空格'],
  ]) {
    await note.fill(text)
    await closeWarning()
    await app.toast(message)
  }

  // After a rejection, the form keeps everything. The operator removes the photo, so it must not be sent again.
  await note.fill('已拧紧')
  await addPhoto()
  sandbox.next('closesystemnotify', { error: 'server_error' })
  await confirm()
  await app.toast('服务端错误')
  expect(await note.inputValue()).toBe('已拧紧')
  await top.getByRole('button', { name: '删除图片1' }).click()
  sandbox.next('closesystemnotify', { error: 'error_record_status' })
  await confirm()
  await app.toast('记录状态错误')
  expect(requestsTo(app, 'systemNotifyClose')).toEqual([])
  sandbox.next('systemNotifyClose', { drop: true })
  await top.getByRole('button', { name: '解除报警' }).click()
  await app.toast('没有收到回复')

  // The connection breaks, and the operator goes back before the warning is closed.
  await addPhoto()
  sandbox.next('closesystemnotify', { late: 1000 })
  await confirm()
  await page.getByText('正在核对…').waitFor()
  await page.goBack()
  await app.toast('解除报警成功')
  const machine = tip.match(/\d+/)![0]
  const commonFields = {
    tip,
    description: '已拧紧',
    cause: '进水口螺母拆卸报警',
    create_by: expect.any(String),
  }
  const photo = expect.stringMatching(/^\["data:image\/png;base64,[^"]+"\]$/)
  expect(requestsTo(app, 'closesystemnotify')).toEqual(
    [photo, '', photo].map(image => ({ ...commonFields, image })),
  )
  expect(requestsTo(app, 'systemNotifyClose')).toEqual([{ device_id: machine }, { device_id: machine }])

  // All warnings with the same title have disappeared from the list. The next device can't be unlocked, and only this
  // message says so.
  await top.getByRole('tablist').waitFor()
  await expect.poll(() => cards.filter({ hasText: tip }).count()).toBe(0)
  const unlockError = page.getByText(
    `预警已关闭，设备${(await firstTip()).match(/\d+/)![0]}解除失败：所选设备不在线`,
  )
  await lockedWarnings.first().click()
  await note.fill('已拧紧')
  sandbox.next('systemNotifyClose', { error: 'error_device_offline' })
  await confirm()
  await unlockError.waitFor()
  await page.getByRole('button', { name: '确定' }).click()
  await unlockError.waitFor({ state: 'hidden' })

  // The next warning isn't about a device. Closing it must not move the others.
  const scroller = top.locator('.paged-list')
  await scroller.evaluate(list => (list.scrollTop = 150))
  await cards.filter({ hasText: '账户预警' }).click()
  await note.fill('本人操作')
  await confirm()
  await app.toast('处理成功')
  await top.getByRole('tablist').waitFor()
  expect(await cards.filter({ hasText: '账户预警' }).count()).toBe(0)
  expect(requestsTo(app, 'systemNotifyClose')).toHaveLength(3)
  expect(await scroller.evaluate(list => list.scrollTop)).toBe(150)

  await top.getByRole('tab', { name: '已关闭' }).click()
  // Wait until the previous page has sent its last request.
  await expect
    .poll(() => requestsTo(app, 'closesystemnotify', 'closelistrecords').at(-1))
    .not.toHaveProperty('description')
  // If it can't be loaded who has closed the warning, the page must not say that nobody did.
  sandbox.next('closelistrecords', { error: 'server_error' })
  await cards.filter({ hasText: tip }).first().click()
  await top.getByRole('button', { name: '重新加载' }).click()
  await top.getByText('已拧紧').waitFor()
  await top.getByRole('button', { name: '查看图片1' }).first().waitFor()
  expect(await note.count()).toBe(0)
})

test('warnings are searched by device number or title, and can be listed for one device', async ({ app }) => {
  const { page } = app
  const top = await openList(app, '?level=3')
  const lastQuery = () => requestsTo(app, 'getsystemnotifylist').at(-1)
  expect(lastQuery()).toMatchObject({ level: '3', status: '1', tip: '' })
  const sheet = page.getByRole('dialog', { name: '筛选' })
  const filter = async (title: string) => {
    await top.getByRole('button', { name: '筛选' }).click()
    await sheet.getByRole('textbox', { name: '标题' }).fill(title)
    await sheet.getByRole('button', { name: '查询' }).click()
  }
  for (const title of ['离线', '100%?']) {
    await filter(title)
    await expect.poll(lastQuery).toMatchObject({ tip: title })
  }
  // If only the start is selected, the period has no end, because the list may stay open past midnight.
  await top.getByRole('button', { name: '筛选' }).click()
  await sheet.getByRole('group', { name: '开始时间' }).getByRole('button').click()
  await page.getByRole('button', { name: '确认' }).click()
  await sheet.getByRole('button', { name: '查询' }).click()
  await expect.poll(lastQuery).toMatchObject({ start: expect.stringMatching(/ 00:00:00$/), end: '' })
  const search = top.getByRole('searchbox')
  await search.fill('a1')
  await search.press('Enter')
  await app.toast('请输入正确的设备号')
  await search.fill('14191000')
  await search.press('Enter')
  await expect.poll(lastQuery).toMatchObject({ tip: '14191000' })
  // The server searches for either a number or a title. The last one that was entered counts.
  await filter('离线')
  await expect.poll(lastQuery).toMatchObject({ tip: '离线' })
  expect(await search.inputValue()).toBe('')
  await search.fill('14191000')
  await search.press('Enter')
  await expect.poll(lastQuery).toMatchObject({ tip: '14191000' })
  await top.getByRole('button', { name: '筛选' }).click()
  expect(await sheet.getByRole('textbox', { name: '标题' }).inputValue()).toBe('')
  await sheet.getByRole('button', { name: '重置' }).click()
  await sheet.getByRole('button', { name: '查询' }).click()
  await expect.poll(lastQuery).toMatchObject({ tip: '' })

  await app.open(`${LIST}?deviceId=14191000`)
  await page.getByRole('heading', { name: '14191000 预警记录' }).waitFor()
  await top.getByRole('button', { name: '筛选' }).click()
  await sheet.getByRole('button', { name: '重置' }).click()
  await sheet.getByRole('button', { name: '查询' }).click()
  await expect.poll(lastQuery).toMatchObject({ tip: '14191000', level: '0' })
  await expect.poll(() => top.getByRole('article').count()).toBe(2)
  expect(await search.count()).toBe(0)

  // On the page of the device, the same warning can be opened again. If it is closed there, it must be closed here,
  // too.
  await top.getByRole('article').first().click()
  await top.getByRole('button', { name: '查看设备详情' }).click()
  await top.getByRole('button', { name: '预警记录' }).click()
  await top.getByRole('article').first().click()
  await top.getByLabel('关闭说明').fill('已更换')
  await top.getByRole('button', { name: '关闭', exact: true }).click()
  await page.getByRole('dialog', { name: '提示' }).getByRole('button', { name: '确认' }).click()
  await app.toast('处理成功')
  for (const title of ['14191000 预警记录', '设备详情']) {
    await top.getByRole('heading', { name: title }).waitFor()
    await page.goBack()
  }
  await top.getByText('已关闭', { exact: true }).waitFor()
  expect(await top.getByLabel('关闭说明').count()).toBe(0)
})
