import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { formerCardsOf } from '../sandbox/features/cards'
import { residentsOf } from '../sandbox/features/residents'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
const project = createProjects().find(({ projectname }) => projectname === PROJECT)!
const people = residentsOf(project).filter(({ phone }) => phone)
const cardHolders = people.filter(person => !person.status && !person.card_status && person.cloud_card_id)
const resident = cardHolders.find(({ card_deposit, balance }) => card_deposit && balance)!
const otherResident = people.find(person => !person.status && person.card_status === 1)!
const { id: staff_id, cloud_card_id: old_card_id, balance } = resident

test('a card is reported lost, replaced and returned, even if responses get lost', async ({ app }) => {
  const { page, sandbox } = app
  const cardOf = ({ phone }: typeof resident) => page.getByRole('article').filter({ hasText: phone })
  const article = cardOf(resident)
  const dialog = page.getByRole('dialog', { name: '提示' })
  const confirm = dialog.getByRole('button', { name: '确认' })
  async function search(name: string, card = '') {
    await page.getByRole('textbox', { name: '姓名' }).fill(name)
    await page.getByLabel('云卡编号', { exact: true }).fill(card)
    await page.getByRole('button', { name: '查询' }).click()
  }
  /** Selects this resident and starts an operation. After each search, the first result is selected automatically. */
  async function begin(operation: string, cardHolder = resident) {
    await cardOf(cardHolder).click()
    await page.getByRole('button', { name: operation, exact: true }).click()
    await dialog.getByText(cardHolder.phone).waitFor()
  }
  await app.enter(PROJECT)
  await app.open('/pages/CloudCardSystem/CardOperation/CardOperation?type=挂失')
  await search('')
  await app.toast('至少输入一个条件进行查询')
  // Some servers return the short ids of older cards.
  sandbox.next('queryuserinfobycardid', { data: { ...resident, cloud_card_id: old_card_id.slice(8, 16) } })
  await search('', old_card_id)
  await article.waitFor()
  // A lost card that was replaced must not offer any operation. Otherwise, its finder could be paid the balance of the
  // new card.
  await search('', formerCardsOf(project).find(({ status }) => status === 2)!.cloud_card_id)
  await page.getByText('该云卡已补卡或退卡').waitFor()
  expect(await page.getByRole('button', { name: /^(挂失|重新加载)$/ }).count()).toBe(0)
  await search(resident.name[0])

  // A colleague has replaced the card while the dialog was open. The new card must not be blocked.
  const storedResident = residentsOf(app.project(PROJECT)).find(({ id }) => id === staff_id)!
  await begin('挂失')
  storedResident.cloud_card_id = '00000000NEW000000000'
  await confirm.click()
  await app.toast('卡片信息错误')
  await dialog.waitFor({ state: 'hidden' })
  storedResident.cloud_card_id = old_card_id

  // The card is blocked, but the response is lost. The page reloads, and shows the new status.
  await begin('挂失')
  sandbox.next('reportlosscloudcard', { drop: 'done' })
  await confirm.dblclick()
  await article.getByText('已挂失').waitFor()
  await dialog.waitFor({ state: 'hidden' })
  const lostCard = { cloud_card_id: old_card_id, staff_id }
  expect(requestsTo(app, 'reportlosscloudcard')).toEqual([lostCard, lostCard])

  // If a card is rejected, its number stays in the form, even if the dialog is closed and opened again. For another
  // resident, the form must be empty.
  await page.getByRole('tab', { name: '补卡' }).click()
  await begin('补卡')
  const card = dialog.getByRole('textbox', { name: '云卡编号' })
  await card.fill(cardHolders.find(other => other !== resident)!.cloud_card_id)
  await confirm.click()
  await app.toast('云卡已被绑定')
  await dialog.getByRole('button', { name: '取消' }).click()
  await begin('补卡')
  expect(await card.inputValue()).not.toBe('')
  await dialog.getByRole('button', { name: '取消' }).click()
  await search(otherResident.name)
  await begin('补卡', otherResident)
  expect(await card.inputValue()).toBe('')
  await dialog.getByRole('button', { name: '取消' }).click()
  await search('', old_card_id)
  await begin('补卡')
  await card.fill('NEW00001')
  await dialog.getByLabel('补卡押金').fill('15')
  sandbox.next('realloccloudcard', { drop: 'done' })
  await confirm.click()
  await app.toast('处理成功')
  const cloud_card_id = '00000000NEW000010000'
  await article.getByText(cloud_card_id).waitFor()
  await search(resident.name)
  expect(requestsTo(app, 'realloccloudcard')[1]).toEqual({
    new_card_id: 'NEW00001',
    old_card_id,
    staff_id,
    system_user_id: expect.any(String),
    deposit: '15',
  })

  await page.getByRole('tab', { name: '退卡' }).click()
  await begin('退卡')
  await confirm.click()
  await dialog.getByLabel('退还余额').fill('-5')
  await confirm.click()
  await app.toast('请填写正确的退还余额')
  // The resident has topped up meanwhile. The refund must include that, because the balance can't be used without a
  // card.
  await dialog.getByLabel('退还余额').fill(String(balance))
  storedResident.balance = balance + 100
  await confirm.click()
  await dialog.getByText(`卡片余额：${storedResident.balance}`).waitFor()
  await expect.poll(() => dialog.getByLabel('退还余额').inputValue()).toBe(String(storedResident.balance))
  await dialog.getByText('不退', { exact: true }).click()
  await dialog.getByText(`不退还押金 ¥${resident.card_deposit + 15}`).waitFor()
  await dialog.getByText('退', { exact: true }).click()
  await page.locator('.faded').waitFor({ state: 'hidden' })
  // The list still shows the previous balance while it reloads, but the card can't be returned a second time.
  const { until, release } = holdResponse()
  sandbox.next('queryuserinfobyphoneorname', {})
  sandbox.next('queryuserinfobyphoneorname', { until })
  sandbox.next('refundcloudcard', { drop: 'done' })
  await confirm.dblclick()
  await app.toast('处理成功')
  await dialog.waitFor({ state: 'hidden' })
  await page.getByRole('button', { name: '退卡', exact: true }).click()
  await app.toast('该卡片已退卡')
  release()
  await article.getByText('已退卡').waitFor()
  expect(await article.getByText('0.00元', { exact: true }).count()).toBe(2)
  const refund_deposit = String(resident.card_deposit + 15)
  expect(requestsTo(app, 'refundcloudcard')).toEqual([
    { cloud_card_id, staff_id, refund_deposit, refund_balance: String(balance + 100) },
  ])
  expect(requestsTo(app, 'queryuserinfobyphoneorname').at(-1)).toMatchObject({
    is_all_card: '1',
    page_size: '-1',
  })

  // If the server doesn't find the resident any more, the previous result must disappear.
  sandbox.next('queryuserinfobyphoneorname', { error: 'cloudcard_not_exist' })
  await page.getByRole('tab', { name: '挂失' }).click()
  await expect.poll(() => article.count()).toBe(0)
})

test("a card isn't returned if its data has changed, or if the operator has left", async ({ app }) => {
  const { page, sandbox } = app
  const dialog = (text: string) => page.getByRole('dialog', { name: '提示' }).filter({ hasText: text })
  const confirm = (text: string) => dialog(text).getByRole('button', { name: '确认' }).click()
  const findResident = async ({ phone }: typeof resident) => {
    await page.getByLabel('手机号').fill(phone)
    await page.getByRole('button', { name: '查询' }).click()
    await page.getByRole('article').filter({ hasText: phone }).waitFor()
  }
  /** Starts to return the card of the resident. `meanwhile` is called while the app checks the card before sending. */
  async function returnCard(meanwhile: () => unknown, message: string) {
    const { until, release } = holdResponse()
    const before = requestsTo(app, 'cloudcarddetails').length
    await findResident(resident)
    await page.getByRole('button', { name: '退卡', exact: true }).click()
    await confirm('确定要退卡')
    sandbox.next('cloudcarddetails', { until })
    await confirm('卡片余额')
    await expect.poll(() => requestsTo(app, 'cloudcarddetails').length).toBe(before + 1)
    await meanwhile()
    release()
    await app.toast(`${resident.name}退卡：${message}`)
  }
  async function close() {
    await page.goBack()
    await dialog('卡片余额').waitFor({ state: 'hidden' })
  }
  const clock = await app.takeClock()
  await app.enter(PROJECT)
  const storedResident = residentsOf(app.project(PROJECT)).find(({ id }) => id === staff_id)!
  await app.open('/pages/CloudCardSystem/CardOperation/CardOperation?type=退卡')
  await returnCard(() => (storedResident.balance += 100), '数据已更新，请核对后再操作')
  await close()
  // A colleague has given the resident a new card. The balance is the same, but this card must not be returned.
  await returnCard(
    () => (storedResident.cloud_card_id = '00000000NEW000020000'),
    '数据已更新，请核对后再操作',
  )
  await dialog('卡片余额').waitFor({ state: 'hidden' })
  storedResident.cloud_card_id = resident.cloud_card_id

  // The balance can't be checked, so nothing is sent.
  const failBalanceQuery = () => sandbox.next('queryuserinfobyphoneorname', { drop: true })
  await returnCard(failBalanceQuery, '网络错误,请检查网络，没有提交')
  await close()

  // The resident decides to keep the card. The operator closes the dialog, and serves the next one.
  const nextResident = cardHolders.find(other => other !== resident)!
  async function findNextResident() {
    await clock.runFor(10_000)
    await close()
    await findResident(nextResident)
  }
  await returnCard(findNextResident, '已取消，没有提交')
  expect(requestsTo(app, 'refundcloudcard')).toEqual([])

  await returnCard(() => {}, '处理成功')
  expect(requestsTo(app, 'refundcloudcard')).toMatchObject([
    { staff_id, refund_balance: String(balance + 100) },
  ])
})
