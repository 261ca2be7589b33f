/*
 * Drives the consumption page in a browser and checks both what it displays and the
 * `getstaffconsumerecord` requests it sends. The expected order, resident and device are picked
 * from the sandbox's project data when the file loads, so that data has to match what the app
 * serves. The tests follow how the search bar, tabs and filter sheet share their values, and which
 * action turns a typed value into a request.
 */
import { expect } from 'vitest'
import { createProjects, isLarge, phones } from '../sandbox/data'
import { entriesOf, newestFirst } from '../sandbox/features/books'
import { periodOf } from '../src/utils/periods'
import { requestsTo, test, type App } from './app'

const PAGE = '/pages/ConsumPandect/ConsumPandect'
/**
 * A large project is needed because the first test expects more than 20,000 orders within seven
 * days.
 */
const project = createProjects().find(isLarge)!
const PROJECT = project.projectname

/**
 * The order newest first matters twice: `findIndex` below then yields a resident's newest order,
 * and that order is the first card once the list is narrowed to their phone number. The amount
 * above 0.5 leaves room for the refund of 0.5.
 */
const yesterday = newestFirst(entriesOf(project, 'order', periodOf(1)))
/** A finished order that was paid from the balance, and is the newest one of its resident. */
const order = yesterday.find(
  ({ status, money, channel, resident }, at) =>
    status === 'finished' &&
    money > 0.5 &&
    !channel &&
    resident.phone &&
    yesterday.findIndex(other => other.resident === resident) === at,
)!
const { resident, device } = order

function parts({ page }: App) {
  // Locators are resolved at each use, so this one follows the navigation: it means the order's
  // details while they are open, and the list again after going back. `cards` and `figure` build
  // on it and move along.
  const top = page.locator('.open-page').last()
  const sheet = page.getByRole('dialog', { name: '筛选' })
  return {
    top,
    sheet,
    search: top.getByRole('search').getByLabel('手机号'),
    cards: top.locator('.block .alarm-item'),
    filterButton: page.getByRole('button', { name: '筛选' }),
    applyFilters: () => sheet.getByRole('button', { name: '查询' }).click(),
    /** Waits until the list has reloaded, because its previous totals stay visible until then. */
    figure: (label: string) =>
      top.getByRole('listitem').filter({ hasText: label }).locator('.figure:not(.faded) strong').innerText(),
  }
}
/**
 * Holds all such requests so far. They are sent some time after a tap, so the tests poll for the
 * last one.
 */
const queries = (app: App) => requestsTo(app, 'getstaffconsumerecord')

test('an order is found among thousands, refunded, and shown as refunded in the list', async ({ app }) => {
  const { page } = app
  const { top, sheet, search, cards, filterButton, applyFilters, figure } = parts(app)
  await app.enter(PROJECT)
  await app.open(`${PAGE}?day_tabs=2`)
  await expect.poll(async () => Number(await figure('订单数量'))).toBeGreaterThan(20_000)

  // Text in the search field applies when the list loads again for another reason, too.
  await search.fill(resident.phone)
  await top.getByRole('button', { name: '昨天' }).click()
  const card = cards.first()
  // Cards of the previous list may still be there after the tap on "昨天". The order's time shows
  // that the new list has arrived, before the total is read and the card is tapped.
  await card.getByText(order.create_at).waitFor()
  const refunds = Number(await figure('退款总数'))
  await card.click()
  await top.getByText(`订单号：${order.id}`).waitFor()
  await top.getByRole('button', { name: '消费退款' }).click()
  const dialog = page.getByRole('dialog', { name: '消费退款' })
  await dialog.getByLabel('退款金额').fill('0.5')
  await dialog.getByLabel('备注').fill('没有热水')
  await dialog.getByRole('button', { name: '确认' }).click()
  await top.getByText('已退单').waitFor()
  // Nothing reloads the list by hand from here on. The card and the total have to show the refund
  // on return.
  await page.goBack()
  await card.getByText('已退款').waitFor()
  expect(Number(await figure('退款总数'))).toBe(refunds + 1)

  // The search bar and the filters show the same phone number. Changes in the filters only apply after a tap on "查询".
  await filterButton.click()
  expect(await sheet.getByLabel('手机号').inputValue()).toBe(resident.phone)
  await sheet.getByLabel('手机号').fill('')
  // The spaces must be gone in the request: `deviceQuery` below expects the bare number.
  await sheet.getByLabel('设备号').fill(` ${device.device_id} `)
  // This second tap closes the sheet without applying it. The tab's request must therefore still
  // carry the old phone number and no device, while the typed values wait in the sheet until it is
  // reopened and "查询" is tapped.
  await filterButton.click()
  await top.getByRole('tab', { name: '已退款' }).click()
  await expect
    .poll(() => queries(app).at(-1))
    .toMatchObject({ status: '4', phone: resident.phone, device_id: '' })
  await filterButton.click()
  await applyFilters()
  const deviceQuery = { status: '4', phone: '', device_id: `${device.device_id}` }
  await expect.poll(() => queries(app).at(-1)).toMatchObject(deviceQuery)
  // Clearing the phone number in the filters has to clear the search bar, too, or the next request
  // would bring it back.
  expect(await search.inputValue()).toBe('')
  await card.getByText(order.create_at).waitFor()

  // The phone number is typed but not submitted, so it has to reach the request by way of the
  // sheet.
  await search.fill(resident.phone)
  await filterButton.click()
  await sheet.getByLabel('订单号').fill(order.id)
  await sheet.getByLabel('最高消费金额').fill('99')
  await applyFilters()
  await expect
    .poll(() => queries(app).at(-1))
    .toMatchObject({ phone: resident.phone, order_id: order.id, max_consume_money: '99' })
  await expect.poll(() => cards.count()).toBe(1)
})

test('device type and group are reset in the filters if they no longer fit together', async ({ app }) => {
  const { page } = app
  const { top, sheet, filterButton, applyFilters } = parts(app)
  const row = (title: string) => sheet.getByRole('group', { name: title }).getByRole('button')
  // Picks an option in two steps: the row's button opens a dialog with the same title as the row.
  // Names match by substring unless `exact` is set, so a longer option containing the name would
  // match as well.
  const choose = async (title: string, name: string) => {
    await row(title).click()
    await page.getByRole('dialog', { name: title }).getByRole('button', { name, exact: true }).click()
  }
  await app.enter('东湖校区浴室')
  await app.open(PAGE)
  await filterButton.click()
  // Groups belong to a device type, so without one the tap yields a message and no choice.
  await row('设备分组').click()
  await app.toast('请先选择设备类型')
  await choose('设备类型', '洗衣机')
  await choose('设备分组', '大容量洗衣')
  await applyFilters()
  await expect.poll(() => queries(app).at(-1)).toMatchObject({ device_type: '3', device_group_id: '1007' })

  await filterButton.click()
  // The group chosen for washing machines doesn't fit the new type and falls back to "全部", sent as
  // `-1`. The type `0` is a real value and must not be taken for "all".
  await choose('设备类型', '水控机')
  expect(await row('设备分组').innerText()).toBe('全部')
  await applyFilters()
  await expect.poll(() => queries(app).at(-1)).toMatchObject({ device_type: '0', device_group_id: '-1' })

  await top.getByRole('button', { name: '洗衣', exact: true }).click()
  const laundryQuery = { consume_type: 'laundry', device_type: '-1', device_group_id: '-1' }
  await expect.poll(() => queries(app).at(-1)).toMatchObject(laundryQuery)
  await filterButton.click()
  await row('设备类型').click()
  const types = page.getByRole('dialog', { name: '设备类型' }).getByRole('button')
  // Polling for options that must exist ensures the dialog is filled. Otherwise the check below
  // that an option is absent could pass on an empty list.
  await expect.poll(() => types.allInnerTexts()).toEqual(expect.arrayContaining(['全部', '洗衣机']))
  expect(await types.allInnerTexts()).not.toContain('水控机')

  // A device type that was selected, but not searched for, is reset as well.
  await types.getByText('洗衣机').click()
  await filterButton.click()
  await top.getByRole('button', { name: '洗浴', exact: true }).click()
  await filterButton.click()
  // The tap on "洗浴" may already have sent a request with type `-1`. The name makes the request
  // from the sheet distinguishable from it.
  await sheet.getByLabel('姓名').fill('李')
  await applyFilters()
  await expect.poll(() => queries(app).at(-1)).toMatchObject({ staff_name: '李', device_type: '-1' })
})

test("a device's orders of the last 7 days are listed, with totals only if permitted", async ({ app }) => {
  const { top, sheet, cards, filterButton } = parts(app)
  await app.enter(PROJECT, phones.inspector)
  await app.open(`${PAGE}?device_id=${device.device_id}&day_tabs=2`)
  await top.getByText('(不含今天)').waitFor()
  await cards.first().waitFor()
  expect(await top.getByRole('button', { name: '近7天' }).getAttribute('aria-pressed')).toBe('true')
  // An array has to match in length, too, so this also proves that the page loaded once, with the
  // device and the period from its address already in the first request.
  expect(queries(app)).toMatchObject([{ ...periodOf(2), device_id: `${device.device_id}`, page_size: '10' }])
  // `count` doesn't wait, so this has to come after the first card has appeared.
  expect(await top.getByText('总消费金额').count()).toBe(0)
  await filterButton.click()
  expect(await sheet.getByLabel('设备号').inputValue()).toBe(`${device.device_id}`)
  // Resetting must also clear a device number that came from the address, not just typed values.
  await sheet.getByRole('button', { name: '重置' }).click()
  expect(await sheet.getByLabel('设备号').inputValue()).toBe('')
})
