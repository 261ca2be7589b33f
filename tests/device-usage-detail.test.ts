import { expect } from 'vitest'
import { test } from './app'

const water = {
  device_id: 1024,
  device_name: '淋浴201',
  device_type: 0,
  device_area: '3号楼 / 2层 / 201',
  consume_count: 0,
  total_consume_water: 12.34567,
  total_consume_time: 0,
  total_consume_money: 8.5,
}

test('the usage of a device shows as the ranking handed it over, and a broken address harms nothing', async ({
  app,
}) => {
  const { page } = app
  await app.signIn()
  const pages = page.locator('.open-page')
  const shows = async (detail: string, ...texts: string[]) => {
    const open = await pages.count()
    await app.open(`/pages/DeviceAdmin/DeviceDosageDetail/DeviceDosageDetail?detail=${detail}`)
    await expect.poll(() => pages.count()).toBe(open + 1)
    expect((await pages.last().locator('main').innerText()).split(/\s*\n\s*/)).toEqual(texts)
  }
  const address = (row: object) => encodeURIComponent(JSON.stringify(row))

  const used = [
    '总消费时长：',
    '0秒',
    '总消费金额：',
    '8.5元',
    '设备名称',
    '淋浴201',
    '设备编号',
    '1024',
    '订单个数',
    '0',
  ]
  await shows(address(water), '3号楼/2层/201', ...used, '消费水量', '12.3457 升')
  await shows(address({ ...water, device_type: 5, device_area: '' }), '未分配', ...used)
  for (const broken of ['%7B%22device_id', 'null', '[1]']) await shows(broken, '暂无相关数据')
})
