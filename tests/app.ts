// The fixture for the journeys: the release build in a real browser, with a new sandbox for each test.
import type { Browser, BrowserContext, Clock, Page } from 'playwright-core'
import { expect, test as base, vi } from 'vitest'
import { preview } from 'vite'
import { launchBrowser } from '../scripts/browser.mjs'
import type { Endpoint } from '../src/api/paths'
import { pause } from '../src/utils/timing'
import { createSandbox, type Sandbox } from '../sandbox'
import { answers, type Call } from '../sandbox/answer'
import { createProjects, operatorOf, phones, smsCode, type Project } from '../sandbox/data'
import { sandboxPlugin } from '../sandbox/plugin'
import { STEP_TIMEOUT } from './step'

export interface App {
  page: Page
  sandbox: Sandbox
  address: string
  /** A project in the sandbox's data. */
  project(name: string): Project
  toast(text: string | RegExp): Promise<void>
  /** Starts on the home page, already signed in to this project. Most tests begin with this. */
  enter(project: string, phone?: string): Promise<void>
  /** Signs in with a phone number and a code. Then the list of projects is open. */
  signIn(phone?: string): Promise<void>
  /** With `ready`, waits until the operator's record has loaded. */
  chooseProject(name: string, ready?: boolean): Promise<void>
  signOut(): Promise<void>
  /** Opens a page above the others, as if its address were typed. */
  open(path: string): Promise<unknown>
  /** Starts the app again at the address of a page. */
  start(path?: string): Promise<void>
  /** Lets the test control the page's clock. Call it before the app starts. */
  takeClock(): Promise<Clock>
  /** Sets the clocks of the page and of the sandbox. */
  setTime(time: number): Promise<void>
  /** The same, as if another app had covered this one until then. */
  returnAt(time: number): Promise<void>
  /**
   * After a lost response: waits until the app has searched for the change and not found it. Call `takeClock` first.
   */
  waitUntilNotFound(): Promise<void>
}

/** The fields of all requests to these endpoints, in their order. */
export const requestsTo = ({ sandbox }: App, ...keys: Endpoint[]) =>
  sandbox.calls.filter(({ key }) => keys.includes(key)).map(({ fields }) => fields)

const projectIn = (projects: Project[], name: string) =>
  projects.find(({ projectname }) => projectname.includes(name))!

/** The next time that it is 22:00. Always in the future, because a page's clock can't be set back. */
export function nextEvening() {
  const today = new Date().setHours(22, 0, 0, 0)
  return today > Date.now() ? today : today + 24 * 3600_000
}

/** What is stored on the device of an operator who has used this project before. */
function storedRecords(phone: string, name: string, origin: string) {
  const [operator, projects] = [operatorOf(phone), createProjects()]
  const project = projectIn(projects, name)
  const respond = (key: Endpoint, fields: object) => {
    const call = { operator, project, projects, origin, env: process.env, fields }
    // Removes undefined fields, as sending does.
    return JSON.parse(JSON.stringify(answers.get(key)!.reply(call as unknown as Call))) as object
  }
  const signIn = respond('login', { phone, code: smsCode })
  return {
    userSystemInfo: { ...signIn, ...respond('selected_project', { projectid: project.project_id }) },
    userInfo: respond('userinfo', { permissions: 'True' }),
  }
}

/** Functions that the oldest supported web view doesn't have. They are deleted for all tests. */
const newerFunctions = {
  Array: 'fromAsync',
  'Array.prototype': 'toReversed toSorted toSpliced with',
  Object: 'groupBy',
  Map: 'groupBy',
  'Set.prototype': 'union intersection difference symmetricDifference isSubsetOf isSupersetOf isDisjointFrom',
  'Iterator.prototype': 'map filter take drop flatMap reduce toArray forEach some every find',
  Promise: 'withResolvers try',
  'String.prototype': 'isWellFormed toWellFormed',
  RegExp: 'escape',
  AbortSignal: 'any timeout',
  URL: 'canParse parse',
  'Document.prototype': 'startViewTransition',
  'HTMLElement.prototype': 'showPopover hidePopover togglePopover',
  'HTMLInputElement.prototype': 'showPicker',
}
const deletions = Object.entries(newerFunctions).flatMap(([object, names]) =>
  names.split(' ').map(name => `try { delete ${object}.${name} } catch {}`),
)

/** The browser context is reused for all tests, because creating one takes longer than a test. */
const contexts = new WeakMap<Browser, BrowserContext>()

async function contextOf(browser: Browser) {
  const existingContext = contexts.get(browser)
  if (existingContext) return existingContext
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    // On Windows, the browser ignores `process.env.TZ`.
    timezoneId: process.env.TZ,
  })
  context.setDefaultTimeout(STEP_TIMEOUT)
  // Shorten the animations. If Playwright finds an element moving, it may only look again half a second later.
  await context.addInitScript(() => {
    const styles = new CSSStyleSheet()
    styles.replaceSync(':root { --van-duration-base: 0.05s !important; --second-tap: 0.05s !important }')
    document.adoptedStyleSheets.push(styles)
  })
  await context.addInitScript(deletions.join('\n'))
  await context.newPage()
  contexts.set(browser, context)
  return context
}

interface Server {
  address: string
  sandbox?: Sandbox
}

export const test = base.extend<{ browser: Browser; server: Server; app: App }>({
  browser: [
    async ({}, use) => {
      // Each page would also render the suggestions of the address bar, which takes a quarter of a test's time.
      const args = ['--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup']
      const browser = await launchBrowser(args)
      await use(browser)
      await browser.close()
    },
    { scope: 'worker' },
  ],
  // All tests of a worker use the same address, so that the app's files stay in the browser's cache.
  server: [
    async ({}, use) => {
      const server: Server = { address: '' }
      const fetch = (request: Request) => server.sandbox!.fetch(request)
      const previewServer = await preview({
        configFile: false,
        build: { outDir: 'dist-sandbox' },
        plugins: [sandboxPlugin({ ...createSandbox(), fetch })],
        preview: { port: 0, host: '127.0.0.1' },
        logLevel: 'error',
      })
      server.address = previewServer.resolvedUrls!.local[0]
      await use(server)
      await previewServer.close()
    },
    { scope: 'worker' },
  ],
  async app({ browser, server, task }, use) {
    const { address } = server
    const warnings: string[] = []
    const sandbox = (server.sandbox = createSandbox({ warn: text => warnings.push(text) }))
    for (const project of sandbox.projects) project.isIdle = true
    const context = await contextOf(browser)
    const page = await context.newPage()
    const errors: string[] = []
    page.on('pageerror', error => errors.push(String(error.stack)))
    page.on('console', message => {
      // Not errors of the app: the browser's messages about failed requests, and about what it blocks in HTML that
      // users have written.
      const isNote = /^(Failed to load resource|Executing inline event|Unsafe attempt)/.test(message.text())
      if (message.type() === 'error' && !isNote) errors.push(message.text())
    })
    let clockTaken = false

    /** The first start of a test, on a device where only these records are stored. */
    async function begin(records = {}) {
      const script = await page.addInitScript(items => {
        localStorage.clear()
        sessionStorage.clear()
        for (const [name, record] of Object.entries(items)) localStorage.setItem(name, JSON.stringify(record))
      }, records)
      await page.goto(address)
      await script.dispose()
    }

    const waitForRequest = async (key: Endpoint, action: () => Promise<unknown>) => {
      const before = sandbox.calls.length
      await action()
      await expect.poll(() => sandbox.calls.slice(before).map(call => call.key)).toContain(key)
    }

    const app: App = {
      page,
      sandbox,
      address,
      project: name => projectIn(sandbox.projects, name),
      toast: text => page.getByRole('alert').filter({ hasText: text }).waitFor(),
      async enter(project, phone = phones.manager) {
        const records = storedRecords(phone, project, new URL(address).origin)
        await waitForRequest('getAdminList', () => begin(records))
      },
      async signIn(phone = phones.manager) {
        if (page.url() === 'about:blank') await begin()
        const form = page.locator('form').filter({ has: page.getByRole('button', { name: '登录' }) })
        await form.getByLabel('手机号').fill(phone)
        await form.getByText('获取').click()
        await form.getByLabel('验证码').fill(smsCode)
        await form.getByRole('button', { name: '登录' }).click()
        await page.getByRole('heading', { name: '切换项目' }).waitFor()
      },
      async chooseProject(name, ready = true) {
        const choose = async () => {
          await page.getByRole('button', { name }).click()
          await page.getByRole('navigation').waitFor()
          // Wait until the app has finished moving in the history. If the test changed the address during that, the app
          // would take that for one of its own moves.
          await page.waitForURL(/Home\/Home/)
        }
        await (ready ? waitForRequest('getAdminList', choose) : choose())
      },
      async signOut() {
        await app.open('/views/Setting/Setting')
        await page.getByRole('button', { name: '退出登录' }).click()
        await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
        await page.getByRole('tab', { name: '登录' }).waitFor()
      },
      open: path => page.evaluate(to => (location.hash = to), path),
      async start(path = '') {
        if (page.url() === 'about:blank') return begin()
        await page.goto('about:blank')
        await page.goto(address + '#' + path)
      },
      async takeClock() {
        clockTaken = true
        await page.clock.install()
        return page.clock
      },
      async setTime(time) {
        clockTaken = true
        vi.setSystemTime(time)
        await page.clock.setSystemTime(time)
      },
      async returnAt(time) {
        const setHidden = (hidden: boolean) =>
          page.evaluate(hidden => {
            Object.defineProperty(document, 'hidden', { value: hidden, configurable: true })
            document.dispatchEvent(new Event('visibilitychange'))
          }, hidden)
        await setHidden(true)
        await app.setTime(time)
        await setHidden(false)
      },
      async waitUntilNotFound() {
        const notFoundToast = page
          .getByRole('alert')
          .filter({ hasText: '没有收到回复，暂未查到这次提交，可再次提交' })
        // The app may search for an earlier request first. The time limit for this one only starts after that,
        // so run the clock until the toast appears.
        await expect
          .poll(async () => {
            if (await page.getByText('正在核对…').count()) await page.clock.runFor(1000)
            return notFoundToast.count()
          })
          .toBe(1)
      },
    }
    await use(app)
    vi.useRealTimers()
    const hasFailed = task.result?.state === 'fail'
    if (hasFailed) {
      const picture = `dist-sandbox/failed-${task.name.replace(/\W+/g, '-').slice(0, 60)}.png`
      await page.screenshot({ path: picture })
      console.warn([`The last picture: ${picture}`, ...warnings].join('\n'))
    }
    if (hasFailed || clockTaken) {
      contexts.delete(browser)
      // After a timeout, the browser may never respond. It is closed later anyway.
      await Promise.race([context.close(), pause(10_000)])
    } else {
      const [, ...usedTabs] = context.pages()
      await Promise.all(usedTabs.map(tab => tab.close()))
      await context.unrouteAll()
      await context.clearPermissions()
    }
    // When this request is answered, all earlier ones of the closed pages are, too. They must not reach the next test's
    // sandbox.
    await fetch(address, { method: 'HEAD' })
    // In a release build, the app reports script errors only to the log service.
    errors.push(
      ...sandbox.logs.filter(entry => entry.__topic__ === 'App.onError').map(entry => entry.errorMessage),
    )
    if (errors.length) throw new Error('The page reported errors:\n' + errors.join('\n'))
  },
})
