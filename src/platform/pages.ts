// The open pages, one above the other. Pages below stay alive; the browser's history holds one entry for each,
// so that its back key, its reload and an address typed by hand all work.
import { computed, markRaw, shallowRef, watch, type Component } from 'vue'
import { device } from './device'
import { feedback, showBusy, toast } from './feedback'

export interface Route {
  /** Loads the page. */
  page: () => Promise<{ default: Component }>
  /** Set while the page itself is still to come: an empty page stands in, with this title. */
  soon?: string
  /** One of the four pages of the tab bar. */
  tab?: boolean
  /** Light status-bar text, for pages that are dark at the top. */
  light?: boolean
  /** The edge swipe does not close the page. */
  noSwipe?: boolean
  /**
   * Detail pages open one another in long chains. After one system back, a second one on a `jump` page returns to the
   * page that heads the chain. A `step` page always goes one page back; a `restart` page does too, and so does the next.
   */
  chain?: 'jump' | 'step' | 'restart'
}

export type Query = Record<string, string | number | undefined>

export interface OpenPage {
  id: number
  path: string
  address: string
  route: Route
  component: Component
  props: Record<string, string>
  /**
   * Asked before a system back leaves the page; true: the page has done what was to do. `byKey`: nothing has moved yet,
   * while a browser has gone one back by itself.
   */
  onBack: Set<(byKey: boolean) => boolean>
}

let routes: Record<string, Route> = {}
let home = ''
let nextId = 0

/** The pages above the start of the history that are alive, bottom first. After a reload only the top one is. */
const stack = shallowRef<OpenPage[]>([])
/** Tab pages are built once and kept until a relaunch. */
const tabs = shallowRef<OpenPage[]>([])

export const topPage = computed(() => stack.value.at(-1))
export const openPages = computed(() => [...new Set([...tabs.value, ...stack.value])])

// ---- Addresses

const toAddress = (path: string, query: Query = {}) => {
  // What comes from a server's record may be null.
  const fields = Object.entries(query).filter(([, value]) => value !== undefined && value !== null)
  const text = new URLSearchParams(fields.map(([name, value]) => [name, String(value)])).toString()
  return path + (text && '?' + text)
}

async function load(address: string): Promise<OpenPage | undefined> {
  const [path, query] = address.split(/\?(.*)/s)
  const route = Object.hasOwn(routes, path.slice(1)) ? routes[path.slice(1)] : undefined
  if (!route) return void toast('页面不存在')
  let loaded = () => {}
  const slow = setTimeout(() => (loaded = showBusy()), 100)
  try {
    const component = markRaw((await route.page()).default) as Component & { props?: object }
    // Only what the page asks for by name: anything else in an address would land on its root element.
    const known = Object.keys(component.props ?? {})
    const values = [...new URLSearchParams(query)].filter(([name]) => known.includes(name))
    const props = { ...Object.fromEntries(values), ...(route.soon && { title: route.soon }) }
    return { id: nextId++, path, address, route, component, props, onBack: new Set() }
  } catch {
    toast('网络错误,请检查网络')
  } finally {
    clearTimeout(slow)
    loaded()
  }
}

// ---- The browser's history. An entry's state tells its depth, and the run of pages that it belongs to.

let run = ''
let depth = 0
let order: Promise<void> = Promise.resolve()
let arrived: (() => void) | undefined

/** History steps take their time: each waits for the one before. */
const inOrder = (step: () => void | Promise<void>) => (order = order.then(step))

const write = (how: 'pushState' | 'replaceState', address: string, at: number) =>
  inOrder(() => history[how]({ run, depth: at }, '', '#' + address))

const move = (by: number) =>
  inOrder(
    () =>
      new Promise<void>(done => {
        const late = setTimeout(() => arrived?.(), 500)
        arrived = () => {
          clearTimeout(late)
          arrived = undefined
          done()
        }
        go(by)
      }),
  )

/** Links followed in frames leave entries between ours. Newer browsers can leave them out of the count. */
function go(by: number) {
  const { navigation } = window as { navigation?: Navigation }
  const target = navigation?.entries()[navigation.currentEntry.index + by]
  if (target) navigation!.traverseTo(target.key).committed.catch(console.warn)
  else history.go(by)
}

interface Navigation {
  currentEntry: { index: number }
  entries(): { key: string }[]
  traverseTo(key: string): { committed: Promise<unknown> }
}

// ---- What pages do

let opening = false
/** Counts the relaunches: only the last one counts, and what was being opened before it is dropped. */
let launches = 0

/** Loads what a tap asked for. A second tap meanwhile gets nothing. */
async function loadOnce(address: string) {
  if (opening) return
  opening = true
  const mine = launches
  const page = await load(address)
  opening = false
  if (mine === launches) return page
}

/** Opens a page above the current one. */
export async function openPage(path: string, query?: Query) {
  const page = await loadOnce(toAddress(path, query))
  if (page) place(page)
}

function place(page: OpenPage, history: 'pushState' | 'replaceState' = 'pushState') {
  returned = false
  stack.value = [...stack.value, page]
  write(history, page.address, ++depth)
}

/** Puts a page in the place of the current one. */
export async function replacePage(path: string, query?: Query) {
  const page = await loadOnce(toAddress(path, query))
  if (!page) return
  stack.value = [...stack.value.slice(0, -1), page]
  write('replaceState', page.address, depth)
}

/** Closes every page and opens one; tells whether it could. */
export async function relaunch(path: string, query?: Query) {
  const mine = ++launches
  const page = await load(toAddress(path, query))
  if (!page || mine !== launches) return false
  tabs.value = page.route.tab ? [page] : []
  stack.value = [page]
  if (depth) move(-depth)
  depth = 0
  run = String(Date.now())
  write('replaceState', page.address, 0)
  return true
}

/** Shows a tab page, as it was left. */
export async function switchTab(path: string) {
  const kept = tabs.value.find(tab => tab.path === path)
  const page = kept ?? (await loadOnce(path))
  if (!page) return
  if (!kept) tabs.value = [...tabs.value, page]
  stack.value = [page]
  write('replaceState', page.address, depth)
}

/** Goes back by some pages. */
export function goBack(pages = 1) {
  if (!depth) return void (topPage.value?.route.tab || relaunch(home))
  if (topPage.value?.route.chain === 'restart') returned = false
  const by = Math.min(pages, depth)
  depth -= by
  move(-by)
  if (stack.value.length > by) stack.value = stack.value.slice(0, -by)
  else inOrder(revive)
}

/** After a reload the pages below are not alive: the address tells which one to build. */
async function revive() {
  const address = location.hash.slice(1)
  const page = await load(address)
  // Meanwhile a further step back can have led on.
  if (!page || address !== location.hash.slice(1)) return
  if (page.route.tab) tabs.value = [page]
  stack.value = [page]
}

// ---- The device's own back: its key, a swipe from the edge, the browser's button

/** True after a system back, until another page is opened. */
let returned = false

/** How many pages a system back leaves behind. */
function stepsBack() {
  const pages = stack.value
  const { chain } = pages.at(-1)!.route
  const head = pages.findLastIndex(page => !page.route.chain)
  const jumps = chain === 'jump' && returned
  if (chain === 'jump') returned = true
  if (chain === 'restart') returned = false
  return jumps ? Math.max(1, pages.length - 1 - Math.max(0, head)) : 1
}

const handled = (byKey: boolean) => [...(topPage.value?.onBack ?? [])].reverse().some(back => back(byKey))

export function systemBack() {
  if (handled(true)) return
  if (depth) goBack(stepsBack())
  else device.leave()
}

async function onHistory({ state }: PopStateEvent) {
  if (arrived) return arrived()
  // An address typed by hand opens its page above the others.
  if (!state) {
    const page = await load(location.hash.slice(1))
    if (page) return place(page, 'replaceState')
    return void move(-1)
  }
  const by = state.depth - depth
  // None of our pages has changed places.
  if (!by) return
  // Pages closed by a relaunch can't be reached by the forward key.
  if (state.run !== run) return void move(-by)
  if (by > 0) {
    returned = false
    depth = state.depth
    const page = await load(location.hash.slice(1))
    if (page) stack.value = by === 1 ? [...stack.value, page] : [page]
    return
  }
  if (by === -1 && handled(false)) return void move(1)
  const steps = by === -1 ? stepsBack() : -by
  depth -= steps
  // The browser has gone one back already; go the rest.
  if (steps > 1 && by === -1) move(1 - steps)
  if (stack.value.length > steps) stack.value = stack.value.slice(0, -steps)
  else await revive()
}

/** A swipe from the left edge, where the device has no back gesture of its own. */
function watchEdge() {
  let from: Touch | undefined
  addEventListener('touchstart', ({ touches }) => {
    from = touches.length === 1 && touches[0].clientX < 24 ? touches[0] : undefined
  })
  addEventListener('touchend', ({ changedTouches: [to] }) => {
    if (!from || topPage.value?.route.noSwipe) return
    const right = to.clientX - from.clientX
    if (right > 80 && right > 2 * Math.abs(to.clientY - from.clientY)) systemBack()
  })
}

// ---- Start

/** Takes the table of pages, and the one that stands for "nothing else is open". */
export function startPages(table: Record<string, Route>, homePath: string) {
  routes = table
  home = homePath
  run = history.state?.run ?? String(Date.now())
  depth = history.state?.depth ?? 0
  history.scrollRestoration = 'manual'
  addEventListener('popstate', onHistory)
  device.onBackKey(systemBack)
  // The second tap of a double tap was not meant for the page that the first one opened.
  let tapped: OpenPage | undefined
  addEventListener(
    'click',
    event => {
      if (event.detail < 2) tapped = topPage.value
      else if (tapped !== topPage.value) {
        event.stopPropagation()
        event.preventDefault()
      }
    },
    true,
  )
  if (device.swipesBack) watchEdge()
  // What a page waits for is no matter of the next one. What is being changed is: a second change would be dropped.
  watch(topPage, () => (feedback.busy = feedback.busy.filter(({ masked }) => masked)))
  watch(
    () => !!topPage.value?.route.light,
    light => device.statusBar(light),
  )
}

/** Opens the first page of a start: the one of the address, or home. */
export async function openFirst(address = location.hash.slice(1) || home) {
  const page = (await load(address)) ?? (await load(home))
  if (!page) return
  if (page.route.tab) tabs.value = [page]
  stack.value = [page]
  write('replaceState', page.address, depth)
}
