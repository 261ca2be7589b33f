/*
 * Gives coupons to residents through the browser and counts the `giveOutCoupon` requests, since a
 * repeated request could hand out a second coupon. Residents and the coupon are picked from the
 * sandbox's data when the file loads. Held or dropped responses create the critical moments: an
 * app restart, a search for the next resident, and a dialog reopened too early. Each test releases
 * its held response once the app has reached that moment.
 */
import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { couponsOf } from '../sandbox/features/coupons'
import { residentsOf } from '../sandbox/features/residents'
import { holdResponse } from '../sandbox/faults'
import { requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
const project = createProjects().find(({ projectname }) => projectname === PROJECT)!
const coupon = couponsOf(project).find(({ name }) => name === '研究生迎新')!
/**
 * The page finds residents by phone number, so those without one can't be used here.
 */
const people = residentsOf(project).filter(({ phone }) => phone)
const canGetCoupon = ({ group_id }: (typeof people)[number]) =>
  coupon.staff_group.some(({ id }) => id === group_id)
/**
 * Three residents whose group is among the coupon's groups, and one whose group is not, for the
 * refusal at the end of the first test.
 */
const [first, second, third] = people.filter(canGetCoupon)
const outsider = people.find(resident => !canGetCoupon(resident))!

/**
 * Expects a resident to be selected already. The first button merely opens the dialog, and its
 * "确定" sends the request.
 */
async function give({ page }: App) {
  await page.getByRole('button', { name: '点击发放' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
}

test('a coupon is given to one resident after the other, and never twice because of a lost response', async ({
  app,
}) => {
  const { page, sandbox } = app
  const address = `/pages/CouponPandect/CouponGrant/CouponGrant?id=${coupon.id}`
  await app.enter(PROJECT)
  await app.open(address)
  // The one tap into the field before the first search. After that, `findResident` relies on the
  // app to restore the focus.
  await page.getByLabel('手机号').click()

  const waitForResident = (phone: string) =>
    page
      .getByRole('article')
      .filter({ hasText: `电话${phone}` })
      .waitFor()
  const findResident = async ({ phone }: { phone: string }) => {
    // The field gets the focus for the next resident.
    await expect
      .poll(() => page.getByLabel('手机号').evaluate(field => field === document.activeElement))
      .toBe(true)
    // The keys go to whatever has the focus, unlike with `fill`, so typing before the focus is
    // back would lose digits.
    await page.keyboard.type(phone)
    await page.keyboard.press('Enter')
    await waitForResident(phone)
  }

  const couponCard = page.getByRole('article').filter({ hasText: '剩余数量' })
  await findResident(first)
  await give(app)
  await couponCard.filter({ hasText: '已发放 1 人' }).getByText(first.phone).waitFor()
  await findResident(second)
  await give(app)
  await page.getByText('已发放 2 人').waitFor()
  await couponCard.getByText('198').waitFor()

  // The resident gets the coupon, but the app restarts before the response arrives. Meanwhile, their phone number
  // changes.
  await findResident(third)
  const delayedResponse = holdResponse()
  sandbox.next('giveOutCoupon', { until: delayedResponse.until })
  await give(app)
  // The restart must wait until the third request is on its way, or there would be no coupon with
  // an unknown outcome.
  await expect.poll(() => requestsTo(app, 'giveOutCoupon').length).toBe(3)
  await app.start(address)
  delayedResponse.release()
  // `Object.assign` changes the stored resident in place, so the sandbox finds them by the new
  // number. Their id stays the same, and by it the app has to recognize that this coupon may
  // already have been given.
  const storedResidents = residentsOf(app.project(PROJECT))
  const correctedResident = Object.assign(
    storedResidents.find(({ id }) => id === third.id)!,
    { phone: '16100000009' },
  )
  await page.getByLabel('手机号').click()
  await findResident(correctedResident)
  await give(app)
  const question = page.getByRole('dialog').filter({ hasText: `给${third.name}发放“研究生迎新”已于` })
  await question.getByRole('button', { name: '取消' }).click()
  await question.waitFor({ state: 'hidden' })
  // The server expects the ids as a JSON array in a string: the id `12` becomes `["12"]`.
  const requestFor = ({ id }: { id: string }) => ({
    cash_coupon_id: coupon.id,
    staff_id: JSON.stringify([id]),
    systemuser_id: expect.any(String),
  })
  // Still three requests: cancelling the question sent no fourth one.
  expect(requestsTo(app, 'giveOutCoupon')).toEqual([first, second, third].map(requestFor))

  // The resident gets a second coupon only if the operator confirms it. Two are the limit.
  const confirm = page.getByRole('dialog').getByRole('button', { name: '确定' })
  // Cancelling the question left the dialog beneath it open, so its "确定" raises the same question
  // again.
  await confirm.click()
  await question.getByRole('button', { name: '确定' }).click()
  // The count started anew with the restart, so the confirmed coupon is number 1 and not number 4.
  await page.getByText('已发放 1 人').waitFor()
  await findResident(correctedResident)
  await page
    .getByText(/研究生迎新 \d/)
    .first()
    .waitFor()
  await give(app)
  await app.toast('发放失败，超出限购数量！')
  // Two coupons had left 198. The third resident's two coupons make it 196, and the refused one
  // takes nothing from the stock.
  await couponCard.getByText('196').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()

  await page.getByLabel('手机号').fill(outsider.phone)
  await page.keyboard.press('Enter')
  await waitForResident(outsider.phone)
  // For a resident outside the coupon's groups, the message comes at this first tap, without a
  // confirmation.
  await page.getByRole('button', { name: '点击发放' }).click()
  await app.toast('此优惠劵无法用于')
})

test('a coupon counts as given if the response is lost while the operator searches for the next resident', async ({
  app,
}) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  await app.open(`/pages/CouponPandect/CouponGrant/CouponGrant?id=${coupon.id}`)
  // Also waits for the resident's recent coupons, so the search has finished before the test goes
  // on.
  const findResident = async ({ phone }: { phone: string }) => {
    await page.getByLabel('手机号').fill(phone)
    await page.keyboard.press('Enter')
    await page
      .getByRole('article')
      .filter({ hasText: `电话${phone}` })
      .getByText('近7天获券')
      .waitFor()
  }
  const delayedResponse = holdResponse()
  // The coupon is given, but its response gets lost, and not before `release` is called.
  sandbox.next('giveOutCoupon', { drop: 'done', until: delayedResponse.until })
  await findResident(first)
  await give(app)
  await expect.poll(() => requestsTo(app, 'giveOutCoupon')).toHaveLength(1)
  // Going back closes the dialog while the request is still open, which frees the page for the
  // next search.
  await page.goBack()
  await findResident(second)
  delayedResponse.release()
  await page.getByText('已发放 1 人').waitFor()
  await page.getByRole('definition').filter({ hasText: first.phone }).waitFor()
  // The late result belongs to the first resident and must not disturb the search for the second.
  expect(await page.getByLabel('手机号').inputValue()).toBe(second.phone)
  expect(requestsTo(app, 'giveOutCoupon').length).toBe(1)
})

test('searching for a resident leads to a list of the coupons that they can get', async ({ app }) => {
  const { page, sandbox } = app
  await app.enter(PROJECT)
  // Without an id in the address, the resident comes first and the coupon is chosen afterwards.
  await app.open('/pages/CouponPandect/CouponGrant/CouponGrant')
  await page.getByLabel('手机号').fill(first.phone)
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: '确定' }).click()
  const lastCoupon = page.getByRole('article').filter({ hasText: /剩余数量.*只剩一张/ })
  await lastCoupon.click()
  await page.getByRole('dialog').getByText(`${first.name} ${first.phone}`).waitFor()
  const delayedResponse = holdResponse()
  sandbox.next('giveOutCoupon', { until: delayedResponse.until })
  // The second click of the double click must not send another request. The count at the end of
  // the test would reveal a late one.
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).dblclick()
  await expect.poll(() => requestsTo(app, 'giveOutCoupon')).toHaveLength(1)
  // The operator opens the dialog again before the response arrives. It must close then, or the coupon would be given
  // twice.
  await page.goBack()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  // Opens the dialog by keyboard this time, so the card's button has to work without a tap.
  await lastCoupon.getByRole('button').press('Enter')
  await page.getByRole('dialog').waitFor()
  delayedResponse.release()
  await app.toast('发放成功~')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await lastCoupon.getByText('剩余数量：0').waitFor()
  await page.getByText(/只剩一张 \d/).waitFor()
  // No coupon is left, so the dialog doesn't open.
  await lastCoupon.click()
  // `count` doesn't wait, but the stock of 0 was already visible before the tap.
  expect(await page.getByRole('dialog').filter({ visible: true }).count()).toBe(0)
  expect(requestsTo(app, 'giveOutCoupon').length).toBe(1)
})
