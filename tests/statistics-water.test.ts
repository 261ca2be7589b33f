import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { periodBefore, periodOf } from '../src/utils/periods'
import { requestsTo, test } from './app'

const PAGE = '/pages/StatisticalAnalysis/StatisticalAnalysis?indexTab='

test('each card of the water statistics can have its own filter for the period and the building', async ({
  app,
}) => {
  const { page, sandbox } = app
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const card = (title: string) => page.locator('section').filter({ hasText: title })
  const [figures, days, intervals] = ['水温统计', '水温平均值统计', '水温区间统计'].map(card)
  const dialog = page.getByRole('dialog', { name: '选择时间段' })
  const confirm = () => dialog.getByRole('button', { name: '确定' }).click()
  const choose = async (building: string) => {
    await dialog.getByRole('group', { name: '选择楼栋' }).getByRole('button').click()
    const wheel = page.getByRole('dialog', { name: '选择楼栋' })
    await wheel.getByText(building, { exact: true }).first().click()
    await wheel.getByRole('button', { name: '确认' }).click()
  }
  const averageQueries = () => requestsTo(app, 'watertemperatureaverage')
  await app.enter('南山')
  // The home page sends this request, too.
  await expect.poll(averageQueries).toHaveLength(1)
  for (const _ of ['today', 'yesterday'])
    sandbox.next('watertemperatureaverage', { data: { avg_water_temp: '40' } })
  await app.open(PAGE + 2)
  await figures.getByText('较昨日 +0.00℃').waitFor()
  expect(await days.count()).toBe(0)

  // If the figures to compare with can't be loaded, the operator can try again. Both requests are sent at the same
  // time, so the one that fails is identified by its period.
  const previousDay = periodBefore(periodOf(1)).start.slice(0, 10)
  const previousDayRequest = new RegExp(`water_temperature_average.*start_time=${previousDay}`)
  await page.route(previousDayRequest, route => route.abort(), { times: 1 })
  sandbox.next('watertemperatureaverage', { data: { avg_water_temp: '41' } })
  await button('昨天').click()
  sandbox.next('watertemperatureaverage', { data: { avg_water_temp: '40' } })
  await figures.getByRole('button', { name: '数据未更新' }).click()
  await figures.getByText('较之前 +1.00℃').waitFor()

  await button('近7天').click()
  await days.getByRole('button', { name: '全屏查看' }).waitFor()
  const week = periodOf(2)
  await figures.getByRole('button', { name: '筛选' }).click()
  await choose('2号楼')
  await confirm()
  await figures.getByText(`${week.start} 至 ${week.end} 2号楼/全部`).waitFor()
  const buildingQueries = () => averageQueries().filter(fields => fields.building_id)
  await expect.poll(buildingQueries).toHaveLength(2)
  const [{ building_id }] = buildingQueries()
  const place = { building_id, floor_id: '', room_id: '' }
  for (const { start, end } of [week, periodBefore(week)])
    expect(buildingQueries()).toContainEqual({
      start,
      end,
      start_time: start,
      end_time: end,
      device_type: '0',
      ...place,
    })

  // Selecting a building for the whole page resets the filter of the card. The figures by day are only available for
  // all buildings.
  await button('筛选').first().click()
  await choose('2号楼')
  await confirm()
  await days.getByText('全部楼栋').waitFor()
  expect(await figures.getByText('2号楼').count()).toBe(0)
  await expect.poll(() => requestsTo(app, 'watertemperaturestatistics').at(-1)).toMatchObject(place)

  // If a card has no data for its own filter, it stays, so that the filter can be changed.
  sandbox.next('watertemperaturestatistics', { data: '[]' })
  await intervals.getByRole('button', { name: '筛选' }).click()
  await confirm()
  await intervals.getByText('该时间段暂无数据').waitFor()
  await intervals.getByText('2号楼/全部').waitFor()
  await button('近30天').click()
  await intervals.getByRole('button', { name: '全屏查看' }).waitFor()
  expect(await intervals.getByText('至').count()).toBe(0)
})

test('without permission, flow rates are shown without a comparison, and their charts say why', async ({
  app,
}) => {
  const { page } = app
  await app.enter('南山', phones.accountant)
  await app.open(PAGE + 3)
  await page.locator('section').filter({ hasText: '流速区间统计' }).getByText('权限不足').waitFor()
  await page.getByText('平均流速').waitFor()
  expect(requestsTo(app, 'flowvelocityaverage')).toHaveLength(1)
  expect(requestsTo(app, 'getFlowSpeedRange')).toHaveLength(0)
})
