/*
 * Opens a device from the list in the app and operates it in the dashboard, which runs in an
 * iframe. The tests follow a change in both directions: the device page must show the server's
 * answer, and the list below must match it after going back. openThird prepares the state and has
 * to run first, then choose starts an operation and leaves any confirmation to the test. The local
 * toast looks inside the iframe, while app.toast is used for results that appear after the device
 * page has closed.
 */
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { devicesOf } from '../sandbox/features/devices'
import { requestsTo, test, type App } from './app'

const PROJECT = '东湖校区浴室'

/**
 * Pages below the top one stay in the document, so their cards have to be left out. Otherwise
 * nth(2) could count cards of another page.
 */
const cards = ({ page }: App) => page.locator('.open-page:not(.covered)').getByRole('article')
const dashboard = ({ page }: App) => page.frameLocator('iframe').last()
const sheet = (app: App) => dashboard(app).getByRole('dialog', { name: '设备操作' })
const toast = (app: App, text: string) =>
  dashboard(app).getByRole('alert').filter({ hasText: text }).waitFor()

/** Opens the list of washing machines, and the third one in it. All devices are in use. */
async function openThird(app: App, phone?: string) {
  // This comes before signing in, so that the list and the device page load the state. The
  // confirmation before a reboot depends on it.
  for (const device of devicesOf(app.project(PROJECT))) device.consume_status = 2
  await app.enter(PROJECT, phone)
  await app.open('/pages/DeviceManage/DeviceList/DeviceList?deviceType=3')
  const card = cards(app).nth(2)
  // The eight digits in the card are the device number. It stays a string, as the requests contain
  // it in that form.
  const [device_id] = (await card.textContent())!.match(/\d{8}/)!
  await card.click()
  await dashboard(app).getByText('设备编号：').waitFor()
  return device_id
}

async function choose(app: App, operation: string) {
  await dashboard(app).getByRole('button', { name: '设备操作' }).click()
  await sheet(app).getByRole('button', { name: operation }).click()
}

test('a device is put into maintenance and rebooted, and the list shows it without losing its place', async ({
  app,
}) => {
  const { page, sandbox } = app
  const device_id = await openThird(app)
  await choose(app, '设备维护')
  await toast(app, '设置成功~')
  await dashboard(app).getByText('维护', { exact: true }).waitFor()
  // Somebody is using the device, so the reboot has to be confirmed.
  await choose(app, '重启设备')
  await dashboard(app).getByRole('button', { name: '确认' }).click()
  await toast(app, '重启成功')
  await page.goBack()
  const card = cards(app).nth(2)
  await card.getByText('维护').waitFor()
  expect(await card.textContent()).toContain(device_id)
  // A single request means that the card was updated in place. Loading the list again could lose
  // the position.
  expect(requestsTo(app, 'getdevicelist')).toHaveLength(1)
  expect(requestsTo(app, 'deviceMaintain')).toEqual([
    { device_ids: device_id, normal_time: '2099-01-01 00:00:00' },
  ])
  expect(requestsTo(app, 'rebootdevice')).toEqual([{ device_id, force: '0', reconnect: '0' }])

  // The operator leaves before the response arrives, and is still told the result.
  await card.click()
  const { until, release } = holdResponse()
  sandbox.next('deviceMaintain', { until })
  await choose(app, '取消维护')
  // The request must be on its way before the page is left. Otherwise going back could prevent it
  // from being sent at all.
  await expect.poll(() => requestsTo(app, 'deviceMaintain')).toHaveLength(2)
  await page.goBack()
  release()
  await app.toast('操作成功')
  await card.getByText('维护').waitFor({ state: 'detached' })
})

test('a device is only removed from the list after the server has deleted it', async ({ app }) => {
  const { page, sandbox } = app
  const device_id = await openThird(app)
  const question = dashboard(app).getByRole('dialog', { name: '提示' })
  const confirm = question.getByRole('button', { name: '确定' })
  const loadCount = () => requestsTo(app, 'getdevicebyid').length
  await choose(app, '删除设备')
  sandbox.next('editdevicestatus', { error: '设备正在使用' })
  await confirm.click()
  await toast(app, '设备正在使用')
  // After a rejection the question stays open with the device number, so the same button can be
  // tapped again.
  expect(await question.getByText(device_id).isVisible()).toBe(true)
  await confirm.click()
  await app.toast('删除成功')
  await page.getByText(device_id).waitFor({ state: 'detached' })
  expect(requestsTo(app, 'editdevicestatus')).toMatchObject([{ device_id }, { device_id }])

  // The next device is deleted late, and the response is lost. The second attempt finds that the device doesn't exist
  // any more.
  const nextDeviceId = (await cards(app).nth(2).textContent())!.match(/\d{8}/)![0]
  await cards(app).nth(2).click()
  const { until, release } = holdResponse()
  sandbox.next('editdevicestatus', { late: until })
  await choose(app, '删除设备')
  // Taken before confirming, because an unknown result makes the page load the device once more.
  const before = loadCount()
  await confirm.click()
  await toast(app, '结果未知')
  await expect.poll(loadCount).toBe(before + 1)
  release()
  // Two requests belong to the first device, so the delayed one is the third. The deletion is
  // released only after the reload, which therefore still finds the device.
  await expect.poll(() => requestsTo(app, 'editdevicestatus').length).toBe(3)
  await choose(app, '删除设备')
  await confirm.click()
  // An error that says the device doesn't exist counts as deleted for the list, so the card
  // disappears too.
  await toast(app, '设备不存在')
  await page.getByText(nextDeviceId).waitFor({ state: 'detached' })
})

test('after a lost response, the device reloads and shows whether the change was made', async ({ app }) => {
  await openThird(app)
  // With 'done', the server carries out the change and only the response is lost. The reload
  // therefore finds the device in maintenance.
  app.sandbox.next('deviceMaintain', { drop: 'done' })
  await choose(app, '设备维护')
  await toast(app, '结果未知，请刷新查看')
  await dashboard(app).getByText('维护', { exact: true }).waitFor()
})

test('a rate has to load before it can be sent, and the device has to confirm it', async ({ app }) => {
  const { sandbox } = app
  await openThird(app)
  const question = dashboard(app).getByRole('dialog', { name: '下发费率' })
  sandbox.next('queryDeviceRateById', { error: 'error_rate_not_exists' })
  await choose(app, '下发费率')
  await dashboard(app).getByRole('alert').waitFor()
  expect(await question.isVisible()).toBe(false)

  await choose(app, '下发费率')
  await question.getByRole('checkbox', { name: '使用校准后费率' }).click()
  // This answer reports no error, but a DeviceId of 0 means that the device didn't confirm. The
  // question stays open with its checkbox ticked, so both requests carry '1'.
  sandbox.next('sendToDeviceRateById', { data: { DeviceId: 0 } })
  await question.getByRole('button', { name: '确定' }).click()
  await toast(app, '下发失败')
  await question.getByRole('button', { name: '确定' }).click()
  await toast(app, '下发成功')
  expect(requestsTo(app, 'sendToDeviceRateById')).toMatchObject([
    { use_fixed_unitvalue: '1' },
    { use_fixed_unitvalue: '1' },
  ])
})

test('without permission, deleting a device is rejected before the app asks to confirm', async ({ app }) => {
  await openThird(app, phones.inspector)
  await dashboard(app).getByRole('button', { name: '编辑设备' }).click()
  await app.toast('权限不足')
  await choose(app, '删除设备')
  await toast(app, '权限不足')
  // The rejection leaves the sheet open, so another operation can be chosen directly.
  expect(await sheet(app).isVisible()).toBe(true)
  expect(await dashboard(app).getByText('确定要删除此设备吗').isVisible()).toBe(false)
})

test('a washing machine links to its controllers, which can be rebooted separately', async ({ app }) => {
  const { page, sandbox } = app
  const device_id = await openThird(app)
  const [washer, controller] = [Number(device_id), Number(device_id) + 1]
  // The linked numbers arrive as one string separated by commas, and each test run uses the number
  // after the washer's as the controller. The answer applies to the next load, so the device is
  // left and opened again.
  sandbox.next('getdevicebyid', {
    data: { device_id: washer, device_type: 3, src_device_ids: `7,${controller}` },
  })
  await page.goBack()
  await cards(app).nth(2).click()
  await dashboard(app)
    .getByRole('button', { name: String(controller) })
    .click()
  await expect.poll(() => requestsTo(app, 'getdevicebyid').at(-1)).toEqual({ id: String(controller) })
  await choose(app, '重启设备')
  await dashboard(app).getByRole('dialog', { name: '提示' }).getByText(String(controller)).waitFor()
  await dashboard(app).getByRole('button', { name: '确认' }).click()
  await toast(app, '重启成功')
  // The array must match in length, so this also proves that the washing machine itself was not
  // rebooted.
  expect(requestsTo(app, 'rebootdevice')).toMatchObject([{ device_id: String(controller) }])
  await page.goBack()
  await dashboard(app).getByText('控制器设备号：').first().waitFor()
})
