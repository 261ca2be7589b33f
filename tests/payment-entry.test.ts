import type { Locator } from 'playwright-core'
import { toBuffer } from 'qrcode'
import { expect } from 'vitest'
import { operatorOf, phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { inviteCodes, merchantsOf } from '../sandbox/features/merchants'
import { requestsTo, test, type App } from './app'

const photo = async ({ page }: App) => ({
  name: 'photo.png',
  mimeType: 'image/png',
  buffer: await page.screenshot(),
})

/** Creates the file inside the page, because sending one of this size there takes long. */
const chooseTooLarge = (field: Locator) =>
  field.evaluate((input: HTMLInputElement) => {
    const transfer = new DataTransfer()
    transfer.items.add(new File([new Uint8Array(11 * 1024 * 1024)], 'photo.png', { type: 'image/png' }))
    input.files = transfer.files
    input.dispatchEvent(new Event('change'))
  })

const top = ({ page }: App) => page.locator('.open-page').last()
const registrations = (app: App) =>
  requestsTo(app, 'merchantEnterInfo').map(({ biz_model }) => JSON.parse(String(biz_model)))

test('a new operator is registered with the payment service only once on a bad network', async ({ app }) => {
  const { page, sandbox } = app
  const tap = (name: string) => top(app).getByRole('button', { name, exact: true }).last().click()
  // The response waits until `signIn` has seen the page for choosing a project. Without projects, the app leaves it
  // immediately.
  const delayedProjects = holdResponse()
  sandbox.next('getUserProjects', { until: delayedProjects.until })
  await app.signIn(phones.newcomer)
  delayedProjects.release()
  await page.getByRole('heading', { name: '进件管理' }).waitFor()
  expect(await page.getByRole('button', { name: '返回' }).count()).toBe(0)
  await tap('切换项目')
  await app.toast('暂无项目')

  await tap('运营商入驻')
  const download = page.waitForEvent('download')
  await tap('点击下载“Brellin平台使用函”')
  expect((await download).suggestedFilename()).toMatch(/^Brellin.*\.pdf$/)
  await page.getByRole('dialog').getByText('文件已保存：Brellin').waitFor()
  await tap('我知道了')

  await tap('开始入驻')
  await page.getByRole('textbox', { name: '入驻邀请码' }).fill('nobody')
  await tap('开始入驻')
  await page.getByRole('dialog').getByText('邀请码不正确').waitFor()
  await tap('确定')
  const code = page.getByRole('textbox', { name: '入驻邀请码' })
  await code.fill(inviteCodes.open)
  // If the operator goes back while the code is being checked, the next page must not open.
  const { until, release } = holdResponse()
  sandbox.next('merchantVerifyCode', { until })
  const codeResponse = page.waitForResponse(/verify_code/)
  await tap('开始入驻')
  await page.goBack()
  release()
  await (await codeResponse).finished()
  await page.waitForTimeout(100)
  await tap('开始入驻')
  await code.fill(inviteCodes.open)
  await tap('开始入驻')

  await page.getByLabel('法人姓名').fill('欧阳雨桐')
  await page.getByLabel('联系人姓名').fill('孙经理')
  await page.getByLabel('联系人电话').fill('0571-88886666')
  await page.getByLabel('证件号').fill('91330100MA2TEST0X1')
  const papers = top(app).locator('input[type=file]')
  await chooseTooLarge(papers.nth(0))
  await papers.nth(1).setInputFiles(await photo(app))
  await papers.nth(2).setInputFiles(await photo(app))
  await tap('下一步')
  await app.toast('图片过大，请重新选择！')
  // The picture that was too large has been removed, so the form isn't complete.
  await tap('下一步')
  await app.toast('请上传营业执照~')
  await papers.nth(0).setInputFiles(await photo(app))

  // The log must not contain any personal data.
  sandbox.next('merchantEnterInfo', { error: '系统维护中' })
  await tap('下一步')
  await app.toast('系统维护中')
  await expect.poll(() => sandbox.logs.at(-1)?.ajaxURL).toMatch('enter_info')
  expect(JSON.stringify(sandbox.logs)).not.toMatch(/base64,|91330100MA2TEST0X1|88886666|欧阳/)

  // The registration arrives, but the response is lost. The next tap sends it again. Then the next page can't be
  // loaded.
  sandbox.next('merchantEnterInfo', { drop: 'done' })
  await tap('下一步')
  await app.toast('操作可能已完成')
  const nextPage = /(ProjectEntry|CommonEmpty)-.*js$/
  await page.route(nextPage, route => route.abort())
  await tap('下一步')
  await app.toast('网络错误,请检查网络')
  await page.unroute(nextPage)
  await tap('下一步')
  await page.getByRole('heading', { name: '项目入驻' }).waitFor()

  // If the operator goes back to the form and continues without a change, nothing is sent again.
  await page.goBack()
  await tap('下一步')
  await page.getByRole('heading', { name: '项目入驻' }).waitFor()
  expect(registrations(app)).toHaveLength(3)

  // The first project follows. Its response is lost, but the app finds the project by the invite code.
  const project = {
    项目名称: '启明学院',
    超级管理员姓名: '孙经理',
    联系人电话: phones.newcomer,
    客服电话: '4008001234',
  }
  for (const [label, text] of Object.entries({ ...project, 预计用户数量: '900', 项目地址: '东湖' }))
    await top(app).getByRole('textbox', { name: label }).fill(text)
  await top(app).getByRole('button', { name: '东湖师范学院学生公寓' }).click()
  await top(app).getByRole('button', { name: '洗浴' }).click()
  const letter = { name: 'letter.png', mimeType: 'image/png', buffer: await toBuffer('letter') }
  await top(app).locator('input[type=file]').setInputFiles(letter)
  sandbox.next('projectEnterInfo', { drop: 'done' })
  await tap('提交入驻')
  await page.getByText('提交成功，待审核~').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await top(app).getByRole('heading', { name: '入驻前准备资料' }).waitFor()
  await page.goBack()
  const entry = top(app).locator('.alarm-item').filter({ hasText: '启明校园' })
  await entry.getByText('待审核').waitFor()
  await entry.getByRole('button', { name: '项目数量：1' }).click()
  await top(app).locator('.alarm-item').filter({ hasText: '启明学院' }).getByText('待审核').waitFor()
})

test('a rejected registration can be corrected, and fields that were not edited stay unchanged', async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter('南山职业技术学院')
  await app.open('/pages/PaymentServer/EntryList')
  const entry = top(app).locator('.alarm-item').filter({ hasText: '海棠便民服务部' })
  await entry.getByText('待补充').waitFor()

  // If the entry can't be loaded, there is nothing to save.
  sandbox.next('merchantEntryDetail', { drop: true })
  await entry.getByRole('button', { name: '海棠便民服务部' }).click()
  await top(app).getByRole('button', { name: '重新加载' }).waitFor()
  expect(await top(app).getByRole('button', { name: '保存' }).count()).toBe(0)
  await top(app).getByRole('button', { name: '重新加载' }).click()
  await top(app).getByText('待补充!').waitFor()

  // The requests never arrive. The form keeps what was typed, and must not treat it as saved.
  for (const name of ['孙经理', '李经理']) {
    await page.getByLabel('联系人姓名').fill(name)
    sandbox.next('merchantEnterInfo', { drop: true })
    await top(app).getByRole('button', { name: '保存' }).click()
    await app.toast('没有收到回复')
  }
  // A colleague has corrected the number meanwhile. The form shows that before saving, and keeps it.
  const identity_number = '91330100MA2TEST0X2'
  const merchants = merchantsOf(operatorOf(phones.manager), sandbox.projects)
  merchants.find(each => each.merchant_name === '海棠便民服务部')!.papers.identity_number = identity_number
  await top(app).getByRole('button', { name: '保存' }).click()
  await app.toast('证件号刚被修改')
  await top(app).getByRole('button', { name: '保存' }).click()
  await entry.getByText('待审核').waitFor()
  const [, lostEntry, savedEntry] = registrations(app)
  expect(savedEntry).toEqual({ ...lostEntry, identity_number })
  expect(savedEntry).toMatchObject({ contact_name: '李经理', creator_phone: phones.manager })
  for (const field of ['business_license_papers', 'legal_person_papers_front', 'legal_person_papers_back'])
    expect(savedEntry[field]).toMatch(/^data:image\/svg/)

  await entry.getByRole('button', { name: '海棠便民服务部' }).click()
  await top(app).getByRole('heading', { name: '运营商详情' }).waitFor()
  expect(await page.getByLabel('联系人姓名').count()).toBe(0)

  // An entry that is waiting for its review can still be opened by its invite code. A person has no business licence,
  // so a stored one must not be sent.
  await app.open(`/pages/PaymentServer/MerchantEntry?inviteCode=${inviteCodes.used}`)
  await top(app).getByRole('heading', { name: '运营商编辑' }).waitFor()
  await top(app).getByRole('radio', { name: '个人' }).click()
  await top(app).getByRole('button', { name: '保存' }).click()
  await app.toast('保存成功')
  expect(registrations(app).at(-1)).toMatchObject({ merchant_type: 2, business_license_papers: null })

  // Without an invite code, each request creates another entry, so it must not be repeated after a lost response.
  await app.open('/pages/PaymentServer/MerchantEntry')
  await top(app).getByRole('heading', { name: '运营商入驻' }).waitFor()
  for (const label of ['运营商名称', '法人姓名', '联系人姓名', '联系人电话', '证件号'])
    await top(app).getByLabel(label).fill('1')
  await top(app).getByRole('radio', { name: '个人' }).click()
  const papers = top(app).locator('input[type=file]')
  for (const nth of [0, 1]) await papers.nth(nth).setInputFiles(await photo(app))
  const before = registrations(app).length
  sandbox.next('merchantEnterInfo', { drop: 'done' })
  await top(app).getByRole('button', { name: '下一步' }).click()
  await app.toast('保存成功')
  expect(registrations(app)).toHaveLength(before + 1)
})
