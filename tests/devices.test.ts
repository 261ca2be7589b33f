/*
 * Drives the device list in a browser and compares what it shows with the requests that reach the
 * sandbox. Both tests start from `openList`, which ends when a card's text is visible, so the
 * unfiltered list is already the first recorded request. Later requests are checked by their
 * position, so the taps are followed by waits for their effect. A faulty reply is prepared before
 * the scroll that triggers its request.
 */
import { expect } from 'vitest'
import { requestsTo, test, type App } from './app'

async function openList(app: App, project = '东湖校区浴室') {
  await app.enter(project)
  await app.open('/pages/DeviceAdmin/DeviceAdmin')
  await app.page.getByText('最后活动时间').first().waitFor()
}

test('devices are filtered by type, state and number, but their totals only by type', async ({ app }) => {
  const { page } = app
  await openList(app)
  const totalsQueries = () => requestsTo(app, 'getDeviceStatistics')
  // The home page has sent the first request.
  await expect.poll(() => totalsQueries().length).toBe(2)

  await page.getByRole('button', { name: '解绑', exact: true }).click()
  await page.getByText('暂无设备').waitFor()
  await expect.poll(() => totalsQueries().length).toBe(3)
  await page.getByRole('button', { name: '洗衣', exact: true }).click()
  await page.getByRole('article').filter({ hasText: '洗衣' }).first().waitFor()
  await expect.poll(() => totalsQueries().length).toBe(4)
  await page.getByRole('tab', { name: '空闲' }).click()
  // Opening the page sends one list request, and each of the three taps adds one. The totals also
  // stand at 4, but there the home page counts and the tap on "空闲" doesn't.
  await expect.poll(() => requestsTo(app, 'getdevicelist').length).toBe(4)
  const [, unboundQuery, washerQuery, freeQuery] = requestsTo(app, 'getdevicelist')
  expect(unboundQuery).toMatchObject({ device_type: '62' })
  expect(unboundQuery).not.toHaveProperty('consume_type')
  expect(washerQuery).toMatchObject({ consume_type: '2' })
  expect(washerQuery).not.toHaveProperty('device_type')
  expect(freeQuery).toMatchObject({ consume_type: '2', consume_status: '1' })
  // This skips the totals for the home page and for the unfiltered list. The length of the array
  // is compared, too, so a request caused by "空闲" would be a third element and fail here.
  expect(totalsQueries().slice(2)).toMatchObject([
    { device_type: '62', status: '-1' },
    { consume_type: '2', status: '-1' },
  ])

  const number = page.getByRole('searchbox', { name: '设备编号' })
  // The page rejects this number without asking the server: the numbers compared at the end don't
  // contain it.
  await number.fill('1234567890')
  await number.press('Enter')
  await app.toast('请输入正确的设备号')
  await number.fill('7')
  await number.press('Enter')
  await page.getByText('暂无设备').waitFor()
  // Clearing the field shows all devices again immediately.
  await number.fill('')
  await page.getByRole('article').first().waitFor()
  expect(requestsTo(app, 'getdevicelist').map(({ device_addr }) => device_addr)).toEqual([
    '',
    '',
    '',
    '',
    '7',
    '',
  ])
})

test('a page that failed is loaded again, even if the operator has visited the usage ranking since', async ({
  app,
}) => {
  const { page, sandbox } = app
  await openList(app, '云溪书院')
  await page.getByRole('button', { name: '饮水', exact: true }).click()
  const cards = page.getByRole('article')
  await cards.filter({ hasText: '饮水' }).first().waitFor()
  await cards.filter({ hasNotText: '饮水' }).first().waitFor({ state: 'hidden' })
  // Wait for the total of this type. Until it is loaded, the page shows that of all devices.
  await expect.poll(() => page.locator('.panel.faded').count()).toBe(0)
  // `match` returns an array, and `Number` converts one with a single element: "设备总数45" gives
  // ["45"], then 45.
  const total = Number((await page.getByText(/设备总数\d/).textContent())!.match(/\d+/))
  const scrollToEnd = () => page.locator('.paged-list').evaluate(list => list.scrollTo(0, list.scrollHeight))

  sandbox.next('getdevicelist', { error: 'server_error' })
  await scrollToEnd()
  await page.getByText('加载失败，点击重试').click()
  await expect.poll(() => cards.count()).toBe(20)
  await page.getByRole('button', { name: '设备用量' }).click()
  await page.getByRole('heading', { name: '设备用量' }).waitFor()
  await page.goBack()
  // Each round must add a card, or the poll fails. So a list that stops before the total ends the
  // test instead of looping forever.
  while ((await cards.count()) < total) {
    const before = await cards.count()
    await scrollToEnd()
    await expect.poll(() => cards.count()).toBeGreaterThan(before)
  }
  await page.getByText('没有更多数据了').waitFor()
  await page.getByRole('button', { name: '回到顶部' }).click()
  // The position is relative to the window. As long as the first card is scrolled out above the
  // upper edge, it is negative.
  await expect.poll(() => cards.first().evaluate(card => card.getBoundingClientRect().top)).toBeGreaterThan(0)
})
