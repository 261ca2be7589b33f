/*
 * Checks the layout in the browser by measuring elements and their computed styles instead of
 * comparing pictures. The first test enlarges the style sheets and then collects the texts that no
 * longer fit. The others compare sizes on a wide screen and the colours of buttons. Each waits for
 * the content it measures, because an empty page would have no cut texts to report.
 */
import type { Locator } from 'playwright-core'
import { expect } from 'vitest'
import { test, type App } from './app'

/** Enlarges all texts like the phone's setting does, whatever the unit of their size. */
const enlargeText = ({ page }: App) =>
  page.evaluate(() => {
    // Changing the rules rather than the elements also reaches elements that are added later.
    // Rules without a style of their own are skipped. A size of 14px becomes calc(14px * 1.3),
    // which is 18.2px.
    for (const { cssRules } of document.styleSheets)
      for (const { style } of cssRules as unknown as Iterable<CSSStyleRule>)
        if (/px|calc|var/.test(style?.fontSize)) style.fontSize = `calc(${style.fontSize} * 1.3)`
  })

/** Returns the texts that extend beyond the screen, or are cut off after a few letters. */
const findCutTexts = ({ page }: App) =>
  page.locator('.open-page:not(.covered) main *').evaluateAll(elements =>
    elements
      .filter(element => {
        const { left, right } = element.getBoundingClientRect()
        // A longer text may be shortened, as enough of it stays readable. Below 60 pixels, only a
        // few letters would be left.
        const isCut = element.scrollWidth > element.clientWidth && element.clientWidth < 60
        // Only elements that hold text directly count, so a container isn't reported for the text
        // of its children.
        const hasText = [...element.childNodes].some(({ nodeType }) => nodeType === Node.TEXT_NODE)
        return (
          hasText &&
          (left < 0 || right > innerWidth || (isCut && getComputedStyle(element).overflowX === 'hidden'))
        )
      })
      .map(({ textContent }) => textContent),
  )

test('enlarged texts wrap instead of being cut off', async ({ app }) => {
  const { page } = app
  await app.enter('滨江大学城')
  await app.open('/pages/UserAdmin/UserAdmin')
  await page.getByText('沉睡用户').waitFor()
  await enlargeText(app)
  expect(await findCutTexts(app)).toEqual([])
  await app.open('/pages/AuthorityAdmin/AuthorityManage')
  await page.getByRole('button', { name: '角色名称' }).click()
  await page.getByRole('button', { name: '运维人员' }).click()
  // The permissions have to be on the screen before their texts are enlarged and measured.
  await page.getByRole('radio').first().waitFor()
  await enlargeText(app)
  expect(await findCutTexts(app)).toEqual([])
})

test('on a tablet, the content stays narrow, while filters use the full width', async ({ app }) => {
  const { page } = app
  await page.setViewportSize({ width: 1024, height: 768 })
  await app.enter('滨江大学城')
  await app.open('/pages/UserAdmin/UserAdmin')
  const box = (target: Locator) => target.boundingBox().then(box => box!)
  const card = await box(page.getByRole('article').first())
  expect(card.width).toBeLessThan(600)
  // A card 560 pixels wide would have to start at 232. The precision of 0 digits tolerates less
  // than half a pixel.
  expect(card.x).toBeCloseTo((1024 - card.width) / 2, 0)
  await page.getByRole('button', { name: '筛选' }).click()
  const sheet = page.getByRole('dialog', { name: '筛选' })
  expect((await box(sheet)).width).toBe(1024)
  expect((await box(sheet.locator('form'))).width).toBeLessThan(600)
})

test('buttons that delete something are red, and so is the button that confirms it', async ({ app }) => {
  const { page } = app
  await app.enter('滨江大学城')
  await app.open('/pages/UserGrouping/UserGrouping')
  const styleOf = (name: string) =>
    page
      .getByRole('button', { name })
      .first()
      .evaluate(button => getComputedStyle(button))
  // The text colour of the delete button serves as the reference: it must differ from the edit
  // button's and return below as the background of the confirming button.
  const { color } = await styleOf('删除')
  expect(color).not.toBe((await styleOf('编辑')).color)
  await page.getByRole('button', { name: '删除' }).first().click()
  await page.getByRole('dialog').waitFor()
  expect((await styleOf('确定')).backgroundColor).toBe(color)
})
