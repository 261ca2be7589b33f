/*
 * Checks the forms for creating and editing a resident, and the choice of a building within them.
 * The tests delay, drop or reject requests through the sandbox or the browser, then look at what
 * the operator sees, which requests were sent, and what the sandbox has stored. The order of steps
 * decides what is tested: a fault has to be queued before its request, and a held request or
 * response is released once the app has reached the intended state.
 */
import type { Route } from 'playwright-core'
import { toBuffer } from 'qrcode'
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { buildingsOf } from '../sandbox/features/buildings'
import { residentsOf } from '../sandbox/features/residents'
import { requestsTo, test, type App } from './app'

const LIST = '/pages/UserAdmin/UserAdmin'
const NEW = '/pages/UserAdmin/AddUser/AddUser'

/**
 * The keys are the labels of the text fields. fill replaces the old text, and fields that aren't
 * named keep theirs, so a later call can correct a single value.
 */
async function fillIn({ page }: App, resident: Record<string, string>) {
  for (const [label, text] of Object.entries(resident))
    await page.getByRole('textbox', { name: label }).fill(text)
}

test('a new resident is created once with card, deposit and top-up, then gets a photo', async ({ app }) => {
  const { page, sandbox } = app
  const next = page.getByRole('button', { name: '下一步' })
  await app.enter('东湖校区浴室')
  await app.open(LIST)
  await page.getByRole('button', { name: '新增用户' }).click()
  await page.getByRole('group', { name: '用户地址' }).getByRole('button').click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  const card = '00000000D00000010000'
  await fillIn(app, { 姓名: '诸葛新', 手机号: '16100000001', 云卡编号: card, 押金: '20', 充值金额: '50.125' })

  // The delayed response leaves time for three clicks. The last is made by script, so it reaches
  // the button even if something covers it. One request must result.
  sandbox.next('adduserbyartificial', { after: 300 })
  await next.dblclick()
  await next.evaluate((button: HTMLElement) => button.click())
  await page.getByRole('heading', { name: '人脸采集', exact: true }).waitFor()
  const staff = {
    name: '诸葛新',
    phone: '16100000001',
    sex: 0,
    group_id: expect.any(String),
    description: '',
    building_id: expect.any(String),
    floor_id: expect.any(String),
    room_id: expect.any(String),
  }
  const newResident = { staff, cloud_card_id: card, money: '50.125', deposit: '20', head_img: '' }
  expect(requestsTo(app, 'adduserbyartificial')).toEqual([newResident])

  const photo = { name: 'face.png', mimeType: 'image/png', buffer: await toBuffer('face') }
  await page.locator('input[type=file]').setInputFiles(photo)
  await page.getByRole('button', { name: '上传', exact: true }).click()
  await app.toast('人脸信息录入成功~')
  expect(requestsTo(app, 'addFace')).toMatchObject([
    { add_face_args: { name: '诸葛新', phone: '16100000001' } },
  ])

  // The resident is created, but can't be looked up afterwards. So the page for the photo doesn't open.
  await fillIn(app, { 姓名: '诸葛二', 手机号: '16100000002', 云卡编号: 'D0000002' })
  sandbox.next('getUserWhiteList', {})
  sandbox.next('getUserWhiteList', { drop: true })
  await next.click()
  await app.toast('添加成功，可在用户详情中录入人脸')
  expect(await page.getByRole('textbox', { name: '姓名' }).inputValue()).toBe('')
  const { building_id } = (requestsTo(app, 'adduserbyartificial')[0] as typeof newResident).staff
  // The name was cleared after saving, but the building is kept for the next resident. Amounts
  // that nobody typed are sent as '' and '0'.
  expect(requestsTo(app, 'adduserbyartificial').slice(1)).toMatchObject([
    { staff: { name: '诸葛二', building_id }, money: '', deposit: '0' },
  ])
  await page.goBack()
  for (const name of ['诸葛新', '诸葛二']) await page.getByRole('button', { name }).waitFor()
})

test('a new resident is only created once despite lost responses, even if the phone number is corrected', async ({
  app,
}) => {
  const { page, sandbox } = app
  const next = page.getByRole('button', { name: '下一步' })
  const face = page.getByRole('heading', { name: '人脸采集', exact: true })
  const question = page.getByRole('dialog').filter({ hasText: '诸葛三 16100000003已于' })
  const project = app.project('东湖校区浴室')
  // Reads what the sandbox has stored, so a resident created twice would show up here even if the
  // app reported success. flatMap drops everyone whose name doesn't start with 诸葛.
  const createdResidents = () =>
    residentsOf(project).flatMap(({ name, phone, balance }) =>
      name.startsWith('诸葛') ? [[name, phone, balance]] : [],
    )
  await app.takeClock()
  await app.enter('东湖校区浴室')
  await app.open(NEW)
  await page.getByRole('group', { name: '用户分组' }).getByText('本科生').waitFor()

  await fillIn(app, { 姓名: '诸葛新', 手机号: '16100000001', 充值金额: '50' })
  // With 'done' the server creates the resident and the response is lost. The app must find the
  // resident by searching, and continue to the photo without sending the request again.
  sandbox.next('adduserbyartificial', { drop: 'done' })
  await next.click()
  await face.waitFor()
  await page.goBack()

  // This is an older card with a short number.
  await fillIn(app, { 姓名: '诸葛二', 手机号: '16100000002', 云卡编号: 'D0000002', 充值金额: '50' })
  // Here the request itself is late: the app starts searching before the resident exists, and must
  // go on until it finds them.
  sandbox.next('adduserbyartificial', { late: 500 })
  await next.click()
  await page.getByText('正在核对…').waitFor()
  await face.waitFor()
  await page.goBack()

  // The request only reaches the server after the app has stopped searching for it.
  await fillIn(app, { 姓名: '诸葛三', 手机号: '16100000003', 充值金额: '50' })
  const { until, release } = holdResponse()
  sandbox.next('adduserbyartificial', { late: until })
  await next.click()
  // The request is released after the app has given up, and the test waits for the third resident
  // to be stored. Otherwise the question about 诸葛三 would have nothing to refer to.
  await app.waitUntilNotFound()
  release()
  await expect.poll(() => createdResidents().length).toBe(3)
  await fillIn(app, { 手机号: '16100000004' })
  await next.click()
  await question.getByRole('button', { name: '取消' }).click()
  expect(await page.getByRole('textbox', { name: '姓名' }).inputValue()).toBe('诸葛三')
  // Cancelling created nobody: there are still three residents, each topped up once with 50.
  expect(createdResidents()).toEqual([
    ['诸葛三', '16100000003', 50],
    ['诸葛二', '16100000002', 50],
    ['诸葛新', '16100000001', 50],
  ])

  // The operator leaves before the response arrives, so the toast names the resident. The phone number was copied in
  // another format.
  await fillIn(app, { 姓名: '诸葛四', 手机号: '+86 161-0000-0004' })
  sandbox.next('adduserbyartificial', { after: 500 })
  await next.click()
  await question.getByRole('button', { name: '确定' }).click()
  // Four requests: the three above and this one, as the cancelled attempt sent none. It has to be
  // on its way before the operator leaves.
  await expect.poll(() => requestsTo(app, 'adduserbyartificial').length).toBe(4)
  await page.goBack()
  await app.toast('新用户诸葛四 16100000004：添加成功，已充值50元')
})

test('a rejected edit of a resident loses nothing, and a saved one is shown immediately', async ({ app }) => {
  const { page, sandbox } = app
  const name = page.getByRole('textbox', { name: '姓名', exact: true })
  const save = page.getByRole('button', { name: '确定' })
  // The maintenance group also sees the white list for "支卡通".
  await app.enter('东湖校区浴室', phones.maintainer)
  await app.open(LIST)
  await page.locator('.alarm-item').first().click()
  await page.getByText('账户余额：').waitFor()
  const id = new URLSearchParams(page.url().split('?')[1]).get('userId')!
  const editPath = '/pages/UserAdmin/EditUserInfo/EditUserInfo?userId=' + id

  // The form doesn't offer many of these values. They must be saved unchanged if nobody edits them.
  const storedResident = {
    id,
    name: '张三',
    sex: 2,
    phone: '0571-8888',
    building_id: 'gone',
    floor_id: '',
    room_id: '',
    group_id: 'former',
    group_name: '旧分组',
    status: 2,
    alipay_account: '',
    alipay_account_real_name: '',
    description: '',
    pay_account: '农行6228',
    zcard_agreement_whitelist: 2,
  }
  // The resident is loaded again right before saving.
  for (const _ of [1, 2])
    sandbox.next('getUserWhiteListDetail', {
      data: { ...storedResident, registration_channels: 1, building_name: '旧楼' },
    })
  await app.open(editPath)
  for (const text of ['旧楼', '旧分组', '已注销']) await page.getByRole('button', { name: text }).waitFor()
  await name.fill('诸葛 新')
  sandbox.next('staffmodif', { error: 'error_phone_exists' })
  await save.click()
  await app.toast('手机号已存在')
  // If it was successful, the page would close within a second.
  await page.waitForTimeout(1200)
  expect(await name.inputValue()).toBe('诸葛 新')
  // toEqual compares all fields, so registration_channels and building_name must not be sent back.
  // The numbers for sex, status and zcard_agreement_whitelist go out as text.
  const savedFields = {
    ...storedResident,
    name: '诸葛 新',
    sex: '2',
    status: '2',
    zcard_agreement_whitelist: '2',
  }
  expect(requestsTo(app, 'staffmodif')).toEqual([{ ...savedFields, system_user_id: expect.any(String) }])
  await page.goBack()
  await page.getByText('账户余额：').waitFor()
  // The list reloads after the rejection, and takes over later changes.
  await page.goBack()
  await page.locator('.alarm-item').first().click()
  await page.getByText('账户余额：').waitFor()

  // If the server returns another resident, the form must not show them.
  await expect.poll(() => requestsTo(app, 'getUserWhiteListDetail').length).toBe(5)
  const payees = (account: string) => JSON.stringify([{ platform: 'abc', account, name: '本人' }])
  // Changes the sandbox's record directly. The form has to put the edited account back into this
  // JSON, with platform and name unchanged.
  residentsOf(app.project('东湖校区浴室')).find(resident => resident.id === id)!.pay_account = payees('1')
  const [alipay, bank] = [0, 1].map(nth => page.getByRole('textbox', { name: '收款账户' }).nth(nth))
  sandbox.next('getUserWhiteListDetail', { data: { ...storedResident, id: 'other' } })
  await app.open(editPath)
  await page.getByRole('button', { name: '重新加载' }).click()
  // The texts were copied from a chat, with spaces and invisible characters.
  await name.fill('诸葛 新\u200b')
  await alipay.fill('\u202dxu-li@example.com \u202c')
  await bank.fill('\u202d6228 4800 17\u200b')
  await save.dblclick()
  await app.toast('修改成功')
  await page.getByText('诸葛 新 (').waitFor()
  // The space within the name stays, while those in the bank account go: 6228 4800 17 becomes
  // 6228480017. The double click has added one request.
  expect(requestsTo(app, 'staffmodif').slice(1)).toMatchObject([
    { name: '诸葛 新', alipay_account: 'xu-li@example.com', pay_account: payees('6228480017') },
  ])

  // Also if the change is only saved after the operator has gone back.
  const { until, release } = holdResponse()
  // Holds the request in the browser, so the sandbox still has the old name when the operator is
  // back on the page with the details. times: 1 lets later edits pass.
  const delayRequest = async (route: Route) => {
    await until
    await route.continue()
  }
  await page.route(/staff\/modify/, delayRequest, { times: 1 })
  await page.getByRole('button', { name: '编辑' }).click()
  await name.fill('诸葛 二')
  await save.click()
  await page.goBack()
  await page.getByText('账户余额：').waitFor()
  release()
  await page.getByText('诸葛 二 (').waitFor()
  const listCount = requestsTo(app, 'getUserWhiteList').length
  await page.goBack()
  await page.getByRole('button', { name: '诸葛 二' }).waitFor()
  // The list has taken over the new name without being loaded again.
  expect(requestsTo(app, 'getUserWhiteList')).toHaveLength(listCount)

  await app.open('/pages/UserAdmin/UserEditRecord/UserEditRecord?userId=' + id)
  // The latest edit is expected at the top, so the first entry must contain 诸葛 二.
  await page.getByText('经办人').first().click()
  await page.getByRole('heading', { name: '信息变更后' }).waitFor()
  await page.getByRole('definition').filter({ hasText: '诸葛 二' }).waitFor()
})

test('the buildings of a project are only loaded once, and again after some minutes', async ({ app }) => {
  const { page, sandbox } = app
  const PROJECT = '东湖校区浴室'
  const place = page.locator('.open-page').last().getByRole('group', { name: '用户地址' }).getByRole('button')
  const wheel = page.getByRole('dialog', { name: '选择楼栋' })
  const treeRequestCount = () => requestsTo(app, 'listsimplifybuilding').length
  // Queues one held response and returns the function that releases it. Each call has its own, so
  // the responses for two projects can arrive in a chosen order.
  const delayTree = () => {
    const { until, release } = holdResponse()
    sandbox.next('listsimplifybuilding', { until })
    return release
  }

  // The late response of the previous project must not be used for the next one.
  const releasePreviousTree = delayTree()
  await app.enter('南山职业技术学院')
  await app.open(NEW)
  // Without this wait, the project could be switched before its request was sent, and there would
  // be no late response.
  await expect.poll(treeRequestCount).toBe(1)
  const releaseTree = delayTree()
  await app.open('/views/Login/CutProject/CutProject')
  await app.chooseProject(PROJECT)
  releasePreviousTree()
  await app.open(NEW)
  // Two clicks while the buildings load, then one into another field: the wheel must not open over
  // the form when the response arrives.
  await place.click()
  await place.click()
  await page.getByRole('textbox', { name: '姓名' }).click()
  releaseTree()
  await page.getByText('加载中...').waitFor({ state: 'detached' })
  expect(await wheel.count()).toBe(0)
  await place.click()
  await wheel.getByText('2号楼').waitFor()
  await wheel.getByRole('button', { name: '取消' }).click()
  expect(treeRequestCount()).toBe(2)

  const [firstBuilding] = buildingsOf(app.project(PROJECT))
  buildingsOf(app.project(PROJECT)).push({ ...firstBuilding, id: 'new', name: '新落成的楼' })
  await page.goBack()
  await app.open(NEW)
  await place.click()
  await wheel.getByRole('button', { name: '取消' }).click()
  expect(treeRequestCount()).toBe(2)
  await app.setTime(Date.now() + 6 * 60_000)
  // After six minutes the buildings are requested again, but the old ones are offered meanwhile.
  // 2号楼 is chosen before the response arrives, and the choice must survive it.
  const releaseNewTree = delayTree()
  await place.click()
  await wheel.getByText('2号楼').click()
  releaseNewTree()
  await wheel.getByText('新落成的楼').waitFor()
  await wheel.getByRole('button', { name: '确认' }).click()
  expect(await place.innerText()).toContain('2号楼')
  expect(treeRequestCount()).toBe(3)
})
