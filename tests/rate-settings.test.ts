/*
 * Drives the two forms of the rate settings page, for wireless devices and for IC cards, and
 * compares the requests they send with what was typed. Faults queued with sandbox.next are used up
 * in order by requests with the same key, so each has to be queued just before the step that
 * triggers its request. The request lists cover the whole test, so failed attempts count as well.
 */
import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { requestsTo, test } from './app'

test("the offline rate is sent to devices as it was saved, and can't be saved before it has loaded", async ({
  app,
}) => {
  const { page, sandbox } = app
  const field = (name: string) => page.getByRole('textbox', { name })
  const save = page.getByRole('button', { name: '保存' })
  const mode = (name: string) => page.getByRole('radio', { name })
  const dialog = page.getByRole('dialog')
  const confirm = dialog.getByRole('button', { name: '确定' })
  const saveRequests = () => requestsTo(app, 'saveWirelessDeviceRate')

  await app.enter('东湖校区浴室')
  await app.open('/pages/RateSetting/RateSetting')
  await save.waitFor()
  sandbox.next('getWirelessDeviceRate', { error: 'server_error' })
  await page.getByRole('tab', { name: '无线设备脱机费率' }).click()
  await page.getByText('服务端错误').waitFor()
  expect(await save.count()).toBe(0)
  await page.getByRole('button', { name: '重新加载' }).click()

  const offlineSwitch = page.getByRole('switch', { name: '脱机消费' })
  await offlineSwitch.click()
  await dialog.getByRole('button', { name: '取消' }).click()
  // Cancelling the question leaves the switch off. The second click is confirmed, and the rate
  // saved below has consume_switch 1.
  expect(await offlineSwitch.getAttribute('aria-checked')).toBe('false')
  await offlineSwitch.click()
  await confirm.click()
  // After switching to another mode and back, a litre still has the same number of pulses.
  const pulses = field('单位脉冲')
  await mode('计时').click()
  await app.toast('计时、计次模式下单位脉冲默认为1且不可修改')
  expect([await pulses.inputValue(), await pulses.isDisabled()]).toEqual(['1', true])
  await mode('计量').click()
  // The pulses go from 450 to a locked 1, and back to 450.
  expect(await pulses.inputValue()).toBe('450')

  await field('每台设备最大消费次数').fill('256')
  // 256 is one above the limit, so the page refuses it and sends nothing. The saves counted
  // further down don't include this one.
  await save.click()
  await app.toast('脱机消费次数最大为255')
  await field('每台设备最大消费次数').fill('5')
  await field('单价').fill('0.08')
  // The first save is answered with an error, the second gets no answer. After either, the typed
  // price must remain and the question about sending to the devices must not appear.
  for (const fault of [{ error: 'error_value' }, { drop: true as const }]) {
    sandbox.next('saveWirelessDeviceRate', fault)
    await save.click()
    await app.toast(/数值错误|网络/)
    expect(await field('单价').inputValue()).toBe('0.08')
    expect(await dialog.count()).toBe(0)
  }
  // The devices get the rate that was saved, even if the page can't reload it.
  const { until, release } = holdResponse()
  // The rate is loaded before and after saving.
  sandbox.next('getWirelessDeviceRate', {})
  // This reply is held until release(), so the rate is sent to the devices while the reload is
  // still pending. The reload then fails, and the form must keep its price.
  sandbox.next('getWirelessDeviceRate', { until, error: 'server_error' })
  await save.click()
  await dialog.getByText('保存成功，是否继续下发至设备?').waitFor()
  sandbox.next('sendWirelessDeviceRate', { drop: true })
  await confirm.click()
  await app.toast(/网络/)
  // The dialog stays open after the lost request, so sending can be repeated without saving again.
  await confirm.click()
  await app.toast('下发成功')
  release()
  await app.toast('服务端错误')
  expect(await field('单价').inputValue()).toBe('0.08')

  const rate = {
    consume_switch: 1,
    max_consume_count: '5',
    unit_money: '0.08',
    max_consume_value: 100,
    unit_pulse: 450,
    consume_mode: 0,
  }
  const request = { wirelessdevicerate: rate }
  // Two failed saves and one successful save carry the same rate. It was sent to the devices
  // twice, once in vain.
  expect(saveRequests()).toEqual([request, request, request])
  expect(requestsTo(app, 'sendWirelessDeviceRate')).toEqual([request, request])

  // The stored rate is by time, so it has one pulse. For a rate by volume, one pulse per litre would be wrong, so the
  // field is emptied.
  await page.getByRole('tab', { name: '蓝牙设备IC卡' }).click()
  // The page is given a limit of 7, while the sandbox still has the 5 saved above. The next load
  // before saving returns 5, which looks like a colleague's change.
  sandbox.next('getWirelessDeviceRate', {
    data: { ...rate, consume_mode: '1', unit_pulse: '1', max_consume_count: 7 },
  })
  await page.getByRole('tab', { name: '无线设备脱机费率' }).click()
  await mode('计量').click()
  await save.click()
  await app.toast('请输入单位脉冲')
  // A colleague's change since the page was opened is shown before saving, and not undone.
  await pulses.fill('450')
  await field('单价').fill('0.5')
  await save.click()
  await app.toast('每台设备最大消费次数刚被修改，请核对后再保存')
  expect([await field('每台设备最大消费次数').inputValue(), await field('单价').inputValue()]).toEqual([
    '5',
    '0.5',
  ])
  // Neither the save without pulses nor the one stopped by the changed limit has sent a request,
  // so the count is still three.
  expect(saveRequests()).toHaveLength(3)
})

test('the parameters for IC cards are saved after a confirmation, including hidden ones', async ({ app }) => {
  const { page } = app
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const confirm = page.getByRole('dialog').getByRole('button', { name: '确定' })
  await app.enter('新校区')
  await app.open('/pages/RateSetting/RateSetting')

  // This project has no parameters yet, so the form is empty.
  await button('保存').click()
  await app.toast('请输入单价')
  await page.getByLabel('单价').fill('1.25')
  await page.getByLabel('单位用量').fill('60')
  await page.getByLabel('单位脉冲').fill('1')
  await page.getByRole('radio', { name: '计时' }).click()
  await button('厘').click()
  await page.getByRole('dialog').getByRole('button', { name: '角' }).click()
  // The price 1.25 has two decimals, one too many for this unit. 1.2 is accepted.
  await app.toast('精度为角时单价最多只能有一位小数，且不大于6000！')
  await page.getByLabel('单价').fill('1.2')
  await button('保存').click()
  await confirm.click()
  await app.toast('保存成功')
  // The message can appear while a load is still to come, so the count is polled.
  await expect.poll(() => requestsTo(app, 'getBledeviceparamenters').length).toBe(3)
  // Typed values are sent as text, chosen options as numbers. The test never touches fields such
  // as timeout, yet they must be in the request with their defaults.
  expect(requestsTo(app, 'saveBledeviceparamenters')).toEqual([
    {
      bledeviceparamenters: {
        price: '1.2',
        value: '60',
        pulse: '1',
        charge_mode: 1,
        charge_unit: 2,
        ble_modify_rate: 0,
        enable_display_rate: 0,
        enable_ble_often_open: 0,
        enable_valve_shutoff: 0,
        timeout: 180,
        enable_holzer: 0,
        enable_button: 0,
      },
    },
  ])
})
