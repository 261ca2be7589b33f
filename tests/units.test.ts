import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { settingsOf } from '../sandbox/features/units'
import { requestsTo, test, type App } from './app'

/** Opens the page of a plant from the list. */
async function openUnit(app: App) {
  await app.enter('南山职业技术学院')
  await app.open('/pages/UnitMonitoring/UnitMonitoring')
  await app.page.getByText('2号热水机组').click()
  await app.toast('暂无机组信息')
  await app.page.getByText('1号热水机组').click()
  const top = app.page.locator('.open-page').last()
  await top.getByRole('heading', { name: '运行报表' }).waitFor()
  const card = top.locator('.charts-box')
  return { top, card, titles: () => card.getByRole('heading').allInnerTexts() }
}

const CURVE = 'getPandectChartInfoByInterface'

test('each curve is about its own sensor and the selected period', async ({ app }) => {
  const { page, sandbox } = app
  const { top, card, titles } = await openUnit(app)
  const dialog = (name: string) => page.getByRole('dialog', { name })
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const curveQueries = () => requestsTo(app, CURVE)
  await expect.poll(titles).toEqual(['出水温度', '回水温度', '水箱水位', '供水压力', '补水表'])
  // The second sensor has no parameters for smoothing, which must not affect the next ones. Meters are never smoothed.
  await card.last().getByText('原数据').waitFor()
  const smoothedCounts = async () =>
    Promise.all((await card.all()).map(each => each.getByText('校准后').count()))
  await expect.poll(smoothedCounts).toEqual([1, 0, 1, 1, 0])

  // A period that ends before it starts is rejected, and the previous one stays.
  const periodText = await top.getByText(' 至 ').innerText()
  await button('自定义时段').click()
  await dialog('选择时间段').getByRole('group', { name: '结束时间' }).getByRole('button').click()
  await dialog('结束时间')
    .getByText(String(Number(periodText.slice(0, 4)) - 1))
    .click()
  await dialog('结束时间').getByRole('button', { name: '确认' }).click()
  await dialog('选择时间段').getByRole('button', { name: '确定' }).click()
  await app.toast('结束时间不能早于开始时间~')
  await dialog('选择时间段').getByRole('button', { name: '取消' }).click()
  await top.getByText(periodText, { exact: true }).waitFor()
  expect(curveQueries()).toHaveLength(5)

  // Two sensors have the same name. Exactly the one that is ticked must be saved and shown.
  await page.getByRole('button', { name: '选择显示图表' }).click()
  const sensorBoxes = dialog('选择显示图表').getByRole('checkbox')
  await sensorBoxes.filter({ hasText: '回水温度' }).last().click()
  for (const name of ['水箱水位', '供水压力', '补水表']) await sensorBoxes.filter({ hasText: name }).click()
  // A colleague has adjusted a sensor since the page was opened. That must not be undone.
  const project = app.project('南山')
  const [{ setting: adjustedSensor }] = settingsOf(project)
  adjustedSensor.error_value = '0.002'
  await dialog('选择显示图表').getByRole('button', { name: '确定' }).click()
  await expect.poll(titles).toEqual(['出水温度', '回水温度', '回水温度'])
  expect(adjustedSensor.error_value).toBe('0.002')
  const [{ sensor_info }] = requestsTo(app, 'updateSensorInfo')
  const flags = JSON.parse(sensor_info as string).map(({ flag }: { flag: string }) => flag === 'true')
  expect(flags).toEqual([true, true, true, false, false, false, false, false])
  await expect
    .poll(() =>
      curveQueries()
        .slice(5)
        .map(each => each.interface_index),
    )
    .toEqual(['1', '2', '3'])

  // A late response about the previous period changes nothing, and its other curves aren't requested any more.
  const { until, release } = holdResponse()
  sandbox.next(CURVE, { until })
  await button('三天内').click()
  await expect.poll(curveQueries).toHaveLength(9)
  await button('七天内').click()
  await expect.poll(curveQueries).toHaveLength(12)
  const lateResponse = page.waitForResponse(/unit_chart_data_by_interface/)
  release()
  await lateResponse
  await expect.poll(() => top.locator('.faded').count()).toBe(0)
  expect(await titles()).toEqual(['出水温度', '回水温度', '回水温度'])
  expect(
    new Set(
      curveQueries()
        .slice(9)
        .map(each => each.start_time),
    ).size,
  ).toBe(1)
  expect(curveQueries()).toHaveLength(12)
})

test("a plant's sensors can't be selected before they have loaded, and failed curves can be reloaded", async ({
  app,
}) => {
  const { sandbox } = app
  sandbox.next('getSensorInfo', { status: 502, body: '' })
  const { top, titles } = await openUnit(app)
  const retry = top.getByRole('button', { name: '重新加载' })
  await retry.waitFor()
  expect(await top.getByText('选择显示图表').count()).toBe(0)
  expect(requestsTo(app, CURVE, 'updateSensorInfo')).toEqual([])

  sandbox.next(CURVE, {})
  sandbox.next(CURVE, { drop: true })
  await retry.click()
  await top.getByText('网络错误,请检查网络').waitFor()
  expect(await titles()).toEqual(['出水温度'])
  await retry.click()
  await expect.poll(titles).toHaveLength(5)

  // If the same period can't be reloaded, its curves stay. If another period fails, they disappear.
  sandbox.next(CURVE, { drop: true })
  await top.getByRole('button', { name: '24小时' }).click()
  await top.getByText('数据未更新').waitFor()
  expect(await titles()).toHaveLength(5)
  sandbox.next(CURVE, { drop: true })
  await top.getByRole('button', { name: '三天内' }).click()
  await expect.poll(titles).toEqual([])

  // An error for one sensor doesn't affect the others.
  sandbox.next(CURVE, { error: 'error_args' })
  await top.getByRole('button', { name: '七天内' }).click()
  await retry.waitFor()
  expect(await titles()).toEqual(['回水温度', '水箱水位', '供水压力', '补水表'])
})

test('the readings of a plant reload every minute, and the page shows how old they are', async ({ app }) => {
  const clock = await app.takeClock()
  const { top } = await openUnit(app)
  await top.getByText('刚刚').waitFor()
  app.sandbox.next('getPandectDetail', { drop: true })
  await clock.runFor(60_000)
  await top.getByText('数据未更新').waitFor()
  await top.getByText('1分钟前').waitFor()
  // The readings reload every minute, even if the server has rejected the last request.
  app.sandbox.next('getPandectDetail', { error: 'error_device_busy' })
  await clock.runFor(60_000)
  await expect.poll(() => requestsTo(app, 'getPandectDetail')).toHaveLength(3)
  await top.getByText('2分钟前').waitFor()
  await top.getByText('数据未更新').waitFor()
  await clock.runFor(60_000)
  await top.getByText('数据未更新').waitFor({ state: 'detached' })
})
