import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { ratesOf } from '../sandbox/features/rates'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'

test('a rate profile is added, searched, edited, deleted, and sent to devices', async ({ app }) => {
  const { page, sandbox } = app
  const top = page.locator('.open-page:not(.covered)')
  const button = (name: string) => top.getByRole('button', { name, exact: true })
  const field = (label: string) => top.getByRole('textbox', { name: label, exact: true })
  const cards = top.getByRole('article')
  const confirm = () => page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  const rates = ratesOf(app.project(PROJECT))
  const names = () => rates.filter(({ net_type }) => net_type === 2).map(({ rate_name }) => rate_name)

  await app.takeClock()
  await app.enter(PROJECT)
  await app.open('/pages/FuncIssue/FuncIssue')
  await cards.getByText(/^\d+\(1号楼1层\)$/).waitFor()
  // No gateway uses this rate, so nothing can be sent.
  await cards.filter({ hasText: '费率10' }).getByRole('button', { name: '一键下发' }).click()
  await app.toast('该费率暂无网关')
  await top.getByRole('tab', { name: 'GPRS设备费率' }).click()

  // If the server rejects the rate, the form keeps what was typed.
  await button('添加').click()
  const entries = { 费率名称: '费率11', 公司名称: '清源', 单价: '0.35', 单位用量: '70000', 单位脉冲: '450' }
  for (const [label, text] of Object.entries(entries)) await field(label).fill(text)
  await top.getByRole('switch', { name: '水量报警', exact: true }).click()
  await field('水量报警阈值').fill('30')
  // The tap on the button leaves the field, which corrects the number. The corrected number must not be sent before the
  // operator has seen it.
  await field('单位用量').focus()
  await button('添加').click()
  await app.toast('单位用量必须为0~60000的整数')
  expect(await field('单位用量').inputValue()).toBe('60000')
  expect(requestsTo(app, 'addDeviceRate')).toEqual([])
  await field('单位用量').fill('10')
  sandbox.next('addDeviceRate', { error: 'error_unit_pulse' })
  await button('添加').click()
  await app.toast('单位脉冲错误')
  expect(await field('单价').inputValue()).toBe('0.35')
  expect(await field('水量报警阈值').inputValue()).toBe('30')
  // The rate is added, but the response is lost, and the search for it hangs. Then the operator changes the name. The
  // rate must not be added twice.
  const { until, release } = holdResponse()
  sandbox.next('addDeviceRate', { drop: 'done' })
  sandbox.next('GetGprsDeviceRateList', {})
  sandbox.next('GetGprsDeviceRateList', { until })
  await button('添加').click()
  await app.waitUntilNotFound()
  release()
  await expect.poll(names).toContain('费率11')
  await field('费率名称').fill('费率13')
  await button('添加').click()
  await page.getByText(/^费率“费率11”已于 .* 提交成功。\s确定再提交/).waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()
  expect([await field('费率名称').inputValue(), await field('单价').inputValue()]).toEqual(['费率13', '0.35'])
  await page.goBack()
  const rateInfo = { net_type: 2, price: 0.35, value: 10, pluse: 450, charge_mode: 1, warning_value: 30 }
  expect(requestsTo(app, 'addDeviceRate')).toMatchObject([{ rate_info: rateInfo }, { rate_info: rateInfo }])

  // With this name, the server also finds "费率10" and "费率11".
  await top.getByRole('searchbox').fill('费率1')
  await button('搜索').click()
  await expect
    .poll(() => cards.getByRole('button', { name: '费率' }).allInnerTexts())
    .toEqual(['费率10', '费率1', '费率11'])
  await button('费率1').click()
  await top.getByRole('heading', { name: '费率1', exact: true }).waitFor()
  await button('删除').click()
  await confirm()
  await app.toast('删除成功~')
  await expect.poll(() => cards.count()).toBe(2)
  expect(names()).toEqual(['热水按量', '热水计时', '饮水按量', '洗衣标准', '费率10', '费率11'])

  // The rate gets a new name. Its page and the list must show it.
  await button('费率10').click()
  await button('编辑费率').click()
  await field('费率名称').fill('费率12')
  // The operator only changes the name, which must not undo a colleague's new price.
  const rate = rates.find(({ net_type, rate_name }) => net_type === 2 && rate_name === '费率10')!
  rate.price = 0.55
  await button('保存').click()
  await app.toast('单价刚被修改，请核对后再保存')
  expect([await field('费率名称').inputValue(), await field('单价').inputValue()]).toEqual(['费率12', '0.55'])
  expect(rate).toMatchObject({ rate_name: '费率10', price: 0.55 })
  // The response to this save is lost. The stored price must not be taken for a colleague's, although it isn't written
  // as it was typed.
  await field('单价').fill('0.40')
  await top.getByRole('switch', { name: '无流量关阀', exact: true }).click()
  sandbox.next('updatemodify', { drop: 'done' })
  await button('保存').click()
  await app.toast('没有收到回复，操作可能已完成，请核对')
  await button('保存').click()
  await top.getByRole('heading', { name: '费率12' }).waitFor()
  await top.getByText('0.4元').waitFor()
  await page.goBack()
  await cards.getByText('费率12').waitFor()

  // A rate that is in use can't be deleted, and its page stays open.
  await top.getByRole('searchbox').fill('洗衣')
  await button('搜索').click()
  await button('洗衣标准').click()
  await button('删除').click()
  await confirm()
  await app.toast('费率已绑定设备分组，无法操作！')
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()
  // This page gets its rate from the one below. Without a rate it has nothing to edit, so it closes.
  await app.open('/pages/FuncIssue/funcIssueRateEdit/funcIssueRateEdit')
  await expect.poll(() => page.url()).toContain('/FuncIssueRateDetail')
  await page.goBack()

  await cards.getByRole('button', { name: '一键下发' }).click()
  await page.getByText('确定一键下发到GPRS设备吗？').waitFor()
  await page.getByRole('checkbox', { name: '使用校准后费率' }).click()
  await confirm()
  await app.toast('下发费率成功,可能存在网络延迟~')
  expect(requestsTo(app, 'sendToDeviceRate')).toEqual([
    { rate_id: rates.find(({ rate_name }) => rate_name === '洗衣标准')!.id, use_fixed_unitvalue: '1' },
  ])
})
