/*
 * Searches the list of missed bookings for a resident's phone number, then follows that resident
 * to the user details and to the page with only their bookings. The expected resident and count
 * are computed from sandbox data when the module loads.
 */
import { expect } from 'vitest'
import { createProjects } from '../sandbox/data'
import { missedBookingsOf } from '../sandbox/features/appointments'
import { requestsTo, test } from './app'

const PROJECT = '南山职业技术学院'
const missedBookings = missedBookingsOf(createProjects().find(({ projectname }) => projectname === PROJECT)!)
/**
 * Some residents may have no phone number, and the search needs one.
 */
const { resident } = missedBookings.find(({ resident }) => resident.phone)!

test('missed bookings are found by phone number, and link to their resident', async ({ app }) => {
  const { page } = app
  const cards = page.getByRole('article')
  const search = page.getByRole('searchbox')
  await app.enter(PROJECT)
  await app.open('/pages/NoShowRecord/NoShowRecord')
  await cards.first().waitFor()

  await search.fill('161a')
  await search.press('Enter')
  await app.toast('请输入正确的手机号')
  // Loading the list sends requests without a phone number, so only those with one are looked at.
  expect(requestsTo(app, 'appointmentlist').filter(({ phone }) => phone)).toEqual([])
  // Text in the search field also applies when the list is loaded through the filters.
  await search.fill(resident.phone)
  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('button', { name: '查询' }).click()
  await expect.poll(() => requestsTo(app, 'appointmentlist').at(-1)?.phone).toBe(resident.phone)
  // The request is recorded before its rows are shown, so this waits until the cards of other
  // residents are gone. Otherwise the time below could come from the wrong card.
  await expect.poll(() => cards.filter({ hasNotText: resident.phone }).count()).toBe(0)
  const [, time] = /失约时间\s*(.+)/.exec(await cards.first().innerText())!
  await cards.first().getByRole('button', { name: '用户详情' }).click()
  await page.getByRole('heading', { name: '用户详情' }).waitFor()
  await expect.poll(() => requestsTo(app, 'getUserWhiteListDetail')).toEqual([{ id: resident.id }])

  // This page gets the time in milliseconds, and must show the same text.
  const { length: count } = missedBookings.filter(each => each.resident === resident)
  await app.open(`/pages/NoShowRecord/NoShowRecordDetail/NoShowRecordDetail?staffId=${resident.id}`)
  await page.getByText(`共 ${count} 次`).waitFor()
  await cards.first().getByText(time).waitFor()
})
