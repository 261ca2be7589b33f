import { expect } from 'vitest'
import { flowsOf, payout } from '../sandbox/features/flows'
import { daysAgo } from '../sandbox/seed'
import { test } from './app'

test('an entry of the capital flow shows its facts, with numbers to copy and to call', async ({ app }) => {
  const { page, sandbox } = app
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await app.enter('南山职业技术学院')
  const project = sandbox.projects.find(({ projectname }) => projectname === '南山职业技术学院')!
  const flows = [...flowsOf(project, { start: daysAgo(30), end: daysAgo(0) })]
  const find = (wanted: string) => flows.findLast(flow => wanted === flow.trade_type + flow.channel)!
  const open = (wanted: string) => {
    const { id, create_at } = find(wanted)
    return app.open(
      `/pages/CapitalFlow/CapitalFlowDetails/CapitalFlowDetails?id=${id}&create_at=${create_at}`,
    )
  }
  const main = page.locator('.open-page').last().locator('main')

  sandbox.next('cashFlowDetail', { error: 'info_not_exist' })
  await open('押金人工')
  await main.getByText('信息不存在').waitFor()
  await main.getByRole('button', { name: '重新加载' }).click()
  await main.getByText('云卡编号').waitFor()
  sandbox.next('cashFlowDetail', { data: { trade_type: '新类型' } })
  await open('退押人工')
  await main.getByText('暂无相关数据').waitFor()

  sandbox.next('cashFlowDetail', { data: payout })
  await open('退押人工')
  await main.getByRole('heading', { name: '成功' }).waitFor()
  expect((await main.innerText()).replace(/\s+/g, ' ')).toMatch(
    /^成功 ￥48.50 流水号： FZ\d+ .* 分账渠道： 支付宝 分账账户： 滨江水务有限公司 订单总金额： 50.00 分账金额： 48.50$/,
  )

  await open('充值支付宝')
  const number = main.getByText('支付宝订单号：').locator('..').getByRole('button')
  await number.click()
  await app.toast('内容已复制')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe((await number.innerText()).trim())
  const call = page.waitForRequest(/^tel:/)
  const { phone } = find('充值支付宝').entry.resident
  await main.getByRole('button', { name: phone }).click()
  expect((await call).url()).toBe(`tel:${phone}`)
})
