/*
 * Looks up cards in the list, by scanning and by address, and checks when a card can be unbound
 * from its resident. Most answers come from the sandbox's stored data, and `sandbox.next` replaces
 * single ones to create states such as a replaced card. Unbinding changes the stored data, so the
 * steps after it see a card without a resident.
 */
import QRCode from 'qrcode'
import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { formerCardsOf } from '../sandbox/features/cards'
import { residentsOf } from '../sandbox/features/residents'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
const DETAIL = '/pages/CloudCardSystem/CardDetail/CardDetail'
const project = createProjects().find(({ projectname }) => projectname === PROJECT)!
/** Residents who have bound their cards in an app. */
const [resident, otherResident] = residentsOf(project).filter(
  ({ cloud_card_source, card_status }) => cloud_card_source === 1 && !card_status,
)

/**
 * Passes a generated QR code to the album input, so no camera is needed. For
 * '00000000NOBODYS00000', the code contains 'NOBODYS0'.
 */
async function scan({ page }: App, id: string) {
  // The codes of older cards only contain eight characters of the id.
  const buffer = await QRCode.toBuffer(`https://card.example/?i=${id.slice(8, 16)}`)
  await page.getByRole('button', { name: '扫一扫' }).click()
  await page.getByLabel('相册').setInputFiles({ name: 'code.png', mimeType: 'image/png', buffer })
}

test('a card is found by phone number or by scanning, and unbound from its resident', async ({ app }) => {
  const { page, sandbox } = app
  const { id, phone, name, cloud_card_id } = resident
  const cards = page.getByRole('article')
  const queries = () => requestsTo(app, 'cloudcardlist')
  await app.enter(PROJECT)
  await app.open('/pages/CloudCardSystem/CloudCardSystem')
  await expect.poll(() => cards.count()).toBe(20)
  const search = page.getByLabel('手机号')
  // This number has eleven digits, so a check of the length alone wouldn't reject it.
  await search.fill('12012345678')
  await search.press('Enter')
  await app.toast('请输入正确的手机号')
  // The only query is the one that filled the list at the start. The rejected number must not be
  // sent.
  expect(queries()).toHaveLength(1)
  await search.fill(phone)
  await search.press('Enter')
  await expect.poll(() => cards.count()).toBe(1)
  // The total must follow the search. The whitespace after the 1 rules out totals such as 10.
  expect(await page.getByRole('listitem').filter({ hasText: '发卡总数量' }).innerText()).toMatch(/^1\s/)
  await cards.click()
  await page.waitForURL(url => url.hash.endsWith(`/CardDetail?cardId=${cloud_card_id}`))
  await page.goBack()

  await scan(app, '00000000NOBODYS00000')
  await app.toast('云卡不存在')
  // Here the scanned id is found, but its details are empty, which leads to a different message
  // than an unknown card. The next scan gets the stored details again.
  sandbox.next('cloudcarddetails', { data: {} })
  await scan(app, cloud_card_id)
  await app.toast('卡片不存在')
  await scan(app, cloud_card_id)
  // The code only had eight characters, but the address must contain the full id.
  await page.waitForURL(url => url.hash.endsWith(`/CardDetail?cardId=${cloud_card_id}`))
  await page.getByText(name).last().waitFor()

  await page.getByRole('button', { name: '解绑' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).dblclick()
  await app.toast('解绑成功~')
  await page.getByText('暂无相关数据').waitFor()
  // The double click must send a single request. It only names the resident, not the card.
  expect(requestsTo(app, 'unbindcloudcard')).toEqual([{ staff_id: id }])
})

test("a card can't be unbound from a resident who has a newer one", async ({ app }) => {
  const { page, sandbox } = app
  const { cloud_card_id } = otherResident
  const unbind = page.getByRole('button', { name: '解绑' })
  await app.enter(PROJECT)
  sandbox.next('cloudcarddetails', { data: { cloud_card_id, cloud_card_status: 2 } })
  // The resident has 8.5 in coupons, but the page of the replaced card must show 0.00.
  sandbox.next('queryuserinfobycardid', { data: { ...otherResident, cash_coupon_balance: 8.5 } })
  await app.open(`${DETAIL}?cardId=${cloud_card_id}`)
  await page.getByText('已补卡').waitFor()
  expect(await page.getByRole('listitem').filter({ hasText: '优惠券余额' }).innerText()).toMatch(/^0.00/)
  // `count` doesn't wait, so it only proves something after the status text has appeared.
  expect(await unbind.count()).toBe(0)

  // The card itself is still bound, but its resident now has card X. As the request only contains
  // the resident's id, unbinding from this page would affect the newer card.
  sandbox.next('queryuserinfobycardid', { data: { ...otherResident, cloud_card_id: 'X' } })
  await page.reload()
  await page.getByText('APP绑定').waitFor()
  expect(await unbind.count()).toBe(0)

  // The response is lost, so the page reloads. It shows that the card doesn't belong to anybody any more.
  await page.reload()
  // The sandbox carries out the unbinding but sends no response, so the app can only say that it
  // may be done.
  sandbox.next('unbindcloudcard', { drop: 'done' })
  await unbind.click()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await app.toast('操作可能已完成')
  await page.getByText('云卡不存在').waitFor()

  const { cloud_card_id: returnedCard } = formerCardsOf(project).find(({ status }) => status === 3)!
  await app.open(`${DETAIL}?cardId=${returnedCard}`)
  await page.getByText('已退卡').waitFor()
  // The label's parent also contains the value, which must be 无 for a returned card.
  expect(await page.getByText('卡片来源').locator('..').innerText()).toMatch(/无$/)
})
