import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { chargeRulesOf } from '../sandbox/features/charge-rules'
import type { ChargeRule } from '../src/api/charge-rule'
import { requestsTo, test } from './app'

test('editing a charge rule only removes those prices that the operator deletes', async ({ app }) => {
  const { page, sandbox } = app
  const top = page.locator('.open-page').last()
  const button = (name: string) => top.getByRole('button', { name, exact: true })
  const card = (name: string) => top.getByRole('article').filter({ hasText: name })
  const dialog = page.getByRole('dialog', { name: '提示' })
  const confirm = () => dialog.getByRole('button', { name: '确定' }).click()
  const name = top.getByLabel('名称')
  /** The charge rule that was sent last: its name, and the device groups that it has prices for. */
  const lastSentRule = () => {
    const { charge_rule } = requestsTo(app, 'saveBillingRule').at(-1) as unknown as {
      charge_rule: ChargeRule
    }
    return [charge_rule.name, ...charge_rule.rule.map(entry => entry.device_group_name)]
  }
  const loadCount = () => requestsTo(app, 'getBillingDetailById').length
  const groups = [
    '淋浴标准',
    '教职工淋浴',
    '留学生公寓淋浴（夜间十一点至次日六点停供热水）',
    '洗衣标准',
    '大容量洗衣',
    '洗衣体验价',
  ]
  await app.enter('南山职业技术学院')
  await app.open('/pages/BillingRule/BillingRule')
  // The card shows which residents pay these prices.
  await card('学生标准价').getByText('本科生、研究生').waitFor()
  await card('教职工优惠价').click()

  // Deleting a price is rejected. It must stay in the rule, so that the next save contains it.
  await card('洗衣标准').getByRole('button', { name: '删除' }).click()
  sandbox.next('saveBillingRule', { error: 'error_rule_price' })
  await confirm()
  await app.toast('计费规则单价错误')
  // After the rejection, the rule reloads.
  await expect.poll(loadCount).toBe(3)
  // A colleague has deleted all other prices meanwhile.
  const project = app.project('南山职业技术学院')
  const staffRule = chargeRulesOf(project).find(rule => rule.name === '教职工优惠价')!
  const washerPrices = staffRule.rule.filter(entry => entry.device_group_name === '洗衣标准')
  sandbox.next('getBillingDetailById', { data: { ...staffRule, rule: washerPrices } })
  await confirm()
  await app.toast('至少需要一种计费规则~')
  await dialog.getByRole('button', { name: '取消' }).click()
  await name.fill('价'.repeat(65))
  await button('保存').click()
  await app.toast('计费规则名字最大长度为64')
  await name.fill('教职工价')
  // The rule has reloaded after both rejections. From now on, it is loaded once before saving, and once afterwards.
  await expect.poll(loadCount).toBe(5)
  sandbox.next('getBillingDetailById', {})
  sandbox.next('getBillingDetailById', { status: 502, body: '' })
  await button('保存').click()
  await app.toast('保存成功')
  expect(lastSentRule()).toEqual(['教职工价', ...groups])
  await button('数据未更新，点击重试').waitFor()
  await button('数据未更新，点击重试').click()
  // Everything is saved, so the button is disabled.
  await expect.poll(() => button('保存').isDisabled()).toBe(true)
  await card('洗衣标准').getByText('1元 ~ 5元').waitFor()

  await card('洗衣标准').getByRole('button', { name: '删除' }).click()
  await confirm()
  await app.toast('修改成功~')
  await top.getByRole('heading', { name: '计费规则', exact: true }).waitFor()
  expect(lastSentRule()).toEqual(['教职工价', ...groups.filter(group => group !== '洗衣标准')])

  await card('试用价').getByRole('button', { name: '编辑' }).click()
  await card('淋浴标准').waitFor()
  // The last price of a rule can't be deleted.
  expect(await card('淋浴标准').getByRole('button', { name: '删除' }).count()).toBe(0)
  await button('删除').click()
  await confirm()
  await app.toast('删除成功~')
  await card('教职工价').waitFor()
  await card('试用价').waitFor({ state: 'hidden' })

  await button('添加计费规则').click()
  await button('添加').click()
  await app.toast('请输入名称~')
  await name.fill('暑期价')
  await button('添加').click()
  await app.toast('请先选择设备分组~')
  for (const [currentGroup, group] of [
    ['请选择', '默认分组'],
    ['默认分组', '开水标准'],
  ]) {
    await button(currentGroup).click()
    await page.getByRole('dialog', { name: '设备分组' }).getByRole('button', { name: group }).click()
    await button('添加').click()
    if (group === '默认分组') await app.toast('该类型设备无计费规则')
  }
  // If the name of the rule is already taken, the prices must not be lost.
  const price = top.getByRole('group', { name: '端口3' }).getByLabel('单价')
  await price.fill('0.3')
  sandbox.next('saveBillingRule', { error: 'error_name_exists' })
  await button('确定').click()
  await app.toast('计费规则名称已存在')
  await page.goBack()
  await button('添加').click()
  expect(await price.inputValue()).toBe('0.3')
  // The rule is created together with its first prices. Then its page replaces the one for adding a rule, even if the
  // operator has gone back to that one meanwhile, and the response is lost.
  const firstResponse = holdResponse()
  sandbox.next('saveBillingRule', { until: firstResponse.until, drop: 'done' })
  await button('确定').click()
  await expect.poll(() => requestsTo(app, 'saveBillingRule')).toHaveLength(5)
  await page.goBack()
  await button('添加').waitFor()
  firstResponse.release()
  await app.toast('添加成功~')
  await top.getByRole('heading', { name: '计费规则详情' }).waitFor()
  await card('开水标准').waitFor()
  await page.goBack()
  await card('暑期价').waitFor()

  // If the operator has opened another rule meanwhile, that one stays open.
  await button('添加计费规则').click()
  await name.fill('寒假价')
  await button('请选择').click()
  await page.getByRole('dialog', { name: '设备分组' }).getByRole('button', { name: '开水标准' }).click()
  await button('添加').click()
  const { until, release } = holdResponse()
  sandbox.next('saveBillingRule', { until })
  await button('确定').click()
  await expect.poll(() => requestsTo(app, 'saveBillingRule')).toHaveLength(6)
  await page.goBack()
  await page.goBack()
  await app.open(`/pages/BillingRule/OperateBillingRule/OperateBillingRule?id=${staffRule.id}`)
  await card('教职工淋浴').waitFor()
  const before = loadCount()
  release()
  await app.toast('添加成功~')
  await expect.poll(loadCount).toBe(before + 1)
  await card('教职工淋浴').waitFor()
  expect(await name.inputValue()).toBe('教职工价')

  // The operator only changes the remark, so a colleague's new name must be kept.
  const remark = top.getByLabel('备注')
  staffRule.name = '员工价'
  await remark.fill('每月核对')
  await button('保存').click()
  await app.toast('名称刚被修改，请核对后再保存')
  expect([await name.inputValue(), await remark.inputValue()]).toEqual(['员工价', '每月核对'])
  await button('保存').click()
  await app.toast('保存成功')
  expect(staffRule).toMatchObject({ name: '员工价', desc: '每月核对' })

  // The device group had no price before, so the dialog only contains the new one.
  await button('请选择').click()
  await page.getByRole('dialog', { name: '设备分组' }).getByRole('button', { name: '开水标准' }).click()
  await button('添加').click()
  await button('计量').click()
  await page.getByRole('dialog', { name: '计费类型' }).getByRole('button', { name: '计时' }).click()
  await button('确定').click()
  await dialog.getByText('0.05元/1秒，确定吗？', { exact: true }).waitFor()
  await confirm()
  await app.toast('修改成功~')
  await card('开水标准').waitFor()
})
