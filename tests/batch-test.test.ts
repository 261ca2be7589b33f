/*
 * Runs one batch test from choosing devices to leaving the page, with a failure at each stage: an
 * offline device, a rejected start, a rejected end and a lost response. The devices are picked
 * from the sandbox data at the top, and the same objects serve to build the queued list and to
 * find the rows on the screen. It is one long test whose steps share the page, so the numbers of
 * requests checked later include those of all earlier steps.
 */
import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { rowOf } from '../sandbox/features/device-records'
import { devicesOf, networkOf, type Device } from '../sandbox/features/devices'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
/**
 * This is a separate copy of the data, used to look up devices. Its ids have to agree with those
 * that the app shows.
 */
const project = createProjects().find(({ projectname }) => projectname === PROJECT)!
const showers = devicesOf(project).filter(({ device_type }) => device_type === 0)
const isBluetooth = ({ device_id }: Device) => networkOf(device_id) === 4
/**
 * These can be started over the network right away. Bluetooth devices are left out, as the batch
 * test doesn't list them.
 */
const freeShowers = showers.filter(
  device => device.status === 0 && device.consume_status === 1 && !isBluetooth(device),
)
const offlineShower = showers.find(device => device.status === 3 && !isBluetooth(device))!
/**
 * 19 free showers and an offline one make 20. The test expects the offline one to fail without a
 * start request.
 */
const testedShowers = [...freeShowers.slice(0, 19), offlineShower]

test('tests 20 showers at once, and reports which of them have failed', async ({ app }) => {
  const { page, sandbox } = app
  // Pages below the current one stay in the document. The locator is evaluated at each use, so it
  // means the report while that is open, and the test page again after going back.
  const top = page.locator('.open-page').last()
  const button = (name: string) => top.getByRole('button', { name, exact: true })
  const dialog = (name: string) => page.getByRole('dialog', { name })
  const rows = top.getByRole('listitem')
  const row = ({ device_id }: Device) => rows.filter({ hasText: `${device_id}` })
  const endAll = top.locator('.action-bar').getByRole('button', { name: '结束' })
  const chooseBuilding = async (building: string) => {
    await top.getByRole('group', { name: '选择位置' }).getByRole('button').click()
    await dialog('选择楼栋').getByText(building, { exact: true }).click()
    await dialog('选择楼栋').getByText('确认').click()
  }
  // Cancels the dialog, so the page stays open and the test can go on from there.
  const expectLeaveWarning = async () => {
    await page.goBack()
    await dialog('提示').getByText('设备还在测试中').waitFor()
    await dialog('提示').getByRole('button', { name: '取消' }).click()
  }
  await app.enter(PROJECT)
  await app.open('/pages/DeviceTest/DeviceTest')
  await page.getByRole('tab', { name: '批量测试' }).click()

  await chooseBuilding('1号楼')
  await row(freeShowers[0]).waitFor()
  // While the devices of the other building are loading, those of the first one can't be started.
  const { until, release } = holdResponse()
  // The 20 showers and one with Bluetooth. The server reports 21, but the page must show 20.
  const deviceRows = [...testedShowers, showers.find(isBluetooth)!].map(device => rowOf(project, device))
  sandbox.next('getdevicelist', { until, data: { rows: deviceRows, count: 21 } })
  await chooseBuilding('2号楼')
  await button('开始').click()
  await app.toast('请先选择设备')
  release()
  await top.getByText('共20个水控机').waitFor()

  await button('前往设置').click()
  // 11 litres is above the limit of 10, so the dialog stays open and the value can be corrected.
  await dialog('测试配置').getByLabel('消费量').fill('11')
  await dialog('测试配置').getByRole('button', { name: '确定' }).click()
  await app.toast('计量模式单次最大消费量不能超过10升')
  await dialog('测试配置').getByLabel('消费量').fill('2.5')
  await dialog('测试配置').getByRole('button', { name: '确定' }).click()

  const delayedStart = holdResponse()
  // Rejects the first start after holding it back, which leaves time to check the page while a
  // start is pending.
  sandbox.next('createTestConsumeOrder', { until: delayedStart.until, error: 'error_device_status' })
  await button('开始').click()
  await row(freeShowers[0]).getByText('准备消费').waitFor()
  await expectLeaveWarning()
  delayedStart.release()
  await endAll.waitFor()
  // The first end is rejected and the second is held back. The others are answered as usual.
  sandbox.next('remoteEndConsumeOrder', { error: 'GPRS_RESULT_CRC_ERROR' })
  const delayedEnd = holdResponse()
  sandbox.next('remoteEndConsumeOrder', { until: delayedEnd.until })
  await endAll.click()
  // Of 20 showers, the offline one and the rejected one never ran, which leaves 18. One end has
  // failed and one is still pending, so 16 show their consumption.
  await expect.poll(() => rows.filter({ hasText: '消费量：2.483升' }).count()).toBe(16)
  // The report must not be offered while an end is pending.
  expect(await button('查看报告').count()).toBe(0)
  delayedEnd.release()
  await button('查看报告').click()

  const report = page.locator('.open-page').last()
  const failures = await report.locator('dl').innerText()
  for (const reason of [
    /设备状态异常/,
    /数据校验失败/,
    RegExp(`${offlineShower.device_id}.*\\s*所选设备不在线`),
  ])
    expect(failures).toMatch(reason)
  // The heading row and 20 devices. The pending end has succeeded by now, so 16 + 1 = 17 were
  // successful, and 3 failed.
  expect(await report.getByRole('row').count()).toBe(21)
  for (const [label, count] of [
    ['本次测试设备总数', 20],
    ['成功', 17],
    ['失败', 3],
  ])
    await report.getByText(`${count}${label}`).waitFor()

  // Tests that couldn't be ended have to be ended first, before other devices are loaded.
  await page.goBack()
  await expectLeaveWarning()
  await endAll.waitFor()
  await button('重置').click()
  await button('开始').waitFor()
  // 18 showers were ended at first, and the reset tries the failed one again: 18 + 1 = 19.
  await expect.poll(() => requestsTo(app, 'remoteEndConsumeOrder').length).toBe(19)
  const orders = requestsTo(app, 'createTestConsumeOrder')
  // The offline shower was never asked to start, so 19 of the 20 have an order.
  expect(orders).toHaveLength(19)
  expect(new Set(orders.map(({ consume_value }) => consume_value))).toEqual(new Set(['72']))
  for (const { device_id, net_type } of orders)
    expect(net_type).toBe([1, 5, 80].includes(networkOf(Number(device_id))) ? '1' : '6')
  await chooseBuilding('1号楼')

  // The response is lost, so the water may be running.
  sandbox.next('createTestConsumeOrder', { drop: 'done' })
  await row(freeShowers[1]).getByRole('button', { name: '测试' }).click()
  await row(freeShowers[1]).getByText('没有收到回复，设备可能已开启').waitFor()
  // This device can be ended, even though the others were not started yet.
  await endAll.waitFor()
  // While the list is being reset, no test can be started. The loading indicator only blocks taps for a while, so the
  // button has to reject them.
  const delayedList = holdResponse()
  sandbox.next('getdevicelist', { until: delayedList.until })
  await button('重置').click()
  // A normal click would wait until nothing covers the button. The event is dispatched directly,
  // so it reaches the button's own check.
  await button('开始').dispatchEvent('click')
  await app.toast('正在处理，请稍候')
  delayedList.release()
  // Three choices of a building and two resets, each of which loads the list once.
  await expect.poll(() => requestsTo(app, 'getdevicelist').length).toBe(5)
  // The shower whose start is uncertain must come first after the reset, and leaving must still
  // bring up the warning.
  await rows.first().getByText(`${freeShowers[1].device_id}`).waitFor()
  await expectLeaveWarning()
  await page.goBack()
  await dialog('提示').getByRole('button', { name: '确定' }).click()
  await page.getByRole('navigation').waitFor()
})
