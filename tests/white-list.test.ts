import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { residentsOf } from '../sandbox/features/residents'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
const people = residentsOf(createProjects().find(({ projectname }) => projectname === PROJECT)!)
const listedResidents = people.filter(({ refundcash_whitelist }) => refundcash_whitelist)
const [first, second] = people.filter(({ refundcash_whitelist }) => !refundcash_whitelist)

test('several residents are added to the white list and removed, with a result for each', async ({ app }) => {
  const { page, sandbox } = app
  const dialog = (name: string) => page.getByRole('dialog', { name })
  const confirm = (name: string) => dialog(name).getByRole('button', { name: '确定' }).click()
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const card = (phone: string) => page.getByRole('article').filter({ hasText: phone })
  const search = async (phone: string) => {
    await page.getByRole('searchbox').fill(phone)
    await button('搜索').click()
  }
  await app.enter(PROJECT)
  await app.open('/pages/DepositAdmin/DepositWhiteList/DepositWhiteList')

  await button('添加').click()
  for (const [text, message] of [
    [`${first.phone},`, '手机号不能为空'],
    [`${first.phone}、，${second.phone}`, '手机号不能为空'],
    [`${first.phone}、1380013`, '手机号有误，请输入系统已存在的手机号'],
  ]) {
    await dialog('添加白名单').getByRole('textbox').fill(text)
    await confirm('添加白名单')
    await app.toast(message)
  }
  await dialog('添加白名单').getByRole('textbox').fill(`${first.phone}, 17200000000\n${second.phone}`)
  sandbox.next('updateUserWhiteList', { drop: true })
  await confirm('添加白名单')
  await dialog('失败的手机号').getByText('操作可能已完成').waitFor()
  await confirm('失败的手机号')
  // The form still contains what was typed.
  await confirm('添加白名单')
  await dialog('失败的手机号')
    .getByText(/17200000000\s*手机号不存在/)
    .waitFor()
  await confirm('失败的手机号')

  // All residents are marked, but a search leaves only one on the screen. The others must stay on the white list.
  await button('操作').click()
  await button('删除').click()
  await app.toast('请选择要移除白名单的用户~')
  await page.getByRole('checkbox', { name: '全选' }).click()
  await search(first.phone)
  await expect.poll(() => page.getByRole('article').count()).toBe(1)
  await button('删除').click()
  await dialog('提示').getByText('确定要将1个所选用户移除白名单吗？').waitFor()
  await confirm('提示')
  await app.toast('删除成功~')
  await page.getByText('暂无相关数据').waitFor()

  // A resident who couldn't be removed stays marked. The others disappear, even if the response was lost.
  await page.getByRole('button', { name: '清除' }).click()
  const selectedResidents = listedResidents.slice(0, 3)
  for (const { phone } of selectedResidents) await card(phone).click()
  sandbox.next('updateUserWhiteList', { error: 'error_permission_denied' })
  sandbox.next('updateUserWhiteList', { drop: 'done' })
  await button('删除').click()
  await confirm('提示')
  await dialog('失败的手机号').getByText('权限不足').waitFor()
  await dialog('失败的手机号').getByText('操作可能已完成').waitFor()
  await confirm('失败的手机号')
  await expect.poll(() => page.getByRole('checkbox', { checked: true }).count()).toBe(1)
  // The server has rejected the request that arrived first, which can be any of them.
  const remainingCounts = await Promise.all(selectedResidents.map(({ phone }) => card(phone).count()))
  expect(remainingCounts.sort()).toEqual([0, 0, 1])

  const requests = requestsTo(app, 'updateUserWhiteList').map(({ phone, refundcash_whitelist }) =>
    [phone, refundcash_whitelist].join(),
  )
  // The requests of one batch are sent at the same time, so their order can differ.
  const addRequests = [first.phone, '17200000000', second.phone].map(phone => `${phone},1`).sort()
  expect(requests.slice(0, 3).sort()).toEqual(addRequests)
  expect(requests.slice(3, 6).sort()).toEqual(addRequests)
  expect(requests.slice(6, 7)).toEqual([`${first.phone},0`])
  expect(requests).toHaveLength(10)
})
