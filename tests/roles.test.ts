import { expect } from 'vitest'
import { requestsTo, test } from './app'

test('a role is added, searched, edited and deleted', async ({ app }) => {
  const { page, sandbox } = app
  const button = (dialog: string, name: string) =>
    page.getByRole('dialog', { name: dialog }).getByRole('button', { name, exact: true })
  const cards = page.getByRole('article')
  const name = page.getByRole('textbox', { name: '角色名称' })
  await app.enter('东湖校区浴室')
  await app.open('/pages/RoleAdmin/RoleAdmin')
  await cards.filter({ hasText: '超级管理员' }).getByRole('button', { name: '编辑' }).click()
  await app.toast('不允许修改超级管理员')

  await page.getByRole('button', { name: '添加' }).click()
  await name.fill('财务')
  await button('添加角色', '确定').click()
  await app.toast('此角色名已存在，请重新输入')
  await name.fill('暑期值守')
  // If the server rejects the role, the form stays open, and can be sent again. A double tap sends it only once.
  sandbox.next('addRoleInfo', { error: 'error_group_name_exist', after: 300 })
  await button('添加角色', '确定').dblclick()
  await app.toast('该角色分组名称已存在')
  await button('添加角色', '确定').dblclick()
  await app.toast('添加成功~')
  await cards.filter({ hasText: '暑期值守' }).waitFor()

  const search = page.getByRole('searchbox')
  await search.fill('暑期值守')
  sandbox.next('getRoleList', { status: 502, body: '' })
  await search.press('Enter')
  await page.getByText('加载失败').waitFor()
  await search.press('Enter')
  await expect.poll(() => cards.count()).toBe(1)
  await search.press('Enter')
  await cards.getByRole('button', { name: '编辑' }).click()
  await page.getByLabel('说明').fill('22 点到 6 点')
  await button('编辑角色', '确定').click()
  await cards.getByText('22 点到 6 点').waitFor()
  await cards.getByRole('button', { name: '删除' }).click()
  await page.getByText('确定删除角色暑期值守吗？').waitFor()
  await button('提示', '确定').click()
  await page.getByText('角色列表为空').waitFor()
  // Each name is searched before it is added, and the list reloads after each attempt. The search fails, and is sent
  // twice more. The list also reloads after each change, and all roles are loaded before it.
  const [all, shift] = ['', '暑期值守']
  const searchedNames = [all, '财务', all, shift, all, shift, all, shift, shift, shift, all, shift, shift]
  expect(
    requestsTo(app, 'getRoleList')
      .map(({ name }) => name)
      .toSorted(),
  ).toEqual(searchedNames.toSorted())

  const role = { name: '暑期值守', description: '' }
  const changedRole = { ...role, description: '22 点到 6 点', id: expect.any(String) }
  expect(requestsTo(app, 'addRoleInfo', 'updateRoleInfo', 'deleteRole')).toEqual([
    role,
    role,
    changedRole,
    { id: expect.any(String) },
  ])
})
