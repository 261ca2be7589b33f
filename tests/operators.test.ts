/*
 * Covers how operators are added, renamed, given a role or a top-up limit, and deleted, with
 * sandbox records as the starting point. The tests work through stacked dialogs, where
 * `dialogButton` picks the right button, and compare the screen with the requests that were sent.
 * Several checks expect no request at all, for unchanged values or for actions on the operator's
 * own account. Where permissions or deletions matter, the sandbox is changed directly and the app
 * is then entered or started anew, so that it reads the new state.
 */
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { deletedOperatorsOf } from '../sandbox/features/operators'
import { permissionsOf } from '../sandbox/features/permissions'
import { roleId } from '../sandbox/features/roles'
import { EnumPermissionNames } from '../src/utils/permissions'
import { requestsTo, test, type App } from './app'

const enterProject = async (app: App) => {
  await app.enter('东湖校区浴室')
}
/**
 * Several open dialogs can have a button with the same label, such as `确定`, so the dialog is named
 * too. Its name may match in part: `角色` also fits `修改角色`, and then the exact name of the button
 * decides.
 */
const dialogButton = ({ page }: App, dialog: string, name: string) =>
  page.getByRole('dialog', { name: dialog }).getByRole('button', { name, exact: true })

test('an operator is only added once, and then the page for their permissions opens', async ({ app }) => {
  const { page, sandbox } = app
  await app.takeClock()
  await enterProject(app)
  await app.open('/pages/RoleAdmin/RoleAdmin')
  const finance = page.getByRole('article').filter({ hasText: '财务' })
  // The starting value for the end of the test: the late request and the corrected one each add a
  // member, so 1 becomes 3.
  await finance.getByText('成员数量：1').waitFor()
  await page.getByRole('button', { name: '操作员管理' }).click()
  await page.getByRole('heading', { name: '操作员管理' }).waitFor()
  const cards = page.getByRole('article')
  // The search is set before anyone is added. Its empty result shows that the two cards expected
  // later must be the new operators.
  await page.getByRole('searchbox').fill('王')
  await page.getByRole('button', { name: '搜索' }).click()
  await page.getByText('操作员列表为空').waitFor()

  await page.getByRole('button', { name: '添加' }).click()
  await page.getByLabel('手机号').fill('13800000005')
  await page.getByLabel('真实姓名').fill('王芳')
  await dialogButton(app, '添加操作员', '请选择角色').click()
  await dialogButton(app, '所属角色', '财务').click()
  await dialogButton(app, '添加操作员', '确定').click()
  await app.toast('操作员已存在')
  // The request has a wrong phone number, and reaches the server late. The dialog contains both numbers.
  await page.getByLabel('手机号').fill('16612345679')
  const { until, release } = holdResponse()
  sandbox.next('addSystemUser', { late: until })
  await dialogButton(app, '添加操作员', '确定').dblclick()
  await app.waitUntilNotFound()
  release()
  // One rejected request plus one for the double click. A third would mean that the second click
  // was sent too.
  await expect.poll(() => requestsTo(app, 'addSystemUser').length).toBe(2)
  await page.getByLabel('手机号').fill('16612345678')
  await dialogButton(app, '添加操作员', '确定').click()
  // The earlier request has succeeded meanwhile, so the app must name both numbers and ask before
  // it sends the corrected one.
  await page.getByText(/“王芳”16612345679已于 .*确定再提交操作员“王芳”16612345678？/s).waitFor()
  // The operator is added, but the response is lost. The app has to find the new record by itself
  // to open its permissions.
  sandbox.next('addSystemUser', { after: 300, drop: 'done' })
  await dialogButton(app, '提示', '确定').click()
  await page.getByRole('heading', { name: '权限管理' }).waitFor()
  // Skips the rejected request and the one with the wrong number. The third is the confirmed one,
  // and nothing may follow it.
  const [, , addRequest, ...more] = requestsTo(app, 'addSystemUser')
  expect(more).toEqual([])
  expect(addRequest).toMatchObject({
    phone: '16612345678',
    true_name: '王芳',
    group_name: '财务',
    max_recharge: '0',
  })
  // The page is about the permissions of the new operator, not about those of the role.
  await page.getByRole('button', { name: '保存权限：操作员 王芳' }).waitFor()

  // The list is still filtered by the text in its search bar.
  await page.goBack()
  // Both new operators match the search, hence two cards.
  await cards.getByText('16612345678').waitFor()
  expect(await cards.count()).toBe(2)
  await page.goBack()
  await finance.getByText('成员数量：3').waitFor()
})

test('without permission to edit permissions, adding an operator ends with a toast', async ({ app }) => {
  const { page } = app
  const { 操作员查询, 操作员添加, 角色查询 } = EnumPermissionNames
  // Must be set before the accountant enters the project. The role can view and add operators, but
  // has no permission to edit permissions, so the app can't go on to that page.
  permissionsOf(app.project('东湖校区浴室')).set(roleId('财务'), [操作员查询, 操作员添加, 角色查询])
  await app.enter('东湖校区浴室', phones.accountant)
  await app.open('/pages/RoleAdmin/OperatorAdmin/OperatorAdmin')
  await page.getByRole('button', { name: '添加', exact: true }).click()
  await page.getByLabel('手机号').fill('16612345678')
  await page.getByLabel('真实姓名').fill('王芳')
  await dialogButton(app, '添加操作员', '请选择角色').click()
  await dialogButton(app, '所属角色', '财务').click()
  await dialogButton(app, '添加操作员', '确定').click()
  await app.toast('“王芳”添加成功~')
})

test("an operator's name and role are only sent if they were changed and confirmed", async ({ app }) => {
  const { page, sandbox } = app
  await enterProject(app)
  await app.open('/pages/ProjectQRCode/ProjectQRCode')
  // While the operator's record isn't loaded, there is nothing to delete.
  sandbox.next('getOperatorDetail', { status: 502, body: '' })
  await page.getByRole('button', { name: '刘会计' }).click()
  const retry = page.getByRole('button', { name: '重新加载' })
  await retry.waitFor()
  // The reload button is awaited first, because `count()` would also return 0 while the page is
  // still loading.
  expect(await page.getByRole('button', { name: '删除' }).count()).toBe(0)
  await retry.click()

  const role = page.getByRole('button', { name: '财务' })
  await role.click()
  await dialogButton(app, '修改角色', '财务').click()
  await dialogButton(app, '角色', '股东').click()
  // Cancelling must discard the choice. When the dialog is opened again, it has to show the old
  // role, and confirming that must close it without a request.
  await dialogButton(app, '修改角色', '取消').click()
  await role.click()
  await dialogButton(app, '修改角色', '财务').waitFor()
  await dialogButton(app, '修改角色', '确定').click()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  expect(requestsTo(app, 'updateOperatorRole')).toEqual([])
  await role.click()
  await dialogButton(app, '修改角色', '财务').click()
  await dialogButton(app, '角色', '股东').click()
  await dialogButton(app, '修改角色', '确定').click()
  // Limited to the main area, because the dialog with the roles has a button of the same name.
  await page.getByRole('main').getByRole('button', { name: '股东' }).waitFor()

  await page.getByRole('button', { name: '刘会计' }).click()
  await dialogButton(app, '修改姓名', '确定').click()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  expect(requestsTo(app, 'updateOperatorName')).toEqual([])
  await page.getByRole('button', { name: '刘会计' }).click()
  await page.getByRole('textbox', { name: '姓名' }).fill('刘敏')
  // The first attempt fails. The dialog must stay open with the new name, since the second click
  // confirms it without typing it again.
  sandbox.next('updateOperatorName', { error: 'server_error' })
  await dialogButton(app, '修改姓名', '确定').click()
  await page.getByRole('alert').waitFor()
  await dialogButton(app, '修改姓名', '确定').click()
  await app.toast('修改成功~')
  await page.goBack()
  await page.getByRole('button', { name: '刘敏 股东' }).click()
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByText('确定删除刘敏操作员权限吗？').waitFor()
  // Holds the response to the deletion, so that the operator's page can be left while the request
  // is still open.
  const { until, release } = holdResponse()
  sandbox.next('deleteOperator', { until })
  await dialogButton(app, '提示', '确定').click()
  // The manager leaves the dialog before the response arrives, and is still told the result.
  await page.goBack()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  release()
  await page.getByRole('heading', { name: '项目信息' }).waitFor()
  await app.toast('删除成功~')
  await expect.poll(() => page.getByRole('button', { name: '刘敏' }).count()).toBe(0)
})

test('operators can change their own top-up limit, but not their own name or role', async ({ app }) => {
  const { page } = app
  await enterProject(app)
  await page.getByRole('navigation').getByRole('button', { name: '我的' }).click()
  // The limit is shown here before it is changed. At the end, the same page must show 812.50
  // without a reload by the test.
  await page.getByText('5000.00').waitFor()
  await app.open('/pages/RoleAdmin/OperatorAdmin/OperatorAdmin')
  await page.getByRole('button', { name: '陈晓岚' }).click()
  await page.getByRole('heading', { name: '操作员详情' }).waitFor()
  // The rows with the operator's own name and role answer with a toast instead of a dialog.
  for (const row of ['陈晓岚', '超级管理员']) {
    await page.getByRole('button', { name: row }).click()
    await app.toast('不能对本人进行此操作')
  }
  await page.getByRole('button', { name: '删除' }).click()
  await dialogButton(app, '提示', '确定').click()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })

  await page.getByRole('button', { name: '500' }).click()
  const quota = page.getByRole('textbox', { name: '最大充值额' })
  // Each rejected input leaves the dialog open, so the next one can be entered directly: first
  // nothing, then no number, then a number that is too large.
  for (const [money, message] of [
    ['', '最大充值额不能为空'],
    ['多', '请输入正确的充值额度'],
    ['100000000', '超过最大充值额度'],
  ]) {
    await quota.fill(money)
    await dialogButton(app, '修改充值额', '确定').click()
    await app.toast(message)
  }
  await quota.fill('812.5')
  await dialogButton(app, '修改充值额', '确定').click()
  await page.getByRole('button', { name: '812.5' }).waitFor()
  // The pattern accepts labels that consist of a decimal number, such as 812.5. The last of them
  // belongs to the amount already topped up, whose dialog resets it to 0.
  await page
    .getByRole('button', { name: /^\d+\.\d+$/ })
    .last()
    .click()
  await dialogButton(app, '重置充值金额', '确定').click()
  // Without `exact`, any label containing a 0 would match. A second reset has nothing to do, so it
  // ends with a toast.
  await page.getByRole('button', { name: '0', exact: true }).click()
  await app.toast('无需重置')
  await page.goBack()
  await page.goBack()
  await page.getByText('812.50').nth(1).waitFor()
  // Confirming the deletion of the own account closed the dialog, but none of these three requests
  // may have been made.
  expect(requestsTo(app, 'deleteOperator', 'updateOperatorName', 'updateOperatorRole')).toEqual([])
})

test("a role's permissions apply to its operators until they are deleted", async ({ app }) => {
  const { page } = app
  const project = '东湖校区浴室'
  const repairs = page.getByRole('button', { name: '设备报修' })
  // A function, because the functions page has to be opened again after the restart.
  const showFunctions = () => page.getByRole('navigation').getByRole('button', { name: '功能' }).click()
  await app.enter(project)
  await app.open('/pages/RoleAdmin/RoleAdmin')
  await page.getByRole('article').filter({ hasText: '财务' }).click()
  await page.getByRole('checkbox', { name: '报修与报警' }).click()
  await page.getByRole('button', { name: '保存权限：角色 财务' }).click()
  await app.toast('保存成功~')

  await app.enter(project, phones.accountant)
  await showFunctions()
  // The accountant sees this entry through the permission that was just saved for the role.
  await repairs.waitFor()
  // Marks the account as deleted in the sandbox while the operator is still signed in. The app
  // learns of it at its next start.
  deletedOperatorsOf(app.project(project)).add(phones.accountant)
  await app.start()
  await page.getByText('操作员不存在').waitFor()
  await showFunctions()
  // The functions page is opened first, so a count of 0 refers to the page where the entry was
  // visible before.
  expect(await repairs.count()).toBe(0)
})
