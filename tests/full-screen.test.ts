import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { pause } from '../src/utils/timing'
import { requestsTo, test } from './app'

test('a full-screen chart leads from buildings to devices, and back without a network', async ({ app }) => {
  const { page, sandbox } = app
  const top = page.locator('.open-page').last()
  const title = async () => (await top.getByRole('heading').innerText()).replaceAll('\n', '')
  const bar = (name: string | RegExp) => top.locator('text:visible').filter({ hasText: name }).first()
  async function tap(name: string | RegExp) {
    // A quicker tap would count as the second one of a double tap.
    await pause(300)
    await bar(name).click()
  }
  const TITLE = '楼栋消费统计(按计量)'

  await app.enter('南山职业技术学院')
  await app.open('/pages/StatisticalAnalysis/StatisticalAnalysis?indexTab=0')
  await top.getByRole('tab', { name: '水控机' }).click()
  await top.getByRole('button', { name: '近7天' }).click()
  const card = top.locator('.charts-box').filter({ has: page.getByRole('heading', { name: TITLE }) })
  await card.locator('text').filter({ hasText: '1号楼' }).waitFor()
  const [buildings] = requestsTo(app, 'getbuildingconsumestatistics').slice(-1)
  await card.getByRole('button', { name: '全屏查看' }).click()

  // If the next level can't load or has no data, the chart and its title must stay as they are.
  sandbox.next('getfloorconsumestatistics', { error: 'error_server' })
  await tap(/^1号楼/)
  await app.toast('服务端错误')
  sandbox.next('getfloorconsumestatistics', { data: '[]' })
  await tap(/^1号楼/)
  await app.toast('该时间段暂无数据')
  expect(await title()).toBe(TITLE)

  // A tap on the legend hides a series. It must not open the bar below, even if that is the only one.
  const floor = { id: '1', name: '1层', money: 5, count: 2, consume_value: 3 }
  sandbox.next('getfloorconsumestatistics', { data: [floor] })
  await tap(/^1号楼/)
  await tap('订单数量')
  await pause(300)
  expect(requestsTo(app, 'getroomconsumestatistics')).toEqual([])
  await top.getByRole('button', { name: '返回上一级' }).click()

  // If the operator taps two bars, only the second tap counts.
  const { until, release } = holdResponse()
  sandbox.next('getfloorconsumestatistics', { until })
  await tap(/^1号楼/)
  await expect.poll(() => requestsTo(app, 'getfloorconsumestatistics').length).toBe(4)
  await tap(/^2号楼/)
  await expect.poll(title).toBe(`${TITLE}2号楼`)
  const lateResponse = page.waitForResponse(/floor_consume/)
  release()
  await lateResponse

  const names = [await title()]
  for (const name of [/层$/, /号$/]) {
    names.push(names.at(-1)! + (await bar(name).textContent()))
    await tap(name)
    await expect.poll(title).toBe(names.at(-1))
  }
  // All levels are about the same period and device type as the buildings.
  const { start, end, device_type } = buildings
  for (const key of ['getroomconsumestatistics', 'getroomdeviceconsumestatistics'] as const)
    expect(requestsTo(app, key)).toMatchObject([{ start, end, device_type, charge_option: '0' }])

  // The system's back key is easily hit by accident, so it only goes up one level, too.
  await page.goBack()
  expect(await title()).toBe(names.pop())
  await page.context().setOffline(true)
  for (const name of [...names.reverse(), TITLE]) {
    await top.getByRole('button', { name: '返回上一级' }).click()
    expect(await title()).toBe(name)
  }
  await page.context().setOffline(false)
  await top.getByRole('button', { name: '退出全屏' }).click()
  await top.getByRole('heading', { name: '数据分析' }).waitFor()
})
