/*
 * Fills in merchant applications through the form, and checks what arrives on the server despite
 * failures, restarts and changes by colleagues. `form` drives the page, while `callServer` reads
 * or changes the same project in the sandbox without the page. Faults are queued with
 * `sandbox.next` before the step that sends the request, or they would miss it. The first test
 * follows one application up to its submission; the other two cover saving over a colleague's
 * changes, and leaving with unsaved input.
 */
import { toBuffer } from 'qrcode'
import { expect } from 'vitest'
import { answers, type Call } from '../sandbox/answer'
import { holdResponse } from '../sandbox/faults'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
/**
 * Entered for both the administrator and the legal person, and searched for in the storage and the
 * logs at the end.
 */
const ID = '330106198511204823'

/** Calls the project's server in the sandbox, as a colleague's phone does. */
function callServer<T>(
  app: App,
  key: 'getMerchantShipmentsHistoryList' | 'getSingleMerchantShipment' | 'submit',
  otherFields = {},
) {
  // This is the project object that the sandbox itself holds, so a `submit` made here changes what
  // the page gets later.
  const project = app.project(PROJECT)
  const fields = { project_id: project.projectappid, ...otherFields }
  return answers.get(key)!.reply({ project, origin: '', fields } as unknown as Call) as T
}
/**
 * Keeps the order of the server's list. The tests take the first entry as the newest.
 */
const applications = (app: App, type: string) =>
  callServer<{ organization_type: string; out_request_no: string; submit_status: number }[]>(
    app,
    'getMerchantShipmentsHistoryList',
  ).filter(({ organization_type }) => organization_type === type)
const companyApplications = (app: App) => applications(app, '2')

function form({ page }: App) {
  const row = (label: string) => page.getByRole('group', { name: label, exact: true })
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).click()
  return {
    row,
    tap,
    async fillIn(texts: Record<string, string>) {
      for (const [label, text] of Object.entries(texts))
        await page.getByRole('textbox', { name: label, exact: true }).fill(text)
    },
    /**
     * Goes on to the step that has this row. A double tap must not skip a step, so the form ignores taps for a moment.
     */
    async next(label: string) {
      await page.getByRole('button', { name: '下一步' }).dblclick()
      await row(label).waitFor()
      // Waits until the form accepts taps again. Otherwise the tap of the following step could be
      // lost.
      await page.waitForTimeout(500)
    },
    /** Chooses today, which is preselected in the picker. */
    async chooseToday(...labels: string[]) {
      for (const label of labels) {
        await row(label).getByRole('button').click()
        await page.getByRole('dialog', { name: label }).getByRole('button', { name: '确认' }).click()
      }
    },
    async uploadPictures(...labels: string[]) {
      for (const label of labels) {
        // A QR code of the label is a valid PNG, and a different one for each row.
        const photo = { name: 'photo.png', mimeType: 'image/png', buffer: await toBuffer(label) }
        await row(label).locator('input[type=file]').setInputFiles(photo)
        // Shows only that the form has the picture, not that the upload has succeeded. A rejected
        // picture gets past this line, too, so the tests check for the failure separately.
        await row(label).getByRole('button', { name: '查看图片1' }).waitFor()
      }
    },
  }
}

test('an application filled in on a bad connection is submitted once, and complete', async ({ app }) => {
  const { page, sandbox } = app
  const { row, tap, fillIn, next, chooseToday, uploadPictures } = form(app)
  const openForm = async () => {
    await app.start('/pages/MerchantShipments/index')
    await tap('微信')
    await page.getByRole('button', { name: '企业' }).click()
  }
  await app.enter(PROJECT)
  // The project already has applications of this type. With the count from before, the end of the
  // test can show that exactly one was added.
  const previousCount = companyApplications(app).length

  // The application can't be created on the server at first, and the response to the first save is delayed.
  sandbox.next('createMerchantShipment', { drop: true })
  const { until, release } = holdResponse()
  sandbox.next('submit', { until })
  await openForm()
  // There is a rejected application that could be edited, but the operator begins a new one.
  await tap('重新申请')
  // The spaces around the name, and those in the phone number below, must be gone in the stored
  // application.
  await fillIn({ 店铺名称: ' 清源热水 ', 商户简称: '清源' })
  await tap('下一步')
  await app.toast('请选择超级管理员类型')
  await row('超级管理员类型').getByRole('button').click()
  await tap('经营者/法人')
  const contact = { 超级管理员姓名: '沈雨晴', 超级管理员证件号码: ID }
  await fillIn({ ...contact, 超级管理员手机号: '138 0000 0101', 超级管理员邮箱: 'shen@example.com' })
  await next('营业执照是否长期')

  const licence = { 营业执照注册号: '91330106MA00000001', 商户名称: '清源公司', 注册地址: '清源路 18 号' }
  const person = { 法人身份证姓名: '沈雨晴', 法人身份证号码: ID }
  await fillIn({
    ...licence,
    '经营者/法定代表人姓名': '沈雨晴',
    ...person,
    法人身份证居住地址: '江南大道 100 号',
  })
  await chooseToday('营业执照开始时间', '法人身份证开始时间', '法人身份证开始结束时间')
  await row('营业执照是否长期').getByRole('radio', { name: '是' }).click()
  await uploadPictures('点击上传营业执照', '点击上传人像面', '点击上传国徽面')
  // The connection is lost during the first upload. After that, the server rejects the last picture.
  for (const fault of [{ drop: true as const }, {}, {}, { error: '图片不清晰' }])
    sandbox.next('uploadImg', fault)
  // The first save is answered only now, when the pictures are chosen and the faults are queued.
  // There are four faults for three pictures, because the dropped upload is sent again.
  release()
  await page.getByText('有内容还没有保存').waitFor()
  await next('开户银行')

  await row('开户银行').getByRole('button').click()
  await page.getByRole('searchbox').fill('工商')
  await page.keyboard.press('Enter')
  await tap('工商银行')
  // The number was copied from a chat, with spaces and invisible characters.
  await fillIn({ 开户名称: '清源公司', 银行账号: '\u202d1202 0200 0000 0000 001\u202c' })
  // Confirms the picker's preselected region, which must be stored as 110101.
  await row('开户银行省市编码').getByRole('button').click()
  await tap('确认')
  await next('补充材料')

  // The application can't be submitted without the rejected picture.
  sandbox.next('uploadImg', { error: '图片不清晰' })
  await tap('提交')
  const errorDialog = page.getByRole('dialog', { name: '提交失败' })
  await errorDialog.getByText('点击上传国徽面：图片不清晰').waitFor()
  await tap('确定')
  // Two steps back, from the additional material past the bank account to the licence and the ID
  // card.
  await tap('上一步')
  await tap('上一步')
  await row('点击上传国徽面').getByText('上传失败').waitFor()
  await uploadPictures('点击上传国徽面')
  await app.toast('上传成功')
  // Number 100 becomes 101, so the final comparison shows whether the later entry was kept.
  await fillIn({ 法人身份证居住地址: '江南大道 101 号' })
  await tap('保存草稿')
  await app.toast('保存成功')

  // The operator closes the app, and continues the next day.
  const pictures = requestsTo(app, 'uploadImg').length
  await openForm()
  // Each label is a row of the step that comes next. Since a step can't be left while a required
  // field is empty, arriving at the last one also shows that the draft was restored.
  const goToLastStep = async () => {
    for (const label of ['营业执照是否长期', '开户银行', '补充材料']) await next(label)
  }
  await goToLastStep()
  // The operator leaves before the submission is rejected, and must still be told. Then the application is submitted
  // again, and the response is lost.
  const rejectedResponse = holdResponse()
  const rejection = { result: false, data: '', err_msg: '名称不符', msg: '' }
  let submissions = 0
  await page.route(/wechat\/submit/, async route => {
    // Saved drafts use the same endpoint. They pass through and aren't counted.
    if (!route.request().postData()!.includes('is_submit=true')) return route.continue()
    // The first submission finds 0 here and goes on to the rejection below, without reaching the
    // sandbox. The next one finds 1: `route.fetch` delivers it to the sandbox, and only then is
    // the response dropped.
    if (submissions++) return route.fetch().then(() => route.abort())
    await rejectedResponse.until
    await route.fulfill({ json: rejection })
  })
  await tap('提交')
  // The submission must be on its way before the operator leaves.
  await expect.poll(() => submissions).toBe(1)
  await page.goBack()
  rejectedResponse.release()
  // The operator is on another page by now, so the message also has to say what it is about.
  await errorDialog.getByText('商户进件：名称不符').waitFor()
  await openForm()
  await goToLastStep()
  await fillIn({ 补充说明: '开学前开通' })
  await tap('提交')
  await app.toast('提交成功，请等待审核')
  await page.getByRole('heading', { name: '请选择商户进件类型' }).waitFor()

  const [newApplication, ...olderApplications] = companyApplications(app)
  expect(olderApplications).toHaveLength(previousCount)
  expect(newApplication.submit_status).toBeGreaterThan(0)
  // The rejected submission was answered by the route above, so the sandbox has only seen the one
  // whose response was lost. A second entry would mean that the app had sent it again.
  expect(requestsTo(app, 'submit').filter(({ is_submit }) => is_submit === 'true')).toHaveLength(1)
  // No picture was uploaded again after the restart.
  expect(requestsTo(app, 'uploadImg')).toHaveLength(pictures)
  const storedApplication = callServer<object>(app, 'getSingleMerchantShipment', {
    out_request_no: newApplication.out_request_no,
  })
  const day = expect.stringMatching(/^\d{4}-\d\d-\d\d$/)
  const pictureUrl = expect.stringContaining('/pictures/')
  // Empty fields are left out to keep the list short, but a filled field that isn't listed still
  // fails the comparison.
  expect(Object.fromEntries(Object.entries(storedApplication).filter(([, value]) => value))).toEqual({
    store_name: '清源热水',
    merchant_shortname: '清源',
    contact_type: '65',
    contact_name: '沈雨晴',
    contact_id_card_number: ID,
    mobile_phone: '13800000101',
    contact_email: 'shen@example.com',
    finance_institution: 'false',
    id_doc_type: 'IDENTIFICATION_TYPE_MAINLAND_IDCARD',
    business_license_copy_path: pictureUrl,
    business_license_number: '91330106MA00000001',
    merchant_name: '清源公司',
    legal_person: '沈雨晴',
    company_address: '清源路 18 号',
    business_time: expect.stringMatching(/^\["\d{4}-\d\d-\d\d","长期"\]$/),
    business_time_end: '长期',
    id_holder_type: 'LEGAL',
    id_card_copy_path: pictureUrl,
    id_card_national_path: pictureUrl,
    id_card_name: '沈雨晴',
    id_card_number: ID,
    id_card_address: '江南大道 101 号',
    id_card_valid_time_begin: day,
    id_card_valid_time: day,
    id_card_valid_time_end: day,
    owner: 'true',
    bank_account_type: '74',
    account_bank: '工商银行',
    account_name: '清源公司',
    bank_address_code: '110101',
    account_number: '1202020000000000001',
    business_addition_desc: '开学前开通',
  })
  const storageText = await page.evaluate(() => JSON.stringify(localStorage))
  expect(storageText + JSON.stringify(sandbox.logs)).not.toContain(ID)
})

test('saving a new merchant application again keeps what a colleague has filled in meanwhile', async ({
  app,
}) => {
  const { tap, fillIn } = form(app)
  await app.enter(PROJECT)
  await app.open('/pages/MerchantShipments/FillInInformation?organization_type=2401')
  // Looks up the newest application at each call, because its number isn't in the address that the
  // test opens.
  const storedApplication = () => {
    const [{ out_request_no }] = applications(app, '2401')
    return callServer<object>(app, 'getSingleMerchantShipment', { out_request_no })
  }
  const save = async (store_name: string) => {
    await fillIn({ 店铺名称: store_name })
    await tap('保存草稿')
    // The tap returns before the server has stored anything, so the stored application is polled.
    await expect.poll(storedApplication).toMatchObject({ store_name })
  }
  await save('清源热水')
  const colleagueFields = { contact_name: '许明远', account_number: '1202020000000000001' }
  // The page isn't told of this change. Its form still has the older values of these two fields
  // when it saves again.
  callServer(app, 'submit', { organization_type: '2401', is_submit: 'false', ...colleagueFields })
  await save('清源二店')
  expect(storedApplication()).toMatchObject(colleagueFields)
})

test("a stored merchant application can't be overwritten before it has loaded, and leaving offers to save", async ({
  app,
}) => {
  const { page, sandbox } = app
  const { row, tap, fillIn, uploadPictures } = form(app)
  const name = page.getByRole('textbox', { name: '店铺名称' })
  await app.enter(PROJECT)
  sandbox.next('getSingleMerchantShipment', { error: 'server_error' })
  // Older links also contain the name of the type, which can be wrong.
  await app.open('/pages/MerchantShipments/FillInInformation?organization_type=4&organization_type_name=企业')
  const reloadButton = page.getByRole('button', { name: '重新加载' })
  await reloadButton.waitFor()
  for (const button of ['保存草稿', '下一步'])
    expect(await page.getByRole('button', { name: button }).count()).toBe(0)
  await reloadButton.click()
  expect(await name.inputValue()).toBe('清源校园热水服务站')
  // The type must follow from the 4 in the address, not from the name beside it.
  await row('商户主体类型').getByText('个体户').waitFor()

  // A rejected picture doesn't prevent saving when its field isn't needed any more.
  for (let times = 2; times; times--) sandbox.next('uploadImg', { error: '图片不清晰' })
  await row('超级管理员类型').getByRole('button').click()
  await tap('经办人')
  await uploadPictures('业务办理授权函')
  await row('业务办理授权函').getByText('上传失败').waitFor()
  // Switching back removes the need for the authorisation letter, whose picture was rejected.
  await row('超级管理员类型').getByRole('button').click()
  await tap('经营者/法人')

  await fillIn({ 店铺名称: '清源二店' })
  // A colleague has changed another field of the application meanwhile.
  const [{ out_request_no }] = applications(app, '4')
  // Only the next response gets the colleague's account name; the stored application stays as it
  // is. The form has loaded before, so it can only learn of the change by loading again when it
  // saves.
  const storedApplication = callServer<object>(app, 'getSingleMerchantShipment', { out_request_no })
  sandbox.next('getSingleMerchantShipment', {
    data: { ...storedApplication, account_name: '清源二店服务部' },
  })
  await page.goBack()
  await page.getByRole('dialog').getByText('还有内容没有保存').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '保存草稿' }).click()
  await page.getByRole('navigation').waitFor()
  // The shop's name comes from the operator, the account name from the colleague, and the bank was
  // changed by neither. The array also demands that there was just one save.
  expect(requestsTo(app, 'submit')).toMatchObject([
    { store_name: '清源二店', account_bank: '滨江农村商业银行', account_name: '清源二店服务部' },
  ])
  // The existing application was changed, so no new one may be created.
  expect(requestsTo(app, 'createMerchantShipment')).toEqual([])
})
