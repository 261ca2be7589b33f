/*
 * Checks the figures on the tab 我的, the operator's own record behind it, and signing out. Faults
 * queued with sandbox.next make single loads of the record fail, and requestsTo shows how often it
 * was requested. Several steps rely on what the tab has loaded before, so their order matters.
 */
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'

test("the Mine tab shows the operator's own figures, even after a colleague's record was open", async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  const tab = (name: string) => page.getByRole('navigation').getByRole('button', { name }).click()
  const figures = async () => (await page.locator('.quota dd').allInnerTexts()).join()
  // Only the first load fails. The tab then shows zeros and 管理员, and opening it again loads the
  // real role and figures.
  sandbox.next('getOperatorDetail', { error: 'server_error' })
  await tab('我的')
  await page.getByText('管理员', { exact: true }).waitFor()
  expect(await figures()).toBe('0.00,0.00')
  await tab('首页')
  await tab('我的')
  await page.getByText('超级管理员').waitFor()
  const ownFigures = await figures()
  expect(ownFigures).toMatch(/^5000\.00,\d+\.\d\d$/)

  await app.open('/pages/ProjectQRCode/ProjectQRCode')
  await page.getByRole('button', { name: '刘会计' }).click()
  await page.getByRole('heading', { name: '操作员详情' }).waitFor()
  // Two loads came from the tab, so the third is the colleague's record. Going back before it was
  // requested would prove nothing.
  await expect.poll(() => requestsTo(app, 'getOperatorDetail').length).toBe(3)
  await page.goBack()
  await page.goBack()
  await page.getByText('超级管理员').waitFor()
  expect(await figures()).toBe(ownFigures)

  // The two faults are used in this order: opening the record loses its response, and the tap on
  // 数据未更新 gets the data below.
  sandbox.next('getOperatorDetail', { drop: true })
  sandbox.next('getOperatorDetail', { data: { id: 1, max_recharge: 100, recharged_amount: 30.5 } })
  await page.getByRole('button', { name: '个人信息' }).click()
  // The figures that the tab has loaded before are shown meanwhile.
  await page.getByText('5000元').waitFor()
  await page.getByRole('button', { name: '数据未更新' }).click()
  await page.getByText('30.5元').waitFor()
  await page.getByText('默认商户').waitFor()
  await page.goBack()
  // The second figure is what remains of the first: 100 - 30.5 = 69.50.
  await expect.poll(figures).toBe('100.00,69.50')
})

test('all operators can see their own record, but reloading it needs a permission', async ({ app }) => {
  const { page } = app
  await app.enter(PROJECT, phones.inspector)
  await page.getByRole('button', { name: '我的' }).click()
  await page.getByText('运维人员').waitFor()
  await page.getByRole('button', { name: '个人信息' }).click()
  const record = page.getByText('登录名')
  await record.waitFor()
  // The tab and the record page have sent one request between them, so opening the record didn't
  // load it again.
  expect(requestsTo(app, 'getOperatorDetail')).toHaveLength(1)
  // After a restart, the record was not loaded by another page before.
  await page.reload()
  await record.waitFor()
  expect(await page.getByRole('alert').count()).toBe(0)
})

test("accounts can't be closed yet, and signing out still applies after a reload", async ({ app }) => {
  const { page } = app
  await app.enter(PROJECT)
  await page.getByRole('button', { name: '我的' }).click()
  const dialog = page.getByRole('dialog')
  await page.getByRole('button', { name: '注销账户' }).click()
  await app.toast('暂未开放')
  expect(await dialog.isVisible()).toBe(false)

  await page.getByRole('button', { name: '退出登录' }).click()
  await dialog.getByRole('button', { name: '确定' }).click()
  await page.getByRole('tab', { name: '登录' }).waitFor()
  // Signing out must also close the pages that were open before, so that only the sign-in page is
  // left.
  expect(await page.locator('.open-page').count()).toBe(1)
  await page.reload()
  await page.getByRole('tab', { name: '登录' }).waitFor()
})
