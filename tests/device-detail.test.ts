/*
 * Operates on single devices through their page, and checks what is sent and what the list behind
 * it shows afterwards. A test reaches the page through openThird, which taps a card in the list,
 * or directly by its address, and then picks an operation with choose. The objects from devicesOf
 * are the sandbox's own records, so changing one imitates another user of the device. Responses
 * queued with sandbox.next go to the next request of that key, so the tests wait for earlier
 * requests before they queue or trigger more.
 */
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { devicesOf } from '../sandbox/features/devices'
import { requestsTo, test, type App } from './app'

const DETAIL = '/pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail'

const cards = ({ page }: App) => page.locator('.alarm-item')
/**
 * A page below another one stays in the document, marked as covered. Without the exclusion, this
 * could match a page that the operator doesn't see.
 */
const detail = ({ page }: App) => page.locator('.open-page:not(.covered)', { hasText: '设备详情' })

/** Opens the list of devices, and the third one in it. */
async function openThird(app: App, phone?: string) {
  await app.enter('东湖校区浴室', phone)
  await app.open('/pages/DeviceAdmin/DeviceAdmin')
  const card = cards(app).nth(2)
  // The first run of eight digits on the card is the device number. It is a string here, while the
  // sandbox records hold numbers.
  const [device_id] = (await card.textContent())!.match(/\d{8}/)!
  await card.click()
  await detail(app).getByText(device_id, { exact: true }).waitFor()
  return device_id
}

/**
 * Returns right after the tap, without waiting for an outcome. The caller looks for the toast, the
 * question or the request that should follow.
 */
async function choose(app: App, operation: string) {
  await app.page.getByRole('button', { name: '设备操作' }).click()
  await app.page.getByRole('dialog', { name: '设备操作' }).getByRole('button', { name: operation }).click()
}

test('a device keeps its place in the list when its maintenance starts and ends', async ({ app }) => {
  const { page, sandbox } = app
  const device_id = await openThird(app)
  expect(requestsTo(app, 'getdevicebyid')).toEqual([{ id: device_id }])
  const tags = detail(app).locator('.device-tags')
  // Remembered so that the tags can be compared once the maintenance is cancelled.
  const before = await tags.innerText()

  // The operation succeeds, but the device can't be reloaded. The page must still report the success.
  sandbox.next('getdevicebyid', { drop: true })
  await choose(app, '设备维护')
  await app.toast('设置成功~')
  await page.getByRole('button', { name: '数据未更新' }).click()
  await tags.getByText('维护').waitFor()
  await page.goBack()
  // The locator names a position and not a device, so finding the tag here shows that the device
  // is still third.
  const card = cards(app).nth(2)
  await card.getByText('维护').waitFor()

  await card.click()
  await choose(app, '取消维护')
  await app.toast('设置成功，设备已恢复')
  await expect.poll(() => tags.innerText()).toBe(before)
  await page.goBack()
  await expect.poll(() => card.textContent()).toContain(device_id)
  expect(await card.getByText('维护').count()).toBe(0)
  // Both requests carry the same end time. Only `act` distinguishes the cancellation from the
  // start.
  expect(requestsTo(app, 'deviceMaintain')).toEqual([
    { device_ids: device_id, normal_time: '2099-01-01 00:00:00' },
    { device_ids: device_id, normal_time: '2099-01-01 00:00:00', act: 'cancel' },
  ])
})

test('a device is back in the list of a state if the operator undoes the change that removed it', async ({
  app,
}) => {
  const { page } = app
  await app.enter('东湖校区浴室')
  await app.open('/pages/DeviceAdmin/DeviceAdmin')
  await page.getByRole('tab', { name: '维护' }).click()
  // The tab 维护 lists the devices whose status is 6.
  const { device_id } = devicesOf(app.project('东湖校区浴室')).find(({ status }) => status === 6)!
  const card = cards(app).filter({ hasText: String(device_id) })
  await card.click()
  await choose(app, '取消维护')
  await app.toast('设置成功，设备已恢复')
  // The list changes while the page of the device still covers it, so the operator can undo the
  // change from there.
  await expect.poll(() => card.count()).toBe(0)
  await choose(app, '设备维护')
  await app.toast('设置成功~')
  await page.goBack()
  await card.waitFor()
})

test('after a broken connection, the page of a device stays open, and can load it', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('东湖校区浴室')
  const [{ device_id }] = devicesOf(app.project('东湖校区浴室'))
  sandbox.next('getdevicebyid', { drop: true })
  await app.open(`${DETAIL}?id=${device_id}`)
  await detail(app).getByText('网络错误').waitFor()
  // If there were no such device, the page would close after half a second.
  await page.waitForTimeout(1000)
  await detail(app).getByRole('button', { name: '重新加载' }).click()
  await detail(app).getByText(String(device_id), { exact: true }).waitFor()
})

test('after an operation, the list shows the same state of the device as its page', async ({ app }) => {
  const { page, sandbox } = app
  // The queued responses need the number, not the string from the card.
  const device_id = Number(await openThird(app))
  const card = cards(app).nth(2)
  const loadCount = () => requestsTo(app, 'getdevicebyid').length
  for (const [operation, state, ...responses] of [
    // First, the device has gone offline during its maintenance. Then it is free, but somebody else uses it right after
    // the reset.
    ['取消维护', '离线', { status: 3, consume_status: 1 }],
    ['设备复位', '运行', { status: 0, consume_status: 1 }, { status: 0, consume_status: 2 }],
  ] as const) {
    // Cancelling the maintenance loads the device once, afterwards. The reset loads it twice: the
    // first response says that it is free, so no question appears, and the second one already
    // shows it in use.
    for (const fields of responses) sandbox.next('getdevicebyid', { data: { device_id, ...fields } })
    await choose(app, operation)
    await detail(app).getByText(state, { exact: true }).waitFor()
    await page.goBack()
    await card.getByText(state, { exact: true }).waitFor()
    const before = loadCount()
    await card.click()
    // Wait for the request of the page: the next response is meant for the operation.
    await expect.poll(loadCount).toBe(before + 1)
    await detail(app).waitFor()
  }
  // The list was loaded once, at the start. Its cards have been updated from what the page of the
  // device loaded.
  expect(requestsTo(app, 'getdevicelist')).toHaveLength(1)

  // The list must also be right if the operator leaves the page before the response arrives.
  const { until, release } = holdResponse()
  sandbox.next('devicereset', { until })
  await choose(app, '设备复位')
  // One reset was sent in the loop above, and this is the second. Leaving before it is sent would
  // cancel it, as the next part shows.
  await expect.poll(() => requestsTo(app, 'devicereset')).toHaveLength(2)
  await page.goBack()
  release()
  await card.getByText('空闲', { exact: true }).waitFor()

  // The app first checks whether somebody is using the device. If the operator leaves meanwhile, nothing is sent.
  await card.click()
  await detail(app).getByText('空闲', { exact: true }).waitFor()
  const statusResponse = holdResponse()
  sandbox.next('getdevicebyid', { until: statusResponse.until })
  const before = loadCount()
  await choose(app, '设备复位')
  await expect.poll(loadCount).toBe(before + 1)
  await page.goBack()
  // The page must be gone before the check is answered, or the app could still go on with the
  // reset.
  await detail(app).waitFor({ state: 'detached' })
  statusResponse.release()
  await app.toast('已取消，没有提交')
  expect(requestsTo(app, 'devicereset')).toHaveLength(2)
})

test('resetting or rebooting a device needs a confirmation, unless the device is free', async ({ app }) => {
  const { page, sandbox } = app
  // With the clock in the hands of the test, the app's time limit can pass without a real wait.
  const clock = await app.takeClock()
  const id = await openThird(app)
  const device = devicesOf(app.project('东湖校区浴室')).find(({ device_id }) => `${device_id}` === id)!
  const question = page.getByRole('dialog', { name: '提示' })
  const answer = (name: string) => question.getByRole('button', { name })
  const tags = detail(app).locator('.device-tags')
  const reopenDevice = async (state: 1 | 2) => {
    // The sandbox answers from this object, so the page shows the new state when it is opened
    // again. 1 is free and 2 is in use.
    Object.assign(device, { status: 0, consume_status: state })
    await page.goBack()
    await cards(app).nth(2).click()
    await tags.getByText(state === 1 ? '空闲' : '运行').waitFor()
  }
  const loadCount = () => requestsTo(app, 'getdevicebyid').length
  const { until, release } = holdResponse()
  // The two faults are the ways in which the check can fail: for the reset the response doesn't
  // come in time, and for the reboot the connection breaks.
  for (const [operation, key, text, successText, fault] of [
    ['设备复位', 'devicereset', '确定将该设备复位吗?', '复位成功', { until }],
    ['重启设备', 'rebootdevice', '确定将该设备重启吗?', '重启成功', { drop: true }],
  ] as const) {
    // Somebody starts to use the device after the page was loaded.
    await reopenDevice(1)
    // The page still shows the device as free. Only the check before the operation can notice the
    // change.
    device.consume_status = 2
    await choose(app, operation)
    await question.getByText(text + id).waitFor()
    await answer('取消').click()
    // The result of the check also reaches the page, even though the operation was cancelled.
    await tags.getByText('运行').waitFor()

    // The app can't find out whether the device is still free, so it asks.
    await reopenDevice(1)
    const before = loadCount()
    sandbox.next('getdevicebyid', fault)
    await choose(app, operation)
    await expect.poll(loadCount).toBe(before + 1)
    // The held response would keep the app waiting. Five seconds are enough for it to give up and
    // ask.
    await clock.fastForward(5000)
    await question.getByText(text + id).waitFor()
    // Neither the cancelled attempt nor the open question may have sent the operation.
    expect(requestsTo(app, key)).toEqual([])
    await answer('确认').dblclick()
    await app.toast(successText)
    await question.waitFor({ state: 'hidden' })
    expect(requestsTo(app, key)).toHaveLength(1)
    release()

    await reopenDevice(1)
    await choose(app, operation)
    await expect.poll(() => requestsTo(app, key)).toHaveLength(2)
    // The request has been sent by now, so a question would have had to appear before it.
    expect(await question.isVisible()).toBe(false)
  }
})

test('a deleted device disappears from the list and from the totals', async ({ app }) => {
  const { page, sandbox } = app
  const device_id = await openThird(app)
  const total = async () => Number(await page.locator('strong.total').textContent())
  // An empty text would be read as 0, so wait until the total has loaded before remembering it.
  await expect.poll(total).toBeGreaterThan(0)
  const before = await total()
  const question = page.getByRole('dialog', { name: '提示' })
  await choose(app, '删除设备')
  await question.getByRole('button', { name: '取消' }).click()
  await choose(app, '删除设备')
  // The double click must lead to one request, and the cancelled attempt before it to none.
  await question.getByRole('button', { name: '确定' }).dblclick()
  await app.toast('删除成功')
  expect(requestsTo(app, 'editdevicestatus')).toEqual([{ device_id, status: '5' }])
  await expect.poll(total).toBe(before - 1)
  await page.getByText(device_id).waitFor({ state: 'detached' })

  // The address of the deleted device leads back to the list. If the operator has already gone back to the list, they
  // must not be sent back any further.
  const open = () => app.open(`${DETAIL}?data={"id":${device_id}}`)
  await open()
  await app.toast('设备不存在')
  await detail(app).waitFor({ state: 'detached' })
  const { until, release } = holdResponse()
  sandbox.next('getdevicebyid', { until })
  await open()
  await detail(app).waitFor()
  await page.goBack()
  release()
  // The page of a missing device closes after half a second. Waiting longer than that would reveal
  // a second step back, which would leave the list.
  await page.waitForTimeout(800)
  expect(await cards(app).first().isVisible()).toBe(true)
})

test("the available operations depend on the device and the operator's permissions", async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('东湖校区浴室', phones.maintainer)
  const sheet = page.getByRole('dialog', { name: '设备操作' })
  // Opens a device that exists only in the queued response, and returns the names of its
  // operations in the order of the sheet.
  const open = async (device: { device_id: number; device_type: unknown; net_type: unknown }) => {
    sandbox.next('getdevicebyid', { data: device })
    await app.open(`${DETAIL}?data={"id":${device.device_id}}`)
    await detail(app).getByText(String(device.device_id), { exact: true }).waitFor()
    await page.getByRole('button', { name: '设备操作' }).click()
    return (await sheet.getByRole('button').allInnerTexts()).map(text => text.trim())
  }
  const usualOperations =
    '下发费率 测试消费 删除设备 重启设备 设备维护 取消维护 设备复位 解除报警 设备及网关报表'.split(' ')
  // A water controller with Bluetooth, and a washing machine with a mobile network, whose codes are sent as strings
  expect(await open({ device_id: 7001, device_type: 0, net_type: 4 })).toEqual(usualOperations)
  expect(await page.getByRole('button', { name: '计量校准' }).count()).toBe(0)
  // The codes arrive as the strings "3" and "6" here, and as numbers further down. Both must be
  // recognised as the same kind of device.
  const washer = await open({ device_id: 7002, device_type: '3', net_type: '6' })
  expect(washer).toEqual(['解绑控制器', '切换项目', ...usualOperations, '设置二维码'])

  sandbox.next('queryDeviceRateById', { data: { price: 0.5, value: 10, charge_mode: 1 } })
  await sheet.getByRole('button', { name: '下发费率' }).click()
  const rate = page.getByRole('dialog', { name: '下发费率' })
  await rate.getByText('10升').waitFor()
  sandbox.next('sendToDeviceRateById', { data: true })
  await rate.getByRole('button', { name: '确定' }).click()
  await app.toast('下发成功~')
  expect(requestsTo(app, 'sendToDeviceRateById')).toEqual([{ device_id: '7002' }])

  // Only platform managers can move the device to another project, open its reports, or set its QR code.
  await app.enter('东湖校区浴室')
  // slice(0, -1) drops the last of the usual operations, the reports. The project and the QR code
  // are missing as well.
  expect(await open({ device_id: 7002, device_type: 3, net_type: 6 })).toEqual([
    '解绑控制器',
    ...usualOperations.slice(0, -1),
  ])
})

test('before a washing machine is unbound from its controller, a question names both', async ({ app }) => {
  const { page } = app
  const washer = devicesOf(app.project('东湖校区浴室')).find(({ device_type }) => device_type === 3)!
  // Gives the washing machine a controller, so that there is one to unbind.
  Object.assign(washer, { savedSettings: { control_device_id: '14191000' } })
  const device_id = String(washer.device_id)
  await app.enter('东湖校区浴室')
  await app.open(`${DETAIL}?data={"id":${device_id}}`)
  // The question is found by the number of the controller and then searched for that of the
  // device, so it has to contain both.
  const question = page.getByRole('dialog').filter({ hasText: '14191000' })
  await choose(app, '解绑控制器')
  await question.getByText(device_id).waitFor()
  await question.getByRole('button', { name: '取消' }).click()
  await question.waitFor({ state: 'hidden' })
  expect(requestsTo(app, 'unbindController')).toEqual([])
  await choose(app, '解绑控制器')
  await question.getByRole('button', { name: '确定' }).click()
  await app.toast('解绑成功~')
  expect(requestsTo(app, 'unbindController')).toEqual([{ device_id }])
})

test('a double tap on "设备操作" starts none of the operations that slide in under the finger', async ({
  app,
}) => {
  const { page, sandbox } = app
  await openThird(app)
  // The taps run inside the page, because separate calls from the test would be too slow to hit
  // the sheet while it moves.
  await page.getByRole('button', { name: '设备操作' }).evaluate(async (button: HTMLElement) => {
    // Use the normal speed of the animation. On a busy machine, the shortened one of the tests lets a tap through.
    document.adoptedStyleSheets = []
    // Measured before the first tap, since the sheet then slides over this place.
    const { left, width, top } = button.getBoundingClientRect()
    button.click()
    // For 450 ms, each frame taps whatever element is at that point at the moment.
    for (const end = performance.now() + 450; performance.now() < end;) {
      await new Promise(requestAnimationFrame)
      const target = document.elementFromPoint(left + width / 2, top + 9) as HTMLElement
      target.click()
    }
  })
  // hover() waits until the button has stopped moving and can be reached, so the sheet must have
  // opened and stayed open.
  await page.getByRole('dialog', { name: '设备操作' }).getByRole('button', { name: '重启设备' }).hover()
  const operations = [
    'rebootdevice',
    'deviceMaintain',
    'devicereset',
    'systemNotifyClose',
    'queryDeviceRateById',
  ]
  expect(sandbox.calls.filter(({ key }) => operations.includes(key))).toEqual([])
  // Deleting asks first, so a stray tap on it would show up as this question and not as a request.
  expect(await page.getByText('确定要删除此设备吗').isVisible()).toBe(false)
})

test("a device that was moved to another project doesn't offer any operations", async ({ app }) => {
  const { page, sandbox } = app
  await openThird(app)
  // This answers the check that precedes the reboot. The error ends the operation, so no reboot is
  // sent.
  sandbox.next('getdevicebyid', { error: '设备不存在' })
  await choose(app, '重启设备')
  await detail(app).getByText('设备不存在').waitFor()
  await page.getByRole('button', { name: '设备操作' }).waitFor({ state: 'detached' })
  expect(requestsTo(app, 'rebootdevice')).toEqual([])
})

test("without permission, a device can't be deleted", async ({ app }) => {
  const { page } = app
  await openThird(app, phones.inspector)
  // The operation is listed even without the permission. The refusal comes after the tap, in place
  // of the question.
  await choose(app, '删除设备')
  await app.toast('权限不足')
  expect(await page.getByText('确定要删除此设备吗').isVisible()).toBe(false)
})
