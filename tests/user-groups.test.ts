import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { chargeRulesOf } from '../sandbox/features/charge-rules'
import { userGroupsOf } from '../sandbox/features/user-groups'
import { requestsTo, test } from './app'

test('a resident group is only created once despite lost responses, then made the default and deleted', async ({
  app,
}) => {
  const { page, sandbox } = app
  const button = (dialog: string, name: string) =>
    page.getByRole('dialog', { name: dialog }).getByRole('button', { name, exact: true })
  const card = (name: string) =>
    page.getByRole('article').filter({ has: page.getByRole('heading', { name, exact: true }) })
  const name = page.getByRole('textbox', { name: '分组名称' })
  const remark = page.getByRole('textbox', { name: '备注' })
  // Replace the clock before the app starts any timers. The app couldn't cancel those later, and one of them would close
  // another toast too early.
  const clock = await app.takeClock()
  await app.enter('东湖校区浴室')
  await app.open('/pages/UserGrouping/UserGrouping')

  await page.getByRole('button', { name: '新增' }).click()
  await button('新增分组', '确定').click()
  await app.toast('请输入分组名称~')
  await name.fill('预科生')
  await button('新增分组', '确定').click()
  await app.toast('请选择计费规则')
  const chooseRule = async () => {
    await button('新增分组', '请选择计费规则').click()
    await button('计费规则', '试用价').click()
  }
  await chooseRule()
  for (const [field, text, message] of [
    [name, '预'.repeat(31), '用户分组名字长度最大为30个字符~'],
    [name, '预 科', '分组名称不能有空格,请重新输入'],
    [name, 'null', '请输入正确的分组名称~'],
    [remark, '到 七月', '备注不能有空格,请重新输入'],
    [remark, '到七月🎓', '请输入正确的备注~'],
  ] as const) {
    const before = await field.inputValue()
    await field.fill(text)
    await button('新增分组', '确定').click()
    await app.toast(message)
    await field.fill(before)
  }
  const longestName = '预'.repeat(30)
  await name.fill(longestName)
  await page.getByRole('checkbox', { name: '设置为默认分组' }).click()

  // The group is created, but the response is lost.
  sandbox.next('editGroup', { drop: 'done' })
  sandbox.next('editStaffDefaultGroup', { error: 'error_permission_denied' })
  await button('新增分组', '确定').dblclick()
  await app.toast('分组已保存，设为默认分组时出错：')
  await name.waitFor({ state: 'detached' })
  const [firstRequest, ...more] = requestsTo(app, 'editGroup')
  expect(firstRequest).toMatchObject({
    name: longestName,
    description: '',
    chargerule_name: '试用价',
    isdefault: '0',
  })
  expect(more).toEqual([])

  // The next two requests are so slow that the app has stopped searching for the groups when they reach the server. The
  // operator changes the name before the second one. That must create another group, and not rename the first.
  const sendTooLate = async (count: number, send: () => Promise<unknown>) => {
    const { until, release } = holdResponse()
    sandbox.next('editGroup', { late: until })
    await send()
    await app.waitUntilNotFound()
    release()
    await expect.poll(() => requestsTo(app, 'editGroup').length).toBe(count)
  }
  const question = (name: string) => page.getByRole('dialog').filter({ hasText: `分组“${name}”已于` })
  await page.getByRole('button', { name: '新增' }).click()
  await name.fill('走读生')
  await chooseRule()
  await sendTooLate(2, () => button('新增分组', '确定').click())
  expect(await name.inputValue()).toBe('走读生')
  await name.fill('旁听生')
  await sendTooLate(3, async () => {
    await button('新增分组', '确定').click()
    await question('走读生').getByRole('button', { name: '确定' }).click()
  })

  // The app restarts. When the same group is typed again, it has another id.
  await page.reload()
  await card('走读生').waitFor()
  await page.getByRole('button', { name: '新增' }).click()
  await name.fill('旁听生')
  await chooseRule()
  await button('新增分组', '确定').click()
  await question('旁听生').getByRole('button', { name: '取消' }).click()
  expect(requestsTo(app, 'editGroup')).toHaveLength(3)
  await button('新增分组', '取消').click()

  // A rejected edit must not appear in the form for a new group.
  await card(longestName).getByRole('button', { name: '编辑' }).click()
  await name.fill('本科生')
  await button('编辑分组', '确定').click()
  await app.toast('分组名称已存在')
  await button('编辑分组', '取消').click()
  await page.getByRole('button', { name: '新增' }).click()
  expect(await name.inputValue()).toBe('')
  await button('新增分组', '取消').click()

  await card(longestName).getByRole('button', { name: '编辑' }).click()
  await name.fill('预科')
  await page.getByRole('checkbox', { name: '设置为默认分组' }).click()
  // A colleague has chosen another charge rule for the group meanwhile. It is kept, and so is what was typed and ticked
  // here.
  const project = app.project('东湖校区浴室')
  const [rule] = chargeRulesOf(project)
  userGroupsOf(project).find(group => group.name === longestName)!.charge_rule_id = rule.id
  await button('编辑分组', '确定').click()
  await app.toast('计费规则刚被修改')
  await button('编辑分组', rule.name).waitFor()
  await button('编辑分组', '确定').click()
  await card('预科').getByText('默认分组').waitFor()
  expect(requestsTo(app, 'editGroup').at(-1)).toMatchObject({ name: '预科', chargerule_name: rule.name })
  expect(requestsTo(app, 'editStaffDefaultGroup')).toEqual([{ id: firstRequest.id }, { id: firstRequest.id }])
  expect(await card('预科').getByRole('button', { name: '删除' }).count()).toBe(0)

  // The response is slow, so the operator opens another group meanwhile. Its dialog must stay open when the response
  // arrives.
  const { until, release } = holdResponse()
  sandbox.next('editStaffDefaultGroup', { until })
  await card('本科生').getByRole('button', { name: '编辑' }).click()
  await page.getByRole('checkbox', { name: '设置为默认分组' }).click()
  await button('编辑分组', '确定').click()
  await expect.poll(() => requestsTo(app, 'editStaffDefaultGroup').length).toBe(3)
  await clock.fastForward(10_000)
  await button('编辑分组', '取消').click()
  await card('研究生').getByRole('button', { name: '编辑' }).click()
  release()
  await app.toast('编辑成功~')
  await button('编辑分组', '取消').click()

  await card('预科').getByRole('button', { name: '删除' }).click()
  await page.getByText('确定将此分组删除吗？').waitFor()
  await button('提示', '确定').click()
  await app.toast('删除成功~')
  await card('预科').waitFor({ state: 'detached' })
  expect(await page.getByRole('article').count()).toBe(6)
})

test("a page of ten groups isn't taken for the whole list", async ({ app }) => {
  const { page, sandbox } = app
  await app.enter('新校区')
  const tenGroups = Array.from({ length: 10 }, (_, at) => ({ id: `${at}`, name: `第${at}组`, isdefault: 0 }))
  sandbox.next('listgroup', { data: tenGroups })
  await app.open('/pages/UserGrouping/UserGrouping')
  await page.getByText('-- 没有更多数据了 --').waitFor()
  expect(await page.getByRole('article').count()).toBe(10)
  expect(requestsTo(app, 'listgroup').map(({ page_index }) => page_index)).toEqual(['1', '2'])
})
