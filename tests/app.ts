// The app as an operator has it: the release build, in a real browser, beside a sandbox of its own for each test.
import { chromium, type Browser, type BrowserContext, type Clock, type Page } from 'playwright-core'
import { expect, test as base, vi } from 'vitest'
import { loadEnv, preview } from 'vite'
import { findBrowser } from '../scripts/browser.mjs'
import type { Endpoint } from '../src/api/paths'
import { pause } from '../src/utils/timing'
import { createSandbox, type Sandbox } from '../sandbox'
import { answers, type Call } from '../sandbox/answer'
import { createProjects, operatorOf, phones, smsCode, type Project } from '../sandbox/data'
import { sandboxPlugin } from '../sandbox/plugin'
import { STEP } from './step'

export interface App {
  page: Page
  sandbox: Sandbox
  address: string
  /** A project as the servers have it. */
  project(name: string): Project
  toast(text: string | RegExp): Promise<void>
  /** Begins at the home page, as an operator does who was in this project before. Most journeys do. */
  enter(project: string, phone?: string): Promise<void>
  /** Types a phone number and a code, which leads to the choice of a project. */
  signIn(phone?: string): Promise<void>
  /** Ready: the project's server has told who the operator is. */
  chooseProject(name: string, ready?: boolean): Promise<void>
  signOut(): Promise<void>
  /** Opens a page above the others, as if its address were typed. */
  open(path: string): Promise<unknown>
  /** Opens the app anew at a page's address. */
  start(path?: string): Promise<void>
  /** The page's clock, for the test to turn; taken before the app starts. */
  takeClock(): Promise<Clock>
  /** Turns it, and that of the servers. */
  turnTo(time: number): Promise<void>
  /** The same while another app covers this one. */
  comeBackAt(time: number): Promise<void>
  /** After a lost answer, the app looks in vain for what was sent. The clock is taken. */
  lookInVain(): Promise<void>
}

/** What some endpoints were asked, in that order. */
export const asked = ({ sandbox }: App, ...keys: Endpoint[]) =>
  sandbox.calls.filter(({ key }) => keys.includes(key)).map(({ fields }) => fields)

const projectIn = (projects: Project[], name: string) =>
  projects.find(({ projectname }) => projectname.includes(name))!

/** The next one: a page's clock can't be turned back. */
export function nextEvening() {
  const today = new Date().setHours(22, 0, 0, 0)
  return today > Date.now() ? today : today + 24 * 3600_000
}

/** What the device of an operator keeps who has been in a project. */
function keptBy(phone: string, name: string, origin: string) {
  const [operator, projects] = [operatorOf(phone), createProjects()]
  const project = projectIn(projects, name)
  const told = (key: Endpoint, fields: object) => {
    const call = { operator, project, projects, origin, env: loadEnv('', '.'), fields }
    // As it travels: without what is undefined.
    return JSON.parse(JSON.stringify(answers.get(key)!.reply(call as unknown as Call))) as object
  }
  const signIn = told('login', { phone, code: smsCode })
  return {
    userSystemInfo: { ...signIn, ...told('selected_project', { projectid: project.project_id }) },
    userInfo: told('userinfo', { permissions: 'True' }),
  }
}

/** What web views have learnt since the oldest one that the phone shell admits: all journeys go without. */
const newer = {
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
const forget = Object.entries(newer).flatMap(([of, names]) =>
  names.split(' ').map(name => `try { delete ${of}.${name} } catch {}`),
)

/** A browser's window serves one test after the other: a new one costs more than a test does. */
const windows = new WeakMap<Browser, BrowserContext>()

async function windowOf(browser: Browser) {
  const kept = windows.get(browser)
  if (kept) return kept
  const window = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true })
  window.setDefaultTimeout(STEP)
  // Dialogs come and go at once: whoever looks while they move would look again only half a second later.
  await window.addInitScript(() => {
    const quick = new CSSStyleSheet()
    quick.replaceSync(':root { --van-duration-base: 0.05s !important; --second-tap: 0.05s !important }')
    document.adoptedStyleSheets.push(quick)
  })
  await window.addInitScript(forget.join('\n'))
  await window.newPage()
  windows.set(browser, window)
  return window
}

interface Server {
  address: string
  sandbox?: Sandbox
}

export const test = base.extend<{ browser: Browser; server: Server; app: App }>({
  browser: [
    async ({}, use) => {
      // Each window would run the list below its address bar, too, at a quarter of the cost of a test.
      const args = ['--disable-features=WebUIOmniboxPopup,WebUIOmniboxAimPopup']
      const browser = await chromium.launch({ executablePath: findBrowser(), args })
      await use(browser)
      await browser.close()
    },
    { scope: 'worker' },
  ],
  // At one address for all tests of a worker, so that the browser has the app's files already.
  server: [
    async ({}, use) => {
      const server: Server = { address: '' }
      const fetch = (request: Request) => server.sandbox!.fetch(request)
      const listening = await preview({
        configFile: false,
        build: { outDir: 'dist' },
        plugins: [sandboxPlugin({ ...createSandbox(), fetch })],
        preview: { port: 0, host: '127.0.0.1' },
        logLevel: 'error',
      })
      server.address = listening.resolvedUrls!.local[0]
      await use(server)
      await listening.close()
    },
    { scope: 'worker' },
  ],
  async app({ browser, server, task }, use) {
    const { address } = server
    const complaints: string[] = []
    const sandbox = (server.sandbox = createSandbox({ warn: text => complaints.push(text) }))
    const window = await windowOf(browser)
    const page = await window.newPage()
    const faults: string[] = []
    page.on('pageerror', error => faults.push(String(error.stack)))
    page.on('console', message => {
      // The browser's own notes of a failed request, and of what it refuses to somebody's HTML, are no faults.
      const isNote = /^(Failed to load resource|Executing inline event|Unsafe attempt)/.test(message.text())
      if (message.type() === 'error' && !isNote) faults.push(message.text())
    })
    let clockTaken = false

    /** The first start of a test, on a device that keeps these records only. */
    async function begin(records = {}) {
      const script = await page.addInitScript(kept => {
        localStorage.clear()
        sessionStorage.clear()
        for (const [name, record] of Object.entries(kept)) localStorage.setItem(name, JSON.stringify(record))
      }, records)
      await page.goto(address)
      await script.dispose()
    }

    const asks = async (key: Endpoint, action: () => Promise<unknown>) => {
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
        const records = keptBy(phone, project, new URL(address).origin)
        await asks('getAdminList', () => begin(records))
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
          // Its steps through the history are done by then: an address that is opened meanwhile would be taken for one.
          await page.waitForURL(/Home\/Home/)
        }
        await (ready ? asks('getAdminList', choose) : choose())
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
      async turnTo(time) {
        clockTaken = true
        vi.setSystemTime(time)
        await page.clock.setSystemTime(time)
      },
      async comeBackAt(time) {
        const show = (hidden: boolean) =>
          page.evaluate(hidden => {
            Object.defineProperty(document, 'hidden', { value: hidden, configurable: true })
            document.dispatchEvent(new Event('visibilitychange'))
          }, hidden)
        await show(true)
        await app.turnTo(time)
        await show(false)
      },
      async lookInVain() {
        const told = page.getByRole('alert').filter({ hasText: '没有收到回复，暂未查到这次提交，可再次提交' })
        // A former one may be looked for before this one is sent: the time that passes then doesn't count.
        await expect
          .poll(async () => {
            if (await page.getByText('正在核对…').count()) await page.clock.runFor(1000)
            return told.count()
          })
          .toBe(1)
      },
    }
    await use(app)
    vi.useRealTimers()
    const failed = task.result?.state === 'fail'
    if (failed) {
      const picture = `dist/failed-${task.name.replace(/\W+/g, '-').slice(0, 60)}.png`
      await page.screenshot({ path: picture })
      console.warn([`The last picture: ${picture}`, ...complaints].join('\n'))
    }
    if (failed || clockTaken) {
      windows.delete(browser)
      // After a test that ran out of time, a browser may never answer. It ends with the file.
      await Promise.race([window.close(), pause(10_000)])
    } else {
      const [, ...used] = window.pages()
      await Promise.all(used.map(tab => tab.close()))
      await window.unrouteAll()
      await window.clearPermissions()
    }
    // What its pages have sent to the last is answered by then: the next test has another sandbox.
    await fetch(address, { method: 'HEAD' })
    // In the release build, a script error shows only there.
    faults.push(
      ...sandbox.logs.filter(entry => entry.__topic__ === 'App.onError').map(entry => entry.errorMessage),
    )
    if (faults.length) throw new Error('The page reported errors:\n' + faults.join('\n'))
  },
})
