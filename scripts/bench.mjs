// Prints how quick and how light the release build is. It judges nothing.
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { findBrowser, installBrowser } from './browser.mjs'
import { install } from './install.mjs'

install()
installBrowser()
const { chromium } = await import('playwright-core')
const { build, preview } = await import('vite')

const median = numbers => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)]
const serve = async options =>
  (await preview({ ...options, preview: { port: 0 }, logLevel: 'error' })).resolvedUrls.local[0]

// The yardstick: the same framework with nothing but one field.
const empty = mkdtempSync('node_modules/.bench-')
writeFileSync(
  join(empty, 'index.html'),
  '<div id="app"></div><script type="module" src="./main.js"></script>',
)
writeFileSync(
  join(empty, 'main.js'),
  `import { createApp, h } from 'vue'
  const field = ['手机号', h('input', { placeholder: '请输入手机号' })]
  createApp({ render: () => h('label', field) }).mount('#app')`,
)

const browser = await chromium.launch({ executablePath: findBrowser() })
try {
  await build({ logLevel: 'error' })
  await build({ configFile: false, root: empty, logLevel: 'error' })
  const app = await serve({})
  const yardstick = await serve({ configFile: false, root: empty })

  /** Until the first field can be typed into, with nothing in the browser's cache. */
  async function timeToField(address) {
    const context = await browser.newContext({ viewport: { width: 390, height: 844 } })
    const page = await context.newPage()
    await page.addInitScript(() => {
      const look = new MutationObserver(() => {
        if (!document.querySelector('input')) return
        look.disconnect()
        // Typing begins when the field is seen: after the frame that shows it.
        requestAnimationFrame(() => setTimeout(() => (window.usable = performance.now())))
      })
      look.observe(document, { childList: true, subtree: true })
    })
    await page.goto(address)
    const time = await page.evaluate(async () => {
      while (!window.usable) await new Promise(requestAnimationFrame)
      return window.usable
    })
    await context.close()
    return time
  }
  const times = { app: [], empty: [] }
  for (let turn = 0; turn < 25; turn++) {
    times.app.push(await timeToField(app))
    times.empty.push(await timeToField(yardstick))
  }

  const context = await browser.newContext({ viewport: { width: 390, height: 844 } })
  const page = await context.newPage()
  const sizes = []
  page.on('response', async reply => {
    if (/\.(js|css)$/.test(reply.url())) sizes.push(reply.body().then(body => gzipSync(body).length))
  })
  await page.goto(app, { waitUntil: 'networkidle' })
  const bytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)

  await page.getByLabel('手机号').first().fill('13800000001')
  await page.getByLabel('验证码').first().fill('123456')
  await page.getByRole('button', { name: '登录' }).click()
  await page.getByRole('button', { name: '南山职业技术学院' }).click()
  await page.getByRole('navigation').waitFor()

  /** Taps the project's name, waits for the list of projects to show, and goes back. */
  const openAndClose = () =>
    page.evaluate(async () => {
      const until = async test => {
        while (!test()) await new Promise(requestAnimationFrame)
      }
      const begin = performance.now()
      document.querySelector('header .project').click()
      await until(() => document.querySelectorAll('main .project').length)
      const time = performance.now() - begin
      history.back()
      await until(() => document.querySelectorAll('.open-page').length === 1)
      return time
    })
  const devtools = await context.newCDPSession(page)
  const memory = async () => {
    await devtools.send('HeapProfiler.collectGarbage')
    return (await devtools.send('Runtime.getHeapUsage')).usedSize / 1e6
  }
  // Compiled code stays; what counts is what comes after.
  for (let i = 0; i < 100; i++) await openAndClose()
  const before = await memory()
  const taps = []
  for (let i = 0; i < 200; i++) taps.push(await openAndClose())
  const after = await memory()

  const [mine, least] = [median(times.app), median(times.empty)]
  console.log(`First load of the sign-in page: ${(bytes / 1000).toFixed(0)} kB of scripts and styles, compressed (at most 200)
Until the phone number can be typed: ${mine.toFixed(0)} ms, ${(mine / least).toFixed(2)} times an empty page's ${least.toFixed(0)} ms (at most 1.5)
A tap that opens a page shows it after ${median(taps).toFixed(0)} ms (median of 200, at most 100)
Memory before and after opening and closing a page 200 times: ${before.toFixed(1)} and ${after.toFixed(1)} MB (within 10 %)`)
} finally {
  await browser.close()
  rmSync(empty, { recursive: true })
}
process.exit()
