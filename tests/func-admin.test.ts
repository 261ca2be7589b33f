/*
 * Operates the page for the phone app's settings and compares the requests with what the sandbox
 * stores. Settings belong to a platform, and the tests check that a late response, a failed one or
 * a colleague's change never leads to saving wrong values. `requestedPlatforms` and
 * `savedSettings` read the recorded calls, while `configOf` gives access to the stored object,
 * which the tests also modify to play the colleague. Replies that must be held or fail are
 * prepared before the action that requests them.
 */
import { expect } from 'vitest'
import { phones } from '../sandbox/data'
import { holdResponse } from '../sandbox/faults'
import { configsOf } from '../sandbox/features/app-settings'
import { test, type App } from './app'

type Config = Record<string, string | number>

const PROJECT = '东湖校区浴室'
/** The settings of the phone app, as they are stored. */
const configOf = (app: App) => configsOf(app.project(PROJECT))[0]

/**
 * This returns without waiting for the settings, since some tests hold back their response or
 * expect none. Tests that need the loaded values have to wait for a control themselves.
 */
async function openSettings(app: App, phone?: string) {
  await app.enter(PROJECT, phone)
  await app.open('/pages/FuncAdmin/FuncAdmin')
}

/**
 * The platforms are listed in the order of the requests, including those that failed or are still
 * unanswered.
 */
const requestedPlatforms = ({ sandbox }: App) =>
  sandbox.calls.filter(({ key }) => key === 'getFuncConfig').map(({ fields }) => Number(fields.platform))
/**
 * A save is recorded when it arrives, before its reply. That makes it possible to wait for a save
 * whose response is still held.
 */
const savedSettings = ({ sandbox }: App) =>
  sandbox.calls
    .filter(({ key }) => key === 'updateFuncConfig')
    .map(({ fields }) => fields.appconfig as Config)

test('the settings of one platform are never saved for another one', async ({ app }) => {
  const { page, sandbox } = app
  const tab = (name: string) => page.getByRole('tab', { name })
  const save = page.getByRole('button', { name: '保存' })
  const confirm = page.getByRole('dialog').getByRole('button', { name: '确定' })
  const laundry = page.getByRole('switch', { name: '洗衣开关' })

  const { until, release } = holdResponse()
  sandbox.next('getFuncConfig', { until })
  await openSettings(app)
  // The held response must belong to platform 0, so its request has to be sent before the tabs are
  // switched.
  await expect.poll(() => requestedPlatforms(app)).toEqual([0])
  // Switch the tabs so quickly that only the last one is loaded, even on a slow machine.
  await page.getByRole('tab').evaluateAll(async (tabs: HTMLElement[]) => {
    // The clicks run inside the browser, since separate commands from the test would be too slow.
    // The short timeout lets the page react to each click before the next one.
    for (const index of [1, 2, 1]) {
      tabs[index].click()
      await new Promise(resolve => setTimeout(resolve))
    }
  })
  await save.waitFor()
  // Platform 2 was selected only briefly and must not be requested, and platform 1 only once.
  expect(requestedPlatforms(app)).toEqual([0, 1])
  // The wait has to start before the release, or the response could arrive unnoticed.
  const lateResponse = page.waitForResponse(/list_config/)
  release()
  await lateResponse
  // Nothing visible happens if the page ignores the late response, so give it a moment to apply
  // the wrong settings.
  await page.waitForTimeout(100)
  // Laundry is only disabled in the WeChat mini program, so these are its settings.
  expect(await laundry.getAttribute('aria-checked')).toBe('false')
  await page.getByRole('switch', { name: '笔记本' }).click()
  await save.click()
  await confirm.click()
  await app.toast('保存成功')
  expect(savedSettings(app)).toEqual([
    expect.objectContaining({ platform: 1, laundry_enable: 0, notebook_enable: 1 }),
  ])

  // Switching the tab closes an open dialog. If the new tab can't load, there is nothing to save.
  await save.click()
  await confirm.waitFor()
  sandbox.next('getFuncConfig', { error: 'server_error' })
  // This click is triggered on the element itself, so it works even while the dialog is in front
  // of the tab.
  await tab('支付宝小程序').evaluate((button: HTMLElement) => button.click())
  await confirm.waitFor({ state: 'hidden' })
  await page.getByText('服务端错误').waitFor()
  expect(await save.isVisible()).toBe(false)
  await page.getByRole('button', { name: '重新加载' }).click()
  await save.waitFor()
  // The notebook was switched on for platform 1. Here it must still be off.
  expect(await page.getByRole('switch', { name: '笔记本' }).getAttribute('aria-checked')).toBe('false')
  // The settings are also loaded right before saving.
  expect(requestedPlatforms(app)).toEqual([0, 1, 1, 2, 2])
  // The dialog that was closed by switching the tab must not have saved anything.
  expect(savedSettings(app)).toHaveLength(1)

  // Unsaved changes are only discarded after a question.
  const notebook = page.getByRole('switch', { name: '笔记本' })
  await notebook.click()
  await tab('APP').click()
  const question = page.getByRole('dialog').filter({ hasText: '“支付宝小程序”的修改还没有保存' })
  await question.getByRole('button', { name: '取消' }).click()
  expect(await notebook.getAttribute('aria-checked')).toBe('true')
  await tab('APP').click()
  await question.getByRole('button', { name: '确定' }).click()
  // The last request before this was for platform 2, so a 0 at the end proves that the first tab
  // was loaded again.
  await expect.poll(() => requestedPlatforms(app).at(-1)).toBe(0)
})

test('while settings are being saved, the loading indicator stays visible, even after leaving the page', async ({
  app,
}) => {
  const { page, sandbox } = app
  const { until, release } = holdResponse()
  sandbox.next('updateFuncConfig', { until })
  // This payment mode doesn't exist any more. The app must not take it for a colleague's change.
  configOf(app).consume_mode = 3
  await openSettings(app)
  await page.getByRole('group', { name: '消费扣费模式' }).getByRole('button').click()
  await page.getByRole('dialog').getByRole('button', { name: '后付费' }).click()
  await page.getByRole('button', { name: '保存' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  // The save must be on its way before the page is left, or there would be nothing to indicate.
  await expect.poll(() => savedSettings(app)).toHaveLength(1)
  await page.goBack()
  await page.getByRole('heading', { name: '功能管理' }).waitFor({ state: 'detached' })
  expect(await page.getByText('保存中...').isVisible()).toBe(true)
  release()
  await app.toast('保存成功')
})

test('the maintenance group can change the provider, withdrawal periods and payment', async ({ app }) => {
  const { page, sandbox } = app
  const row = (name: string) => page.getByRole('group', { name, exact: true })
  const dialog = page.getByRole('dialog')
  const confirm = async () => {
    await page.getByRole('button', { name: '保存' }).click()
    await dialog.getByRole('button', { name: '确定' }).click()
  }
  await openSettings(app, phones.maintainer)
  await page.getByLabel('运营商名称设置').fill('东湖水务')

  // The end moves from 31 January to the last day of February. Then the operator selects a start after it, which is
  // rejected.
  const chooseMonth = async (field: string, month: string) => {
    await row(field).getByRole('button').click()
    await dialog.getByText(month, { exact: true }).click()
    await dialog.getByText('确认').click()
  }
  await chooseMonth('截止时间1', '2月')
  // February has no 31st, so the day moves to the 28th, or the 29th in a leap year.
  await row('截止时间1')
    .getByText(/02-2[89]/)
    .waitFor()
  await chooseMonth('开始时间1', '3月')
  await app.toast('开始时间1不能大于结束时间1')
  // The rejected start is not kept. The field is empty again, which makes the period incomplete
  // and blocks the next attempt to save.
  await row('开始时间1').getByText('请选择').waitFor()
  await page.getByRole('button', { name: '保存' }).click()
  await app.toast('统一提现时间格式错误')
  // This removes the incomplete period. Six more taps then reach the maximum, however many periods
  // were left.
  await row('提现时间').getByRole('button', { name: '删除' }).first().click()
  for (let periods = 1; periods <= 6; periods++)
    await row('提现时间').getByRole('button', { name: '添加' }).click()
  await app.toast('最多只能添加6组时间段')

  const count = page.getByLabel('失约次数')
  await count.fill('2.5')
  // This field is checked when it loses the focus. The 2.5 ends up as "2" in the saved settings.
  await count.blur()
  await app.toast('失约次数不能是小数')
  const timeout = page.getByLabel('超时时间', { exact: true })
  await timeout.fill('20.5')
  await confirm()
  await app.toast('超时时间不能是小数')
  await dialog.waitFor({ state: 'hidden' })
  // The invalid value is cleared and must be entered again before saving.
  expect(await timeout.inputValue()).toBe('')
  await timeout.fill('20')

  await row('消费扣费模式').getByRole('button').click()
  await dialog.getByRole('button', { name: '后付费' }).click()
  await row('微信免密支付').waitFor()
  // Switching off instant payment also resets the payment mode to "预付费" and locks it, although
  // "后付费" was chosen just before. It is saved as 0.
  await page.getByRole('switch', { name: '即时支付', exact: true }).click()
  await row('消费扣费模式').getByText('预付费').waitFor()
  expect(await row('消费扣费模式').getByRole('button').isDisabled()).toBe(true)

  sandbox.next('updateFuncConfig', { error: 'error_agreement_cash_time' })
  await confirm()
  await app.toast('统一提现开始时间和截止时间有误!')
  // Nothing is entered again after the server's refusal, so the page must have kept all changes.
  await confirm()
  await app.toast('保存成功')
  const config = savedSettings(app).at(-1)!
  expect(config).toMatchObject({
    service_provider: '东湖水务',
    appointment_timeout_count: '2',
    appointment_timeout: '20',
    instant_payment_enable: 0,
    consume_mode: 0,
  })
  expect(JSON.parse(String(config.agreementcash_timespan))).toHaveLength(6)
})

test('settings that a colleague has changed are shown before saving, and kept', async ({ app }) => {
  const { page } = app
  const save = page.getByRole('button', { name: '保存' })
  const dialog = page.getByRole('dialog')
  const balance = page.getByLabel('最低使用余额')
  await openSettings(app)
  // The old balance must be on the page before the colleague changes it. Otherwise the page would
  // load the new one and have nothing to report.
  await balance.waitFor()
  const config = configOf(app)
  // The provider's name isn't on this operator's page. It must be kept without a message.
  Object.assign(config, { minimum_consume_balance: 3, service_provider: '东湖水务' })

  await page.getByRole('switch', { name: '笔记本' }).click()
  await save.click()
  await dialog.getByRole('button', { name: '确定' }).click()
  await app.toast('最低使用余额刚被修改，请核对后再保存')
  expect(await balance.inputValue()).toBe('3')
  // The first confirmation only led to the message, and no save was sent.
  expect(savedSettings(app)).toEqual([])
  // The operator has seen the change now, so this confirmation saves the settings.
  await save.click()
  await dialog.getByRole('button', { name: '确定' }).click()
  await app.toast('保存成功')
  expect(config).toMatchObject({
    minimum_consume_balance: 3,
    service_provider: '东湖水务',
    notebook_enable: 1,
  })

  // Also if the colleague restores the value from before the last save.
  config.notebook_enable = 0
  await save.click()
  await dialog.getByRole('button', { name: '确定' }).click()
  await app.toast('笔记本刚被修改，请核对后再保存')
})

test("without permission, the settings aren't loaded", async ({ app }) => {
  await openSettings(app, phones.inspector)
  await app.page.getByText('权限不足').waitFor()
  expect(await app.page.getByRole('button', { name: '保存' }).isVisible()).toBe(false)
  // The refusal must come before any request for settings, not just hide their result.
  expect(requestedPlatforms(app)).toEqual([])
})
