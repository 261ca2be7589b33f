// Two operators edit the same record on two phones. In the end, the changes of both must be there.
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { noticesOf } from '../sandbox/features/notices'
import { permissionsOf } from '../sandbox/features/permissions'
import { residentsOf } from '../sandbox/features/residents'
import { roleId } from '../sandbox/features/roles'
import { handlingOf } from '../sandbox/features/work-order-records'
import { workOrdersOf } from '../sandbox/features/work-orders'
import { test, type App } from './app'

type Project = App['sandbox']['projects'][number]

/**
 * One row of the table below. `findRecord` takes a record from the sandbox, `path` derives the
 * page's address from it, and `expectResult` gets that same object after both saves, so saving
 * must change it in place or change what can be looked up through it.
 */
interface Edit<Stored> {
  findRecord(project: Project): Stored
  path(record: Stored): string
  /** Prepares the page, so that the record can be edited. */
  prepare?(page: Page): Promise<unknown>
  /** The change that is made on each of the two phones. */
  changes: [first: (page: Page) => Promise<unknown>, second: (page: Page) => Promise<unknown>]
  save: string
  /** The toast that tells the second operator about the first change. */
  conflictText: string
  /** Waits until the page shows the first change, too. */
  waitForChange?(page: Page): Promise<unknown>
  expectResult(record: Stored, project: Project): void
}
/**
 * Infers `Stored` from `findRecord`, so that the other functions of a case are checked against its
 * record type. The result is widened to a common type, because the test loops over all cases.
 */
const edit = <Stored>(edit: Edit<Stored>) => edit as Edit<unknown>

/**
 * A click flips the box, so the outcome depends on its state before. A case that uses this must
 * know that state.
 */
const toggle = (name: string) => (page: Page) => page.getByRole('checkbox', { name }).click()
const type = (label: string, text: string) => (page: Page) =>
  page.getByRole('textbox', { name: label }).fill(text)

const edits = {
  'a role': edit({
    findRecord: project => permissionsOf(project),
    path: () => '/pages/AuthorityAdmin/AuthorityManage',
    async prepare(page) {
      await page.locator('.role button').click()
      await page.getByRole('dialog').getByRole('button', { name: '财务' }).click()
      await page.getByRole('button', { name: '消费管理' }).click()
      // Waits for the role's stored permissions. A click before they are shown could be
      // overwritten, or flip the box the wrong way.
      await page.getByRole('checkbox', { name: '消费退款', checked: true }).waitFor()
    },
    changes: [toggle('消费退款'), toggle('消费结算')],
    save: '保存权限：角色 财务',
    conflictText: '消费退款刚被修改',
    // Other permissions of the role are filtered out. Of the two toggled ones, one must be gone
    // and the other present, so losing either change fails.
    expectResult: permissions =>
      expect(permissions.get(roleId('财务'))!.filter(code => [31, 32].includes(code))).toEqual([32]),
  }),
  'a resident': edit({
    findRecord: project => residentsOf(project).find(({ phone, status }) => phone && !status)!,
    path: ({ id }) => '/pages/UserAdmin/EditUserInfo/EditUserInfo?userId=' + id,
    changes: [type('收款账户', 'new@example.com'), type('备注', '已核对')],
    save: '确定',
    conflictText: '支付宝收款账户刚被修改',
    expectResult: resident =>
      expect(resident).toMatchObject({ alipay_account: 'new@example.com', description: '已核对' }),
  }),
  'a notice': edit({
    findRecord: project => noticesOf(project).find(({ status }) => status === 4)!,
    path: ({ id }) => '/pages/NoticeAdmin/AddNotice/AddNotice?noticeId=' + id,
    changes: [type('标题', '改期'), type('指定账户可见', '13800000001')],
    save: '立即保存',
    conflictText: '标题刚被修改',
    expectResult: notice => expect(notice).toMatchObject({ title: '改期', preview_phone: '13800000001' }),
  }),
  'a report': edit({
    // The report must be untreated, because the conflict comes from the first save moving it to
    // "处理中".
    findRecord: project => workOrdersOf(project).find(({ status }) => status === 'untreat')!,
    path: ({ id }) => '/pages/WorkOrderSystem/WorkOrderDetail/WorkOrderDetail?id=' + id,
    changes: [type('处理备注', '已换电机'), type('处理备注', '明天上门')],
    save: '提交处理',
    conflictText: '工单刚变为“处理中”',
    waitForChange: page => page.locator('dd', { hasText: '处理中' }).waitFor(),
    // The later save comes first. Both phones fill in the same field, but each save adds an entry
    // of its own, so neither remark replaces the other.
    expectResult: (report, project) =>
      expect(handlingOf(project, report).map(({ result }) => result)).toEqual(['明天上门', '已换电机']),
  }),
}

test.for(Object.entries(edits))('two phones edit %s without losing a change', async ([, edit], { app }) => {
  const { page } = app
  const PROJECT = '南山职业技术学院'
  const project = app.project(PROJECT)
  const record = edit.findRecord(project)
  const path = edit.path(record)
  await app.enter(PROJECT)
  // A page in the same browser context shares cookies and local storage with the first one, so it
  // can use what `enter` has stored there.
  const otherPhone = await page.context().newPage()
  await otherPhone.goto(`${app.address}#${path}`)
  await app.open(path)
  // Both pages load and edit the record before either saves, so the second save is based on
  // outdated data. The index pairs `otherPhone` with the first change and `page` with the second.
  for (const [at, phone] of [otherPhone, page].entries()) {
    // Browsers slow down hidden tabs.
    await phone.bringToFront()
    await edit.prepare?.(phone)
    await edit.changes[at](phone)
  }
  async function save(phone: Page, message: string | RegExp) {
    await phone.bringToFront()
    await phone.getByRole('button', { name: edit.save, exact: true }).click()
    await phone.getByRole('alert').filter({ hasText: message }).waitFor()
  }
  await save(otherPhone, /成功/)
  // The first attempt must be refused with a message about the other phone's change. The next
  // attempt succeeds without typing anything again, which shows that the operator's own input has
  // survived the conflict.
  await save(page, edit.conflictText)
  await edit.waitForChange?.(page)
  await save(page, /成功/)
  edit.expectResult(record, project)
})
