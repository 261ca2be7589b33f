// Prints the speed and size of the release build. It doesn't fail if they exceed the limits.
import { gzipSync } from 'node:zlib'
import { installBrowser, launchBrowser } from './browser.mjs'
import { install, run } from './install.mjs'

install()
await installBrowser()
run('npx vite build --mode sandbox --logLevel error')
const { preview } = await import('vite')

const { resolvedUrls } = await preview({ mode: 'sandbox', preview: { port: 0 }, logLevel: 'error' })
const [address] = resolvedUrls.local
const browser = await launchBrowser()

/** Opens a page in a new browser context, with an empty cache. */
async function open({ storageState, slowed = 1, latency = 0, speed = -1 } = {}) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, storageState })
  const page = await context.newPage()
  const devtools = await context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowed })
  const [downloadThroughput, uploadThroughput] = [speed, speed]
  const line = { offline: false, latency, downloadThroughput, uploadThroughput }
  await devtools.send('Network.emulateNetworkConditions', line)
  return { context, page, devtools }
}

/**
 * Clicks `tapped`, and measures how long it takes until `seen` is there. Without `tapped`, measures from the page's
 * start.
 */
const timeUntil = (page, seen, tapped) =>
  page.evaluate(
    async ([seen, tapped]) => {
      const begin = tapped ? performance.now() : 0
      if (tapped) document.querySelector(tapped).click()
      while (!document.querySelector(seen)) await new Promise(requestAnimationFrame)
      return performance.now() - begin
    },
    [seen, tapped],
  )
/** Tiles, except for those on the home page. */
const SECOND_TAB = '.open-page:not(.covered, :has(.common-func)) .tile'
const goBack = page => timeUntil(page, 'body:not(:has(.covered))', '.open-page:not(.covered) .back')

const median = numbers => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)].toFixed(0)

try {
  const { context, page, devtools } = await open()
  const sizes = []
  page.on('response', async reply => {
    if (/\.(js|css)$/.test(reply.url())) sizes.push(reply.body().then(body => gzipSync(body).length))
  })
  await page.goto(address, { waitUntil: 'networkidle' })
  const bytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)

  await page.getByLabel('手机号').first().fill('13800000001')
  await page.getByLabel('验证码').first().fill('123456')
  await page.getByRole('button', { name: '登录' }).click()
  await page.getByRole('button', { name: '南山职业技术学院' }).click()
  await page.getByRole('navigation').waitFor()

  /** Opens the list of projects, measures how long that takes, and goes back. */
  async function openAndClose() {
    const time = await timeUntil(page, 'main .project', 'header .project')
    await goBack(page)
    return time
  }
  const memory = async () => {
    await devtools.send('HeapProfiler.collectGarbage')
    return ((await devtools.send('Runtime.getHeapUsage')).usedSize / 1e6).toFixed(1)
  }
  // Warm up first. Compiled code stays in memory; only what is added later would be a leak.
  for (let i = 0; i < 100; i++) await openAndClose()
  const before = await memory()
  const taps = []
  for (let i = 0; i < 200; i++) taps.push(await openAndClose())
  const after = await memory()
  const storageState = await context.storageState()
  await context.close()

  // An old phone on a slow network. The operator is already signed in.
  const [starts, pages, dashboards] = [[], [], []]
  for (let turn = 0; turn < 5; turn++) {
    const { context, page } = await open({ storageState, slowed: 6, latency: 300 })
    await page.goto(address, { waitUntil: 'commit' })
    starts.push(await timeUntil(page, '.home-content:not(:has(strong:empty))'))
    // The operator looks at the figures for a while.
    await page.waitForTimeout(2000)
    pages.push(await timeUntil(page, '.covered', '.tile'))
    await goBack(page)
    dashboards.push(await timeUntil(page, 'iframe:not(.waiting)', '.water .figure'))
    await context.close()
  }

  // A 2G network. The operator taps as soon as there is something to tap.
  const functions = []
  for (let turn = 0; turn < 5; turn++) {
    const { context, page } = await open({ storageState, speed: 40_000 })
    await page.goto(address, { waitUntil: 'commit' })
    await timeUntil(page, '.tile')
    functions.push(await timeUntil(page, SECOND_TAB, '.tab-bar :nth-child(2)'))
    await context.close()
  }

  console.log(`Scripts and styles of the sign-in page: ${(bytes / 1000).toFixed(0)} kB compressed (limit: 200)
Time from a tap until the page is open: ${median(taps)} ms (median of 200, limit: 100)
Memory before and after opening and closing a page 200 times: ${before} and ${after} MB (limit: 10 % more)
On an old phone with a slow network (CPU slowed 6 times, 300 ms latency, medians of ${starts.length}):
- From the start until the home page shows its figures: ${median(starts)} ms
- From a tap until the first page is open: ${median(pages)} ms
- From a tap until a page of the dashboard is open: ${median(dashboards)} ms
On a 2G network (40 kB per second), from a tap until the tab "功能" is open: ${median(functions)} ms`)
} finally {
  await browser.close()
}
process.exit()
