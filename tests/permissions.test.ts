/*
 * Drives the app in a browser against the sandbox and checks what operators can see, open, change
 * and save with the permissions they hold. A test either queues an answer with `sandbox.next`
 * before the step that triggers the request, or edits the sandbox's stored permissions to act as a
 * colleague. `requestsTo` then lists the requests, which shows whether a refused action sent
 * anything. The tests of the permissions page share the functions from `permissionControls`, and
 * `openForRole` brings that page into the state it has after adding an operator. Where something
 * must not happen, a short fixed wait gives it time to happen first.
 */
import { expect } from 'vitest'
import { operatorOf, phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { permissionsOf, permissionTree } from '../sandbox/features/permissions'
import { roleId, rolesOf } from '../sandbox/features/roles'
import { range } from '../sandbox/seed'
import { EnumPermissionNames } from '../src/utils/permissions'
import { requestsTo, test, type App } from './app'
import { openAll, LONG_TEST } from './every-page'

const PERMISSIONS = '/pages/AuthorityAdmin/AuthorityManage'
const PROJECT = '东湖校区浴室'

/** A colleague takes a permission from a role. Returns the remaining ones. */
function removePermission(app: App, role: string, code: number) {
  const permissions = permissionsOf(app.project(PROJECT))
  // The role must exist in the project, or this throws. `filter` creates a new array, so the role
  // has the new codes only after the `set` below.
  const remainingCodes = permissions.get(roleId(role))!.filter(each => each !== code)
  permissions.set(roleId(role), remainingCodes)
  return remainingCodes
}

/**
 * Opens the page for permissions as after adding an operator with this role. A typed address can't do that, so this
 * reloads an entry of the history, like those that the app writes.
 */
async function openForRole({ page }: App, role: string) {
  // `depth` grows by one because the new entry lies one page deeper than the current one. The
  // other fields of the state are kept.
  await page.evaluate(
    address => history.pushState({ ...history.state, depth: history.state.depth + 1 }, '', '#' + address),
    `${PERMISSIONS}?groupid=${roleId(role)}`,
  )
  // `pushState` changes the address and the state without loading anything. The state survives the
  // reload, so the app starts with both.
  await page.reload()
}

test('the sandbox has the same permissions as the app', () => {
  const leaves = permissionTree.flatMap(({ children }) => children)
  // Only the permissions inside the groups are compared, not the groups themselves. The order
  // doesn't matter, but a name or number that exists on one side only fails the test.
  expect(Object.fromEntries(leaves.map(({ id, description }) => [description, id]))).toEqual(
    EnumPermissionNames,
  )
})

test('a permission that was just granted applies at the next tap', async ({ app }) => {
  const { page, sandbox } = app
  const top = page.locator('.open-page:not(.covered)')
  const noPermission = top.getByText('权限不足')
  const reloadButton = top.getByRole('button', { name: '重新加载' })
  const loadCount = () => requestsTo(app, 'userinfo').length
  const clock = await app.takeClock()
  // At first, the manager has few permissions, even when they are loaded again.
  for (let i = 0; i < 2; i++) sandbox.next('userinfo', { data: { id: 'x', permissions: [{ code: 30 }] } })
  // This answer stays queued until the page has the permission to ask for the record, which is
  // near the end of the test.
  sandbox.next('maintainrecorddetails', { data: { start_time: '2024-05-06 07:08:09' } })
  await app.enter('南山职业技术学院')
  await app.open('/pages/DeviceMaintain/MaintainRecordDetail/MaintainRecordDetail?id=1')
  await noPermission.waitFor()
  // Data that a page loads by itself doesn't make the app reload the permissions. A tap on "重新加载" does.
  expect(loadCount()).toBe(1)
  await reloadButton.click()
  await expect.poll(loadCount).toBe(2)
  await noPermission.waitFor()
  await app.open('/pages/UserAdmin/UserAdmin')
  await noPermission.waitFor()
  // The permissions were loaded moments ago, so opening another forbidden page doesn't load them
  // again. The count goes 1, 2, 2 here, and reaches 3 only after the clock has moved on by a
  // minute.
  expect(loadCount()).toBe(2)

  await clock.fastForward(60_000)
  await page.goBack()
  await app.open('/pages/UserAdmin/UserAdmin')
  await top.getByRole('article').first().waitFor()
  expect(loadCount()).toBe(3)
  await page.goBack()
  // The page below still shows the refusal from before. The tap finds the permissions that were
  // loaded for the user list, so the record appears while the count stays at 3.
  await reloadButton.click()
  await top.getByText('07:08:09').waitFor()
  expect(loadCount()).toBe(3)

  // The operator can't tap a tile that is missing, so the tiles are updated automatically, even if the clock was set
  // back.
  await clock.setSystemTime(Date.now() - 5 * 60_000)
  // This list replaces the former one completely, so the tile for the user list has to disappear.
  sandbox.next('userinfo', { data: { id: 'x', permissions: [{ code: 97 }] } })
  await page.goBack()
  await page.getByRole('navigation').getByRole('button', { name: '功能' }).click()
  await top.getByRole('button', { name: '用户列表' }).waitFor({ state: 'detached' })
})

/** Functions to operate the page for permissions. */
const permissionControls = ({ page }: App) => {
  const checkbox = (name: string) => page.getByRole('checkbox', { name })
  return {
    checkbox,
    // Polls, because the state changes only after a response or a rendering. A group is 'mixed' if
    // just some of its permissions are ticked.
    expectState: (name: string, state: 'true' | 'false' | 'mixed') =>
      expect.poll(() => checkbox(name).getAttribute('aria-checked'), { message: name }).toBe(state),
    unfold: (group: string) => page.getByRole('button', { name: group }).click(),
    async chooseRole(name: string) {
      await page.locator('.role button').click()
      await page.getByRole('dialog').getByRole('button', { name }).click()
    },
    operator: (name: string) => page.getByRole('radio', { name }),
    // Names match by substring, so `save()` finds the button whoever it is for. With an owner,
    // such as '：角色 运维人员', it also checks whose permissions the button would save.
    save: (owner = '') => page.getByRole('button', { name: '保存权限' + owner }).click(),
  }
}

test("the page never saves one role's permissions for another role or operator", async ({ app }) => {
  const { page, sandbox } = app
  const { expectState, unfold, checkbox, chooseRole, operator, save } = permissionControls(app)
  const saveRequests = () => requestsTo(app, 'saveRoleAuth', 'saveOperatorAuth')
  await app.enter(PROJECT)
  sandbox.next('getAuthList', { drop: true })
  await app.open(PERMISSIONS)
  await page.getByRole('button', { name: '重新加载' }).click()
  await unfold('消费管理')
  await save()
  await app.toast('请先选择要修改的角色')

  await chooseRole('财务')
  await expectState('消费退款', 'true')
  // The next role loads slowly. Until then, no permissions are ticked, and none can be ticked or saved.
  const { until, release } = holdResponse()
  sandbox.next('getRoleAuthList', { until })
  await chooseRole('运维人员')
  await expectState('消费退款', 'false')
  // The button already names the new role while its permissions are still on their way. Saving now
  // would store an empty list for it, so the app has to refuse.
  await save('：角色 运维人员')
  await app.toast('请先选择权限后再操作')
  // The manager selects an operator without waiting. The late response about the role must not change what is shown.
  await operator('欧阳雨桐').dblclick()
  await unfold('报修与报警')
  await expectState('报修查询', 'true')
  // The wait is set up before the release, otherwise the response could pass unnoticed.
  const lateResponse = page.waitForResponse(/search_group_permission/)
  release()
  await (await lateResponse).finished()
  // Gives the page time to apply the late response by mistake. Without this pause, the next check
  // could pass too early.
  await page.waitForTimeout(200)
  await expectState('报修查询', 'true')

  // The second tap deselects the operator, and the page returns to the role. Its permissions can't be loaded this time.
  sandbox.next('getRoleAuthList', { error: 'server_error' })
  await operator('欧阳雨桐').click()
  await page.getByRole('button', { name: '重新加载' }).waitFor()
  await save('：角色 运维人员')
  await app.toast('请先选择权限后再操作')
  expect(saveRequests()).toEqual([])

  await page.getByRole('button', { name: '重新加载' }).click()
  await expectState('消费记录查询', 'true')
  await checkbox('消费退款').click()
  // The slow answer keeps the first save running while the second tap of the double tap arrives.
  // The single request at the end shows that the second tap sent nothing.
  sandbox.next('saveRoleAuth', { after: 300 })
  await page.getByRole('button', { name: '保存权限' }).dblclick()
  await app.toast('保存成功~')
  // The role grants this permission now, so all its operators have it.
  await operator('周大勇').click()
  await expectState('消费退款', 'true')
  // The role had 20 and 30 before, and ticking 消费退款 added 31.
  expect(saveRequests()).toEqual([{ id: roleId('运维人员'), permissionsId: [20, 30, 31] }])
})

test('an operator can have personal permissions in addition to those of the role', async ({ app }) => {
  const { page, sandbox } = app
  const { expectState, checkbox, chooseRole, operator, save } = permissionControls(app)
  // The member with id 6 has the status '0'. The first page must leave that one out, and must then
  // have no need for a button to show more.
  const members = range(1, 6).map(id => ({ id, true_name: `值班员${id}`, status: id === 6 ? '0' : 1 }))
  await app.enter(PROJECT)
  // If the manager leaves before the roles have loaded, the hint must not appear.
  const hint = '请为您添加的操作员添加权限'
  const { until, release } = holdResponse()
  sandbox.next('getRoleList', { until })
  await openForRole(app, '运维人员')
  // The request has to be under way before the manager leaves, otherwise there would be no late
  // response to test.
  await expect.poll(() => requestsTo(app, 'getRoleList').length).toBe(1)
  await page.goBack()
  release()
  await page.waitForTimeout(300)
  expect(await page.getByText(hint).count()).toBe(0)
  await openForRole(app, '运维人员')
  await app.toast(hint)
  await page.goBack()
  // The hint belongs to the page, so it has to go soon after the page is left, and not stay for
  // the usual time of a message.
  await page.getByText(hint).waitFor({ state: 'hidden', timeout: 1500 })
  await openForRole(app, '运维人员')
  await operator('欧阳雨桐').click()
  await expectState('报修与报警', 'mixed')
  await checkbox('全选').click()
  await expectState('消费管理', 'true')
  await checkbox('全选').click()
  // Permissions that the role grants stay ticked.
  await expectState('消费管理', 'mixed')
  await expectState('报修与报警', 'false')
  await checkbox('楼栋管理').click()
  // The role loses a permission meanwhile. It must not become a personal one of the operator.
  removePermission(app, '运维人员', 30)
  await save('：操作员 欧阳雨桐')
  await app.toast('消费记录查询刚被修改，请核对后再保存')
  // The refused save has updated the page: 30 was the last ticked permission of this group. The
  // second save then goes through.
  await expectState('消费管理', 'false')
  await save('：操作员 欧阳雨桐')
  await app.toast('保存成功~')
  sandbox.next('getUserByRole', { data: members })
  await chooseRole('财务')
  await operator('值班员5').waitFor()
  expect(await operator('值班员6').or(page.getByText('展开更多')).count()).toBe(0)

  // The other page for permissions lists all operators of a role, and also saves the ids of complete groups.
  await app.start('/pages/AuthorityAdmin/AuthorityAdmin')
  sandbox.next('getUserByRole', { data: members })
  await chooseRole('财务')
  await page.getByRole('button', { name: '展开更多' }).click()
  await page.getByRole('button', { name: '收起列表' }).waitFor()
  await chooseRole('运维人员')
  await operator('欧阳雨桐').click()
  await expectState('楼栋管理', 'true')
  await save('：操作员 欧阳雨桐')
  await app.toast('保存成功~')
  const [first, second] = requestsTo(app, 'saveOperatorAuth')
  // 16 to 19 come from ticking 楼栋管理, and 20 from the role. 30 is missing because the role lost it
  // before the save.
  expect(first.permissionsId).toEqual([16, 17, 18, 19, 20])
  // Same operator and same permissions, plus 1004 for the complete group 楼栋管理.
  expect(second).toEqual({ id: first.id, permissionsId: [1004, 16, 17, 18, 19, 20] })
})

test('a link from outside selects neither a role to change nor a resident who gets money or a card', async ({
  app,
}) => {
  const { page } = app
  const role = roleId('运维人员')
  await app.enter(PROJECT)
  await app.open(`${PERMISSIONS}?groupid=${role}&roleid=${role}&phone=${phones.technician}`)
  await page.getByRole('button', { name: '消费管理' }).waitFor()
  await expect.poll(() => requestsTo(app, 'getRoleList').length).toBe(1)
  await page.waitForTimeout(200)
  // `openForRole` selects a role with the same `groupid`, but that entry carries the app's own
  // state. A typed address has none, so no role's permissions may be requested.
  expect(requestsTo(app, 'getRoleAuthList')).toEqual([])
  for (const [path, title] of [
    ['ArtificialTopUp/ArtificialTopUp', '充值'],
    ['CloudCardSystem/BindCard/BindCard', '绑卡'],
  ]) {
    await app.open(`/pages/${path}?phone=${phones.technician}`)
    await page.getByRole('heading', { name: title, exact: true }).waitFor()
    expect(await page.getByLabel('手机号').last().inputValue()).toBe('')
  }
})

test('discarding unsaved permissions has to be confirmed, and so has locking oneself out', async ({
  app,
}) => {
  const { page } = app
  const { expectState, unfold, checkbox, chooseRole, operator, save } = permissionControls(app)
  const answer = (name: '取消' | '确定') =>
    page.getByRole('dialog', { name: '提示' }).getByRole('button', { name }).click()
  const saveRequests = () => requestsTo(app, 'saveRoleAuth', 'saveOperatorAuth')
  await app.enter(PROJECT)
  await app.open(PERMISSIONS)
  await chooseRole('财务')
  await unfold('消费管理')
  await checkbox('消费退款').click()

  const discardQuestion = '“角色 财务”的权限修改还没有保存，确定放弃吗？'
  // Four ways to lose the change: another role, an operator, the page's own button and the
  // browser's history. After each cancelled attempt, the box must still be unticked.
  for (const leave of [
    () => chooseRole('运维人员'),
    () => operator('刘会计').click(),
    () => page.getByRole('button', { name: '返回' }).click(),
    () => page.goBack(),
  ]) {
    await leave()
    await page.getByText(discardQuestion).waitFor()
    await answer('取消')
    await expectState('消费退款', 'false')
  }
  await operator('刘会计').click()
  await answer('确定')
  // 财务 does grant this permission, so the tick shows that the change was dropped.
  await expectState('消费退款', 'true')

  // Without changes, the page can be left without a confirmation.
  await chooseRole('超级管理员')
  await expectState('消费退款', 'true')
  await unfold('角色管理')
  await checkbox('角色删除').click()
  // Losing 角色删除 doesn't keep the manager from changing roles, so this save needs no confirmation.
  await save()
  await app.toast('保存成功~')
  // The group is only partly ticked now. The first tap completes it and the second clears it,
  // which takes away the permissions needed to undo this.
  await checkbox('角色管理').click()
  await checkbox('角色管理').click()
  await save()
  await page.getByText(/“角色 超级管理员”将失去“角色查询”、“角色权限管理”，您本人可能无法再改回来/).waitFor()
  await answer('取消')
  // Only the save of 角色删除 has been sent; the cancelled one has not.
  expect(saveRequests()).toHaveLength(1)
  await save()
  await answer('确定')
  await expect.poll(saveRequests).toHaveLength(2)
  await app.toast('保存成功~')
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('navigation').waitFor()
})

test("changing a role affects all its operators, and keeps a colleague's latest changes", async ({ app }) => {
  const { page } = app
  const { expectState, unfold, checkbox, save } = permissionControls(app)
  const confirm = async (question: string) => {
    await page.getByRole('dialog').getByText(question, { exact: true }).waitFor()
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  }
  // This question comes up when the page was opened for a role after adding an operator. A role
  // chosen on the page itself is saved without it.
  const allOperatorsQuestion = '将修改该角色的全部操作员，确定吗？'
  await app.enter(PROJECT)
  removePermission(app, '超级管理员', 30)
  // The manager's own role has been renamed meanwhile.
  rolesOf(app.project(PROJECT)).find(({ name }) => name === '超级管理员')!.name = '校区主管'
  await openForRole(app, '超级管理员')
  await unfold('消费管理')
  await unfold('角色管理')
  await expectState('角色权限管理', 'true')
  await checkbox('角色权限管理').click()
  await checkbox('消费结算').click()
  // Happens after the page has loaded the role, so the page learns of it only when saving. The
  // earlier removal of 30 was already part of what it loaded.
  const remainingCodes = removePermission(app, '超级管理员', 31)
  await save()
  await confirm(
    '保存后，“角色 校区主管”将失去“角色权限管理”，您本人可能无法再改回来。' + allOperatorsQuestion,
  )
  await app.toast('消费退款刚被修改，请核对后再保存')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  // The colleague's change is now shown, and the manager's own two changes are still there,
  // unsaved.
  for (const name of ['消费退款', '消费结算', '角色权限管理']) await expectState(name, 'false')
  expect(requestsTo(app, 'saveRoleAuth')).toEqual([])
  await checkbox('角色权限管理').click()
  await save()
  await confirm(allOperatorsQuestion)
  await app.toast('保存成功~')
  const [{ permissionsId }] = requestsTo(app, 'saveRoleAuth') as { permissionsId: number[] }[]
  // The result lacks 30 and 31, which the colleague removed, and 32 (消费结算), which the manager
  // unticked. 角色权限管理 was ticked again, so it stays. The codes are sorted because their order in
  // the request doesn't matter.
  expect(permissionsId.toSorted((a, b) => a - b)).toEqual(remainingCodes.filter(code => code !== 32))
  // Everything is saved, so the app doesn't ask.
  await page.getByRole('button', { name: '返回' }).click()
  await page.getByRole('navigation').waitFor()
})

const waterPages = {
  时间段供水: '/pages/WaterSystem/WaterSystem',
  设置时间段: '/pages/WaterSystem/HandleWaterTime/HandleWaterTime',
}
const alarmPages = {
  楼栋预警: '/pages/WebView/WebView?title=楼栋预警&page=warningPrompt',
  预警详情: '/pages/WebView/WebView?title=预警详情&page=/deviceWarningDetail',
}
const platformPages = {
  设备网络切换: '/pages/DeviceNetChange/DeviceNetChange',
  预约管理: '/pages/BookingManagement/BookingManagement',
  服务管理: '/pages/ServiceManage/ServiceManage',
  网关报表: '/pages/GatewayAdmin/GatewayStatement/GatewayStatement?gateway_id=1001',
}
// `test.for` passes a row as one argument, followed by the context with `app`. The last row makes
// no statement about the water and alarm pages.
test.for<[operator: string, phone: string, allowedPages: object, forbiddenPages: object]>([
  ['an inspector', phones.inspector, {}, { ...waterPages, ...alarmPages, ...platformPages }],
  ['a technician', phones.technician, alarmPages, { ...waterPages, ...platformPages }],
  ['a manager', phones.manager, { ...waterPages, ...alarmPages }, platformPages],
  ['the maintenance group', phones.maintainer, platformPages, {}],
])(
  '%s can only open addresses that they have permission for',
  async ([, phone, allowedPages, forbiddenPages], { app }) => {
    const top = app.page.locator('.open-page:not(.covered)')
    await app.enter('东湖校区浴室', phone)
    for (const [title, address] of Object.entries(allowedPages)) {
      await app.open(address)
      await top.getByRole('heading', { name: title }).waitFor()
    }
    for (const address of Object.values(forbiddenPages)) {
      await app.open(address)
      await top.getByText('权限不足').waitFor()
      await app.page.goBack()
      // Without this wait, the next round could find the refusal of the page that is just closing.
      await top.getByText('权限不足').waitFor({ state: 'hidden' })
    }
  },
)

test('no page sends requests that the operator has no permission for', LONG_TEST, async ({ app }) => {
  // Has to come before `app.enter`, which loads the permissions.
  permissionsOf(app.project(PROJECT)).clear()
  await app.enter(PROJECT)
  expect(await openAll(app)).toEqual([])
})

test('without permission, an action is rejected before the app asks to confirm it', async ({ app }) => {
  const { page, sandbox } = app
  const dialog = page.getByRole('dialog')
  const tap = (name: string) => page.getByRole('button', { name }).first().click()
  await app.enter(PROJECT, phones.technician)
  await app.open('/pages/RotationManagement/RotationManagement')
  // A colleague has given the operator the permission to delete banners meanwhile.
  const codes = [...operatorOf(phones.technician).permissions, EnumPermissionNames.公告删除]
  sandbox.next('userinfo', { data: { id: 'x', permissions: codes.map(code => ({ code })) } })
  await tap('删除')
  // That the question appears shows that the new permission was loaded by the tap. Cancelling
  // keeps the banner.
  await dialog.getByRole('button', { name: '取消' }).click()
  await dialog.waitFor({ state: 'hidden' })

  await app.open('/pages/DeviceMaintain/DeviceMaintain')
  await tap('结束维护')
  await app.toast('权限不足')
  expect(await dialog.count()).toBe(0)
})

test("adding residents, cards and coupons doesn't need the permission to manage the groups of residents", async ({
  app,
}) => {
  const { page, sandbox } = app
  const group = page.getByRole('group', { name: '用户分组' })
  await app.enter('东湖校区浴室')
  // Queued after `app.enter`, which would otherwise use up this answer. The restart below then
  // loads just these three codes.
  sandbox.next('userinfo', { data: { id: 'x', permissions: [1, 70, 102].map(code => ({ code })) } })
  await app.start('/pages/UserAdmin/AddUser/AddUser')
  await group.getByText('本科生').waitFor()
  await app.open('/pages/CloudCardSystem/SendCard/SendCard')
  await page.getByRole('tab', { name: '批量' }).click()
  await group.last().getByRole('button').click()
  await page.getByRole('dialog').getByText('本科生').waitFor()
  await app.open('/pages/CouponPandect/AddCoupon/AddCoupon')
  await page.getByRole('button', { name: '请选择用户分组' }).click()
  await page.getByRole('dialog', { name: '用户分组' }).getByText('本科生').waitFor()
})
