/*
 * Checks where the focus goes while the app is used: into a dialog or picker that opens, back to
 * the button that opened it, and back to a list row after a detail page closes. keysOf builds
 * helpers for one document, the page or a frame in it, and the first two tests do their key steps
 * through them, so each step starts where the previous one left the focus. The other two tests
 * deal with text fields, in a viewport that gets shorter and with input-method text that isn't
 * finished.
 */
import type { Locator } from 'playwright-core'
import { expect } from 'vitest'
import { requestsTo, test, type App } from './app'

/** Operates the app with the keyboard only. So a test fails if an element can't be reached that way. */
function keysOf({ page }: App, frame: Pick<typeof page, 'locator'> = page) {
  // Keys go to the element that has the focus, even inside a frame, so only the lookup of that
  // element depends on the frame.
  const press = (key: string) => page.keyboard.press(key)
  const withFocus = (target: Locator) => target.and(frame.locator(':focus'))
  /** Waits until the element has the focus, without pressing a key. */
  const waitForFocus = (target: Locator) => withFocus(target).waitFor()
  async function tabTo(target: Locator) {
    // count() in the loop doesn't wait, so without this line the 40 presses could be used up while
    // the target is still loading.
    await target.waitFor()
    // The focus is checked before each press, so a target that already has it gets no Tab. After
    // 40 presses in vain, the wait below fails the test.
    for (let tabs = 0; tabs < 40 && !(await withFocus(target).count()); tabs++) await press('Tab')
    await waitForFocus(target)
  }
  async function choose(target: Locator) {
    await tabTo(target)
    await press('Enter')
  }
  return { press, waitForFocus, tabTo, choose }
}

test('dialogs and pickers can be used with the keyboard, and give the focus back to where it was', async ({
  app,
}) => {
  const { page } = app
  const { press, waitForFocus, tabTo, choose } = keysOf(app)
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const dialog = (name: string) => page.getByRole('dialog', { name })
  await app.enter('东湖校区浴室')
  await app.open('/pages/UserGrouping/UserGrouping')

  // A picker is open above a dialog. Escape only closes the picker.
  await choose(button('新增'))
  await waitForFocus(dialog('新增分组'))
  await tabTo(page.getByLabel('分组名称'))
  await page.keyboard.type('预科生')
  await choose(button('请选择计费规则'))
  await waitForFocus(dialog('计费规则'))
  await press('Escape')
  await waitForFocus(button('请选择计费规则'))
  // The focus is on the button again, so Enter opens the same picker without a Tab.
  await press('Enter')
  await choose(button('试用价'))
  await tabTo(page.getByRole('checkbox', { name: '设置为默认分组' }))
  await press('Space')
  await choose(button('确定'))
  await waitForFocus(button('新增'))
  // The lengths of the arrays must match too, so this fails if the group was sent twice.
  expect(requestsTo(app, 'editGroup')).toMatchObject([{ name: '预科生', chargerule_name: '试用价' }])
  expect(requestsTo(app, 'editStaffDefaultGroup')).toHaveLength(1)

  // Each wheel of a picker is a single tab stop.
  await app.open('/pages/UserAdmin/UserAdmin')
  await choose(button('筛选'))
  await waitForFocus(dialog('筛选'))
  const start = page.getByRole('group', { name: '注册开始时间' }).getByRole('button')
  await choose(start)
  const wheels = dialog('注册开始时间')
  await waitForFocus(wheels)
  const year = new Date().getFullYear()
  await tabTo(wheels.getByRole('button', { name: `${year} 已选中` }))
  await press('ArrowUp')
  // Exactly two Tabs lead on from the year. If each entry of a wheel were a tab stop, Enter would
  // hit another entry instead of closing the picker.
  await press('Tab')
  await press('Tab')
  await press('Enter')
  await waitForFocus(start)
  expect(await start.innerText()).toContain(String(year - 1))
  // The bar above the filters can still be used.
  await choose(button('筛选'))
  await dialog('筛选').waitFor({ state: 'hidden' })

  // After returning to a list, the same row has the focus.
  await choose(button('郭天佑'))
  await page.getByRole('heading', { name: '用户详情' }).waitFor()
  await choose(button('返回'))
  await waitForFocus(button('郭天佑'))
})

test('a page in a frame only has the focus while it is visible, and then returns to the same row', async ({
  app,
}) => {
  const { page } = app
  const frame = page.frameLocator('iframe').first()
  // Locators of the page don't look into iframes, so the focused element must be looked up in the
  // frame itself.
  const { press, waitForFocus, choose } = keysOf(app, frame)
  await app.enter('南山职业技术学院')
  await app.open('/pages/WebView/WebView?title=楼栋预警&page=warningPrompt')
  await choose(frame.getByRole('button', { name: '批量处理' }))
  await waitForFocus(frame.getByRole('dialog', { name: '批量处理' }))
  await press('Escape')
  await waitForFocus(frame.getByRole('button', { name: '批量处理' }))
  const row = frame.getByRole('article').first().getByRole('button').first()
  await choose(row)
  await page.getByRole('heading', { name: '楼栋预警统计' }).waitFor()
  // This button is outside the frame, so it needs helpers that look for the focus in the page.
  await keysOf(app).choose(page.getByRole('button', { name: '返回' }))
  await waitForFocus(row)

  // A text field must not get the focus back, because that would open the on-screen keyboard.
  await app.open('/pages/WebView/WebView?title=收支明细&page=incomeExpenditureDetails')
  const field = page.frameLocator('iframe').last().getByPlaceholder('请输入订单号')
  await field.tap()
  // The listener is added after the tap, so that the focus from the tap itself isn't recorded.
  // Only a later focus sets the attribute that is read at the end.
  await field.evaluate(element =>
    element.addEventListener('focus', () => (element.dataset.refocused = 'true')),
  )
  await app.open('/pages/UserGrouping/UserGrouping')
  await page.getByRole('heading', { name: '用户分组' }).waitFor()
  await page.goBack()
  await page.getByRole('heading', { name: '用户分组' }).waitFor({ state: 'hidden' })
  expect(await field.getAttribute('data-refocused')).toBeNull()
})

test('while the keyboard is open, the focused field and the button below are visible', async ({ app }) => {
  const { page } = app
  // Tests the centre of the element: something else on top of it, or a centre outside the
  // viewport, gives false. A button with its top at 440 and a height of 48 has its centre at 464,
  // which is hidden when the viewport is 460 high.
  const isVisible = (target: Locator) =>
    target.evaluate(element => {
      const { left, top, width, height } = element.getBoundingClientRect()
      return element.contains(document.elementFromPoint(left + width / 2, top + height / 2))
    })
  await app.enter('东湖校区浴室')
  // An empty path means the sign-in page, which is reached by signing out. An empty openButtonName
  // means that the field is on the page itself and not in a dialog.
  for (const [path, openButtonName, field, buttonName] of [
    ['/pages/UserAdmin/AddUser/AddUser', '', '备注', '下一步'],
    ['/pages/UserGrouping/UserGrouping', '新增', '备注', '确定'],
    ['', '', '验证码', '登录'],
  ]) {
    // The previous round has left the viewport at a height of 460, so each round starts by
    // restoring it.
    await page.setViewportSize({ width: 390, height: 844 })
    await (path ? app.open(path) : app.signOut())
    if (openButtonName) await page.getByRole('button', { name: openButtonName, exact: true }).click()
    const textField = page.getByRole('textbox', { name: field })
    await textField.tap()
    await page.setViewportSize({ width: 390, height: 460 })
    const button = page.getByRole('button', { name: buttonName, exact: true })
    await expect
      .poll(() => Promise.all([textField, button].map(isVisible)), { message: path })
      .toEqual([true, true])
  }
})

test('searches and filters include text that an input method is still composing', async ({ app }) => {
  const { page } = app
  await app.enter('东湖校区浴室')
  const devtools = await page.context().newCDPSession(page)
  // Leaves the composition open, since nothing commits the text. The cursor is put at its end: for
  // 标准, the selection goes from 2 to 2.
  async function compose(placeholder: string, text: string) {
    await page.getByPlaceholder(placeholder).click()
    const end = text.length
    await devtools.send('Input.imeSetComposition', { text, selectionStart: end, selectionEnd: end })
  }
  const lastRequest = (key: 'listdevicegroup' | 'listconsumerefunddetail') =>
    expect.poll(() => requestsTo(app, key).at(-1))

  await app.open('/pages/DeviceAdmin/DeviceGroup/DeviceGroup')
  await compose('请输入分组名称', '标准')
  await page.getByRole('button', { name: '搜索' }).click()
  await lastRequest('listdevicegroup').toMatchObject({ name: '标准' })

  await app.open('/pages/RefundRecord/RefundRecord')
  await page.getByRole('button', { name: '筛选' }).click()
  await compose('请输入用户名', '王伟')
  // On iPhones, the focus stays in the field when a button is tapped.
  await page.getByRole('button', { name: '查询' }).evaluate(button => (button as HTMLElement).click())
  await lastRequest('listconsumerefunddetail').toMatchObject({ user_name: '王伟' })
})
