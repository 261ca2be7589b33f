/*
 * Follows one water control device through the list of tests, the results and the report. The
 * expected numbers come from the sandbox's own records, filtered in the same way as the page, and
 * the filter set on the tab with the tests has to carry over to the one with the results.
 */
import { expect } from 'vitest'
import { testsOf, verdictsOf } from '../sandbox/features/device-tests'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'

test("tests and results share one filter, and the report shows a device's last test", async ({ app }) => {
  const { page } = app
  const project = app.project(PROJECT)
  const { device } = testsOf(project).find(each => each.device.device_type === 0)!
  const top = page.locator('.open-page').last()
  const cards = top.getByRole('article')
  const figure = (label: string) =>
    top.locator('.figure:not(.faded)').filter({ hasText: label }).locator('strong')

  await app.enter(PROJECT)
  await app.open(`/pages/TestSystem/TestSystem?deviceId=${device.device_id}`)
  await cards.getByText(`${device.device_id}`).waitFor()
  expect(await cards.count()).toBe(1)
  // A number with a decimal point isn't accepted as a device number.
  await top.getByRole('searchbox').fill('12.3')
  await top.getByRole('searchbox').press('Enter')
  await app.toast('请输入正确的设备号~')
  await top.getByRole('button', { name: '清除' }).click()
  // Clearing the search also lifts the restriction to the device with which the page was opened.
  await expect.poll(() => cards.count()).toBe(20)

  await top.getByRole('button', { name: '筛选' }).click()
  const sheet = page.getByRole('dialog', { name: '筛选' })
  await sheet.getByRole('group', { name: '设备类型' }).getByRole('button').click()
  await page.getByRole('dialog', { name: '设备类型' }).getByText('水控机').click()
  await sheet.getByRole('button', { name: '查询' }).click()
  await expect.poll(() => requestsTo(app, 'listtestrecord').at(-1)).toMatchObject({ device_type: '0' })

  await top.getByRole('tab', { name: '测试结果' }).click()
  await cards.first().getByText('测试状况').waitFor()
  const { start_time, end_time } = requestsTo(app, 'getTestResultList')[0] as { [time: string]: string }
  // The times are compared as text, and both ends of the period are included. The device type was
  // chosen on the other tab, so the figures only match if it still applies.
  const verdicts = verdictsOf(project).filter(
    each => each.device.device_type === 0 && each.createat >= start_time && each.createat <= end_time,
  )
  const passedCount = verdicts.filter(({ testresult }) => testresult === 1).length
  await figure('已通过').getByText(`${passedCount}`, { exact: true }).waitFor()
  await figure('未通过')
    .getByText(`${verdicts.length - passedCount}`, { exact: true })
    .waitFor()

  await app.open('/pages/TestSystem/TestSystemStatement/TestSystemStatement')
  await top.getByRole('heading', { name: '设备报表' }).waitFor()
  // The first 1, if there is one, becomes a full-width digit followed by a space, and the device
  // has to be found all the same.
  await top.getByRole('searchbox').fill(String(device.device_id).replace('1', '１ '))
  await top.getByRole('searchbox').press('Enter')
  await figure('已测试').getByText('1', { exact: true }).waitFor()
  await figure('未测试').getByText('0', { exact: true }).waitFor()
  await cards.getByText('3升').waitFor()
})
