/*
 * Checks that the alarm list, its tabs and the figure on the home page agree, both when a type is
 * selected and after an alarm has ended. Several open pages can be in the document at once, so the
 * locators start from the last one. They are evaluated anew at each use, and therefore point to
 * another page after each page.goBack().
 */
import { expect } from 'vitest'
import { requestsTo, test, type App } from './app'

const top = ({ page }: App) => page.locator('.open-page').last()
const cards = (app: App) => top(app).getByRole('article')

/** The device types with their number of alarms, and ">" before the selected one. */
const tabs = (app: App) =>
  top(app)
    .getByRole('tab')
    .evaluateAll(all =>
      all.map(tab => {
        // The text "烘干机 2" becomes "2 烘干机", or ">2 烘干机" if the tab is selected.
        const [name, count] = tab.textContent!.trim().split(/\s+/)
        return `${tab.getAttribute('aria-selected') === 'true' ? '>' : ''}${count} ${name}`
      }),
    )

test('the selected device type stays marked, in whatever order the server lists them', async ({ app }) => {
  const { page, sandbox } = app
  const counts = [
    { device_type: 9, total: '2' },
    { device_type: 3, total: '1' },
  ]
  // The counts are queued twice, for the home page and then for the list, which loads them again.
  sandbox.next('findDeviceAlarmCountByDeviceType', { data: counts })
  await app.enter('南山职业技术学院')
  sandbox.next('findDeviceAlarmCountByDeviceType', { data: counts })
  await page.getByRole('button', { name: /^2\s*烘干机/ }).click()
  // The totals are strings but must be added as numbers: 2 + 1 gives 3. A type that the server
  // leaves out is shown with 0, and the tabs don't follow the order of the response.
  await expect.poll(() => tabs(app)).toEqual(['3 全部', '1 洗衣机', '0 洗鞋机', '>2 烘干机'])
  const requestedTypes = expect.poll(() => requestsTo(app, 'findDeviceAlarm').map(each => each.device_type))
  await requestedTypes.toEqual(['9'])
  await top(app).getByRole('tab', { name: '洗鞋机' }).click()
  await expect.poll(async () => (await tabs(app))[2]).toMatch(/^>\d+ 洗鞋机/)
  await requestedTypes.toEqual(['9', '8'])
})

test('ending an alarm on the page of its device removes it from all lists and figures', async ({ app }) => {
  const { page } = app
  await app.enter('南山职业技术学院')
  const figure = page.locator('.home-content .figure', { hasText: '烘洗设备告警数' }).locator('strong')
  const before = Number(await figure.innerText())
  await app.open('/pages/DeviceMonitoring/DeviceMonitoring')
  await cards(app).first().getByText('设备编号').waitFor()
  // Wait for all cards, or the count of this device's alarms below could be too low.
  await expect.poll(() => cards(app).count()).toBe(before)

  const [, number] = (await cards(app).first().textContent())!.match(/设备编号\s*(\d+)/)!
  // A device can have several alarms, and they all end together. With 12 alarms, 2 of them from
  // this device, 10 must remain.
  const deviceAlarmCount = await cards(app).filter({ hasText: number }).count()
  await cards(app).first().click()
  await top(app).getByRole('heading', { name: '设备历史报警' }).waitFor()
  // The card of the device, and those of its own alarms.
  await expect.poll(() => cards(app).count()).toBeGreaterThan(1)
  expect(requestsTo(app, 'findAlarmRecord')).toMatchObject([{ device_id: number, device_type: '-1' }])

  await top(app).getByRole('button', { name: '查看设备详情' }).click()
  await page.getByRole('button', { name: '设备操作' }).click()
  await page.getByRole('button', { name: '解除报警' }).click()
  await app.toast('解除报警成功')
  await page.goBack()
  await top(app).getByRole('heading', { name: '设备历史报警' }).waitFor()
  await page.goBack()
  // Going back twice leads from the device through its alarm history to the list.
  await expect.poll(() => cards(app).count()).toBe(before - deviceAlarmCount)
  expect(await cards(app).filter({ hasText: number }).count()).toBe(0)
  await expect.poll(async () => (await tabs(app))[0]).toBe(`>${before - deviceAlarmCount} 全部`)
  await page.goBack()
  await expect.poll(() => figure.innerText()).toBe(`${before - deviceAlarmCount}`)
})
