/*
 * Covers three separate tools of the maintainer in the project 滨江: the list of empty rooms, moving
 * a device into the project, and setting the text of a QR code. `open` signs in and goes to the
 * page. The tests share an interest in bad timing, such as double taps, lost or held responses and
 * going back too early, and check in the request log that each action was sent just as often as
 * intended.
 */
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { requestsTo, test, type App } from './app'

async function open(app: App, path: string) {
  await app.enter('滨江', phones.maintainer)
  await app.open(path)
}

test('empty rooms can be filtered by building and floor, even if the floors failed to load once', async ({
  app,
}) => {
  const { page, sandbox } = app
  const choose = async (currentOption: string, option: string) => {
    // A filter's button shows its current choice, so it is found by that text. The search is
    // limited to the main area, because the dialog can offer an option of the same name.
    await page.getByRole('main').getByRole('button', { name: currentOption, exact: true }).click()
    await page.getByRole('dialog').getByRole('button', { name: option, exact: true }).click()
  }
  const rooms = page.getByText(/^\d号楼 \/ \d层 \/ \d+$/)
  // Cuts off the room number, so "1号楼 / 2层 / 203" becomes "1号楼 / 2层". The set then holds one entry
  // for each floor on display.
  const places = async () =>
    new Set((await rooms.allTextContents()).map(text => text.replace(/ \/ \d+$/, '')))

  await open(app, '/pages/EmptyRoom/EmptyRoom')
  await page.getByRole('button', { name: '所属楼层' }).click()
  await app.toast('请先选择楼栋')

  await choose('所属楼栋', '1号楼')
  await choose('全部', '2层')
  await expect.poll(places).toEqual(new Set(['1号楼 / 2层']))

  // Another building resets the selected floor, and the list of floors.
  sandbox.next('listfloors', { error: 'server_error' })
  await choose('1号楼', '2号楼')
  // Rooms from four floors show that 2层 is no longer selected, and that the failed list of floors
  // doesn't keep the rooms from loading.
  await expect.poll(places).toEqual(new Set([1, 2, 3, 4].map(floor => `2号楼 / ${floor}层`)))
  await choose('全部', '4层')
  await expect.poll(places).toEqual(new Set(['2号楼 / 4层']))

  await choose('2号楼', '全部')
  const allRooms = { building_id: null, floor_id: null, page_size: '20' }
  await expect.poll(() => requestsTo(app, 'listroomsbyfloorid').at(-1)).toMatchObject(allRooms)
})

test('a device that was moved to the project reboots, even if the next number is typed meanwhile', async ({
  app,
}) => {
  const { page, sandbox } = app
  await open(app, '/pages/DeviceRestore/DeviceRestore')
  const number = page.getByRole('textbox', { name: '设备编号', exact: true })
  const send = page.getByRole('main').getByRole('button', { name: '确定' })
  const question = page.getByRole('dialog', { name: '移动设备' })
  const confirm = question.getByRole('button', { name: '确定' })
  await number.fill('20000001')
  await send.click()
  // The device may belong to another customer, so the app asks first.
  await question.getByText('确定要将设备20000001移到滨江').waitFor()
  await question.getByRole('button', { name: '取消' }).click()
  expect(requestsTo(app, 'joinproject')).toEqual([])
  await send.click()
  sandbox.next('joinproject', { drop: true })
  await confirm.click()
  await app.toast('没有收到回复，操作可能已完成')
  await send.click()
  // A double tap must send a single request. Together with the one whose response was lost, that
  // makes the two joins in the log below.
  await confirm.dblclick()
  await app.toast('切换成功~')
  // The operator can type the next number while this device reboots.
  await expect.poll(() => number.inputValue()).toBe('')
  await number.tap()
  await page.keyboard.type('2')
  await app.toast('重启成功~')
  // The field was cleared before the reboot finished. The later success message must not clear it
  // again, or the digit typed meanwhile would be lost.
  expect(await number.inputValue()).toBe('2')
  const device = { device_id: '20000001', force: '1' }
  const join = { ...device, app_id: sandbox.calls.at(-1)!.project }
  expect(requestsTo(app, 'joinproject', 'rebootdevice')).toEqual([join, join, device])
})

test("the text for a device's QR code is sent once, and then only this page closes", async ({ app }) => {
  const { page, sandbox } = app
  const [pathBelow, path] = ['/pages/EmptyRoom/EmptyRoom', '/pages/IssueQCode/IssueQCode?deviceId=20000001']
  await open(app, pathBelow)
  await page.getByRole('heading', { name: '空房间' }).waitFor()
  // The page is opened twice in this test, and each visit needs its own reply about the device.
  for (let i = 0; i < 2; i++) sandbox.next('getdevicebyid', { data: { device_id: 20000001 } })
  await app.open(path)
  const send = page.getByRole('button', { name: '确定' })
  await page.getByRole('radio', { name: '合作平台甲' }).click()
  await send.dblclick()
  await page.waitForURL('**/#' + pathBelow)

  await app.open(path)
  await page.getByRole('tab', { name: '我要输入' }).click()
  await page.getByLabel('二维码内容').fill('字'.repeat(63))
  await send.click()
  await app.toast('设置二维码最大长度超限，不能直接提交')
  await page.getByLabel('二维码内容').fill(' ~~~???浴室')
  // If the operator goes back before the page closes by itself, the page below must stay open.
  const { until, release } = holdResponse()
  sandbox.next('setqrcode', { until })
  await send.dblclick()
  await page.goBack()
  release()
  await app.toast('修改成功~')
  // Gives a delayed closing of the page time to happen. Checking at once would pass even if it
  // closed the page below a moment later.
  await page.waitForTimeout(700)
  await page.waitForURL('**/#' + pathBelow)
  const texts = requestsTo(app, 'setqrcode').map(({ text }) => text)
  // The typed text is sent as Base64 of its UTF-8 bytes, in the URL form. The tildes and question
  // marks produce the two characters that differ there, "-" and "_" in place of "+" and "/", while
  // the padding with "=" is kept.
  expect(texts).toEqual(['IA==', 'IH5-fj8_P-a1tOWupA=='])
})
