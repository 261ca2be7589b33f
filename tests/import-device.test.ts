import { toBuffer } from 'qrcode'
import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { devicesOf } from '../sandbox/features/devices'
import { test, type App } from './app'

/** The requests that change devices, in their order. */
const changeRequests = ({ sandbox }: App) =>
  sandbox.calls
    .filter(({ key }) => ['adddevice', 'joinproject', 'rebootdevice'].includes(key))
    .map(({ key, fields }) => ({ key, ...fields }) as { key: string; dev?: object })

async function openForm(app: App) {
  await app.enter('东湖校区浴室')
  await app.open('/pages/ImportDevice/ImportDevice')
}

/** Selects the first building, floor and room, a device type, and a group. */
async function choose({ page }: App, type: string, group: string) {
  const pick = async (field: string, choice: string) => {
    await page.getByRole('group', { name: field }).getByRole('button').click()
    await page.getByRole('dialog').getByRole('button', { name: choice }).click()
  }
  await pick('设备位置', '确认')
  await pick('设备类型', type)
  await pick('设备分组', group)
}

test('several devices are imported one after the other, each with the selections of the previous one', async ({
  app,
}) => {
  const { page, sandbox } = app
  const number = page.getByRole('textbox', { name: '设备编号', exact: true })
  const save = page.getByRole('button', { name: '确定' })
  const next = page.getByRole('button', { name: '继续导入' })
  await openForm(app)
  await choose(app, '洗衣机', '大容量洗衣')

  // Saving waits until the platform has returned the network of the device. Further taps must not send it again.
  sandbox.next('getDeviceInfoFromPm', { after: 500 })
  await number.tap()
  // The number was copied with spaces. If it was cut to eight characters, it would be another device.
  await page.keyboard.insertText(' 2000 0001')
  await save.dblclick()
  await save.evaluate((button: HTMLElement) => button.click())
  await next.click()
  const dev = {
    group_id: 1007,
    device_type: 3,
    port_count: 1,
    consume_mode: 1,
    net_type: 1,
    primary_consume_net_type: 0,
    building_id: expect.any(String),
    floor_id: expect.any(String),
    room_id: expect.any(String),
    description: '',
    imei: '',
    mult_port_mode: 0,
    device_id: '20000001',
  }
  expect(changeRequests(app)).toEqual([{ key: 'adddevice', tag: '0', dev }])

  // The number exists already, so it isn't sent again. Otherwise, after a lost response, the app would take the old
  // device for the new one, and change it.
  await number.fill('20000001')
  await save.click()
  await app.toast('设备编号已存在')
  await number.fill('20000003')
  await save.click()
  await next.click()
  expect(changeRequests(app).slice(1)).toEqual([
    { key: 'adddevice', tag: '0', dev: { ...changeRequests(app)[0].dev, device_id: '20000003' } },
  ])

  // The device is added, but the response is lost. It must not be rejected as a duplicate.
  sandbox.next('adddevice', { drop: 'done' })
  await number.fill('20000005')
  await save.click()
  await next.click()
  expect(changeRequests(app).slice(2)).toMatchObject([{ dev: { device_id: '20000005' } }])

  await page.goBack()
  await app.open('/pages/ImportDevice/ImportDevice')
  await page.getByRole('group', { name: '设备分组' }).getByText('大容量洗衣').waitFor()
  await page.getByRole('group', { name: '设备位置' }).getByText('1号楼/1层/101').waitFor()
})

test('a device with a mobile network joins the project and reboots, even if the app restarts in between', async ({
  app,
}) => {
  const { page, sandbox } = app
  const save = page.getByRole('main').getByRole('button', { name: '确定' })
  const add = async () => {
    await choose(app, '水控机', '淋浴标准')
    await page.getByRole('textbox', { name: '设备编号', exact: true }).fill('20000000')
    await save.click()
  }
  await openForm(app)
  sandbox.next('adddevice', { late: 300 })
  await add()
  await page.getByText('正在核对…').waitFor()
  await app.start('/pages/ImportDevice/ImportDevice')
  // The device was added, but hasn't joined the project yet. Each attempt continues where the connection was lost.
  sandbox.next('joinproject', { drop: true })
  await add()
  await app.toast('加入项目没有收到回复，请再次点击“确定”')
  await page.getByLabel('设备名称').fill('东门淋浴')
  await save.click()
  await page.getByText('设备20000000已添加').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  // A tap between the steps must not save the device again.
  await app.toast('编辑成功')
  await save.evaluate((button: HTMLElement) => button.click())
  // The device was added a while ago, so a resident may already be using it.
  const device = devicesOf(app.project('东湖校区浴室')).find(({ device_id }) => device_id === 20000000)!
  device.consume_status = 2
  const question = page.getByRole('dialog').filter({ hasText: '设备20000000可能正在使用' })
  await question.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '设备测试' }).click()
  await page.waitForURL(/DeviceTest\?deviceId=20000000$/)
  const app_id = sandbox.calls.find(({ key }) => key === 'adddevice')!.project
  const join = { key: 'joinproject', device_id: '20000000', app_id, force: '0' }
  const [{ dev }, ...laterRequests] = changeRequests(app)
  // Fields that are only for new devices aren't sent again.
  const { net_type, imei, ...settings } = dev as Record<string, unknown>
  expect([net_type, imei]).toEqual([6, ''])
  expect(laterRequests).toEqual([
    join,
    { key: 'adddevice', tag: '1', dev: { ...settings, device_name: '东门淋浴' } },
    join,
    { key: 'rebootdevice', device_id: '20000000', force: '0', reconnect: '1' },
  ])
})

test("leaving the page while the device's network is being loaded cancels the import", async ({ app }) => {
  const { page, sandbox } = app
  const { until, release } = holdResponse()
  sandbox.next('getDeviceInfoFromPm', { until })
  await openForm(app)
  await choose(app, '洗衣机', '大容量洗衣')
  await page.getByRole('textbox', { name: '设备编号', exact: true }).fill('20000001')
  await page.getByRole('button', { name: '确定' }).click()
  await page.goBack()
  await page.getByText('设备总览').waitFor()
  release()
  await app.toast('已取消，没有提交')
  expect(changeRequests(app)).toEqual([])
})

test('a device can be imported without the permission to reboot it', async ({ app }) => {
  const { page, sandbox } = app
  const codes = [20, 21, 22, 60].map(code => ({ code }))
  for (let i = 0; i < 2; i++) sandbox.next('userinfo', { data: { id: 'x', permissions: codes } })
  await openForm(app)
  await choose(app, '水控机', '淋浴标准')
  await page.getByRole('textbox', { name: '设备编号', exact: true }).fill('20000000')
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '继续导入' }).click()
  expect(changeRequests(app).map(({ key }) => key)).toEqual(['adddevice', 'joinproject'])
})

test('a scanned device never gets the IMEI of the previous one, and the next one can be scanned directly', async ({
  app,
}) => {
  const { page } = app
  const uploadCode = async (code: string) => {
    const buffer = await toBuffer(code)
    await page.getByLabel('相册').setInputFiles({ name: 'code.png', mimeType: 'image/png', buffer })
  }
  const scan = async (code: string) => {
    await page.getByRole('button', { name: '扫描设备编号' }).click()
    await uploadCode(code)
  }
  await openForm(app)
  await choose(app, '洗衣机', '洗衣标准')
  await scan('https://device.test/?d=20000001&p=2')
  const imei = page.getByRole('textbox', { name: 'IMEI号', exact: true })
  await imei.fill('860000000000001')
  await page.getByRole('textbox', { name: '设备编号', exact: true }).fill('20000009')
  await imei.waitFor({ state: 'detached' })
  await scan('https://device.test/#20000003')
  await page.getByRole('group', { name: '网络类型' }).getByText('无线433联网').waitFor()
  expect(await imei.isVisible()).toBe(false)
  await page.getByText('控制器设备号').first().click()
  await page.getByLabel('控制器设备号', { exact: true }).fill('20000007')
  await page.getByRole('button', { name: '确定' }).click()
  // Each further device takes a scan and two taps.
  await page.getByRole('button', { name: '继续导入' }).click()
  await uploadCode('https://device.test/#20000011')
  await page.getByRole('button', { name: '确定' }).click()
  await page.getByRole('button', { name: '继续导入' }).waitFor()
  const importedDevices = [{ dev: { device_id: '20000003', imei: '' } }, { dev: { device_id: '20000011' } }]
  expect(changeRequests(app)).toMatchObject(importedDevices)
  // The controller belongs to the first device only.
  expect(changeRequests(app)[1].dev).not.toHaveProperty('control_device_id')
})
