/*
 * Checks the page for gifts: handing one out by scanning a coupon, creating one and editing one.
 * Codes are drawn as QR pictures and uploaded through the album field, so no camera is needed.
 * Lost and late responses are prepared in the sandbox before the tap that causes the request. The
 * tests then count the requests, because a gift that is handed out or created twice would look
 * like a success on the screen.
 */
import QRCode from 'qrcode'
import { expect } from 'vitest'
import { holdResponse } from '../sandbox/faults'
import { giftOf } from '../sandbox/features/gift-goods'
import { heldOf } from '../sandbox/features/held-coupons'
import { daysAgo } from '../sandbox/seed'
import { requestsTo, test } from './app'

test('the gift of a coupon is only handed out once, even if a response is lost', async ({ app }) => {
  const { page, sandbox } = app
  const project = app.project('南山')
  // A negative number of days lies in the future, so the range runs from yesterday to tomorrow and
  // includes today.
  const heldCoupons = heldOf(project, { start: daysAgo(1), end: daysAgo(-1) })
  const idOf = (name: string) =>
    heldCoupons.find(({ cash_coupon_name }) => cash_coupon_name.includes(name))!.id
  const id = idOf('累计消费')
  await app.takeClock()
  await app.enter('南山')
  await app.open('/pages/CouponPandect/ComplimentAdmin/ComplimentAdmin')

  const scan = async (text: string) => {
    await page.getByRole('button', { name: '发放赠品' }).click()
    const picture = { name: 'code.png', mimeType: 'image/png', buffer: await QRCode.toBuffer(text) }
    await page.getByLabel('相册').setInputFiles(picture)
  }
  // The operator scans the next coupon before the first one has loaded. The late response must be ignored.
  const delayedResponse = holdResponse()
  sandbox.next('getUserCouponDetail', { until: delayedResponse.until })
  await scan(id)
  // The second scan has to wait until the first request is out. Otherwise the held response could
  // go to the second coupon.
  await expect.poll(() => requestsTo(app, 'getUserCouponDetail').length).toBe(1)
  await scan(idOf('七合一'))
  await app.toast('赠品已领取')
  // The URL contains the coupon's id, which tells this response from that of the second scan.
  // Waiting starts before the release, so that it can't be missed.
  const lateResponse = page.waitForResponse(response => response.url().includes(id))
  delayedResponse.release()
  await lateResponse
  await scan(idOf('漏水'))
  await app.toast('该现金券无赠品,请检查')

  const gift = page.getByRole('article').filter({ hasText: '沐浴露' })
  // Without exact, "80" would also be found inside a number such as 180.
  await gift.getByText('80', { exact: true }).waitFor()
  const give = async () => {
    await scan(id)
    // The gift's name only appears once the coupon has loaded, so the confirmation can't come too
    // early.
    await page.getByRole('dialog').getByText('沐浴露250ml').waitFor()
    await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  }
  // First, the connection is lost before the gift is handed out. Then it is handed out, but the response is lost.
  sandbox.next('receivegiftgoods', { drop: true })
  // With the list unavailable too, the app can't use it to find out whether the gift was handed
  // out.
  sandbox.next('getGiftGoodsList', { drop: true })
  await give()
  await app.waitUntilNotFound()
  sandbox.next('receivegiftgoods', { drop: 'done' })
  await give()
  // The response never arrived, so the app must have learned of the success in another way. The
  // count rises from 80 to 81, not to 82.
  await app.toast('发放成功~')
  await gift.getByText('81', { exact: true }).waitFor()
  await scan(id)
  await app.toast(`赠品已领取 ${daysAgo(0).slice(0, 10)}`)
  // One request for each of the two confirmations. The app hasn't repeated any by itself, and the
  // last scan sent none.
  expect(requestsTo(app, 'receivegiftgoods')).toHaveLength(2)
})

test('a gift is only created once despite a lost response, and its number can be empty', async ({ app }) => {
  const { page, sandbox } = app
  const dialog = page.getByRole('dialog')
  const confirm = () => dialog.getByRole('button', { name: '确定' }).click()
  await app.enter('南山')
  await app.open('/pages/CouponPandect/ComplimentAdmin/ComplimentAdmin')
  await page.getByRole('button', { name: '新增' }).click()
  await dialog.getByLabel('赠品名称').fill('雨伞')
  // Only the name is filled in, so the form must refuse before it sends anything.
  await confirm()
  await app.toast('请至少选择一种使用范围')
  await dialog.getByRole('button', { name: '洗浴' }).click()
  sandbox.next('addGiftGoods', { drop: 'done' })
  await confirm()
  await page.getByRole('article').filter({ hasText: '雨伞' }).getByText('未锁定').waitFor()
  // The empty number is sent as 0. The comparison also covers the length of the array, so a second
  // request would fail it.
  expect(requestsTo(app, 'addGiftGoods')).toMatchObject([{ gift_goods: { total_count: 0, type: 1 } }])
})

test("if a gift's number has changed meanwhile, the operator sees that before saving, and nothing is undone", async ({
  app,
}) => {
  const { page } = app
  const dialog = page.getByRole('dialog')
  const count = dialog.getByLabel('赠品数量')
  const confirm = dialog.getByRole('button', { name: '确定' })
  await app.enter('南山')
  await app.open('/pages/CouponPandect/ComplimentAdmin/ComplimentAdmin')
  const card = page.getByRole('article').filter({ hasText: '视频会员月卡' })
  await card.getByRole('button', { name: '编辑' }).click()
  await dialog.getByLabel('赠品名称').fill('会员月卡')
  // Meanwhile, a coupon with this gift became available, and a resident has collected one.
  const gift = giftOf(app.project('南山'), 3)!
  // This changes the sandbox's own object while the form is still showing the old values.
  Object.assign(gift, { locking: 1, total_count: 99 })
  await count.fill('150')
  await confirm.click()
  await app.toast('锁定状态、赠品数量刚被修改')
  // The typed 150 was based on an outdated number, so the form replaces it with the current 99.
  // Saving 150 would have undone the collection by the resident.
  await expect.poll(() => count.inputValue()).toBe('99')
  expect(await dialog.getByRole('textbox').count()).toBe(1)
  await count.fill('149')
  await confirm.click()
  await app.toast('编辑成功~')
  // The sandbox saves into the same object, so it shows the result: the number went from 99 to
  // 149, and the name typed before the conflict was dropped.
  expect(gift).toMatchObject({ name: '视频会员月卡', total_count: 149 })
})
