/*
 * Tests payments at the desk, from the search for a resident to the new balance, and above all
 * what happens when a response is late, lost or overtaken by another tap. Faults are queued with
 * sandbox.next and used up by the following requests for the same endpoint, so they are queued in
 * the order in which the app sends those. The log of payment requests shows that nothing was paid
 * twice or for somebody else. Where the app waits, the tests move a clock they have taken over.
 * The last two tests cover corrections of a resident's name and phone number.
 */
import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { residentsOf } from '../sandbox/features/residents'
import type { Endpoint } from '../src/api/paths'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
/**
 * The expected balances are offsets from the balance here, which has to stay the starting one
 * while the app's own data changes: 10.01 more after the first top-up, then 0.01, 1.01 and 2.01.
 */
const people = residentsOf(createProjects().find(({ projectname }) => projectname === PROJECT)!).filter(
  ({ name }) => name.includes('王'),
)

test('a top-up is made once, and for the selected resident', async ({ app }) => {
  const { page, sandbox } = app
  const resident = people[2]
  const article = page.getByRole('article').filter({ hasText: resident.phone })
  const dialog = page.getByRole('dialog', { name: '选择金额' })
  const openDialog = () => page.getByRole('button', { name: '确定' }).click()
  const pay = (operation: string) => dialog.getByRole('button', { name: operation }).click()
  const clock = await app.takeClock()
  await app.enter(PROJECT)
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')

  await page.getByRole('button', { name: '查询' }).click()
  await app.toast('请先输入查询信息')
  // Copied texts can contain invisible characters.
  await page.getByLabel('姓名').fill('王\u200b')
  await page.getByRole('button', { name: '查询' }).click()
  await page.getByRole('radio', { name: resident.name }).first().click()
  // An invalid search doesn't change which resident is selected.
  await page.getByLabel('手机号').fill('123')
  await page.getByRole('button', { name: '查询' }).click()
  await app.toast('请输入正确的手机号')

  await openDialog()
  await dialog.getByText(resident.name).waitFor()
  await dialog.getByLabel('输入金额').fill('0.004')
  await pay('充值')
  await app.toast('金额不得小于0.01')
  // A comma and a number of 20 digits are both refused, and the message quotes the input
  // unchanged.
  for (const invalidAmount of ['1,5', '1'.repeat(20)]) {
    await dialog.getByLabel('输入金额').fill(invalidAmount)
    await pay('充值')
    await app.toast(`“${invalidAmount}”无法识别`)
  }
  // What is typed in the middle stays there.
  await dialog.getByLabel('输入金额').fill('06')
  await page.keyboard.press('Home')
  // The full-width 1 becomes 1, and the Chinese full stop a decimal point. So 10.0 lands in front
  // of 06, which makes 10.006, and that is paid as 10.01.
  for (const character of '１0。0') await page.keyboard.insertText(character)
  expect(await dialog.getByLabel('输入金额').inputValue()).toBe('10.006')
  // The connection breaks, and the top-up is only made after that.
  sandbox.next('artificialrecharge', { late: 500 })
  await pay('充值')
  await page.getByText('正在核对…').waitFor()
  await app.toast(`${resident.name}充值10.01元：充值成功~`)
  await dialog.waitFor({ state: 'hidden' })
  await article.getByText(`¥${(resident.balance + 10.01).toFixed(2)}`).waitFor()
  const payment = { staff_id: resident.id, systemuserid: expect.any(String) }
  // There is a single request, so the app has found the payment by checking instead of sending it
  // again.
  expect(requestsTo(app, 'artificialrecharge')).toEqual([
    { ...payment, money: '10.01', cloud_card_id: resident.cloud_card_id },
  ])

  // The same resident is still selected. After the deduction, the new balance has to load before the next payment.
  await openDialog()
  await dialog.getByText(resident.phone).waitFor()
  await dialog.getByLabel('输入金额').fill('500')
  // A tap on a fixed amount empties the field, so 10 is deducted and not the 500 typed before.
  await dialog.getByRole('button', { name: '10', exact: true }).click()
  expect(await dialog.getByLabel('输入金额').inputValue()).toBe('')
  sandbox.next('queryuserinfobyphoneorname', { drop: true })
  // A double tap must lead to one deduction only, which the list of requests below confirms.
  await dialog.getByRole('button', { name: '扣款' }).dblclick()
  await app.toast('扣款成功~')
  await page.getByRole('button', { name: '用户信息未更新，点击重试' }).click()
  await article.getByText(`¥${(resident.balance + 0.01).toFixed(2)}`).waitFor()
  expect(requestsTo(app, 'deductionBalance')).toEqual([{ ...payment, money: '10' }])

  const startTopUp = async () => {
    await openDialog()
    await dialog.getByLabel('输入金额').fill('1')
    await pay('充值')
  }
  // The connection is lost: neither the top-up nor the search for it gets through. Then the operator can try again.
  sandbox.next('artificialrecharge', { drop: true })
  // The empty entry lets the request on opening the dialog pass, so that the next one, which looks
  // for the top-up, is dropped.
  sandbox.next('queryuserinfobyphoneorname', {})
  sandbox.next('queryuserinfobyphoneorname', { drop: true })
  await startTopUp()
  await page.getByText('正在核对…').waitFor()
  await clock.runFor(10_000)
  await app.toast('可再次提交')
  // The top-up is found even if the resident's name was corrected meanwhile.
  sandbox.next('artificialrecharge', { late: 1000 })
  // The dialog is still open with the amount of 1, so tapping again is enough.
  await pay('充值')
  await page.getByText('正在核对…').waitFor()
  const project = app.project(PROJECT)
  // This changes the sandbox's record while the app is still checking, so a check by the old name
  // would miss the resident.
  residentsOf(project).find(({ id }) => id === resident.id)!.name += '新'
  await clock.runFor(3000)
  await app.toast('充值成功~')
  await article.getByText(`¥${(resident.balance + 1.01).toFixed(2)}`).waitFor()

  // The response is so slow that the operator opens the dialog again. When it arrives, that dialog closes, so that the
  // operator sees the new balance before paying again.
  const delayedResponse = holdResponse()
  sandbox.next('artificialrecharge', { until: delayedResponse.until })
  await startTopUp()
  // The four are the payment of 10.01, the dropped one, the late one and the one held back here.
  // The attempt from the reopened dialog has to leave this number unchanged.
  await expect.poll(() => requestsTo(app, 'artificialrecharge').length).toBe(4)
  await clock.runFor(10_000)
  await page.goBack()
  await dialog.waitFor({ state: 'hidden' })
  await startTopUp()
  await app.toast('正在处理，请稍候')
  delayedResponse.release()
  await app.toast('充值成功~')
  await dialog.waitFor({ state: 'hidden' })
  await article.getByText(`¥${(resident.balance + 2.01).toFixed(2)}`).waitFor()
  expect(requestsTo(app, 'artificialrecharge').length).toBe(4)
})

test("a top-up isn't confused with that of a namesake, and a late one is shown before the next", async ({
  app,
}) => {
  const { page, sandbox } = app
  const project = app.project(PROJECT)
  const [resident, namesake, thirdResident] = residentsOf(project).filter(
    ({ cloud_card_id, status, card_status }) => cloud_card_id && !status && !card_status,
  )
  // Two residents without phone numbers have the same name, because their cards were issued in two batches.
  for (const person of [resident, namesake]) Object.assign(person, { name: '新生_0', phone: '' })
  const dialog = page.getByRole('dialog', { name: '选择金额' })
  const question = page.getByRole('dialog', { name: '提示' })
  const pay = () => dialog.getByRole('button', { name: '充值' }).click()
  // With the same name and no phone number, the number of the cloud card is what tells the two
  // residents apart.
  const startTopUp = async ({ cloud_card_id }: typeof resident) => {
    await page.getByRole('textbox', { name: '云卡编号' }).fill(cloud_card_id)
    await page.getByRole('button', { name: '查询' }).click()
    await page.getByRole('article').getByText(cloud_card_id).waitFor()
    await page.getByRole('button', { name: '确定' }).click()
    await dialog.getByLabel('输入金额').fill('10')
    await pay()
  }
  await app.takeClock()
  await app.enter(PROJECT)
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')

  sandbox.next('artificialrecharge', { drop: true })
  await startTopUp(resident)
  await app.toast('没有收到回复，操作可能已完成，请核对')
  await page.goBack()
  // This top-up has the same name and amount as the one before. Its success must not settle what
  // happened to the first resident's, so the app still asks before that one is repeated.
  await startTopUp(namesake)
  await app.toast('充值成功~')
  await startTopUp(resident)
  await question.getByText(/^新生_0充值10\.00元（.+）可能已完成。\s确定再提交一次？$/).waitFor()
  await question.getByRole('button', { name: '确定' }).click()
  await dialog.waitFor({ state: 'hidden' })

  const { balance } = thirdResident
  const delayedResponse = holdResponse()
  // The connection breaks, but the top-up is only made when the promise resolves, which is after
  // the app has stopped looking for it.
  sandbox.next('artificialrecharge', { late: delayedResponse.until })
  await startTopUp(thirdResident)
  await app.waitUntilNotFound()
  delayedResponse.release()
  await expect.poll(() => thirdResident.balance).toBeGreaterThan(balance)
  await dialog.getByLabel('输入金额').fill('20')
  await pay()
  // Cancelling sends nothing, and the dialog then shows the balance with the late 10 included. The
  // payment of 20 is missing from the four requests below.
  await question.getByRole('button', { name: '取消' }).click()
  await dialog.getByText(`¥${(balance + 10).toFixed(2)}`).waitFor()
  expect(requestsTo(app, 'artificialrecharge').map(({ staff_id }) => staff_id)).toEqual(
    [resident, namesake, resident, thirdResident].map(({ id }) => id),
  )
})

test('a payment is made for the selected resident with the current balance, and for nobody else', async ({
  app,
}) => {
  const { page, sandbox } = app
  const project = app.project(PROJECT)
  const [otherResident, , resident] = residentsOf(project).filter(({ name }) => name.includes('王'))
  const dialog = page.getByRole('dialog', { name: '选择金额' })
  const selectedRadio = page.getByRole('radio', { checked: true })
  const selectResident = ({ phone }: typeof resident) =>
    page.getByRole('article').filter({ hasText: phone }).click()
  const openDialog = () => page.getByRole('button', { name: '确定' }).click()
  const queryCount = () => requestsTo(app, 'queryuserinfobyphoneorname').length
  /** Opens the dialog, and waits until the resident has been requested. */
  async function openDialogAndWait() {
    const before = queryCount()
    await openDialog()
    await expect.poll(queryCount).toBe(before + 1)
  }
  await app.takeClock()
  await app.enter(PROJECT)
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')
  await page.getByLabel('姓名').fill('王')
  await page.getByRole('button', { name: '查询' }).click()
  await selectResident(resident)

  // If the resident can't be loaded on opening, the button turns into one for trying again, and
  // gets its usual name back once that has worked.
  sandbox.next('queryuserinfobyphoneorname', { drop: true })
  await openDialog()
  await page.getByRole('button', { name: '用户信息未更新，点击重试' }).click()
  await page.getByRole('button', { name: '确定' }).waitFor()
  // If the operator selects another resident meanwhile, the dialog for the previous one must not open.
  const delayedResponse = holdResponse()
  sandbox.next('queryuserinfobyphoneorname', { until: delayedResponse.until })
  await openDialogAndWait()
  await selectResident(otherResident)
  delayedResponse.release()
  // Once nothing is faded, the delayed response has been handled, so a dialog that opens wrongly
  // would be there by now.
  await page.locator('.faded').waitFor({ state: 'hidden' })
  expect(await dialog.filter({ visible: true }).count()).toBe(0)

  // The resident has topped up in the app. The first request never gets a response, so the operator taps again.
  await selectResident(resident)
  resident.balance = 4321
  sandbox.next('queryuserinfobyphoneorname', { until: new Promise(() => {}) })
  await openDialogAndWait()
  await openDialog()
  await dialog.getByText('¥4321').waitFor()
  await dialog.getByRole('button', { name: '扣款' }).click()
  await app.toast('请输入金额')
  await dialog.getByLabel('输入金额').fill('123456.78')

  // The resident tops up again while the operator is on a long phone call.
  resident.balance = 5000
  // By then the balance of 4321 is 20 minutes old. The deduction is stopped before it is sent, and
  // the dialog shows 5000, so that the operator can decide again.
  await app.returnAt(Date.now() + 20 * 60_000)
  await dialog.getByRole('button', { name: '扣款 123456.78元' }).click()
  await app.toast('数据已更新，请核对后再操作')
  await dialog.getByText('¥5000').waitFor()
  expect(requestsTo(app, 'deductionBalance')).toEqual([])
  await page.goBack()
  await dialog.waitFor({ state: 'hidden' })

  // A colleague corrects the surname by which the resident was found. The operator hasn't read the new name yet, so
  // nobody is selected any more.
  await page.locator('.faded').waitFor({ state: 'hidden' })
  // The new name is written without 王, so the search for that character no longer finds this
  // resident.
  resident.name = '汪洋'
  await openDialog()
  await page.getByText('请选择用户').waitFor()
  expect(await selectedRadio.count()).toBe(0)
  // A new search selects a resident by itself, so one radio button is checked again.
  await page.getByRole('button', { name: '查询' }).click()
  await expect.poll(() => selectedRadio.count()).toBe(1)
})

test('closing the dialog only cancels a payment that was not sent yet, and the next resident can be served', async ({
  app,
}) => {
  const { page, sandbox } = app
  const project = app.project(PROJECT)
  const [resident, nextResident] = residentsOf(project).filter(
    ({ phone, status, card_status }) => phone && !status && !card_status,
  )
  const dialog = page.getByRole('dialog', { name: '选择金额' })
  const openDialogFor = async ({ phone }: typeof resident) => {
    await page.getByLabel('手机号').fill(phone)
    await page.getByRole('button', { name: '查询' }).click()
    await page.getByRole('article').filter({ hasText: phone }).waitFor()
    await page.getByRole('button', { name: '确定' }).click()
  }
  const clock = await app.takeClock()
  await app.enter(PROJECT)
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')

  /** Starts a payment, and closes the dialog while this request is pending. */
  async function leaveDuring(key: Endpoint) {
    // The response is held until the caller releases it, so each test step decides what else
    // happens first.
    const { until, release } = holdResponse()
    sandbox.next(key, { until })
    const before = requestsTo(app, key).length
    await openDialogFor(resident)
    await dialog.getByLabel('输入金额').fill('10')
    await dialog.getByRole('button', { name: '充值' }).click()
    // Leaving before this request has been sent would test a different stage of the payment.
    await expect.poll(() => requestsTo(app, key).length).toBe(before + 1)
    await clock.runFor(10_000)
    await page.goBack()
    await dialog.waitFor({ state: 'hidden' })
    return release
  }

  // The payment was not sent yet, so it is cancelled. The operator may already have given the money back.
  const releaseLookup = await leaveDuring('getUserWhiteListDetail')
  releaseLookup()
  await app.toast(`${resident.name}充值10.00元：已取消，没有提交`)
  expect(requestsTo(app, 'artificialrecharge')).toEqual([])

  // Now the payment has been sent, so closing the dialog doesn't stop it, and its result is still
  // announced.
  const releasePayment = await leaveDuring('artificialrecharge')
  const delayedQuery = holdResponse()
  sandbox.next('queryuserinfobyphoneorname', {})
  // The search for the next resident passes, and the request on opening the dialog is held back.
  // So the earlier payment ends while the next dialog is about to open, which it must not prevent.
  sandbox.next('queryuserinfobyphoneorname', { until: delayedQuery.until })
  await openDialogFor(nextResident)
  releasePayment()
  await app.toast(`${resident.name}充值10.00元：充值成功~`)
  delayedQuery.release()
  await dialog.getByText(nextResident.phone).waitFor()
  expect(requestsTo(app, 'artificialrecharge').map(({ staff_id }) => staff_id)).toEqual([resident.id])

  // The operator may think that closing the dialog has cancelled this payment as well. So the app mentions it before
  // the next one.
  await page.goBack()
  await openDialogFor(resident)
  await dialog.getByLabel('输入金额').fill('20')
  await dialog.getByRole('button', { name: '充值' }).click()
  const question = page.getByRole('dialog', { name: '提示' })
  await question.getByText(`${resident.name}充值10.00元已于`).waitFor()
  await question.getByRole('button', { name: '取消' }).click()
  await question.waitFor({ state: 'hidden' })
  expect(requestsTo(app, 'artificialrecharge')).toHaveLength(1)
})

test("correcting a resident's name at the desk doesn't undo what a colleague has changed meanwhile", async ({
  app,
}) => {
  const { page } = app
  const project = app.project(PROJECT)
  const resident = residentsOf(project).find(({ phone, pay_account }) => phone && pay_account)!
  const { pay_account } = resident
  const dialog = page.getByRole('dialog', { name: '用户信息变更' })
  const save = () => dialog.getByRole('button', { name: '确定' }).click()
  await app.enter(PROJECT)
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')
  await page.getByLabel('手机号').fill(resident.phone)
  await page.getByRole('button', { name: '查询' }).click()
  await page.getByRole('button', { name: '变更信息' }).click()
  await dialog.getByLabel('姓名').fill('王小明')
  Object.assign(resident, { name: '王晓明', status: 1, alipay_account: 'new@example.com' })
  await save()
  // The name differs from the one with which the dialog was opened, so saving is refused at first,
  // and the field takes the colleague's version. The second attempt changes the name alone: status
  // and alipay_account keep their new values.
  await app.toast('姓名刚被修改，请核对后再保存')
  expect(await dialog.getByLabel('姓名').inputValue()).toBe('王晓明')
  await dialog.getByLabel('姓名').fill('王小明')
  await save()
  await app.toast('修改成功~')
  expect(resident).toMatchObject({ name: '王小明', status: 1, alipay_account: 'new@example.com' })
  // The account is compared as parsed JSON, so differences in spacing or in the order of keys
  // don't matter.
  expect(JSON.parse(resident.pay_account)).toEqual(JSON.parse(pay_account))
})

test('a space typed into a stored phone number disappears, and the next digits are added at the cursor', async ({
  app,
}) => {
  const { page } = app
  const resident = residentsOf(app.project(PROJECT)).find(({ phone }) => phone)!
  const { phone } = resident
  // The phone numbers of other residents can't be edited.
  resident.registration_channels = 3
  await app.enter(PROJECT)
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')
  await page.getByLabel('手机号').fill(phone)
  await page.getByRole('button', { name: '查询' }).click()
  await page.getByRole('button', { name: '变更信息' }).click()
  const field = page.getByRole('dialog', { name: '用户信息变更' }).getByLabel('手机号')
  await field.click()
  // The cursor ends up after the first digit. The space leaves no trace and must not move it: a
  // number that begins with 138 then begins with 19838.
  for (const key of ['Home', 'ArrowRight', 'Space']) await page.keyboard.press(key)
  expect(await field.inputValue()).toBe(phone)
  await page.keyboard.type('98')
  expect(await field.inputValue()).toBe(`${phone[0]}98${phone.slice(1)}`)
})
