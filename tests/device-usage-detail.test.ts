/*
 * Feeds the ranking two made-up devices, compares the full text of each one's detail page, and
 * then reloads to see where the app ends up. The second device has no area and, being of another
 * type, shows no water line.
 */
import { expect } from 'vitest'
import { test } from './app'

const RANKING = '/pages/DeviceAdmin/DeviceDosage/DeviceDosage'

const shower = {
  device_id: 1024,
  device_name: '淋浴201',
  device_type: 0,
  device_area: '3号楼 / 2层 / 201',
  consume_count: 0,
  total_consume_water: 12.34567,
  total_consume_time: 0,
  total_consume_money: 8.5,
}
const dryer = { ...shower, device_id: 1025, device_type: 5, device_area: '' }

test("a device's usage opens from the ranking, and reloading its page leads back to the ranking", async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter('东湖校区浴室')
  // The server has two names for the litres.
  const external_fields = { total_consume_value: 4321 }
  sandbox.next('deviceconsume', { data: { rows: [shower, dryer], total_count: 2, external_fields } })
  await app.open(RANKING)
  await page.getByText('4321').waitFor()
  const expectDetails = async (place: string, ...texts: string[]) => {
    await page.getByRole('article').filter({ hasText: place }).click()
    const detail = page.locator('.open-page', { hasText: '用量详情' }).locator('main')
    // An exact comparison, line by line, also fails on a line too many, such as water for the
    // dryer.
    expect((await detail.innerText()).split(/\s*\n\s*/)).toEqual([place, ...texts])
  }
  const usageTexts = (device_id: string) =>
    `总消费时长： 0秒 总消费金额： 8.5元 设备名称 淋浴201 设备编号 ${device_id} 订单个数 0`.split(' ')
  // 12.34567 is rounded to four decimals, and the spaces around the slashes of the area are
  // dropped.
  await expectDetails('3号楼/2层/201', ...usageTexts('1024'), '消费水量', '12.3457 升')
  await page.goBack()
  await expectDetails('未分配', ...usageTexts('1025'))

  await page.reload()
  await page.waitForURL('**/#' + RANKING)
})
