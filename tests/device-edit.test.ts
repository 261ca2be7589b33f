import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { devicesOf } from '../sandbox/features/devices'
import { requestsTo, test, type App } from './app'

/** The requests that change devices, in their order. */
const changeRequests = ({ sandbox }: App) =>
  sandbox.calls
    .filter(({ key }) => ['adddevice', 'joinproject', 'rebootdevice'].includes(key))
    .map(({ key, fields }) => ({ key, ...fields }))

const openForm = (app: App, device: object) => {
  const query = new URLSearchParams({ device_info: JSON.stringify(device) })
  return app.open('/pages/DeviceAdmin/DeviceInfoEdit/DeviceInfoEdit?' + query)
}

test("changing a device's name keeps all its other settings, and is sent only once", async ({ app }) => {
  const { page, sandbox } = app
  // The operator may see and edit devices, but not see device groups.
  sandbox.next('userinfo', { data: { id: 'x', permissions: [{ code: 20 }, { code: 23 }] } })
  await app.enter('东湖校区浴室')
  await app.open('/pages/CommonEmpty/CommonEmpty')

  // The form can't offer this type, group and place, nor these ports. They must be kept.
  const settings = {
    device_id: 20000001,
    device_type: 6,
    group_id: 4711,
    port_count: 4,
    consume_mode: 2,
    primary_consume_net_type: 6,
    building_id: 'former',
    floor_id: '',
    room_id: '',
    description: '',
  }
  const names = { device_name: '转账', group_name: '旧分组', building_name: '旧楼' }
  const record = { ...settings, ...names, net_type: 1, unit_value: '' }
  sandbox.next('getdevicebyid', { data: record })
  await openForm(app, { deviceId: 20000001, deviceName: '开水', 设备类型: '开水机', 设备分组: '开水标准' })
  for (const text of ['旧楼', '转账机', '旧分组', '移动网络4G'])
    await page.getByRole('button', { name: text }).waitFor()
  await page.getByRole('button', { name: '旧分组' }).click()
  await app.toast('暂无设备分组')
  await page.getByLabel('设备名称').fill('一楼转账')

  // A colleague has moved the device to another group meanwhile. The form shows the new group, and keeps it.
  const save = page.getByRole('button', { name: '确定' })
  const movedRecord = { ...record, group_id: 4712, group_name: '新分组' }
  for (const _ of [1, 2]) sandbox.next('getdevicebyid', { data: movedRecord })
  await save.click()
  await app.toast('分组、端口或模式刚被修改，请核对后再保存')
  await page.getByRole('button', { name: '新分组' }).waitFor()
  expect(changeRequests(app)).toEqual([])
  sandbox.next('adddevice', { data: true, after: 200 })
  await save.dblclick()
  await app.toast('编辑成功')
  // Tap again, in case the button still exists.
  await save.evaluateAll((buttons: HTMLElement[]) => buttons.forEach(button => button.click()))
  await page.waitForURL(/CommonEmpty/)
  const dev = {
    ...settings,
    group_id: 4712,
    device_id: '20000001',
    device_name: '一楼转账',
    mult_port_mode: 1,
  }
  expect(changeRequests(app)).toEqual([{ key: 'adddevice', tag: '1', dev }])

  // A washing machine keeps its controllers and its group, although this record has no id of the group, only its name.
  const washerFields = {
    device_type: 3,
    group_id: undefined,
    group_name: '洗衣标准',
    src_device_ids: '20000002,20000003',
  }
  for (const _ of [1, 2, 3]) sandbox.next('getdevicebyid', { data: { ...record, ...washerFields } })
  sandbox.next('listdevicegroup', { drop: true })
  await openForm(app, { deviceId: 20000001 })
  await page.getByRole('button', { name: '重新加载' }).click()
  sandbox.next('adddevice', { data: true })
  await save.click()
  await page.waitForURL(/CommonEmpty/)
  expect(changeRequests(app)[1]).toMatchObject({
    dev: { group_id: 1006, control_device_id: '20000002,20000003' },
  })
})

test('changing the type resets the settings; a device on a mobile network rejoins and reboots after saving', async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter('东湖校区浴室')
  // A boiling-water machine with two ports, which several people can use at the same time.
  await openForm(app, { deviceId: 12800002 })
  await page.getByRole('radio', { name: '多人', checked: true }).waitFor()
  // The device groups load late. Their picker must not open above another one that was opened meanwhile.
  const { until, release } = holdResponse()
  sandbox.next('listdevicegroup', { until })
  await page.getByRole('group', { name: '设备分组' }).getByRole('button').click()
  await page.getByRole('button', { name: '自动' }).click()
  release()
  await page.getByRole('status').waitFor({ state: 'detached' })
  await page.getByRole('dialog').getByRole('button', { name: '自动' }).click()

  const pick = async (currentOption: string, option: string) => {
    await page.getByRole('button', { name: currentOption }).click()
    await page.getByRole('dialog').getByRole('button', { name: option }).click()
  }
  await pick('开水机', '管线机')
  const save = page.getByRole('button', { name: '确定' })
  await save.click()
  await app.toast('请选择设备分组')
  await pick('请选择', '管线机标准')

  sandbox.next('joinproject', { error: '设备忙' })
  await save.click()
  await app.toast('设备忙')
  await save.click()
  await app.toast('重启成功~')
  await page.getByRole('heading', { name: '编辑设备信息' }).waitFor({ state: 'detached' })
  const [edit, join, ...laterRequests] = changeRequests(app)
  expect(edit).toMatchObject({ dev: { device_type: 4, port_count: 1, consume_mode: 1, mult_port_mode: 0 } })
  expect(join).toMatchObject({ key: 'joinproject', device_id: '12800002', force: '0' })
  const reboot = { key: 'rebootdevice', device_id: '12800002', force: '0', reconnect: '1' }
  expect(laterRequests).toEqual([edit, join, reboot])
})

test('if a device may be in use, it only reboots after saving if the operator confirms', async ({ app }) => {
  const { page, sandbox } = app
  const clock = await app.takeClock()
  await app.enter('东湖校区浴室')
  await app.open('/pages/CommonEmpty/CommonEmpty')
  const device = devicesOf(app.project('东湖校区浴室')).find(({ device_id }) => device_id === 12800002)!
  const question = page.getByRole('dialog').filter({ hasText: '12800002可能正在使用' })
  const answer = (name: string) => question.getByRole('button', { name }).click()
  /** Saves the device while it is free. Returns a function that lets it join its project. */
  async function save(remark: string) {
    device.consume_status = 1
    await openForm(app, { deviceId: 12800002 })
    await page.getByLabel('备注').fill(remark)
    const { until, release } = holdResponse()
    sandbox.next('joinproject', { until })
    const before = requestsTo(app, 'joinproject').length
    await page.getByRole('button', { name: '确定' }).click()
    await expect.poll(() => requestsTo(app, 'joinproject').length).toBe(before + 1)
    return release
  }

  const join = await save('靠窗')
  // Somebody has started to use the device meanwhile.
  device.consume_status = 2
  join()
  await answer('取消')
  await app.toast('设备12800002已保存，还需重启')
  await page.waitForURL(/CommonEmpty/)
  expect(device.savedSettings?.description).toBe('靠窗')

  // The app can't find out whether the device is free, and the operator has left the page.
  const joinAgain = await save('靠门')
  const { until, release } = holdResponse()
  sandbox.next('getdevicebyid', { until })
  const loadCount = () => requestsTo(app, 'getdevicebyid').length
  const before = loadCount()
  joinAgain()
  await expect.poll(loadCount).toBe(before + 1)
  await page.goBack()
  await page.waitForURL(/CommonEmpty/)
  await clock.fastForward(5000)
  expect(requestsTo(app, 'rebootdevice')).toEqual([])
  await answer('确定')
  await app.toast('重启成功~')
  release()
  expect(requestsTo(app, 'rebootdevice')).toEqual([{ device_id: '12800002', force: '0', reconnect: '1' }])
})

test('an edited device rejoins its own project, even if the operator switches projects', async ({ app }) => {
  const { page } = app
  const clock = await app.takeClock()
  await app.enter('东湖校区浴室')
  await openForm(app, { deviceId: 12800002 })
  const save = page.getByRole('button', { name: '确定' })
  await save.waitFor()
  await clock.pauseAt(Date.now() + 60_000)
  await save.click()
  await app.toast('编辑成功')
  await app.open('/views/Login/CutProject/CutProject')
  await page.getByRole('button', { name: '南山职业技术学院' }).click()
  await page.getByRole('navigation').waitFor()
  await clock.runFor(2000)
  const { projectappid } = app.project('东湖校区浴室')
  await expect
    .poll(() => changeRequests(app))
    .toContainEqual(expect.objectContaining({ app_id: projectappid }))
})
