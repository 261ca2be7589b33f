/*
 * Drives the resident list in a browser against a sandbox server, and compares what the page shows
 * with both the generated residents and the recorded requests. Each test opens the list through
 * one helper, which returns locators and a function that reads the list requests sent so far. The
 * number and content of those requests prove that rejected input sends nothing, and which filters
 * are combined. Failures have to be queued in the sandbox before the action that sends the
 * request.
 */
import { expect } from 'vitest'
import { createProjects, isLarge, phones } from '../sandbox/data'
import { residentsOf } from '../sandbox/features/residents'
import { requestsTo, test, type App } from './app'

/**
 * The expected residents come from this separately created project, so they only match the page as
 * long as createProjects() generates the same data each time.
 */
const campus = createProjects().find(isLarge)!

async function openList(app: App, phone?: string) {
  await app.enter(campus.projectname, phone)
  await app.open('/pages/UserAdmin/UserAdmin')
  const { page } = app
  return {
    cards: page.getByRole('article'),
    search: page.getByLabel('手机号'),
    filterButton: page.getByRole('button', { name: '筛选' }),
    sheet: page.getByRole('dialog', { name: '筛选' }),
    // A function, because a plain value would only hold the requests sent before the list was
    // opened.
    queries: () => requestsTo(app, 'getUserWhiteList'),
  }
}

test('a resident is found by phone number, by room, and by a part of the name', async ({ app }) => {
  const { page } = app
  const { cards, search, filterButton, sheet, queries } = await openList(app)
  const { id, phone, name, place } = residentsOf(campus).findLast(({ status }) => !status)!
  const { building, floor, room } = place!
  const residentCard = cards.filter({ hasText: phone })
  await cards.first().waitFor()

  await search.fill('王雪')
  await search.press('Enter')
  await app.toast('请输入正确的手机号，按姓名查找请用筛选')
  // The one request is from opening the list, so the invalid text has sent nothing.
  expect(queries()).toHaveLength(1)
  // The invalid text doesn't block other searches, and disappears with the next one.
  await filterButton.click()
  await sheet.getByRole('textbox').first().fill(name)
  await sheet.getByRole('button', { name: '查询' }).click()
  await residentCard.waitFor()
  // The filter form and the phone field replace each other: searching by name sends an empty phone
  // and clears the field.
  expect(queries().at(-1)).toMatchObject({ name, phone: '' })
  expect(await search.inputValue()).toBe('')
  await filterButton.click()
  await sheet.getByRole('button', { name: '重置' }).click()
  await sheet.getByRole('button', { name: '查询' }).click()
  await search.fill(phone)
  await search.press('Enter')
  await expect.poll(() => cards.count()).toBe(1)
  await residentCard.waitFor()
  await page.getByRole('button', { name: '清除' }).click()
  await expect.poll(() => cards.count()).toBeGreaterThan(5)

  await page.getByRole('button', { name: '楼栋' }).click()
  const wheel = page.getByRole('dialog', { name: '选择楼栋' })
  // The exact match keeps a short name from also matching a longer one that contains it.
  for (const text of [building.name, floor.name, room.name])
    await wheel.getByText(text, { exact: true }).click()
  await wheel.getByRole('button', { name: '确认' }).click()
  await residentCard.waitFor()
  // Rooms are compared as objects, not by name, since equal room names could occur on other
  // floors.
  const roommates = residentsOf(campus).filter(({ place, status }) => place!.room === room && !status)
  expect(await cards.count()).toBe(roommates.length)

  // The room that was selected outside of the filters still applies.
  await filterButton.click()
  // Drops the first character, so '王雪' would be searched as '雪'.
  await sheet.getByLabel('姓名').fill(name.slice(1))
  await sheet.getByRole('button', { name: '查询' }).click()
  await expect.poll(() => queries().at(-1)).toMatchObject({ name: name.slice(1), room_id: room.id })
  await residentCard.getByRole('button', { name }).click()
  await page.waitForURL(url => url.hash.endsWith(`/UserDetail?userId=${id}`))
})

test('all filters are sent together, and "重置" restores the initial list', async ({ app }) => {
  const { page } = app
  const { cards, filterButton, sheet, queries } = await openList(app, phones.maintainer)
  const field = (title: string) => sheet.getByRole('group', { name: title }).getByRole('button')
  const choose = async (title: string, name: string) => {
    await field(title).click()
    await page.getByRole('dialog', { name: title }).getByRole('button', { name, exact: true }).click()
  }
  const query = sheet.getByRole('button', { name: '查询' })
  await cards.first().waitFor()
  await filterButton.click()
  // Opening the form must not request the groups yet.
  expect(requestsTo(app, 'listgroup')).toEqual([])
  await choose('用户分组', '研究生')
  await choose('账户状态', '冻结')
  await choose('支卡通签约状态', '未签约')
  // The third character is a full-width zero, and there is a space. Both are normalized, so
  // '0C000001' is expected in the request.
  await sheet.getByLabel('云卡编号').fill('0C０0 0001')

  // If the operator selects one end of the period, the form also shows the other one, which is sent with it.
  const today = new Date().toLocaleDateString('sv')
  // The Swedish locale writes dates as YYYY-MM-DD, so '2026-03-02' gives '2025'.
  const lastYear = String(Number(today.slice(0, 4)) - 1)
  const pickLastYear = async (title: string) => {
    await field(title).click()
    const wheel = page.getByRole('dialog', { name: title })
    await wheel.getByText(lastYear).click()
    await wheel.getByRole('button', { name: '确认' }).click()
  }
  // Only the end is moved to last year. The start is filled in with today, which makes the period
  // invalid until the start is moved, too.
  await pickLastYear('注册结束时间')
  expect(await field('注册开始时间').innerText()).toBe(`${today} 00:00:00`)
  await query.click()
  await app.toast('结束时间不能早于开始时间~')
  await pickLastYear('注册开始时间')
  await sheet.getByLabel('姓名').fill('null')
  await query.click()
  await app.toast('请输入正确的姓名~')
  // Neither the reversed period nor the name 'null' may cause a request.
  expect(queries()).toHaveLength(1)
  await sheet.getByLabel('姓名').fill('')
  await query.click()
  await expect.poll(queries).toHaveLength(2)
  // Starting from the first request proves that nothing else has changed. The listed fields come
  // after the spread and replace its values.
  expect(queries()[1]).toEqual({
    ...queries()[0],
    cloud_card_id: '0C000001',
    group_id: expect.stringMatching(/./),
    status: '1',
    zcard_status: '0',
    start_time: expect.stringMatching(`^${lastYear}.* 00:00:00$`),
    end_time: expect.stringMatching(`^${lastYear}.* 23:59:59$`),
  })

  await filterButton.click()
  await sheet.getByRole('button', { name: '重置' }).click()
  await query.click()
  await expect.poll(queries).toHaveLength(3)
  expect(queries()[2]).toEqual(queries()[0])
})

test('residents can be searched without permission for groups, and after a failed load', async ({ app }) => {
  const { page, sandbox } = app
  // Must be queued before the list is opened, because opening it sends the request that should
  // fail.
  sandbox.next('getUserWhiteList', { status: 502, body: '<html>' })
  const { cards, search, filterButton, sheet } = await openList(app, phones.accountant)
  await app.toast('服务器开小差了!')
  // The totals couldn't be loaded. They must not be shown as 0.
  expect(await page.getByRole('listitem').filter({ hasText: '用户总数' }).innerText()).toMatch(/^-/)
  await page.getByRole('button', { name: '重新加载' }).click()
  await cards.first().waitFor()
  expect(requestsTo(app, 'listgroup')).toEqual([])
  await search.fill('00000000')
  await search.press('Enter')
  await page.getByRole('paragraph').filter({ hasText: '暂无数据' }).waitFor()

  await filterButton.click()
  // This operator doesn't get the field at all, while the maintainer could filter by it.
  expect(await sheet.getByText('支卡通').count()).toBe(0)
  await sheet.getByRole('group', { name: '用户分组' }).getByRole('button').click()
  await app.toast('权限不足')
})
