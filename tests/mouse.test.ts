/*
 * Checks what a mouse does that a finger doesn't: turning the wheel over a picker or a row,
 * dragging, and selecting text on a card. The tests share drag, which presses, moves and releases
 * the real mouse, so the app gets the same events as from a user.
 */
import type { Locator } from 'playwright-core'
import { expect } from 'vitest'
import { test } from './app'

/** Drags the mouse from one position in an element to another. Both are in px from its upper left corner. */
async function drag(target: Locator, from: [x: number, y: number], to: [x: number, y: number]) {
  const { mouse } = target.page()
  // Hovering scrolls the element into view. boundingBox doesn't, so it must be measured
  // afterwards.
  await target.hover()
  const { x, y } = (await target.boundingBox())!
  await mouse.move(x + from[0], y + from[1])
  await mouse.down()
  // Several moves are sent on the way, as in a real drag, instead of one jump.
  await mouse.move(x + to[0], y + to[1], { steps: 5 })
  await mouse.up()
}

test('the mouse wheel and dragging move the wheels of a picker', async ({ app }) => {
  const { page } = app
  await app.enter('南山')
  await app.open('/pages/UserAdmin/UserAdmin')
  await page.getByRole('button', { name: '筛选' }).click()
  const start = page.getByRole('group', { name: '注册开始时间' }).getByRole('button')
  await start.click()
  const picker = page.getByRole('dialog', { name: '注册开始时间' })
  await picker.getByRole('tab', { name: '时间' }).click()
  const [hours, minutes, seconds] = await picker
    .getByRole('tabpanel')
    .last()
    .locator('.van-picker-column')
    .all()

  await hours.hover()
  // An entry is 44 px high, so 22 * 44 = 968 px turn the hours from 00 to 22.
  await page.mouse.wheel(0, 22 * 44)
  // At the end, the wheel stops.
  await seconds.hover()
  await page.mouse.wheel(0, 90 * 44)
  await drag(minutes, [20, 200], [20, 20])
  await picker.getByRole('button', { name: '确认' }).click()
  // The seconds stop at 59 although the wheel was turned by 90 entries. For the minutes, it only
  // matters that the drag has moved them away from 00.
  await expect.poll(() => start.innerText()).toMatch(/ 22:(?!00)..:59$/)
})

test('the mouse wheel scrolls the row of device types', async ({ app }) => {
  const { page } = app
  await app.enter('南山')
  await app.open('/pages/DeviceAdmin/DeviceAdmin')
  const row = page.locator('.device-type-tag')
  await row.hover()
  const last = row.getByRole('button').last()
  // The row is visible up to 390 px, so the last button counts as soon as its left edge is inside.
  const isVisible = async () => (await last.boundingBox())!.x < 390
  expect(await isVisible()).toBe(false)
  await page.mouse.wheel(0, 1000)
  await expect.poll(isVisible).toBe(true)
})

test('selecting a text on a card with the mouse neither opens nor chooses the record', async ({ app }) => {
  const { page } = app
  const select = async (text: Locator) => {
    await drag(text, [1, 10], [80, 10])
    // Without a selection, the drag would prove nothing about the card.
    expect(await page.evaluate(() => String(getSelection()))).toBeTruthy()
  }
  await app.enter('南山')
  await app.open('/pages/ArtificialTopUp/ArtificialTopUp')
  await page.getByLabel('姓名').fill('王')
  await page.getByRole('button', { name: '查询' }).click()
  const secondResident = page.getByRole('listitem').nth(1)
  await select(secondResident.locator('dd').first())
  expect(await secondResident.getByRole('radio').isChecked()).toBe(false)
  // A plain click on the same text does choose the resident, so it was the selection that
  // prevented it before.
  await secondResident.locator('dd').first().click()
  expect(await secondResident.getByRole('radio').isChecked()).toBe(true)

  await app.open('/pages/CloudCardSystem/CloudCardSystem')
  const card = page.getByRole('article').filter({ hasText: '云卡编号' }).first()
  await select(card.locator('dd').first())
  expect(page.url()).toMatch(/CloudCardSystem$/)
  // While the text is selected, buttons still work, even if the mouse moves a little.
  await drag(page.getByRole('button', { name: '筛选' }), [5, 10], [15, 10])
  await page.getByRole('button', { name: '重置' }).waitFor()
  await page.goBack()
  await card.locator('dd').first().click()
  await page.getByRole('heading', { name: '卡片详情' }).waitFor()
})
