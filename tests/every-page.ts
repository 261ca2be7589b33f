// Opens every page that has an address, and reports those that don't work.
import { vi } from 'vitest'
import type { Route } from '../src/platform/address'
import { routes } from '../src/routes'
import { routes as dashboard } from '../src/static/brellin_manage_pages/routes'
import type { App } from './app'

// `routes.ts` imports these pages, and they need a browser.
vi.mock('../src/views/Home/Home.vue', () => ({ default: {} }))
vi.mock('../src/views/Login/Login.vue', () => ({ default: {} }))

/** All ids in the addresses are 1. */
const ids =
  'id deviceId device_id userId staffId staff_id groupid cardId gateway_id couponId noticeId deposit_id ' +
  'merchantId entryId inviteCode out_request_no orderId order_id detailsId'
const query = new URLSearchParams([
  ...ids.split(' ').map(name => [name, '1']),
  ['out_trade_no', 'CZ1'],
  ['create_at', '2026-05-06 07:08:09'],
]).toString()
const data = encodeURIComponent('{"device_id":"1","building_id":"1","floor_id":"1"}')

/**
 * Whether this is the page for choosing a project. If there is none to choose, it opens another page by itself. That
 * would close the page that is visited next, so it comes last.
 */
const isProjectChoice = (address: string) => address.includes('CutProject')

/** All addresses, except for the sign-in page and the pages that close if they are opened without a record. */
const addresses = Object.entries<Route>(routes)
  .filter(([path, { needsRecord }]) => !needsRecord && !/Login\/Login$|AddGroup$/.test(path))
  .flatMap(([path]) => {
    if (path.endsWith('StatisticalAnalysis')) return [0, 1, 2, 3, 4].map(tab => `/${path}?indexTab=${tab}`)
    if (!path.endsWith('WebView')) return `/${path}?${query}`
    // Leave out the example, which isn't in the release build, and the full-screen pages, which need data to show.
    const pages = Object.keys(dashboard).filter(page => !/^example$|Screen$/.test(page))
    return pages.map(page => `/${path}?title=${page}&page=${page}&data=${data}`)
  })
  .sort((one, other) => Number(isProjectChoice(one)) - Number(isProjectChoice(other)))

/**
 * Runs in the browser. Opens one page after the other, waits until it has finished loading, and returns what is wrong.
 */
async function findProblems(addresses: string[]) {
  const { fetch } = window
  let pendingRequests = 0
  let deniedPaths = ''
  window.fetch = async (...request) => {
    pendingRequests++
    try {
      const reply = await fetch(...request)
      const text = await reply.clone().text()
      if (text.includes('error_permission_denied')) deniedPaths += ` ${new URL(reply.url).pathname}`
      return reply
    } finally {
      setTimeout(() => pendingRequests--)
    }
  }
  /** The page on top. Undefined while the app is starting. */
  const top = () => [...document.querySelectorAll('.open-page:not(.covered)')].at(-1)
  const problems: string[] = []
  for (const address of addresses) {
    const previousPage = top()
    location.hash = address
    let problem = ''
    deniedPaths = ''
    // Some pages only show an error after a timeout of 15 seconds.
    for (let idleChecks = 0, startTime = Date.now(); idleChecks < 3 && Date.now() - startTime < 20_000;) {
      await new Promise(resolve => setTimeout(resolve, 10))
      const frame = top()?.querySelector('iframe')
      const parts = [top(), frame?.contentDocument?.body]
      const text = parts.map(part => part?.textContent).join(' ')
      const loadingProblem =
        (top() === previousPage && 'does not open') ||
        (parts.some(part =>
          part?.querySelector('.van-loading, .busy, .chart .waiting, .chart svg:empty, .figure strong:empty'),
        ) &&
          'turns without end') ||
        (!frame && !text.trim() && 'is blank')
      problem =
        loadingProblem ||
        (deniedPaths && `is refused${deniedPaths}`) ||
        text.match(/.{0,20}(null|undefined|NaN|Invalid Date|\[object).{0,20}/)?.[0] ||
        ''
      idleChecks = pendingRequests || loadingProblem ? 0 : idleChecks + 1
    }
    if (problem) problems.push(`${address.split(/\?id|&data/)[0]}: ${problem}`)
  }
  return problems
}

/** The number of browser tabs among which the pages are divided. */
const TABS = 4
/** The timeout for tests that open all pages, in ms. On a busy machine, that takes long. */
export const LONG_TEST = { timeout: 180_000 }

/** Opens all pages. Returns what is wrong, with the address of the page. */
export async function openAll({ page, address }: App) {
  const tabs = await Promise.all(
    Array.from({ length: TABS }, async (_, at) => {
      const tab = at ? await page.context().newPage() : page
      if (at) await tab.goto(address)
      // The app has started when it shows its tab bar, or a reminder in front of that.
      await tab.locator('nav, [role=dialog]').first().waitFor()
      return tab
    }),
  )
  const addressesOf = (at: number) => addresses.filter((_, nth) => nth % TABS === at)
  return (await Promise.all(tabs.map((tab, at) => tab.evaluate(findProblems, addressesOf(at))))).flat()
}
