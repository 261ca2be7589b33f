// The open pages, one above the other. Pages below stay alive; the browser's history holds one entry for each,
// so that its back key, its reload and an address typed by hand all work.
import { computed, markRaw, onMounted, shallowRef, watch, type Component } from 'vue'
import type { Needs } from '@/utils/permissions'
import {
  readAddress,
  toAddress,
  type Path,
  type Query,
  type QueryOf,
  type Route,
  type Texts,
} from './address'
import { device, startAnew } from './device'
import { ask, feedback, showBusy, toast } from './feedback'
import { Gone } from './parts'

export interface OpenPage {
  id: number
  /** Its place in the history: 0 is the start. */
  at: number
  path: string
  address: string
  route: Route
  component: Component
  props: Query
  /** The permission that it still has to ask for: nobody has, on the way to it. */
  needs?: Needs
  /** What its opener was to hand over is missing. */
  cold: boolean
  /** Opened more freely than others may: a reload or a way back doesn't ask, either. */
  free?: boolean
  /**
   * Asked before a system back leaves the page; true: the page has done what was to do. `byKey`: nothing has moved yet,
   * while a browser has gone one back by itself.
   */
  onBack: Set<(byKey: boolean) => boolean>
  /** The dialogs that are filled in on it, the last one on top. */
  forms: Set<object>
}

let routes: Record<string, Route> = {}
let home: Path
let admit: (needs: Needs) => Promise<boolean> = async () => true
/** The project that pages are about now; empty where none is chosen. */
let projectNow = () => ''
let nextId = 0

/** The pages above the start of the history that are alive, bottom first. After a reload only the top one is. */
const stack = shallowRef<OpenPage[]>([])
/** Tab pages are built once and kept until a relaunch. */
const tabs = shallowRef<OpenPage[]>([])

export const topPage = computed(() => stack.value.at(-1))
export const openPages = computed(() => [...new Set([...tabs.value, ...stack.value])])
export const isOpen = (page: OpenPage) => openPages.value.includes(page)

/** What the operator fills in: a dialog, or else the page itself. */
export const formNow = (): object | undefined => [...(topPage.value?.forms ?? [])].at(-1) ?? topPage.value
export const isLeft = (form: object | undefined) =>
  !openPages.value.some(page => page === form || page.forms.has(form!))

// ---- Addresses

/** How a page comes to be opened. */
interface Opening {
  /** By the app itself, now or when this entry of the history was written. Else by a link from anywhere. */
  own: boolean
  /** Whether the operator may see it needs no asking. */
  free?: boolean
  /** What its address can't hold. */
  records?: Query
}

const needsOf = ({ needs }: Pick<Route, 'needs'>, query: Texts) =>
  typeof needs === 'function' ? needs(query) : needs
const routeOf = (path: string) => (Object.hasOwn(routes, path.slice(1)) ? routes[path.slice(1)] : undefined)

/** Only what the page asks for by name: anything else in an address would land on its root element. */
function asked(component: Component & { props?: object }, given: Query): Query {
  const known = Object.keys(component.props ?? {})
  return Object.fromEntries(Object.entries(given).filter(([name]) => known.includes(name)))
}

let offered = false

/**
 * For what only a new start of the app can bring. Nothing starts anew unasked but by the tap that opens a page: a start that
 * can't have it either would lead to the next one.
 */
export async function offerAnew() {
  if (offered) return
  offered = true
  const agreed = await ask('需要重新打开应用才能继续，未提交的内容会丢失。现在重新打开吗？')
  offered = false
  if (agreed) await startAnew()
}

/** Takes the place of a page that only a new start can bring: the app starts there. */
const Anew: Component = {
  setup() {
    onMounted(async () => {
      await order
      if (document.querySelector('[data-typed]')) await offerAnew()
      else await startAnew()
      goBack()
    })
    return () => null
  },
}

/** What the first page of a start can't have, another start wouldn't bring either. */
function orAnew(failure: unknown) {
  if (failure instanceof Gone && topPage.value) return { default: Anew }
  throw failure
}

async function load(written: string, { own, free, records }: Opening): Promise<OpenPage | undefined> {
  const [path, given] = readAddress(written)
  const route = routeOf(path)
  if (!route) return void toast('页面不存在')
  let loaded = () => {}
  const slow = setTimeout(() => (loaded = showBusy()), 100)
  try {
    const component = markRaw((await route.page().catch(orAnew)).default)
    const query = { ...given, ...route.reads?.(given) }
    if (!own) for (const field of route.inner ?? []) delete query[field]
    return {
      id: nextId++,
      at: 0,
      path,
      address: toAddress(path, route.soon || component === Anew ? query : asked(component, query)),
      route,
      component,
      props: { ...asked(component, { ...query, ...records }), ...(route.soon && { title: route.soon }) },
      needs: free ? undefined : needsOf(route, query),
      cold: !!route.handed && !records,
      free,
      onBack: new Set(),
      forms: new Set(),
    }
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

interface Entry {
  run: string
  depth: number
  free?: boolean
  /** What the page was about. Another tab of the browser may have chosen another one since. */
  project?: string
}

const here = () => location.hash.slice(1)
/** The page of the present entry. */
const loadEntry = (entry: Entry | null) => load(here(), { own: !!entry, free: entry?.free })

/** History steps take their time: each waits for the one before. */
const inOrder = (step: () => void | Promise<void>) => (order = order.then(step))

/** The page takes this place in the history. */
function write(how: 'pushState' | 'replaceState', page: OpenPage, at: number) {
  page.at = at
  const { address, free } = page
  const entry: Entry = { run, depth: at, free, project: projectNow() }
  inOrder(() => history[how](entry, '', '#' + address))
}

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

let busy = false
/** Counts the relaunches: only the last one counts, and what was being opened before it is dropped. */
let launches = 0

/**
 * Loads what a tap asked for, if the operator may see it. A second tap meanwhile gets nothing. Whoever has gone back by
 * then wants it no longer.
 */
async function loadOnce(address: string, opening: Omit<Opening, 'own'> = {}) {
  if (busy) return
  busy = true
  const [mine, from] = [launches, topPage.value]
  try {
    const [path, query] = readAddress(address)
    const needs = opening.free ? undefined : needsOf(routeOf(path) ?? {}, query)
    if (needs !== undefined && !(await admit(needs))) return
    const page = await load(address, { own: true, ...opening })
    if (page) page.needs = undefined
    if (mine === launches && from === topPage.value) return page
  } finally {
    busy = false
  }
}

/** Whatever opens a page must hand over what the page can't do without. */
type Given<P extends Path> = object extends QueryOf<P> ? [query?: QueryOf<P>] : [query: QueryOf<P>]

const records = (query: Query = {}) => {
  const found = Object.entries(query).filter(([, value]) => typeof value === 'object' && value)
  return found.length ? Object.fromEntries(found) : undefined
}

/** Opens a page above the current one: `openPage('/pages/UserAdmin/UserDetail/UserDetail', { userId })`. */
export const openPage = <P extends Path>(path: P, ...[query]: Given<P>) => open(path, query as Query)

/** The same where the way to a page asks for no permission, though others do: neither does a reload of it. */
export const openFreely = <P extends Path>(path: P, ...[query]: Given<P>) =>
  open(path, query as Query, { free: true })

/** The same by a whole address, as functions and the pages in frames have it. */
export function openAddress(address: string, { more, free }: { more?: Query; free?: boolean } = {}) {
  const [path, query] = readAddress(address)
  return open(path, { ...query, ...more }, { free })
}

/** Fetches a page ahead of the tap that opens it. */
export const fetchPage = async (address = '') => routeOf(readAddress(address)[0])?.page()

async function open(path: string, query?: Query, { free }: Pick<Opening, 'free'> = {}) {
  if (outside) return outside.open(path, query, free)
  const page = await loadOnce(toAddress(path, query), { free, records: records(query) })
  if (page) place(page)
}

function place(page: OpenPage, history: 'pushState' | 'replaceState' = 'pushState') {
  returned = false
  stack.value = [...stack.value, page]
  write(history, page, ++depth)
}

/** Puts a page in the place of the current one. */
export const replacePage = <P extends Path>(path: P, ...[query]: Given<P>) =>
  replace(toAddress(path, query as Query), { records: records(query as Query) })

async function replace(address: string, opening: Omit<Opening, 'own'>) {
  const page = await loadOnce(address, opening)
  if (!page) return
  stack.value = [...stack.value.slice(0, -1), page]
  write('replaceState', page, depth)
}

/**
 * Goes back to the nearest page at this path below the current one, whatever lies between them. Where there is none, a new
 * one takes the place of the current page. A page can answer a way back by this.
 */
export async function backTo(path: Path) {
  // A browser that has gone one back by itself comes forth again first.
  await order
  const below = stack.value.slice(0, -1).findLast(page => page.path === path)
  if (below) goBack(depth - below.at)
  else await replace(path, { free: true })
}

/** Closes every page and opens one; tells whether it could. */
export async function relaunch<P extends Path>(path: P, ...[query]: Given<P>) {
  if (outside) return outside.relaunch(toAddress(path, query as Query))
  const mine = ++launches
  const page = await load(toAddress(path, query as Query), { own: true, free: true })
  if (!page || mine !== launches) return false
  tabs.value = page.route.tab ? [page] : []
  stack.value = [page]
  if (depth) move(-depth)
  depth = 0
  run = String(Date.now())
  write('replaceState', page, 0)
  return true
}

/** Shows a tab page, as it was left. */
export async function switchTab(path: Path) {
  const kept = tabs.value.find(tab => tab.path === path)
  const page = kept ?? (await loadOnce(path))
  if (!page) return
  if (!kept) tabs.value = [...tabs.value, page]
  stack.value = [page]
  write('replaceState', page, depth)
}

/** Goes back by some pages. */
export function goBack(pages = 1) {
  if (outside) return outside.goBack(pages)
  if (!depth) return void (topPage.value?.route.tab || relaunch(home as '/views/Home/Home'))
  if (topPage.value?.route.chain === 'restart') returned = false
  const by = Math.min(pages, depth)
  depth -= by
  move(-by)
  if (!uncover()) inOrder(() => void revive())
}

/** Closes the pages above the present place in the history. False: its own page is not alive. */
function uncover() {
  const left = stack.value.filter(({ at }) => at <= depth)
  const alive = left.at(-1)?.at === depth
  if (alive) stack.value = left
  return alive
}

/** After a reload, or by the forward key: the address tells which page to build. Until then the former one is seen. */
async function revive() {
  const at = depth
  const page = await loadEntry(history.state)
  // Meanwhile a further step can have led on.
  if (!page || at !== depth) return
  page.at = at
  if (page.route.tab) tabs.value = [page]
  stack.value = [...stack.value.filter(below => below.at < at), page]
}

// ---- Leaving: by the arrow of a page, by the device's key, a swipe from the edge, or the browser's button

/** True after a system back, until another page is opened. */
let returned = false

/** How many pages a system back leaves behind. */
function stepsBack() {
  const { chain } = topPage.value!.route
  // A tab never heads a chain: the first page above it does.
  const pages = stack.value.filter(({ route }) => !route.tab)
  const head = pages.findLast(({ route }) => !route.chain) ?? pages[0]
  const jumps = chain === 'jump' && returned
  if (chain === 'jump') returned = true
  if (chain === 'restart') returned = false
  return jumps ? Math.max(1, depth - head.at) : 1
}

/** Whether the page answers a way back itself. */
export const handled = (byKey: boolean) =>
  [...(topPage.value?.onBack ?? [])].reverse().some(back => back(byKey))

/** What the arrow of a page does, unless the page answers it itself. */
export const leave = () => void (handled(true) || goBack())

function systemBack() {
  if (handled(true)) return
  if (depth) goBack(stepsBack())
  else device.leave()
}

async function onHistory({ state }: PopStateEvent) {
  if (arrived) return arrived()
  // An address typed by hand opens its page above the others.
  if (!state) {
    const address = here()
    const page = await loadEntry(null)
    // Whoever has gone back by then wants it no longer.
    if (address !== here()) return
    return page ? place(page, 'replaceState') : void move(-1)
  }
  const by = state.depth - depth
  // None of our pages has changed places.
  if (!by) return
  // Pages closed by a relaunch can't be reached by the forward key.
  if (state.run !== run) return void move(-by)
  if (by > 0) {
    returned = false
    depth = state.depth
    return revive()
  }
  if (by === -1 && handled(false)) return void move(1)
  const steps = by === -1 ? stepsBack() : -by
  depth -= steps
  // The browser has gone one back already; go the rest.
  if (steps > 1 && by === -1) move(1 - steps)
  if (!uncover()) await revive()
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

/** The app around a web page in one of its frames: pages are opened there. */
let outside: Outside | undefined
interface Outside {
  open(path: string, query?: Query, free?: boolean): void
  relaunch(address: string): boolean
  goBack(pages: number): void
}

/** A web page in a frame of the app has one page. Returned is what the app tells it: whether another one covers it. */
export function startFrame(component: Component, given: Query, around: Outside) {
  outside = around
  const page = { component: markRaw(component), props: asked(component, given), path: '', address: '' }
  const layer = (): OpenPage => ({
    ...page,
    id: nextId++,
    at: 0,
    route,
    cold: false,
    onBack: new Set(),
    forms: new Set(),
  })
  const route: Route = { page: async () => ({ default: component }) }
  const [own, other] = [layer(), layer()]
  const cover = (covered: boolean) => void (stack.value = covered ? [own, other] : [own])
  cover(false)
  return cover
}

/**
 * Takes the table of pages, the one that stands for "nothing else is open", who says whether the operator may see a page,
 * and who knows the chosen project.
 */
export function startPages(
  table: Record<string, Route>,
  homePath: Path,
  gate: typeof admit,
  project: typeof projectNow,
) {
  routes = table
  home = homePath
  admit = gate
  projectNow = project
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
  // Marks what was typed. A search is soon typed again.
  addEventListener('input', ({ target }) => {
    if (target instanceof HTMLElement && !target.matches('[type=search]')) target.dataset.typed = ''
  })
  if (device.swipesBack) watchEdge()
  // What a page waits for is no matter of the next one. What is being changed is: a second change would be dropped.
  watch(topPage, () => (feedback.busy = feedback.busy.filter(({ masked }) => masked)))
  watch(
    () => !!topPage.value?.route.light,
    light => device.statusBar(light),
  )
}

/**
 * Opens the first page of a start: the one of the address, or home. True: the address and all pages below it are about
 * another project than the chosen one, so that home has taken their place.
 */
export async function openFirst(first?: Path) {
  const entry: Entry | null = history.state
  if (!first && entry?.project && entry.project !== projectNow()) return relaunch(home as '/views/Home/Home')
  const page = (!first && here() && (await loadEntry(entry))) || (await load(first ?? home, { own: true }))
  if (!page) return false
  if (page.route.tab) tabs.value = [page]
  stack.value = [page]
  write('replaceState', page, depth)
  return false
}
