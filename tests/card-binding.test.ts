/*
 * Binds and unbinds cards on the pages where the app offers it, and checks that a card never ends
 * up with the wrong resident. The helpers at the top work on the page that isn't covered by
 * another, so they can be used again after each change of page. The first two tests take residents
 * from a separate copy of the sandbox data, as they need just their values. The last one changes a
 * resident of the running sandbox behind the app's back. Each test ends by comparing all requests
 * that bind or unbind with the exact list expected.
 */
import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { formerCardsOf } from '../sandbox/features/cards'
import { residentsOf } from '../sandbox/features/residents'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
const residents = residentsOf(createProjects().find(({ projectname }) => projectname === PROJECT)!)
/** Residents who have registered in an app, and have no card. */
const [accountHolder, otherAccountHolder] = residents.filter(
  ({ registration_channels, cloud_card_id, status }) =>
    registration_channels !== 3 && !cloud_card_id && !status,
)
/** A resident who only has a card, and isn't the first result when the operator searches for their surname. */
const cardOnly = residents.find(
  ({ name, phone }) => !phone && residents.find(each => each.name.includes(name[0]))!.phone,
)!

/**
 * Covered pages stay in the document and may have the same buttons and fields, so they are left
 * out.
 */
const top = ({ page }: App) => page.locator('.open-page:not(.covered)')
const tap = (app: App, name: string) => top(app).getByRole('button', { name, exact: true }).click()
const dialog = (app: App, name: string) => top(app).getByRole('dialog', { name })
const confirm = (app: App, name: string) => dialog(app, name).getByRole('button', { name: '确定' }).click()

/**
 * The field is chosen first, because the text box is then looked up by the name of that field.
 */
async function find(app: App, field: string, text: string) {
  await top(app).getByRole('radio', { name: field, exact: true }).click()
  await top(app).locator('form').getByRole('textbox', { name: field }).fill(text)
  await top(app).locator('form').getByRole('textbox', { name: field }).press('Enter')
}

test('binding a card moves its balance to the account with exactly this phone number', async ({ app }) => {
  const { page, sandbox } = app
  const phone = dialog(app, '绑定').getByLabel('手机号')
  await app.enter(PROJECT)
  await app.open('/pages/CloudCardSystem/BindCard/BindCard')
  await find(app, '姓名', cardOnly.name[0])
  // The search by surname has several results, so the card number picks the right one.
  await page.getByRole('article').filter({ hasText: cardOnly.cloud_card_id }).click()
  await tap(app, '确认绑卡')
  await dialog(app, '绑定').getByText(cardOnly.cloud_card_id).waitFor()
  // Only the first digits, which many numbers contain.
  await phone.fill(accountHolder.phone.slice(0, 5))
  await confirm(app, '绑定')
  await app.toast('不存在该手机号的用户')

  // The operator closes the dialog before the account was found, so nothing is bound.
  const { until, release } = holdResponse()
  sandbox.next('queryuserinfobyphoneorname', { until })
  await phone.fill(accountHolder.phone)
  await confirm(app, '绑定')
  // Going back closes the dialog but not the page, while the search for the account is still held.
  // Its late answer must not lead to a binding.
  await page.goBack()
  await dialog(app, '绑定').waitFor({ state: 'hidden' })
  release()
  await app.toast('已取消，没有提交')
  await tap(app, '确认绑卡')
  expect(await phone.inputValue()).toBe('')
  // Covers both the number without an account and the cancelled attempt.
  expect(requestsTo(app, 'bindcloudcard')).toEqual([])

  // The card is bound, but the response is lost. The dialog keeps the number, and the next tap tells that the card is
  // bound.
  sandbox.next('bindcloudcard', { drop: 'done' })
  await phone.fill(accountHolder.phone)
  await confirm(app, '绑定')
  await app.toast('操作可能已完成')
  expect(await phone.inputValue()).toBe(accountHolder.phone)
  // The dialog still has the number. This tap must find the binding that was already made instead
  // of sending another, as the list at the end has a single request.
  await confirm(app, '绑定')
  await app.toast('该手机号用户已绑定云卡')
  await dialog(app, '绑定').getByRole('button', { name: '取消' }).click()
  // The entry that had just a card must vanish from the results, as the card now belongs to the
  // account.
  const unboundCard = page.getByRole('article').filter({ hasText: cardOnly.cloud_card_id })
  await expect.poll(() => unboundCard.count()).toBe(0)
  await find(app, '云卡编号', cardOnly.cloud_card_id)
  const holder = page.getByRole('article').filter({ hasText: accountHolder.phone })
  // Adding fractions can leave tiny errors, which `toFixed` removes: 0.1 + 0.2 becomes `0.30`.
  // `Number` then drops the trailing zero, as the page shows 0.3.
  const balance = Number((accountHolder.balance + cardOnly.balance).toFixed(2))
  await holder.getByText(`¥${balance}`, { exact: true }).waitFor()
  const { cloud_card_id } = cardOnly
  expect(requestsTo(app, 'bindcloudcard')).toEqual([{ staff_id: accountHolder.id, cloud_card_id }])
})

test('a new card is bound to a resident, unbound, and bound to another resident', async ({ app }) => {
  const { page, sandbox } = app
  // The full number has 20 characters. The operator types the 8 in the middle, and the app has to
  // add 8 zeros before and 4 after them.
  const card = '00000000ABCD12340000'
  await app.enter(PROJECT)
  await app.open(`/pages/UserAdmin/UserDetail/UserDetail?userId=${accountHolder.id}`)
  await top(app).getByRole('button', { name: '去绑卡' }).click()
  await tap(app, '确认绑卡')
  await dialog(app, '绑定').getByRole('textbox').fill('ABCD1234')
  // Only the first attempt is rejected. The dialog stays open, so the same input can be confirmed
  // again.
  sandbox.next('bindcloudcard', { error: 'error_cloud_card_binded' })
  await confirm(app, '绑定')
  await app.toast('云卡已被绑定')
  await confirm(app, '绑定')
  await app.toast('绑定成功~')
  await page.goBack()
  await top(app).getByText(card).waitFor()

  await app.open('/pages/CloudCardSystem/Unbinding/Unbinding')
  // The search must accept the short number as well.
  await find(app, '云卡编号', 'ABCD1234')
  await tap(app, '解绑')
  await dialog(app, '解绑').getByText(accountHolder.phone).waitFor()
  await confirm(app, '解绑')
  await app.toast('解绑成功~')
  await top(app).getByText('抱歉,未查询到数据~').waitFor()
  expect(requestsTo(app, 'unbindcloudcard')).toEqual([{ staff_id: accountHolder.id }])

  await app.open('/pages/CloudCardSystem/BindCard/BindCard')
  // Wait for this page to open: the one below has the same search fields.
  await top(app).getByRole('heading', { name: '绑卡' }).waitFor()
  await find(app, '云卡编号', 'ABCD1234')
  // After the unbinding, the server doesn't know the card any more. Confirming the message leads
  // to the same dialog, which already has the card, so only the phone number is missing.
  await top(app).getByText('系统未查询到此云卡').waitFor()
  await confirm(app, '提示')
  await dialog(app, '绑定').getByLabel('手机号').fill(otherAccountHolder.phone)
  await confirm(app, '绑定')
  await top(app).getByRole('article').filter({ hasText: otherAccountHolder.phone }).getByText(card).waitFor()
  // The first resident appears twice, for the rejected attempt and the successful one. All three
  // requests must have the full number.
  const ids = [accountHolder, accountHolder, otherAccountHolder].map(({ id }) => ({
    staff_id: id,
    cloud_card_id: card,
  }))
  expect(requestsTo(app, 'bindcloudcard')).toEqual(ids)
})

test("a card isn't unbound if the resident has got another one meanwhile", async ({ app }) => {
  const { sandbox } = app
  const project = app.project(PROJECT)
  // Taken from the data of the running sandbox, not from the copy above, because the test changes
  // this object and the server has to notice.
  const holder = residentsOf(project).find(
    ({ cloud_card_source, card_status, status }) => cloud_card_source === 1 && !card_status && !status,
  )!
  // The name of the button differs between the pages but ends alike, so one locator serves all
  // three.
  const unbind = top(app).getByRole('button', { name: /解绑$/ })
  const question = top(app).getByRole('dialog').filter({ hasText: '解绑后将无法恢复' })
  // Replaces the helper of the same name within this test, as the title of the dialog and the rest
  // of the button's text may differ here.
  const confirm = () => question.getByRole('button', { name: /^确/ }).click()
  await app.enter(PROJECT)
  await app.open(`/pages/UserAdmin/UserDetail/UserDetail?userId=${holder.id}`)
  await unbind.click()
  // Gives the resident another card while the question is open, then confirms. Waiting for the
  // question first ensures that the page still refers to the former card.
  async function expectRejectionAfterReplacement(number: number) {
    await question.waitFor()
    // Has to come before the next line, which overwrites the number that is recorded here.
    formerCardsOf(project).unshift({ cloud_card_id: holder.cloud_card_id, status: 2, resident: holder })
    // `number` makes each new card different, so the same resident can be used three times.
    holder.cloud_card_id = `00000000NEW0000${number}0000`
    await confirm()
    await app.toast('该云卡已不属于此用户')
    await question.waitFor({ state: 'hidden' })
  }
  await expectRejectionAfterReplacement(1)
  // Reads the number after the replacement, so this waits for the new card to appear on the page.
  await top(app).getByText(holder.cloud_card_id).waitFor()

  await app.open(`/pages/CloudCardSystem/CardDetail/CardDetail?cardId=${holder.cloud_card_id}`)
  await top(app).getByRole('heading', { name: '卡片详情' }).waitFor()
  await unbind.click()
  // If the app can't check whose card it is, nothing is sent, and the operator can tap again.
  await question.waitFor()
  sandbox.next('cloudcarddetails', { drop: true })
  await confirm()
  await app.toast('网络错误,请检查网络，没有提交')
  // The question is still open after the failed check, so it can be confirmed again without
  // tapping the button first.
  await expectRejectionAfterReplacement(2)
  // This page belongs to the card, not to the resident. The card has been replaced, so there is
  // nothing left to unbind.
  await top(app).getByText('已补卡').waitFor()
  expect(await unbind.count()).toBe(0)

  await app.open('/pages/CloudCardSystem/Unbinding/Unbinding')
  await top(app).getByRole('heading', { name: '解绑' }).waitFor()
  // Searches by phone number, which stays the same while the cards change.
  await find(app, '手机号', holder.phone)
  await unbind.click()
  await expectRejectionAfterReplacement(3)
  await top(app).getByText(holder.cloud_card_id).waitFor()
  // None of the four confirmations, on three pages, may have sent a request to unbind.
  expect(requestsTo(app, 'unbindcloudcard')).toEqual([])
})
