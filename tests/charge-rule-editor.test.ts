import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { chargeRulesOf } from '../sandbox/features/charge-rules'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
const STAFF_RULE = '教职工优惠价'

const rulesOf = (app: App) => chargeRulesOf(app.project(PROJECT))

/** Selects an option in a field of the editor. */
async function choose({ page }: App, field: string, name: string) {
  await page.getByRole('group', { name: field }).getByRole('button').click()
  await page.getByRole('dialog').getByRole('button', { name }).click()
}

async function openEditor(app: App, group: string, phone?: string) {
  const { id } = rulesOf(app).find(({ name }) => name === STAFF_RULE)!
  await app.enter(PROJECT, phone)
  await app.open(`/pages/BillingRule/childCpn/AddGroup?id=${id}&group=${group}`)
}

test('changing the price of a device group in a charge rule changes nothing else', async ({ app }) => {
  const { page, sandbox } = app
  const confirm = page.getByRole('button', { name: '确定' })
  const price = page.getByRole('group', { name: '计费单元2' }).getByLabel('单价')
  await openEditor(app, '1002')
  await page.getByRole('heading', { name: '教职工淋浴' }).waitFor()

  await price.fill('0. 1')
  await page.getByText('现价 0.05元/升 ~ 0.08元/升').waitFor()
  await confirm.click()
  await app.toast('计费单元2的单价必须大于0(最多3位小数)')
  await price.fill(' 0.1 ')

  // A colleague edits the same rule meanwhile. The new price for another group is kept, and the one for this group is
  // shown before saving.
  const staffRule = rulesOf(app).find(({ name }) => name === STAFF_RULE)!
  staffRule.rule[0].charge_money = 8
  staffRule.rule[1].charge_units[0].price = 0.06
  await confirm.click()
  await app.toast('该设备分组的计费规则刚被修改，请核对后再保存')
  expect(await price.inputValue()).toBe('0.08')
  await price.fill('0.1')

  const expected = structuredClone(rulesOf(app))
  const [, shower] = expected.find(({ name }) => name === STAFF_RULE)!.rule
  shower.charge_units[1].price = 0.12
  delete shower.type

  // First the rule can't be loaded, so nothing is sent. Then it is saved, but the response is lost.
  sandbox.next('getBillingDetailById', { status: 502, body: '' })
  await confirm.click()
  await app.toast('服务器开小差了')
  sandbox.next('saveBillingRule', { drop: 'done' })
  await confirm.click()
  await app.toast('没有收到回复')
  // The price that was saved without a response must not be taken for a colleague's, even if the operator corrects it.
  await price.fill('0.12')
  await confirm.dblclick()
  await app.toast('修改成功~')
  await price.waitFor({ state: 'detached' })
  expect(rulesOf(app)).toEqual(expected)
  expect(requestsTo(app, 'saveBillingRule')).toHaveLength(2)

  // The prices of a new device group only existed in the page's memory. After a reload they are gone, so the page
  // closes.
  await app.open(`/pages/BillingRule/childCpn/AddGroup?id=${staffRule.id}&group=1009`)
  await expect.poll(() => requestsTo(app, 'getBillingDetailById').length).toBe(6)
  await expect.poll(() => page.url()).not.toContain('AddGroup')
})

test('charge rules of all device types are saved unchanged if nothing was edited', async ({ app }) => {
  const confirm = app.page.getByRole('button', { name: '确定' })
  const [{ id, rule }] = rulesOf(app)
  for (const entry of rule) delete entry.type
  const before = structuredClone(rule)
  await app.enter(PROJECT)
  for (const type of [0, 2, 3, 4, 5, 8, 9]) {
    const { device_group_id } = rule.find(({ device_type }) => device_type === type)!
    await app.open(`/pages/BillingRule/childCpn/AddGroup?id=${id}&group=${device_group_id}`)
    await confirm.click()
    await app.toast('修改成功~')
    await confirm.waitFor({ state: 'detached' })
  }
  expect(rulesOf(app)[0].rule).toEqual(before)
})

test('pulses depend on the charge type, and the manufacturer can show the pulse ladder', async ({ app }) => {
  const { page } = app
  const pulses = page.getByLabel('脉冲', { exact: true })
  const ladder = page.getByLabel('阶梯单位脉冲')
  await openEditor(app, '1001', phones.maintainer)
  await choose(app, '计费类型', '计量')
  expect(await pulses.inputValue()).toBe('450')

  const title = page.getByText('淋浴标准')
  for (let taps = 1; taps < 5; taps++) await title.click()
  expect(await ladder.count()).toBe(0)
  await title.click()
  await app.toast('注意：阶梯脉冲设置后将关闭设备水量显示')
  await ladder.waitFor()

  await choose(app, '计费类型', '计时')
  await ladder.waitFor({ state: 'detached' })
  expect([await pulses.inputValue(), await pulses.isDisabled()]).toEqual(['1', true])
  // After switching to another charge type and back, a litre still has the same number of pulses.
  await choose(app, '计费类型', '计量')
  expect(await pulses.inputValue()).toBe('450')
})

test("looking at other charge types doesn't change the price, and another unit has to be confirmed", async ({
  app,
}) => {
  const { page, sandbox } = app
  const dialog = page.getByRole('dialog')
  const confirm = page.getByRole('button', { name: '确定' }).last()
  const price = page.getByRole('group', { name: '计费单元1' }).getByLabel('单价')
  const [{ id, rule }] = rulesOf(app)
  const at = rule.findIndex(({ device_type }) => device_type === 5)
  delete rule[at].type
  const charge_units = [{ price: 0.5, value: 60, threshold: 600 }]
  Object.assign(rule[at], { fixed_value_enable: 0, deduction_mode: 1, charge_group: [], charge_units })
  const before = structuredClone(rule[at])
  const address = `/pages/BillingRule/childCpn/AddGroup?id=${id}&group=${before.device_group_id}`

  await app.enter(PROJECT)
  await app.open(address)
  await choose(app, '计费类型', '计量')
  await choose(app, '计费类型', '计时')
  const fixedAmounts = page.getByRole('switch', { name: '定值消费' })
  await fixedAmounts.click()
  await page.getByRole('group', { name: '计费单元3' }).getByLabel('单价').fill('2')
  await fixedAmounts.click()
  await fixedAmounts.click()
  expect(await page.getByRole('group', { name: '计费单元3' }).getByLabel('单价').inputValue()).toBe('2')
  await fixedAmounts.click()
  expect(await price.inputValue()).toBe('0.5')
  await confirm.click()
  await app.toast('修改成功~')
  await price.waitFor({ state: 'detached' })
  expect(rulesOf(app)[0].rule[at]).toEqual(before)

  // The numbers stay the same, but the price would now be per second.
  await app.open(address)
  await choose(app, '扣费模式', '连续扣费')
  await confirm.click()
  await dialog.getByText('0.5元/60秒 → 0.5元/1秒，确定吗？').waitFor()
  await dialog.getByRole('button', { name: '取消' }).click()
  await dialog.waitFor({ state: 'hidden' })
  expect(requestsTo(app, 'saveBillingRule')).toHaveLength(1)
  await confirm.click()
  sandbox.next('saveBillingRule', { error: 'error_rule_price' })
  await dialog.getByRole('button', { name: '确定' }).click()
  await app.toast('计费规则单价错误')
  // The operator has confirmed this change already, so the app doesn't ask again.
  await confirm.click()
  await app.toast('修改成功~')
  const [{ price: savedPrice, value }] = rulesOf(app)[0].rule[at].charge_units
  expect([savedPrice, value]).toEqual([0.5, 1])
  await price.waitFor({ state: 'detached' })

  // A price that a colleague has deleted must not be created again.
  await app.open(address)
  await price.waitFor()
  rulesOf(app)[0].rule.splice(at, 1)
  await confirm.click()
  await app.toast('该设备分组的计费规则已被删除，没有提交')
})
