import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { heldBack } from '../sandbox/faults'
import { gatewaysOf } from '../sandbox/features/gateways'
import { ratesOf } from '../sandbox/features/rates'
import { daysAgo } from '../sandbox/seed'
import { dateText } from '../src/utils/times'
import { asked, test } from './app'

const PROJECT = '南山职业技术学院'

test('a platform manager finds a gateway and reboots it, and nobody else does', async ({ app }) => {
  const { page, sandbox } = app
  const top = page.locator('.open-page').last()
  const cards = top.getByRole('article')
  const confirm = page.getByRole('dialog').getByRole('button', { name: '确定' })
  const search = async (text: string) => {
    await top.getByRole('searchbox').fill(text)
    await top.getByRole('button', { name: '搜索' }).click()
  }
  const [{ row }] = sandbox.projects.flatMap(gatewaysOf).filter(({ row }) => row.powerfail)
  await app.enter(PROJECT)
  await app.open('/pages/GatewayAdmin/GatewayAdmin')
  await top.getByText('权限不足').waitFor()
  expect(asked(app, 'getGatewayList')).toEqual([])

  await app.enter(PROJECT, phones.maintainer)
  await app.open('/pages/GatewayAdmin/GatewayAdmin')
  await expect.poll(() => cards.count()).toBe(10)
  await search('1001')
  await top.getByText('暂无相关数据').waitFor()
  await search('2.1')
  await expect.poll(() => cards.count()).toBe(10)
  await search(String(row.gatewayid))
  await cards.getByText('掉电').waitFor()
  expect(asked(app, 'getGatewayList').slice(-3)).toMatchObject([
    { gateway_id: '1001', version: '' },
    { gateway_id: '', version: '2.1' },
    { gateway_id: String(row.gatewayid), version: '' },
  ])

  // Some servers write all numbers as texts.
  const texts = { gatewayid: '7', powerfail: '0', lastheartbeattime: String(Date.now()) }
  sandbox.next('getGatewayList', { data: { gateways: [texts], total_count: '1' } })
  await search('7')
  await cards.getByText('正常').waitFor()
  await search(String(row.gatewayid))
  await cards.getByText('掉电').waitFor()

  await cards.getByRole('button', { name: '重启网关' }).click()
  await page.getByRole('dialog').getByText(String(row.gatewayid)).waitFor()
  // The server has the last word. What it refuses can be asked again, and each time it is asked once.
  sandbox.next('rebootGateway', { error: 'error_permission_denied', after: 300 })
  await confirm.dblclick()
  await app.toast('权限不足')
  await confirm.click()
  await app.toast('重启成功~')
  await confirm.waitFor({ state: 'hidden' })
  const sent = { gateway_id: String(row.gatewayid) }
  expect(asked(app, 'rebootGateway')).toEqual([sent, sent])

  // Nobody hears of this one, nor how the gateway is now. The same works again at once.
  sandbox.next('rebootGateway', { drop: 'done' })
  sandbox.next('getGatewayList', { drop: true })
  for (const told of ['没有收到回复，操作可能已完成，请核对', '重启成功~']) {
    await cards.getByRole('button', { name: '重启网关' }).click()
    await confirm.click()
    await app.toast(told)
    await confirm.waitFor({ state: 'hidden' })
  }
  expect(asked(app, 'rebootGateway')).toEqual([sent, sent, sent, sent])
})

test('a gateway gets the rate that was picked, and a name, in its place on the list', async ({ app }) => {
  const { page, sandbox } = app
  const project = app.project(PROJECT)
  const top = page.locator('.open-page').last()
  const card = top.getByRole('article').first()
  const dialog = page.getByRole('dialog')
  const button = (name: string) => dialog.getByRole('button', { name, exact: true })
  const rates = ratesOf(project).filter(({ net_type }) => net_type === 1)
  const { until, release } = heldBack()
  sandbox.next('deviceratelist', { until, data: [...rates, { ...rates[1], id: 'namesake' }] })
  await app.enter(PROJECT)
  await app.open('/pages/GatewayInfo/GatewayInfo')

  // The profiles come only once the dialog is open: the present one shows then, until another is picked.
  await card.getByRole('button', { name: '编辑费率信息' }).click()
  await button('确定').click()
  await app.toast('请选择费率')
  release()
  await button('一号楼淋浴').click()
  await button('费率10').click()
  await button('确定').click()
  await app.toast('修改成功')
  await card.getByText('费率10').waitFor()
  // Two profiles have the name of this one's: which of them it is, nobody guesses.
  await top.getByRole('article').nth(2).getByRole('button', { name: '编辑费率信息' }).click()
  await button('请选择费率').waitFor()
  await button('取消').click()

  await card.getByRole('button', { name: '编辑网关信息' }).click()
  const name = dialog.getByLabel('网关名称')
  await name.fill('楼'.repeat(51))
  await button('确定').click()
  await app.toast('网关名称过长！！！')
  await name.fill('一号楼值班室')
  await button('确定').click()
  await app.toast('编辑成功')
  await card.getByText('一号楼值班室').waitFor()
  const pages = asked(app, 'gatewayslist').filter(({ page_size }) => page_size === '10')
  expect(pages.map(query => query.page_index)).toEqual(['1', '2'])

  const [{ row, name: saved, rate_id }] = gatewaysOf(project)
  const rate = rates.find(({ rate_name }) => rate_name === '费率10')!
  expect({ saved, rate_id }).toEqual({ saved: '一号楼值班室', rate_id: rate.id })

  // A colleague has given it another rate since: whoever only looks at the former one doesn't bring that back.
  await card.getByRole('button', { name: '编辑费率信息' }).click()
  const newer = { gateway_addr: String(row.gatewayid), name: saved, rate_name: '一号楼淋浴' }
  // Its number stands in another one, too.
  const other = { ...newer, gateway_addr: `1${newer.gateway_addr}`, rate_name: '费率10' }
  sandbox.next('gatewayslist', { data: { rows: [other, newer], total_count: 2 } })
  await button('确定').click()
  await app.toast('费率刚被修改')
  await button('一号楼淋浴').waitFor()
  await button('取消').click()
  expect(asked(app, 'gatewaymodifyrate')).toHaveLength(1)

  // Rows that were asked for before a change tell of the time before it.
  const list = heldBack()
  sandbox.next('gatewayslist', { until: list.until })
  await top.getByRole('searchbox').press('Enter')
  await card.getByRole('button', { name: '编辑网关信息' }).click()
  await name.fill('东门值班室')
  await button('确定').click()
  await app.toast('编辑成功')
  const late = page.waitForResponse(/gateway\/list/)
  list.release()
  await late
  await card.getByText('东门值班室').waitFor()

  // Nobody hears of this one: the list shows how it is now.
  await card.getByRole('button', { name: '编辑网关信息' }).click()
  await dialog.getByLabel('备注').fill('天线松了')
  sandbox.next('modifygateway', { drop: 'done' })
  await button('确定').click()
  await card.getByText('天线松了').waitFor()
  expect(asked(app, 'modifygateway').at(-1)).toEqual({
    gateway_addr: String(row.gatewayid),
    name: '东门值班室',
    desc: '天线松了',
  })
})

test('a gateway that falls silent is told within a minute, and what is half typed stays', async ({ app }) => {
  const { page, sandbox } = app
  const top = page.locator('.open-page').last()
  const clock = await app.takeClock()
  const told = (last_update_time: string) =>
    sandbox.next('gatewayslist', {
      data: { rows: [{ gateway_addr: '7', name: '值班室', last_update_time }], total_count: 1 },
    })
  await app.enter(PROJECT)
  told(dateText(Date.now(), true))
  await app.open('/pages/GatewayInfo/GatewayInfo')
  // The home page has an "在线", too.
  await top.getByText('值班室').waitFor()
  await top.getByText('在线').waitFor()
  await top.getByRole('searchbox').fill('12')
  told(daysAgo(1))
  await clock.runFor(60_000)
  await top.getByText('掉线').waitFor()
  expect(await top.getByRole('searchbox').inputValue()).toBe('12')
})

test('a page keeps as many gateways as were typed, and is brought up to date once a minute', async ({
  app,
}) => {
  const { page } = app
  const top = page.locator('.open-page').last()
  const sizes = () => asked(app, 'getGatewayList').map(({ page_size }) => page_size)
  const clock = await app.takeClock()
  await app.enter(PROJECT, phones.maintainer)
  await app.open('/pages/GatewayAdmin/GatewayAdmin')
  await top.getByRole('article').first().waitFor()
  await top.getByRole('button', { name: '筛选' }).click()
  await clock.runFor(600)
  await page.getByLabel('每页显示').fill('20')
  await page.getByRole('button', { name: '查询' }).click()
  await expect.poll(() => top.getByRole('article').count()).toBe(20)
  const before = sizes().length
  // Whoever looks at something else for a moment asks for nothing.
  await app.open('/pages/CommonEmpty/CommonEmpty?title=别的')
  await top.getByRole('heading', { name: '别的' }).waitFor()
  await page.goBack()
  await top.getByRole('article').first().waitFor()
  await clock.runFor(60_000)
  await expect.poll(() => sizes().slice(before)).toEqual(['20'])
  expect(await top.getByRole('article').count()).toBe(20)
})
