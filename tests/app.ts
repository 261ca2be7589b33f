// The app as an operator has it: the release build, in a real browser, beside a sandbox of its own for each test.
import { chromium, type Browser, type Page } from 'playwright-core'
import { expect, test as base } from 'vitest'
import { preview } from 'vite'
import { findBrowser } from '../scripts/browser.mjs'
import type { Endpoint } from '../src/api/paths'
import { pause } from '../src/utils/timing'
import { createSandbox, type Sandbox } from '../sandbox'
import { phones, smsCode } from '../sandbox/data'
import { sandboxPlugin } from '../sandbox/plugin'

export interface App {
  page: Page
  sandbox: Sandbox
  address: string
  toast(text: string | RegExp): Promise<void>
  signIn(phone?: string): Promise<void>
  /** Ready: the project's server has told who the operator is. */
  chooseProject(name: string, ready?: boolean): Promise<void>
  /** Opens a page above the others, as if its address were typed. */
  open(path: string): Promise<unknown>
  /** Opens the app anew at a page's address. */
  start(path: string): Promise<void>
}

/** What some endpoints were asked, in that order. */
export const asked = ({ sandbox }: App, ...keys: Endpoint[]) =>
  sandbox.calls.filter(({ key }) => keys.includes(key)).map(({ fields }) => fields)

/** The sign-in page looks for an update, too. Once it has, the next answer goes to the page that is meant. */
export const updateLookedFor = (app: App) =>
  expect.poll(() => asked(app, 'CheckAppVersion').length).toBeGreaterThan(0)

export const test = base.extend<{ browser: Browser; app: App }>({
  browser: [
    async ({}, use) => {
      const browser = await chromium.launch({ executablePath: findBrowser() })
      await use(browser)
      await browser.close()
    },
    { scope: 'worker' },
  ],
  async app({ browser, task }, use) {
    const complaints: string[] = []
    const sandbox = createSandbox({ warn: text => complaints.push(text) })
    const server = await preview({
      configFile: false,
      build: { outDir: 'dist' },
      plugins: [sandboxPlugin(sandbox)],
      preview: { port: 0, host: '127.0.0.1' },
      logLevel: 'error',
    })
    const address = server.resolvedUrls!.local[0]
    const context = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true })
    context.setDefaultTimeout(8000)
    const page = await context.newPage()
    const faults: string[] = []
    page.on('pageerror', error => faults.push(String(error.stack)))
    page.on('console', message => {
      // The browser's own note of a failed request is no fault of the app.
      if (message.type() === 'error' && !message.text().startsWith('Failed to load resource'))
        faults.push(message.text())
    })
    await page.goto(address)

    const app: App = {
      page,
      sandbox,
      address,
      toast: text => page.getByRole('alert').filter({ hasText: text }).waitFor(),
      async signIn(phone = phones.manager) {
        const form = page.locator('form').filter({ has: page.getByRole('button', { name: '登录' }) })
        await form.getByLabel('手机号').fill(phone)
        await form.getByText('获取').click()
        await form.getByLabel('验证码').fill(smsCode)
        await form.getByRole('button', { name: '登录' }).click()
        await page.getByRole('heading', { name: '切换项目' }).waitFor()
      },
      async chooseProject(name, ready = true) {
        const before = sandbox.calls.length
        await page.getByRole('button', { name }).click()
        await page.getByRole('navigation').waitFor()
        if (!ready) return
        const since = () => sandbox.calls.slice(before).map(({ key }) => key)
        await expect.poll(since).toContain('getAdminList')
      },
      open: path => page.evaluate(to => (location.hash = to), path),
      async start(path) {
        await page.goto('about:blank')
        await page.goto(address + '#' + path)
      },
    }
    await use(app)
    if (task.result?.state === 'fail') {
      const picture = `dist/failed-${task.name.replace(/\W+/g, '-').slice(0, 60)}.png`
      await page.screenshot({ path: picture })
      console.warn([`The last picture: ${picture}`, ...complaints].join('\n'))
    }
    // After a test that ran out of time, a browser may never answer. It ends with the file.
    await Promise.race([context.close(), pause(10_000)])
    await server.close()
    // In the release build, a script error shows only there.
    faults.push(
      ...sandbox.logs.filter(entry => entry.__topic__ === 'App.onError').map(entry => entry.errorMessage),
    )
    if (faults.length) throw new Error('The page reported errors:\n' + faults.join('\n'))
  },
})
