import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { rowOf } from '../sandbox/features/device-records'
import { testsOf } from '../sandbox/features/device-tests'
import { devicesOf, networkOf } from '../sandbox/features/devices'
import { requestsTo, test, type App } from './app'
import { addDevice } from './bluetooth'

const PROJECT = '南山职业技术学院'
const project = createProjects().find(({ projectname }) => projectname === PROJECT)!
const [freeShower, otherShower] = devicesOf(project).filter(
  device => device.device_type === 0 && networkOf(device.device_id) === 6 && device.consume_status === 1,
)
const dualNetworkShower = devicesOf(project).find(
  device => device.device_type === 0 && networkOf(device.device_id) === 80 && device.consume_status === 1,
)!
const twoPortDevice = devicesOf(project).find(
  device =>
    device.device_type === 2 &&
    device.consume_status === 1 &&
    [1, 6].includes(networkOf(device.device_id)) &&
    rowOf(project, device).port_count === 2,
)!

const button = ({ page }: App, name: string) => page.getByRole('button', { name, exact: true })
const numberField = ({ page }: App) => page.getByRole('textbox', { name: '当前设备' })

async function find(app: App, id: number) {
  await numberField(app).fill(String(id))
  await numberField(app).press('Enter')
}

test('a test over the network only starts the device that is shown on the screen', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  await app.open('/pages/DeviceTest/DeviceTest')
  await find(app, freeShower.device_id)
  await page.getByText('移动网络4G').first().waitFor()

  // While another device is loading, the previous one must not be started.
  const { until, release } = holdResponse()
  sandbox.next('getdevicebyid', { until })
  await find(app, otherShower.device_id)
  await button(app, '开始消费').click()
  await app.toast('正在查询设备，请稍候')
  release()
  await page.getByText('移动网络4G').first().waitFor()

  const amount = page.getByLabel('输入消费量')
  for (const [text, message] of [
    ['2.5', '消费量必须为正整数'],
    ['11', '计量模式单次最大消费量不能超过10升'],
  ]) {
    await amount.fill(text)
    await button(app, '开始消费').click()
    await app.toast(message)
  }
  await amount.fill('4')

  // The device has started, but the response is lost. The page says so, also after a restart, and asks before the
  // operator leaves.
  sandbox.next('createTestConsumeOrder', { drop: 'done' })
  await button(app, '开始消费').click()
  await app.toast('没有收到回复，设备可能已开启，请先结束')
  const { device_id } = otherShower
  // Wait until this page has loaded the device again: the next response is meant for the restarted app.
  await expect.poll(() => requestsTo(app, 'getdevicebyid').length).toBe(3)
  sandbox.next('getdevicebyid', { drop: true })
  await app.start(`/pages/DeviceTest/DeviceTest?deviceId=${device_id}`)
  // While the device isn't loaded, the page must not claim that there is nothing to end.
  await button(app, '重新加载').waitFor()
  await button(app, '结束消费').click()
  await app.toast('网络错误')
  await button(app, '重新加载').click()
  await page.getByText('移动网络4G').first().waitFor()
  // The note must be visible on a small phone, too.
  await page.setViewportSize({ width: 360, height: 640 })
  const note = page.getByText('上次开启没有收到回复')
  await expect.poll(async () => (await note.boundingBox())!.y).toBeLessThan(600)
  await button(app, '返回').click()
  await page.getByText('可稍后回到此页面结束').waitFor()
  await button(app, '取消').click()
  await button(app, '开始消费').click()
  await app.toast('请在设备上手动结束：设备繁忙')
  expect(requestsTo(app, 'createTestConsumeOrder')).toEqual([
    { device_id: `${device_id}`, consume_value: '120', charge_mode: '0', net_type: '6', send_to_device: '1' },
  ])
})

test('a test can be ended after a failed attempt, and a negative result needs at least one symptom', async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  await app.open(`/pages/DeviceTest/DeviceTest?deviceId=${freeShower.device_id}`)
  await page.getByText('移动网络4G').first().waitFor()
  await button(app, '结束消费').click()
  await app.toast('请先创建测试订单~')
  await button(app, '开始消费').dblclick()
  await button(app, '消费中...').waitFor()
  expect(requestsTo(app, 'createTestConsumeOrder')).toHaveLength(1)
  expect(await numberField(app).isDisabled()).toBe(true)

  sandbox.next('remoteEndConsumeOrder', { error: 'error_device_offline' })
  await button(app, '结束消费').click()
  await app.toast('所选设备不在线')
  // The server ends the test, but the response is lost. At the next attempt, the server says that the test is over.
  sandbox.next('remoteEndConsumeOrder', { drop: 'done' })
  await button(app, '结束消费').click()
  await app.toast('网络错误')
  await button(app, '结束消费').click()
  await app.toast('未找到测试订单，可能已在设备上结束')

  await page.getByRole('group', { name: '测试结果' }).getByRole('button').click()
  await button(app, '未通过').click()
  await button(app, '提交结果').click()
  await app.toast('请至少选择一项测试状况')
  await button(app, '水温异常').click()
  sandbox.next('addtestresult', { drop: 'done' })
  await button(app, '提交结果').click()
  await app.toast('提交成功')
  expect(requestsTo(app, 'addtestresult')).toMatchObject([
    { order: { deviceid: freeShower.device_id, testresult: 0, resultstatus: '["水温异常"]' } },
  ])

  // The operator leaves while the app is still checking the device. Nothing is running, so the app doesn't ask, and
  // must not start the test later.
  const { until, release } = holdResponse()
  sandbox.next('collectdevicestatus', { until })
  await button(app, '开始消费').click()
  await page.getByText('查询设备状态').waitFor()
  // The loading indicator only blocks taps for a while.
  await button(app, '结束消费').dispatchEvent('click')
  await app.toast('正在处理，请稍候')
  await page.goBack()
  await page.getByRole('heading', { name: '设备测试' }).waitFor({ state: 'hidden' })
  release()
  await page.getByText('查询设备状态').waitFor({ state: 'hidden' })
  await app.open(`/pages/DeviceTest/DeviceTest?deviceId=${freeShower.device_id}`)
  await page.getByText('移动网络4G').first().waitFor()
  expect(requestsTo(app, 'createTestConsumeOrder')).toHaveLength(1)

  // If the operator leaves during a start and comes back, the page shows the running test.
  const delayedStart = holdResponse()
  sandbox.next('createTestConsumeOrder', { until: delayedStart.until })
  await button(app, '开始消费').click()
  await expect.poll(() => requestsTo(app, 'createTestConsumeOrder').length).toBe(2)
  await page.goBack()
  await button(app, '确定').click({ timeout: 4000 })
  await page.getByRole('heading', { name: '设备测试' }).waitFor({ state: 'hidden' })
  await app.open(`/pages/DeviceTest/DeviceTest?deviceId=${freeShower.device_id}`)
  delayedStart.release()
  await button(app, '消费中...').waitFor()
})

test('ending a test waits for a start that may arrive late, even if the operator leaves', async ({ app }) => {
  const { page, sandbox } = app
  const { device_id } = freeShower
  const clock = await app.takeClock()
  await app.enter(PROJECT)
  await app.open(`/pages/DeviceTest/DeviceTest?deviceId=${device_id}`)
  await page.getByText('移动网络4G').first().waitFor()
  const { until, release } = holdResponse()
  sandbox.next('createTestConsumeOrder', { late: until })
  await button(app, '开始消费').click()
  await app.toast('没有收到回复，设备可能已开启，请先结束')
  await button(app, '结束消费').click()
  await page.getByText('开启指令可能晚到').waitFor()
  await button(app, '返回').dispatchEvent('click')
  await button(app, '确定').click()
  await page.getByRole('heading', { name: '设备测试' }).waitFor({ state: 'hidden' })
  await clock.runFor(15_000)
  release()
  await expect.poll(() => testsOf(app.project(PROJECT)).filter(({ result }) => !result).length).toBe(1)
  await clock.runFor(15_000)
  await app.toast(`设备${device_id}：请在设备上手动结束`)
  await app.open('/pages/DeviceTest/DeviceTest')
  await button(app, `${device_id}`).waitFor()
})

test('a test that was left running can be ended on every page that shows its device', async ({ app }) => {
  const { page, sandbox } = app
  const { device_id, place } = dualNetworkShower
  const TEST = `/pages/DeviceTest/DeviceTest?deviceId=${device_id}`
  const runningTests = () => testsOf(app.project(PROJECT)).filter(({ result }) => !result)
  async function startWithLostResponse() {
    await page.getByRole('group', { name: '网络类型' }).getByRole('button').click()
    await button(app, '蓝牙').click()
    sandbox.next('createTestConsumeOrder', { drop: 'done' })
    await button(app, '开始消费').click()
    await app.toast('没有收到回复，设备可能已开启')
    expect(runningTests()).toHaveLength(1)
  }
  await addDevice(page)
  await app.enter(PROJECT)
  await app.open(TEST)
  await startWithLostResponse()
  await app.start(TEST)
  await page.getByText('上次开启没有收到回复').waitFor()
  await button(app, '结束消费').click()
  await app.toast('结束成功')
  expect(runningTests()).toEqual([])

  await startWithLostResponse()
  for (const project of ['北辰师范大学', PROJECT]) {
    await app.open('/views/Login/CutProject/CutProject')
    await app.chooseProject(project)
  }
  // The page lists the devices with a running test, so the operator needn't remember the number.
  await app.open('/pages/DeviceTest/DeviceCalibration/DeviceCalibration')
  await button(app, `${device_id}`).click()
  await button(app, '结束消费').click()
  await app.toast('结束成功')
  expect(runningTests()).toEqual([])

  // A running calibration can be ended on the page for tests, too.
  await button(app, '开始校准').click()
  await button(app, '校准中...').waitFor()
  await app.start(TEST)
  await button(app, '校准中...').click()
  await app.toast('设备已经在校准中~')
  await button(app, '结束校准').click()
  await app.toast('结束成功')
  expect(runningTests()).toEqual([])

  await startWithLostResponse()
  await app.start('/pages/DeviceTest/DeviceTest')
  await page.getByRole('tab', { name: '批量测试' }).click()
  await page.getByRole('group', { name: '选择位置' }).getByRole('button').click()
  const places = page.getByRole('dialog', { name: '选择楼栋' })
  await places.getByText(place!.building.name, { exact: true }).click()
  await places.getByText('确认').click()
  const row = page.getByRole('listitem').filter({ hasText: `${device_id}(` })
  await row.getByRole('button', { name: '结束' }).click()
  await row.getByRole('button', { name: '测试' }).waitFor()
  expect(runningTests()).toEqual([])
})

test('after a Bluetooth connection was lost, a running test can still be ended', async ({ app }) => {
  const { page, sandbox } = app
  const device = await addDevice(page)
  await app.enter(PROJECT)
  await app.open(`/pages/DeviceTest/DeviceTest?deviceId=${dualNetworkShower.device_id}`)
  await page.getByRole('group', { name: '网络类型' }).getByRole('button').click()
  await button(app, '蓝牙').click()

  // The response to an order is lost. The order can be ended all the same, and the device is free for others.
  sandbox.next('createTestConsumeOrder', { drop: 'done' })
  await button(app, '开始消费').click()
  await app.toast('没有收到回复')
  expect(await device('isConnected')).toBe(false)
  await button(app, '开始消费').click()
  await app.toast('设备繁忙')
  await button(app, '结束消费').click()
  await app.toast('结束成功')

  await button(app, '开始消费').click()
  await button(app, '消费中...').waitFor()
  expect(await device('running')).toBe(true)

  await device('near = false')
  await button(app, '结束消费').click()
  await app.toast('连接失败')
  await button(app, '返回').click()
  await page.getByText('设备还在测试中').waitFor()
  await button(app, '取消').click()
  // The back key first closes what is open above the page.
  const tab = (name: string) => page.getByRole('tab', { name }).click()
  await tab('批量测试')
  await page.getByRole('group', { name: '选择位置' }).getByRole('button').click()
  const places = page.getByRole('dialog', { name: '选择楼栋' })
  await places.waitFor()
  await page.goBack()
  await places.waitFor({ state: 'hidden' })
  await tab('测试消费')

  await device('near = true')
  // If the handshake with the device fails halfway, it has to be repeated.
  sandbox.next('bleHeartSharkResponse', { drop: true })
  await button(app, '结束消费').click()
  await app.toast('请再次点击结束')
  sandbox.next('bleEndConsumeResponse', { drop: true })
  await button(app, '结束消费').click()
  await expect.poll(() => requestsTo(app, 'bleEndConsumeResponse').length).toBe(2)
  await app.toast('请再次点击结束')
  expect(await device('running')).toBe(false)
  // The device has stopped, but the server doesn't know it yet. It can be told even when the device is out of reach.
  await device('near = false')
  await button(app, '结束消费').click()
  await app.toast('结束成功')
  expect(requestsTo(app, 'createTestConsumeOrder').map(({ net_type }) => net_type)).toEqual(['4', '4', '4'])
})

test('a device with two ports is calibrated one port after the other', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  const { device_id } = twoPortDevice
  // This test isn't part of a calibration, so ending it doesn't ask for the amount of water.
  await app.open(`/pages/DeviceTest/DeviceTest?deviceId=${device_id}`)
  await page.getByText('开水机').waitFor()
  await button(app, '开始消费').click()
  await button(app, '消费中...').waitFor()
  await app.open(`/pages/DeviceTest/DeviceCalibration/DeviceCalibration?deviceId=${device_id}`)
  await page.getByRole('heading', { name: '计量校准' }).waitFor()
  await button(app, '结束消费').click()
  await app.toast('结束成功')

  async function measure(litres: string) {
    await button(app, '校准中...').waitFor()
    await button(app, '结束校准').click()
    await page.getByLabel('实际出水量').fill(litres)
    await button(app, '提交结果').click()
  }
  // The response with the counted pulses is lost, so the calibration has to be repeated.
  await button(app, '开始校准').click()
  await button(app, '校准中...').waitFor()
  sandbox.next('remoteEndConsumeOrder', { drop: 'done' })
  await button(app, '结束校准').click()
  await app.toast('网络错误')
  await button(app, '结束校准').click()
  await app.toast('请重新校准')
  // Wait for all requests for the device: each page has sent one when it opened, and one more followed after each of
  // the five steps.
  await expect.poll(() => requestsTo(app, 'getdevicebyid').length).toBe(7)

  // The device can't be reloaded in between. Its second port must be calibrated all the same.
  for (const error of ['server_error', 'server_error']) sandbox.next('getdevicebyid', { error })
  await button(app, '开始校准').click()
  await measure('0')
  await app.toast('请输入正确的出水量')
  await page.getByLabel('实际出水量').fill('5')
  await button(app, '提交结果').click()
  await page.getByText('测试出的实际脉冲为29').waitFor()
  await button(app, '确定').click()
  await page.getByText('开水机').last().waitFor()
  await page.getByRole('dialog', { name: '校准成功' }).getByRole('button', { name: '确定' }).click()
  await measure('0.25')
  await page.getByText('测试出的实际脉冲为580').waitFor()
  await button(app, '确定').click()
  await app.toast('设备校准完成~')
  const unitValueRequests = requestsTo(app, 'updateUnitValue')
  expect(unitValueRequests.map(({ unit_value }) => unit_value)).toEqual(['29', '580'])
  expect(unitValueRequests.map(({ port }) => port).sort()).toEqual(['1', '2'])
})
