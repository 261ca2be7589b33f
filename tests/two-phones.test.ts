// Two operators edit the same record on two phones. In the end, the changes of both must be there.
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { noticesOf } from '../sandbox/features/notices'
import { rightsOf } from '../sandbox/features/permissions'
import { residentsOf } from '../sandbox/features/residents'
import { roleId } from '../sandbox/features/roles'
import { handlingOf } from '../sandbox/features/work-order-records'
import { workOrdersOf } from '../sandbox/features/work-orders'
import { test, type App } from './app'

type Project = App['sandbox']['projects'][number]

interface Work<Stored> {
  stored(project: Project): Stored
  path(stored: Stored): string
  /** Prepares the page, so that the record can be edited. */
  begin?(page: Page): Promise<unknown>
  /** The change that is made on each of the two phones. */
  changes: [there: (page: Page) => Promise<unknown>, here: (page: Page) => Promise<unknown>]
  save: string
  /** The toast that tells the second operator about the first change. */
  says: string
  /** Waits until the page shows the first change, too. */
  shown?(page: Page): Promise<unknown>
  becomes(stored: Stored, project: Project): void
}
const work = <Stored>(work: Work<Stored>) => work as Work<unknown>

const tick = (name: string) => (page: Page) => page.getByRole('checkbox', { name }).click()
const type = (label: string, text: string) => (page: Page) =>
  page.getByRole('textbox', { name: label }).fill(text)

const works = {
  'a role': work({
    stored: project => rightsOf(project),
    path: () => '/pages/AuthorityAdmin/AuthorityManage',
    async begin(page) {
      await page.locator('.role button').click()
      await page.getByRole('dialog').getByRole('button', { name: '财务' }).click()
      await page.getByRole('button', { name: '消费管理' }).click()
      await page.getByRole('checkbox', { name: '消费退款', checked: true }).waitFor()
    },
    changes: [tick('消费退款'), tick('消费结算')],
    save: '保存权限：角色 财务',
    says: '消费退款刚被修改',
    becomes: rights =>
      expect(rights.get(roleId('财务'))!.filter(code => [31, 32].includes(code))).toEqual([32]),
  }),
  'a resident': work({
    stored: project => residentsOf(project).find(({ phone, status }) => phone && !status)!,
    path: ({ id }) => '/pages/UserAdmin/EditUserInfo/EditUserInfo?userId=' + id,
    changes: [type('收款账户', 'new@example.com'), type('备注', '已核对')],
    save: '确定',
    says: '支付宝收款账户刚被修改',
    becomes: resident =>
      expect(resident).toMatchObject({ alipay_account: 'new@example.com', description: '已核对' }),
  }),
  'a notice': work({
    stored: project => noticesOf(project).find(({ status }) => status === 4)!,
    path: ({ id }) => '/pages/NoticeAdmin/AddNotice/AddNotice?noticeId=' + id,
    changes: [type('标题', '改期'), type('指定账户可见', '13800000001')],
    save: '立即保存',
    says: '标题刚被修改',
    becomes: notice => expect(notice).toMatchObject({ title: '改期', preview_phone: '13800000001' }),
  }),
  'a report': work({
    stored: project => workOrdersOf(project).find(({ status }) => status === 'untreat')!,
    path: ({ id }) => '/pages/WorkOrderSystem/WorkOrderDetail/WorkOrderDetail?id=' + id,
    changes: [type('处理备注', '已换电机'), type('处理备注', '明天上门')],
    save: '提交处理',
    says: '工单刚变为“处理中”',
    shown: page => page.locator('dd', { hasText: '处理中' }).waitFor(),
    becomes: (report, project) =>
      expect(handlingOf(project, report).map(({ result }) => result)).toEqual(['明天上门', '已换电机']),
  }),
}

test.for(Object.entries(works))('two phones edit %s without losing a change', async ([, work], { app }) => {
  const { page } = app
  const PROJECT = '南山职业技术学院'
  const project = app.project(PROJECT)
  const stored = work.stored(project)
  const path = work.path(stored)
  await app.enter(PROJECT)
  const other = await page.context().newPage()
  await other.goto(`${app.address}#${path}`)
  await app.open(path)
  for (const [at, phone] of [other, page].entries()) {
    // Browsers slow down hidden tabs.
    await phone.bringToFront()
    await work.begin?.(phone)
    await work.changes[at](phone)
  }
  async function save(phone: Page, says: string | RegExp) {
    await phone.bringToFront()
    await phone.getByRole('button', { name: work.save, exact: true }).click()
    await phone.getByRole('alert').filter({ hasText: says }).waitFor()
  }
  await save(other, /成功/)
  await save(page, work.says)
  await work.shown?.(page)
  await save(page, /成功/)
  work.becomes(stored, project)
})
