/*
 * Runs a batch of network changes for several devices, adds a device while it is running, and then
 * leaves the page during a second batch. holdResponse keeps the first change of a batch waiting,
 * which gives the test time to act in between. The list on the page shows the result of each
 * device, and requestsTo shows which changes were really sent.
 */
import { toBuffer } from 'qrcode'
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { requestsTo, test } from './app'

test('devices change their network one after the other while the page is open, and each shows its result', async ({
  app,
}) => {
  const { page, sandbox } = app
  const start = page.getByRole('button', { name: '开始切换' })
  const pick = async (field: string, choice: string) => {
    await page.getByRole('group', { name: field }).getByRole('button').click()
    await page.getByRole('dialog').getByRole('button', { name: choice }).click()
  }
  /** Types a number into the field, which still has the focus from the previous one. */
  const add = async (number: string) => {
    await page.keyboard.type(number)
    await page.getByRole('button', { name: '添加' }).click()
    // The list shows the number without the spaces that were typed around it.
    await page.getByRole('listitem').filter({ hasText: number.trim() }).waitFor()
    await page.waitForTimeout(400)
  }
  /** Starts the batch. The first change waits until the returned function is called. */
  const startBatch = async () => {
    const { until, release } = holdResponse()
    sandbox.next('changeDeviceNetwork', { until })
    await start.click()
    await page.getByText('正在切换 10000000').waitFor()
    return release
  }
  const changes = () => requestsTo(app, 'changeDeviceNetwork')

  await app.enter('东湖校区浴室', phones.maintainer)
  await app.open('/pages/DeviceNetChange/DeviceNetChange')
  await pick('套餐', '100M')
  await pick('运营商', '中国联通')
  await page.getByLabel('设备编号', { exact: true }).click()
  await add(' 10000000 ')
  await add('10000001')
  await page.getByRole('button', { name: '扫描设备编号' }).click()
  const buffer = await toBuffer('https://device.test/?d=1/../../reboot')
  await page.getByLabel('相册').setInputFiles({ name: 'code.png', mimeType: 'image/png', buffer })
  await page.getByText('1/../../reboot').waitFor()

  let release = await startBatch()
  await page.getByLabel('设备编号', { exact: true }).click()
  await add('10000010')
  // The first change is still held, so these faults are for the next two requests: 10000001 gets a
  // normal response, and that of 10000010 is lost. The scanned code uses up no fault, because no
  // request is sent for it.
  for (const fault of [{}, { drop: true }] as const) sandbox.next('changeDeviceNetwork', fault)
  release()
  await app.toast('操作完成，3台请核对')
  await page.getByText('切换进度 4/4').waitFor()
  // The device added last is at the top, so the batch has worked through this list from the bottom
  // up.
  expect(await page.getByRole('listitem').allInnerTexts()).toEqual([
    '10000010\n没有收到回复，操作可能已完成，请核对',
    '1/../../reboot\n请输入正确的设备号',
    '10000001\n设备不支持eSIM',
    '10000000\n切换完成',
  ])
  const requestFor = (device_id: string) => ({ id: device_id, device_id, pricingId: '1002', isp: 'CUCC' })
  expect(changes()).toEqual(['10000000', '10000001', '10000010'].map(requestFor))

  // Only devices that can't be looked up are missing in the copied text.
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.getByRole('button', { name: '导出IMEI数据' }).click()
  await app.toast('已复制，未查到1/../../reboot')
  // 10000001 was found but has no IMEI, so its line ends after the spaces.
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(
    '10000000   861234010000000\r\n10000001   \r\n10000010   861234010000010\r\n',
  )

  // When the operator leaves, the app says how many devices have not been changed.
  release = await startBatch()
  // Waiting must begin before release(), or the response could arrive unnoticed.
  const response = page.waitForResponse(/change_network/)
  await page.getByRole('button', { name: '返回' }).click()
  await app.toast('剩余3台设备未切换')
  release()
  await response
  // Gives a wrongly continued batch time to send its next request. The 4 changes are three from
  // the first batch and the one that was held.
  await page.waitForTimeout(300)
  expect(changes()).toHaveLength(4)
})
