/*
 * Covers the list of coupons that residents hold, with freezing and refunding, and the list of a
 * coupon's uses by month. The first test follows two coupons through rejected input and lost
 * responses until their status changes. The second serves prepared pages of records and holds one
 * response back, to see what the list shows in between.
 */
import { expect } from 'vitest'
import { writeEntry } from '../sandbox/features/books'
import { residentsOf } from '../sandbox/features/residents'
import { holdResponse } from '../sandbox/faults'
import { today } from '../src/utils/periods'
import { requestsTo, test } from './app'

test('freezing or refunding a coupon updates the list, and refunds are only sent once', async ({ app }) => {
  const { page, sandbox } = app
  const project = app.project('南山')
  // The resident needs a phone number, because the card of the sold coupon is found by it below.
  const resident = residentsOf(project).findLast(({ phone }) => phone)!
  // The sale has to be recorded before the page opens, so that its first request already includes
  // it.
  writeEntry({ project }, { kind: 'coupon', resident, money: 19.9, channel: 3 })
  await app.enter('南山')
  await app.open('/pages/CouponPandect/CouponAdmin/CouponAdmin')
  // Only today's coupons are listed at first, and the page says so.
  const { start, end } = today()
  await page.getByText(`${start} ~ ${end}`).waitFor()

  const dialog = page.getByRole('dialog')
  const confirm = () => dialog.getByRole('button', { name: '确定' }).click()
  const compensation = page.getByRole('article').filter({ hasText: '维修补偿券' })
  // The buttons for freezing and refunding act on the card that was tapped.
  await compensation.click()
  await page.getByRole('button', { name: '优惠劵冻结' }).click()
  await confirm()
  await app.toast('请输入备注')
  await dialog.getByLabel('备注').fill('本人 申请')
  await confirm()
  await app.toast('备注不能有空格')
  await dialog.getByLabel('备注').fill('本人申请')
  // If the response is lost, the remark stays in the form.
  sandbox.next('userCouponFreeze', { drop: true })
  await confirm()
  await app.toast('操作可能已完成')
  // The remark isn't typed again. If the form had lost it, this would ask for a remark instead of
  // freezing the coupon.
  await confirm()
  await compensation.getByText('已冻结').waitFor()

  const soldCoupon = page.getByRole('article').filter({ hasText: resident.phone })
  await soldCoupon.click()
  await page.getByRole('button', { name: '优惠劵退款' }).click()
  // The sale was recorded as 19.9, and the dialog shows it with two decimals.
  await dialog.getByText('19.90').waitFor()
  await dialog.getByLabel('备注').fill('重复购买')
  // The coupon is refunded, but the response is lost.
  sandbox.next('userCouponRefund', { drop: 'done' })
  await confirm()
  await app.toast('退款成功~')
  // The whole array is compared, so a repeated refund would fail here even though the page
  // reported success.
  expect(requestsTo(app, 'userCouponRefund')).toEqual([
    { id: expect.stringMatching(/^YHQ/), desc: '重复购买' },
  ])
  await soldCoupon.getByText('已退款').click()
  // Restricts the match to the details, so that the same words elsewhere, such as in the form,
  // don't count.
  await page.getByText('重复购买').and(page.locator('dd *')).waitFor()
  // A refunded coupon can be neither frozen nor refunded again, so both buttons must be gone.
  expect(await page.getByRole('button', { name: /^优惠劵/ }).count()).toBe(0)
})

test("the list of a coupon's uses contains all those of the selected month, and no others", async ({
  app,
}) => {
  const { page, sandbox } = app
  // Eleven records make one full page and one more. Only the last has the value -2.5, so finding
  // "2.5元" proves that the second page was loaded.
  const usageRecords = Array.from({ length: 11 }, (_, at) => ({
    consume_record_id: `2026${at}`,
    create_at: '2026-03-01 08:00:00',
    value: at < 10 ? '-1' : '-2.5',
    coupon_balance: 1,
    consume_type: 'dryer',
  }))
  await app.enter('南山')
  // The server returns ten uses at a time.
  sandbox.next('getUserCouponRecord', { data: { rows: usageRecords.slice(0, 10) } })
  sandbox.next('getUserCouponRecord', { data: { rows: usageRecords.slice(10) } })
  await app.open('/pages/CouponPandect/UseRecord/UseRecord?id=1')
  // Scrolling to the end of the list makes it request the next page.
  await page.getByRole('article').getByText('烘干').last().scrollIntoViewIfNeeded()
  await page.getByText('2.5元').waitFor()

  const delayedResponse = holdResponse()
  const year = String(new Date().getFullYear() - 1)
  // Here the rows are a string with an empty JSON array, not an array, and the page must still
  // treat them as no records.
  sandbox.next('getUserCouponRecord', { until: delayedResponse.until, data: { rows: '[]' } })
  await page.getByRole('group', { name: '选择月份' }).getByRole('button').click()
  const wheel = page.getByRole('dialog', { name: '选择月份' })
  await wheel.getByRole('button', { name: year }).click()
  await wheel.getByRole('button', { name: '确认' }).click()
  // The answer is still held back, so the old records must disappear as soon as another month is
  // chosen, not when its records arrive.
  await expect.poll(() => page.getByRole('article').count()).toBe(0)
  delayedResponse.release()
  await page.getByText('暂无使用记录').waitFor()
  expect(requestsTo(app, 'getUserCouponRecord').at(-1)).toMatchObject({
    id: '1',
    date: expect.stringContaining(year),
  })
})
