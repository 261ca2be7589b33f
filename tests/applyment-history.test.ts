import { expect } from 'vitest'
import { requestsTo, test } from './app'

test('each merchant application opens by its number, and shows the result of its review', async ({ app }) => {
  const { page, sandbox } = app
  const card = (name: string) =>
    page.getByRole('article').filter({ has: page.getByRole('heading', { name, exact: true }) })
  const queryStatus = (name: string) => card(name).getByRole('button', { name: '查询审核状态' }).click()
  await app.enter('南山')
  await app.open('/pages/MerchantShipments/index')
  await page.getByRole('button', { name: '支付宝' }).click()
  await app.toast('暂未开放')
  await page.getByRole('button', { name: '微信' }).click()
  await page.getByRole('button', { name: '企业' }).click()
  await page.getByRole('button', { name: '查看已有申请' }).click()
  await page.getByRole('heading', { name: '商户基本信息' }).waitFor()
  expect(page.url()).toContain('out_request_no=')
  // The form loads the list of applications, too.
  await expect.poll(() => requestsTo(app, 'getMerchantShipmentsHistoryList').length).toBe(2)
  await page.goBack()
  sandbox.next('getMerchantShipmentsHistoryList', { drop: true })
  await page.getByRole('button', { name: '草稿箱' }).click()
  await page.getByRole('button', { name: '重新加载' }).click()

  // A draft wasn't submitted yet, so it has no review status.
  await card('个体户').waitFor()
  expect(await card('个体户').getByRole('button').allTextContents()).toEqual([
    expect.stringContaining('查看详情'),
  ])

  sandbox.next('applyments', { error: 'server_error' })
  await queryStatus('企业')
  await app.toast('服务端错误')
  await queryStatus('企业')
  const dialog = page.getByRole('dialog', { name: '已驳回' })
  await dialog.getByText(/^1 - 营业执照照片模糊/).waitFor()
  expect(await dialog.getByRole('listitem').count()).toBe(3)
  await dialog.getByRole('button', { name: '确定' }).click()
  await dialog.waitFor({ state: 'detached' })

  // The application is submitted again. The response is lost, but the review status shows that it has arrived.
  await card('企业').getByRole('button', { name: '查看详情' }).click()
  for (const row of ['营业执照是否长期', '开户银行', '补充材料']) {
    await page.getByRole('button', { name: '下一步' }).click()
    await page.getByRole('group', { name: row, exact: true }).waitFor()
    await page.waitForTimeout(500)
  }
  sandbox.next('submit', { drop: 'done' })
  await page.getByRole('button', { name: '提交' }).click()
  await app.toast('提交成功，请等待审核')
  await page.getByRole('heading', { name: '请选择商户进件类型' }).waitFor()
  expect(requestsTo(app, 'submit')).toHaveLength(1)
  await page.goBack()
  await expect.poll(() => requestsTo(app, 'getMerchantShipmentsHistoryList').length).toBe(6)

  // The list of reasons is empty, so there is no dialog.
  sandbox.next('applyments', { data: { applyment_state_desc: '', audit_detail: '[]' } })
  await queryStatus('小微商户')
  await app.toast('未知错误')

  // When saving, the server only gets the type of the application, and changes the newest one. So older ones are
  // read-only.
  const { out_request_no } = requestsTo(app, 'applyments').at(-1)!
  const submittedApplication = { organization_type: '2401', submit_status: 2 }
  const rows = [
    { ...submittedApplication, out_request_no, created_time: '2026-01-01 08:00:00' },
    { ...submittedApplication, out_request_no: '1', created_time: '2026-01-02 08:00:00' },
  ]
  sandbox.next('getMerchantShipmentsHistoryList', { data: rows })
  await card('小微商户').getByRole('button', { name: '查看详情' }).click()
  await page.getByText('这一份只能查看').waitFor()
  expect(page.url()).toContain(`out_request_no=${out_request_no}&organization_type=2401`)
})
