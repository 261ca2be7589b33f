import { expect } from 'vitest'
import { requestsTo, test, type App } from './app'

/** The first hot-water plant of the project. */
const PLANT = '14191316'
const board = `/pages/UnitMonitoring/UnitMonitoringBoard/UnitMonitoringBoard?device_id=${PLANT}`

async function openBoard(app: App) {
  await app.enter('南山职业技术学院')
  await app.open(board)
  const diagram = app.page.frameLocator('iframe')
  await diagram.getByRole('img', { name: '机组图' }).waitFor()
  return diagram
}

test('the diagram dims outdated readings until new ones have loaded', async ({ app }) => {
  const { page, sandbox } = app
  const clock = await app.takeClock()
  // The fifth channel is the temperature of the supply.
  const reading = (count: number) => ({
    data: { a_adc_value: 0, b_adc_value: 0, c_adc_value: 0, d_adc_value: 0, e_adc_value: count },
  })
  sandbox.next('get_unit_data', reading(1380))
  sandbox.next('get_unit_data', { error: 'error_device_busy' })
  sandbox.next('get_unit_data', reading(3644))
  const diagram = await openBoard(app)
  const textElement = (text: string) => diagram.getByText(text, { exact: true })
  const opacity = (text: string) => textElement(text).evaluate(element => getComputedStyle(element).opacity)
  await textElement('25.00').waitFor()
  await expect.poll(() => opacity('25.00')).toBe('1')

  // The operator returns from another app. The timer may have been stopped meanwhile, so the readings load immediately.
  await diagram.locator('body').evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await textElement('读数未更新：设备繁忙').waitFor()
  expect(await opacity('25.00')).toBe('0.4')

  await clock.fastForward(60_000)
  await textElement('100.00').waitFor()
  expect(await opacity('100.00')).toBe('1')
  expect(await diagram.getByRole('status').textContent()).toBe('')

  await diagram.getByRole('button', { name: '返回' }).click()
  await page.locator('iframe').waitFor({ state: 'detached' })
  await page.getByRole('navigation').waitFor()
})

test('the frame with the diagram can only load the data of its own plant', async ({ app }) => {
  const diagram = await openBoard(app)
  // Wait for the response to the diagram's own request. The third request below has the same key, and would take it for
  // its own.
  await expect.poll(() => diagram.getByRole('status').textContent()).toBe('')
  const path = '/adminapi/unit_monitoring/'
  const results = await diagram.locator('body').evaluate(
    (_, requests) =>
      Promise.all(
        requests.map(
          request =>
            new Promise(resolve => {
              addEventListener('message', ({ data }) => {
                if (data.payload.key === request.key) resolve(data.payload.ok)
              })
              parent.postMessage({ action: 'request', payload: request }, '/')
            }),
        ),
      ),
    [
      { url: path + 'unit_info', key: 'unit_info14191317', data: { device_id: '14191317' } },
      { url: path + 'unit_list', key: 'unit_list' + PLANT },
      { url: path + 'update_sensor_info', key: 'get_unit_data' + PLANT, type: 'post' },
      // The diagram's own request is allowed, but the device in it is ignored.
      { url: path + 'unit_info', key: 'unit_info' + PLANT, data: { device_id: '14191317' } },
    ],
  )
  expect(results).toEqual([false, false, false, true])
  expect(requestsTo(app, 'unit_info')).toEqual([{ device_id: PLANT }, { device_id: PLANT }])
  expect(requestsTo(app, 'getPandectList', 'updateSensorInfo')).toEqual([])
})
