/*
 * Checks the heartbeat and load charts of gateways and devices, and the requests behind them. The
 * first test goes through the filters of a gateway's report, from values that the page rejects
 * itself to replies without data or without a start. The second one switches between the tabs of a
 * device while an earlier report is held back. Prepared replies are used up by the next matching
 * request, so each is set right before the tap that needs it.
 */
import { expect } from 'vitest'
import dayjs from 'dayjs'
import { createProjects, phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { devicesOf } from '../sandbox/features/devices'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
const project = createProjects().find(({ projectname }) => projectname === PROJECT)!
/**
 * The id comes from newly created sample data, so the paths below can be built before an app runs.
 * This needs at least one device with status 0.
 */
const { device_id } = devicesOf(project).find(({ status }) => status === 0)!
const statement = '/pages/GatewayAdmin/GatewayStatement/GatewayStatement?gateway_id=1001'
const devicePath = (gateway: string) =>
  `/pages/GatewayAdmin/DeviceGateway/DeviceGateway?gateway_id=${gateway}&device_id=${device_id}`

test('gateway reports use the selected heartbeat interval, and need permission to manage the platform', async ({
  app,
}) => {
  const { page, sandbox } = app
  const top = page.locator('.open-page').last()
  const sheet = page.getByRole('dialog', { name: '筛选' })
  const reports = () => requestsTo(app, 'getGatewayHeartbeatReport')
  await app.enter(PROJECT)
  await app.open(statement)
  await top.getByText('权限不足').waitFor()
  expect(reports()).toEqual([])

  await app.enter(PROJECT, phones.maintainer)
  await app.open(statement)
  await top.getByRole('heading', { name: '1001网关心跳图' }).waitFor()
  // The times depend on the clock, so they are separated from the fields with fixed values. Only
  // their distance of 60 minutes is checked.
  const [{ start_time, end_time, ...query }] = reports()
  expect(query).toEqual({ gateway_id: '1001', interval: '1' })
  expect(dayjs(`${end_time}`).diff(`${start_time}`, 'minute')).toBe(60)

  await top.getByRole('button', { name: '筛选' }).click()
  for (const interval of ['0', '1.5']) {
    await sheet.getByLabel('心跳间隔').fill(interval)
    await sheet.getByRole('button', { name: '查询' }).click()
    await app.toast('心跳间隔必须为大于0的整数')
  }
  // The period has 60 minutes, so it is shorter than one interval of 61. An interval of 15 fits
  // four times and is accepted below.
  await sheet.getByLabel('心跳间隔').fill('61')
  await sheet.getByRole('button', { name: '查询' }).click()
  await app.toast('时间段过短，请减小心跳间隔')
  // None of the three rejected intervals may have caused a request.
  expect(reports()).toHaveLength(1)
  // If nothing was received from the gateway, there is no chart, and no button for the whole screen.
  sandbox.next('getGatewayHeartbeatReport', { data: { data: '[]', starttime: 0, endtime: 0 } })
  await sheet.getByLabel('心跳间隔').fill('15')
  await sheet.getByRole('button', { name: '查询' }).click()
  await expect.poll(() => top.getByText('该时间段暂无设备数据').count()).toBe(2)
  expect(await top.getByRole('button', { name: '全屏查看' }).count()).toBe(0)
  // A new interval must not move the period: start and end are still those of the first request.
  expect(reports()[1]).toEqual({ gateway_id: '1001', interval: '15', start_time, end_time })

  // If the response has no start, the chart begins at the requested one, and not in 1970.
  const data = { data: [{ time: end_time }], starttime: null, endtime: Date.now() }
  sandbox.next('getGatewayHeartbeatReport', { data })
  await top.getByRole('button', { name: '筛选' }).click()
  await sheet.getByLabel('心跳间隔').fill('1')
  await sheet.getByRole('button', { name: '查询' }).click()
  // Without data this button was missing, so its return shows that a chart was drawn.
  await top.getByRole('button', { name: '全屏查看' }).first().waitFor()
})

test('each tab of a device shows its own report, even if that of another one is late', async ({ app }) => {
  const { page, sandbox } = app
  const top = page.locator('.open-page').last()
  const tab = (name: string) => top.getByRole('tab', { name })
  const charts = () => top.locator('main h2').allInnerTexts()
  await app.enter(PROJECT)

  // This device uses the mobile network, so it has no gateway.
  await app.open(devicePath('0'))
  await expect.poll(charts).toEqual([`${device_id}设备心跳图`, `${device_id}设备状态图`])
  expect(await tab('网关报表').isDisabled()).toBe(true)
  await page.goBack()

  await app.open(devicePath('1001'))
  await expect.poll(charts).toHaveLength(2)
  const { until, release } = holdResponse()
  sandbox.next('getGatewayHeartbeatReport', { until })
  // The name is not part of the address, so seeing it on the page proves that this reply was used.
  const gateway = { gatewayid: 1001, gatewayname: '东楼热水机房', gms: 6, sendchannel: 16, sendsyncchar: 0 }
  sandbox.next('getGateways', { data: gateway })
  await tab('网关报表').click()
  await top.getByText('东楼热水机房').waitFor()
  await top.getByText('W_433').waitFor()
  // The details of the gateway must stay if they can't be reloaded.
  sandbox.next('getGateways', { drop: true })
  await tab('网关负载').click()
  await expect.poll(charts).toEqual(['1001网关负载图'])
  await app.toast('网络错误,请检查网络')
  await top.getByText('东楼热水机房').waitFor()
  // The held report belongs to the tab that was left. Start waiting before the release, so that
  // its arrival isn't missed.
  const lateResponse = page.waitForResponse(/heartbeat_report/)
  release()
  await lateResponse

  await top.getByRole('button', { name: '全屏查看' }).click()
  await top.getByRole('heading', { name: '1001网关负载图' }).waitFor()
  await top.getByRole('button', { name: '退出全屏' }).click()
  await tab('网关负载').waitFor()
  // Neither the late report nor the way through the full screen may replace the chart of the
  // selected tab.
  expect(await charts()).toEqual(['1001网关负载图'])
})
