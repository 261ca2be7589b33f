/*
 * Takes the statistics page through one scenario on repairs and holds two of its cards against
 * each other. The sum of the bars on the trend card is compared with the total in the heading of
 * the device card, while the logged requests show what was asked of the server. The steps share
 * one page, so each relies on the period and the filters left by the one before.
 */
import { expect } from 'vitest'
import { requestsTo, test } from './app'

test("the repair statistics can be filtered by device type, and link to a device's work orders", async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  await app.open('/pages/StatisticalAnalysis/StatisticalAnalysis?indexTab=4')
  const card = (title: string) => page.locator('.charts-box').filter({ hasText: title })
  const [trend, devices] = [card('故障报修次数'), card('设备报修次数')]
  // A digit in the heading means that the figures have loaded, so the count of 0 below isn't read
  // too early.
  await devices.getByRole('heading', { name: /\d/ }).waitFor()
  expect(await trend.count()).toBe(0)

  await page.getByRole('button', { name: '近30天' }).click()
  const total = async () => Number((await devices.getByRole('heading').innerText()).split(' ')[1])
  const barTotal = async () => {
    const counts = (await trend.locator('text').allTextContents()).filter(text => /^\d+$/.test(text))
    return counts.reduce((sum, count) => sum + Number(count), 0)
  }
  // 0 while both cards cover the same devices, and negative once only the trend is filtered.
  const surplus = async () => (await barTotal()) - (await total())
  await expect.poll(surplus).toBe(0)

  sandbox.next('damagesymptomrepaircountstatistics', { error: 'error_server' })
  await trend.getByRole('tab', { name: '水控机' }).click()
  // A trial click waits until the button can be tapped, but doesn't tap it, so the bars are
  // counted in the failed state.
  await trend.getByRole('button', { name: '重新加载' }).click({ trial: true })
  expect(await barTotal()).toBe(0)
  await trend.getByRole('button', { name: '重新加载' }).click()
  await expect.poll(barTotal).toBeGreaterThan(0)
  expect(await surplus()).toBeLessThan(0)
  // The skipped query in the middle is the one that failed.
  const [allDevicesQuery, , typeQuery] = requestsTo(app, 'damagesymptomrepaircountstatistics').slice(-3)
  expect(typeQuery).toEqual({ ...allDevicesQuery, device_type: '0' })

  // All devices are loaded already, so filtering them sends no request.
  const requests = requestsTo(app, 'devicerepaircountstatistics').length
  const before = await total()
  await devices.getByRole('tab', { name: '水控机' }).click()
  const rows = devices.locator('.device')
  await expect.poll(() => rows.count()).toBe(5)
  await devices.getByRole('button', { name: '展开' }).click()
  await expect.poll(() => rows.count()).toBeGreaterThan(5)
  const texts = await rows.allInnerTexts()
  expect(texts.filter(text => !text.includes('水控机'))).toEqual([])
  expect(await total()).toBe(before)
  expect(requestsTo(app, 'devicerepaircountstatistics').length).toBe(requests)

  const [, device] = texts[0].match(/\((\d+)\)/)!
  await rows.first().click()
  await page.getByRole('heading', { name: `${device} 报修记录` }).waitFor()
  await page.goBack()

  // Another period resets the filters of the cards.
  await page.getByRole('button', { name: '近7天' }).click()
  await trend.getByRole('tab', { name: '全部', selected: true }).waitFor()
  await expect.poll(surplus).toBe(0)
})
