/*
 * Checks the lists of order and refund records in a browser against totals computed from the
 * sandbox's own books. The tests open a list, compare the figures that parts reads from the top
 * page with sums over entriesOf, and use requestsTo to see which queries were sent. The orders are
 * picked once from a separate createProjects() call, while refunds are made in app.project, the
 * data behind the running app. The last two tests share openInEvening, which moves the clock
 * across midnight.
 */
import { expect } from 'vitest'
import { createProjects, operatorOf, phones, userId } from '../sandbox/data'
import { entriesOf } from '../sandbox/features/books'
import { refundOrder } from '../sandbox/features/orders'
import { daysAgo, exactYuan, sumMoney } from '../sandbox/seed'
import type { Endpoint } from '../src/api/paths'
import { nextEvening, requestsTo, test, type App } from './app'

const PROJECT = '南山职业技术学院'
const project = createProjects().find(({ projectname }) => projectname === PROJECT)!
/**
 * Both ends count as whole days, so period(1) is today from 00:00:00 to 23:59:59, and period(7)
 * starts at midnight six days ago. The dates are worked out on each call, so the result changes
 * once the clock has passed midnight.
 */
const period = (days: number) => ({
  start: `${daysAgo(days - 1).slice(0, 10)} 00:00:00`,
  end: `${daysAgo(0).slice(0, 10)} 23:59:59`,
})
/**
 * The range from 6 to 2 days ago lies inside period(7), so the first test finds its order in the
 * list. An amount above 1 leaves room for the partial refund of 0.55 on the second order.
 */
const [order, otherOrder] = [...entriesOf(project, 'order', { start: daysAgo(6), end: daysAgo(2) })].filter(
  ({ status, money, channel, device }) =>
    status === 'finished' && money > 1 && !channel && !device.device_type,
)

/**
 * Locators are evaluated at each use, so after a page is opened or closed, the same parts refer to
 * the page that is then on top.
 */
const parts = ({ page }: App) => {
  const top = page.locator('.open-page').last()
  return {
    top,
    cards: top.getByRole('article'),
    /** The totals on the page, without those of the previous query. */
    figures: async () =>
      (await top.locator('.figure:not(.faded) strong:not(:empty)').allInnerTexts()).map(Number),
  }
}

test('a device links to its orders of the last 7 days, and each of them to its details', async ({ app }) => {
  const { page } = app
  const { top, cards, figures } = parts(app)
  const { device_id } = order.device
  await app.enter(PROJECT)
  await app.open(`/pages/DeviceAdmin/DeviceAdminDetail/DeviceAdminDetail?id=${device_id}`)
  await top.getByRole('button', { name: '消费记录' }).click()
  const deviceOrders = [...entriesOf(project, 'order', { ...period(7), devices: [order.device] })]
  await expect.poll(figures).toEqual([sumMoney(deviceOrders, ({ money }) => money), deviceOrders.length])
  expect(requestsTo(app, 'getstaffconsumerecord')).toEqual([
    { device_id: `${device_id}`, ...period(7), page_index: '1', page_size: '20' },
  ])

  await cards.filter({ hasText: order.create_at }).click()
  await top.getByText(`订单号：${order.id}`).waitFor()
  await page.goBack()
  await cards.filter({ hasText: order.create_at }).waitFor()

  // Without a device or a resident in the address, the page must not list all orders.
  await app.open('/pages/ConsumPandect/ConsumRecord/ConsumRecord')
  await top.getByText('暂无相关数据').waitFor()
  // The count covers the whole test: neither going back to the list nor opening it without a
  // filter may send a second query.
  expect(requestsTo(app, 'getstaffconsumerecord')).toHaveLength(1)
})

test('refunds can be filtered, and a new one is listed when the operator comes back', async ({ app }) => {
  const { page } = app
  const { top, cards, figures } = parts(app)
  const currentProject = app.project(PROJECT)
  const accountant = operatorOf(phones.accountant)
  // The refund has to exist before the entries are read in the next line, because refunds is a
  // copy that serves as the expected list from here on.
  refundOrder({ project: currentProject, operator: accountant }, otherOrder, 0.55, 9, '门没锁上')
  const refunds = [...entriesOf(currentProject, 'refund', period(30))]
  const totalsOf = (entries: typeof refunds) => [sumMoney(entries, ({ money }) => money), entries.length]
  await app.enter(PROJECT, accountant.phone)
  await app.open('/pages/RefundRecord/RefundRecord')
  await expect.poll(figures).toEqual(totalsOf(refunds))

  const { phone } = refunds[0].resident
  const search = top.getByRole('searchbox')
  await search.fill(` +86 ${phone} `)
  await search.press('Enter')
  await expect.poll(figures).toEqual(totalsOf(refunds.filter(({ resident }) => resident.phone === phone)))
  await top.getByRole('button', { name: '清除' }).click()

  // The filters only apply after a tap on "查询".
  await top.getByRole('button', { name: '筛选' }).click()
  const sheet = page.getByRole('dialog', { name: '筛选' })
  for (const [title, name] of [
    ['经办人', accountant.name],
    ['退款方式', '优惠券'],
  ]) {
    await sheet.getByRole('group', { name: title }).getByRole('button').click()
    await page.getByRole('dialog', { name: title }).getByText(name).click()
  }
  await expect.poll(figures).toEqual(totalsOf(refunds))
  await sheet.getByRole('button', { name: '查询' }).click()
  await expect.poll(figures).toEqual([0.55, 1])
  await cards.getByText('门没锁上').waitFor()
  expect(requestsTo(app, 'listconsumerefunddetail').at(-1)).toEqual({
    ...period(30),
    phone: '',
    status: 'refund',
    create_by: userId(accountant.phone, currentProject),
    user_name: '',
    refund_type: 'coupon',
    page_index: '1',
    page_size: '10',
  })

  await app.open(`/pages/ConsumPandect/ConsumPandectDetail/ConsumPandectDetail?id=${order.id}`)
  await top.getByRole('button', { name: '消费退款' }).click()
  const dialog = page.getByRole('dialog', { name: '消费退款' })
  await dialog.getByText('退单').click()
  // The amount isn't touched, so the whole order.money is refunded, as a coupon and by the same
  // operator. That keeps the new refund within the active filters.
  await page.getByRole('dialog', { name: '退款方式' }).getByText('退券').click()
  await dialog.getByLabel('备注').fill('水一直是冷的')
  await dialog.getByRole('button', { name: '确认' }).click()
  await top.getByText('已退单').waitFor()
  await page.goBack()
  await cards.first().getByText('水一直是冷的').waitFor()
  // The sum goes through exactYuan since adding binary fractions can leave a tiny error, as in 0.1
  // + 0.2 = 0.30000000000000004.
  expect(await figures()).toEqual([exactYuan(0.55 + order.money), 2])
})

/** Opens a list in the evening. */
async function openInEvening(app: App, path: string, key: Endpoint) {
  const evening = nextEvening()
  await app.takeClock()
  await app.setTime(evening)
  await app.enter(PROJECT)
  await app.open(path)
  return {
    /** Turns the clocks to the next morning, before the sign-in expires. */
    skipNight: () => app.setTime(evening + 10 * 3600_000),
    /** The periods for which a first page was requested. */
    periods: () =>
      requestsTo(app, key).flatMap(({ page_index, start, end }) =>
        page_index === '1' ? { start, end } : [],
      ),
  }
}

test('the default period of a list that was opened last night is extended to today', async ({ app }) => {
  const { page } = app
  const list = '/pages/RefundRecord/RefundRecord'
  const { skipNight, periods } = await openInEvening(app, list, 'listconsumerefunddetail')
  // This has to be stored before the night is skipped, as period(30) gives dates one day later
  // afterwards.
  const previousPeriod = period(30)
  await expect.poll(periods).toEqual([previousPeriod])

  await skipNight()
  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByRole('group', { name: '结束时间' }).getByText(period(1).end).waitFor()
  await expect.poll(periods).toEqual([previousPeriod, period(30)])
})

test('after midnight, "昨天" is the day that has ended, also when the list reloads', async ({ app }) => {
  const { page } = app
  const list = '/pages/ConsumPandect/ConsumPandect'
  const { skipNight, periods } = await openInEvening(app, list, 'getstaffconsumerecord')
  // Taken in the evening, period(1) is that same day. After midnight it is the day that "昨天" must
  // stand for, so all three queries carry the same dates.
  const yesterday = period(1)
  await expect.poll(periods).toEqual([yesterday])
  await skipNight()
  await page.getByRole('button', { name: '昨天' }).click()
  await expect.poll(periods).toEqual([yesterday, yesterday])
  // This filter reloads the list.
  await page.getByRole('button', { name: '全部', exact: true }).click()
  await expect.poll(periods).toEqual([yesterday, yesterday, yesterday])
})
