// The stack of open pages. Covered pages stay mounted, so that they keep what the operator has typed and where they have
// scrolled. Each page has an entry in the browser's history.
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
import { askOperator, feedback, showBusy, toast } from './feedback'
import {
  currentAddress,
  currentEntry,
  historySettled,
  moveInHistory,
  onOperatorMove,
  writeEntry,
  type HistoryEntry,
} from './history'
import { host, reloadApp } from './host'
import { ReloadRequiredError } from './import-part'

export interface OpenPage {
  id: number
  path: string
  address: string
  route: Route
  component: Component
  props: Query
  /** The permission that hasn't been checked yet, because the page was opened by its address. */
  needs?: Needs
  /** The record that should have been passed to it is missing. */
  lacksRecord: boolean
  /** Opened without a permission check. Reloading it or coming back to it doesn't check either. */
  unchecked?: boolean
  /** Whether the operator has typed something on it, other than a search. */
  hasInput: boolean
  /** Called before a back action closes the page, the last one first. */
  onBack: Set<BackHandler>
  /** The dialogs with a form that are open on this page, the last one on top. */
  forms: Set<object>
}

/**
 * Returns true if it has dealt with the back action, so that the page stays open. `byBrowser` is true for the browser's
 * own back button: then the browser has already gone back one entry.
 */
export type BackHandler = (byBrowser: boolean) => boolean

interface Settings {
  routes: Record<string, Route>
  /** The page to open when there is no other. */
  home: '/views/Home/Home'
  /** Tells the operator if they don't have the permission. */
  checkPermission: (needs: Needs) => Promise<boolean>
  /** Returns the id of the chosen project, or an empty text. */
  projectNow: () => string
}
let settings: Settings

let nextId = 0

/**
 * The pages by their position in the history. After a reload, only the top one is mounted. The others are undefined, and
 * load when the operator goes back to them.
 */
const stack = shallowRef<(OpenPage | undefined)[]>([])
/** The page that stays visible while the top one is loading. */
const previous = shallowRef<OpenPage>()
/** The mounted tab pages. They stay until a relaunch. */
const tabs = shallowRef<OpenPage[]>([])

/** The position of the top page. 0 is the first one. */
const depth = () => stack.value.length - 1
export const topPage = computed(() => stack.value.at(-1) ?? previous.value)
export const openPages = computed(() =>
  [...new Set([...tabs.value, ...stack.value, topPage.value])].filter(page => !!page),
)
export const isOpen = (page: OpenPage) => openPages.value.includes(page)

/** The form that the operator is filling in: the top dialog, or else the page itself. */
export const currentForm = (): object | undefined => [...(topPage.value?.forms ?? [])].at(-1) ?? topPage.value
export const isFormClosed = (form: object | undefined) =>
  !openPages.value.some(page => page === form || page.forms.has(form!))

// ---- Addresses

/** How a page is opened. */
interface Opening {
  /** Opened by the app itself, or through a history entry that the app wrote, rather than by a link from anywhere. */
  internal: boolean
  /** Skip the permission check. */
  unchecked?: boolean
  /** The objects in its query. They can't be written into the address. */
  records?: Query
}

const needsOf = ({ needs }: Pick<Route, 'needs'>, query: Texts) =>
  typeof needs === 'function' ? needs(query) : needs
function routeOf(path: string) {
  const name = path.slice(1)
  return Object.hasOwn(settings.routes, name) ? settings.routes[name] : undefined
}

/** Keeps only the props that the page declares. Vue would add the others to its root element as attributes. */
function declaredProps(component: Component & { props?: object }, given: Query): Query {
  const known = Object.keys(component.props ?? {})
  return Object.fromEntries(Object.entries(given).filter(([name]) => known.includes(name)))
}

let isOffering = false

/**
 * Offers to reload the app, if that is the only thing that can help. Never reload without asking, except for a tap that
 * opens a page: if the reload doesn't help, the app could reload forever.
 */
export async function offerReload() {
  if (isOffering) return
  isOffering = true
  const agreed = await askOperator('需要重新打开应用才能继续，未提交的内容会丢失。现在重新打开吗？')
  isOffering = false
  if (agreed) await reloadApp()
}

/**
 * Takes the place of a page that can only be loaded after a reload. Reloads the app at this page's address, but asks
 * first if the operator has typed something.
 */
const ReloadPage: Component = {
  setup() {
    onMounted(async () => {
      await historySettled()
      if (openPages.value.some(page => page.hasInput)) await offerReload()
      else await reloadApp()
      goBack()
    })
    return () => null
  },
}

/** Returns `ReloadPage` if a reload can help. It can't if the very first page has failed to load. */
function orReloadPage(failure: unknown) {
  if (failure instanceof ReloadRequiredError && topPage.value) return { default: ReloadPage }
  throw failure
}

/** Creates a page, or tells the operator why that isn't possible. Doesn't open it yet. */
async function loadPage(
  address: string,
  { internal, unchecked, records }: Opening,
): Promise<OpenPage | undefined> {
  const [path, given] = readAddress(address)
  const route = routeOf(path)
  if (!route) return void toast('页面不存在')
  let hideBusy = () => {}
  const slow = setTimeout(() => (hideBusy = showBusy()), 100)
  try {
    const component = markRaw((await route.page().catch(orReloadPage)).default)
    const query = { ...given, ...route.convertQuery?.(given) }
    if (!internal) for (const field of route.internalFields ?? []) delete query[field]
    return {
      id: nextId++,
      path,
      address: toAddress(
        path,
        route.soon || component === ReloadPage ? query : declaredProps(component, query),
      ),
      route,
      component,
      props: {
        ...declaredProps(component, { ...query, ...records }),
        ...(route.soon && { title: route.soon }),
      },
      needs: unchecked ? undefined : needsOf(route, query),
      lacksRecord: !!route.needsRecord && !records,
      unchecked,
      hasInput: false,
      onBack: new Set(),
      forms: new Set(),
    }
  } catch {
    toast('网络错误,请检查网络')
  } finally {
    clearTimeout(slow)
    hideBusy()
  }
}

/** Creates the page of the current address, if there is one. Without a history entry, the address was typed. */
async function loadAddress() {
  const [address, entry] = [currentAddress(), currentEntry()]
  if (address) return loadPage(address, { internal: !!entry, unchecked: entry?.unchecked })
}

// ---- Opening and closing pages

/** Identifies the last relaunch in the history. */
let run = ''

/** Writes the top page into the history, as a new entry or over the current one. */
function writeTop(how: 'pushState' | 'replaceState') {
  const { address, unchecked } = topPage.value!
  writeEntry(how, { run, depth: depth(), unchecked, project: settings.projectNow() }, address)
}

/** Shows a page above the top one. */
function addPage(page: OpenPage, how: 'pushState' | 'replaceState' = 'pushState') {
  jumpsNext = false
  stack.value = [...stack.value, page]
  writeTop(how)
}

/** Shows a page in place of the top one. */
function replaceTop(page: OpenPage) {
  stack.value = [...stack.value.slice(0, -1), page]
  writeTop('replaceState')
}

/** Closes the pages above this position, and shows the one that is there. Loads it if it isn't mounted. */
function showPageAt(position: number) {
  previous.value = topPage.value
  stack.value = Array.from({ length: position + 1 }, (_, at) => stack.value[at])
  if (!stack.value[position]) void loadTop()
}

/** Loads the top page, which isn't mounted: the one in the address, or `path`. */
async function loadTop(path?: Path) {
  const expected = stack.value
  await historySettled()
  if (stack.value !== expected) return
  let page = await (path ? loadPage(path, { internal: true }) : loadAddress())
  // After a start, there is no previous page that could stay visible.
  if (!page && !topPage.value) page = await loadPage(settings.home, { internal: true })
  // The operator may have moved on meanwhile.
  if (!page || stack.value !== expected) return
  if (page.route.tab) tabs.value = [page]
  replaceTop(page)
}

/** The number of relaunches. A page that was still loading during a relaunch is dropped. */
let relaunches = 0
let isLoading = false

/**
 * Loads a page after a tap, if the operator has the permission. Ignores further taps meanwhile. Returns undefined if
 * the operator has left the current page before the new one has loaded.
 */
async function loadForTap(address: string, opening: Omit<Opening, 'internal'> = {}) {
  if (isLoading) return
  isLoading = true
  const [before, from] = [relaunches, topPage.value]
  try {
    const [path, query] = readAddress(address)
    const needs = opening.unchecked ? undefined : needsOf(routeOf(path) ?? {}, query)
    if (needs !== undefined && !(await settings.checkPermission(needs))) return
    const page = await loadPage(address, { internal: true, ...opening })
    if (page) page.needs = undefined
    if (before === relaunches && from === topPage.value) return page
  } finally {
    isLoading = false
  }
}

/** The query can only be omitted if the page has no required props. */
type Given<P extends Path> = object extends QueryOf<P> ? [query?: QueryOf<P>] : [query: QueryOf<P>]

/** Returns the objects in a query, or undefined if there are none. */
function recordsIn(query: Query = {}) {
  const records = Object.entries(query).filter(([, value]) => typeof value === 'object' && value)
  return records.length ? Object.fromEntries(records) : undefined
}

/** Opens a page above the current one: `openPage('/pages/UserAdmin/UserDetail/UserDetail', { userId })`. */
export const openPage = <P extends Path>(path: P, ...[query]: Given<P>) => open(path, query as Query)

/**
 * The same without a permission check, for links that everybody may follow. Reloading the page doesn't check either.
 */
export const openUnchecked = <P extends Path>(path: P, ...[query]: Given<P>) =>
  open(path, query as Query, true)

/** The same with a complete address, for functions and for pages in frames. */
export function openAddress(
  address: string,
  { more, unchecked }: { more?: Query; unchecked?: boolean } = {},
) {
  const [path, query] = readAddress(address)
  return open(path, { ...query, ...more }, unchecked)
}

/** Prefetches a page before it is opened. */
export const prefetchPage = async (address = '') => routeOf(readAddress(address)[0])?.page()

async function open(path: string, query?: Query, unchecked?: boolean) {
  if (appAround) return appAround.open(path, query, unchecked)
  const page = await loadForTap(toAddress(path, query), { unchecked, records: recordsIn(query) })
  if (page) addPage(page)
}

/** Opens a page in place of the current one. */
export const replacePage = <P extends Path>(path: P, ...[query]: Given<P>) =>
  replace(toAddress(path, query as Query), { records: recordsIn(query as Query) })

async function replace(address: string, opening: Omit<Opening, 'internal'>) {
  const page = await loadForTap(address, opening)
  if (page) replaceTop(page)
}

/**
 * Goes back to the nearest page with this path, and closes everything above it. If there is none, opens it in place of
 * the current page. Handlers of a back action can call this.
 */
export async function backTo(path: Path) {
  // If the browser has already gone back one entry, wait until that is undone.
  await historySettled()
  const position = stack.value.slice(0, -1).findLastIndex(page => page?.path === path)
  if (position >= 0) goBack(depth() - position)
  else await replace(path, { unchecked: true })
}

/** Closes all pages and opens this one. Returns false if it couldn't be loaded, or if another relaunch has begun. */
export async function relaunch<P extends Path>(path: P, ...[query]: Given<P>) {
  const address = toAddress(path, query as Query)
  if (appAround) return appAround.relaunch(address)
  const mine = ++relaunches
  const page = await loadPage(address, { internal: true, unchecked: true })
  if (!page || mine !== relaunches) return false
  if (depth()) moveInHistory(-depth())
  run = String(Date.now())
  tabs.value = page.route.tab ? [page] : []
  stack.value = []
  replaceTop(page)
  return true
}

/** Shows a tab page in the state in which it was left. */
export async function switchTab(path: Path) {
  const mounted = tabs.value.find(tab => tab.path === path)
  const page = mounted ?? (await loadForTap(path))
  if (!page) return
  if (!mounted) tabs.value = [...tabs.value, page]
  replaceTop(page)
}

/** Closes the top page, or several. */
export function goBack(pages = 1) {
  if (appAround) return appAround.goBack(pages)
  if (!depth()) return void (topPage.value?.route.tab || relaunch(settings.home))
  if (topPage.value?.route.chain === 'restart') jumpsNext = false
  const closed = Math.min(pages, depth())
  moveInHistory(-closed)
  showPageAt(depth() - closed)
}

// ---- Leaving a page: with its back arrow, the device's back key, a swipe from the edge, or the browser's back button

/**
 * Whether the next system back jumps, if the page has the chain `jump`. Set by a system back on such a page. Reset when
 * another page is opened, and by the chain `restart`.
 */
let jumpsNext = false

/** How many pages a system back closes; see `chain` in `Route`. */
function pagesToClose() {
  const { chain } = topPage.value?.route ?? {}
  const jumps = chain === 'jump' && jumpsNext
  if (chain === 'jump') jumpsNext = true
  if (chain === 'restart') jumpsNext = false
  if (!jumps) return 1
  // A chain never begins with a tab page, but with the page opened from it.
  const below = stack.value.slice(0, -1).filter(page => page && !page.route.tab)
  // Don't jump over a page where the operator has typed something, because that would be lost.
  const target = below.findLast(page => !page!.route.chain || page!.hasInput) ?? below[0]
  return target ? depth() - stack.value.indexOf(target) : 1
}

/** Calls the page's handlers for a back action, the last one first. Returns whether one of them has dealt with it. */
export const runBackHandlers = ({ byBrowser = false } = {}) =>
  [...(topPage.value?.onBack ?? [])].reverse().some(handler => handler(byBrowser))

/** Called by the back arrow of a page. */
export const leave = () => void (runBackHandlers() || goBack())

/** Called by the device's back key and by a swipe from the edge. */
function systemBack() {
  if (runBackHandlers()) return
  if (depth()) goBack(pagesToClose())
  else host.leave()
}

/** Follows the operator, who has used the browser's buttons or typed an address. */
function followHistory(entry: HistoryEntry | null) {
  if (!entry) return openTyped()
  const by = entry.depth - depth()
  // The entry belongs to a frame, not to one of our pages.
  if (!by) return
  // The pages of this entry were closed by a relaunch, so undo the step.
  if (entry.run !== run) return moveInHistory(-by)
  if (by > 0) {
    jumpsNext = false
    return showPageAt(entry.depth)
  }
  if (runBackHandlers({ byBrowser: true })) return moveInHistory(-by)
  // Several entries at once: the operator has chosen one in the browser's menu, or has tapped twice on a slow phone.
  if (by < -1) return showPageAt(entry.depth)
  const closed = pagesToClose()
  // The browser has already gone back one entry, so go the others.
  if (closed > 1) moveInHistory(1 - closed)
  showPageAt(depth() - closed)
}

/** Opens the page of an address that somebody has typed, above the others. */
async function openTyped() {
  const address = currentAddress()
  const page = await loadAddress()
  // The operator may have gone back while the page was loading.
  if (address !== currentAddress()) return
  if (page) addPage(page, 'replaceState')
  else moveInHistory(-1)
}

/** Detects a swipe from the left edge, on devices that don't do it themselves. */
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

// ---- Web pages in frames. They use the same components as the app, but let the app open other pages.

interface AppAround {
  open(path: string, query?: Query, unchecked?: boolean): void
  relaunch(address: string): boolean
  goBack(pages: number): void
}
/** Only set in a frame. */
let appAround: AppAround | undefined

/**
 * Starts a web page in a frame, which consists of a single page. Returns a function to call when the app covers or
 * uncovers it.
 */
export function startFrame(component: Component, query: Query, app: AppAround) {
  appAround = app
  const createPage = (): OpenPage => ({
    id: nextId++,
    path: '',
    address: '',
    route: { page: async () => ({ default: component }) },
    component: markRaw(component),
    props: declaredProps(component, query),
    lacksRecord: false,
    hasInput: false,
    onBack: new Set(),
    forms: new Set(),
  })
  // The second one is never shown. It stands for the app's page that covers the frame.
  const [own, other] = [createPage(), createPage()]
  const cover = (covered: boolean) => void (stack.value = covered ? [own, other] : [own])
  cover(false)
  return cover
}

// ---- Start

/** The second tap of a double tap must not hit the page that the first one has opened. */
function ignoreSecondTaps() {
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
}

/** Prepares the stack of pages, but doesn't open one yet. */
export function startPages(given: Settings) {
  settings = given
  const entry = currentEntry()
  run = entry?.run ?? String(Date.now())
  stack.value = Array.from({ length: (entry?.depth ?? 0) + 1 })
  history.scrollRestoration = 'manual'
  onOperatorMove(followHistory)
  host.onBackKey(systemBack)
  ignoreSecondTaps()
  addEventListener('input', ({ target }) => {
    const isSearch = (target as Element).matches('[type=search]')
    if (topPage.value && !isSearch) topPage.value.hasInput = true
  })
  if (host.swipesBack) watchEdge()
  // Hide the loading indicators of the previous page, but not those of changes: until a change is done, another one
  // can't start.
  watch(topPage, () => (feedback.busy = feedback.busy.filter(({ masked }) => masked)))
  watch(
    () => !!topPage.value?.route.light,
    light => host.statusBar(light),
  )
}

/**
 * Opens the first page after a start: `path`, or the one in the address, or home. Returns true if home was opened
 * because the address belongs to another project than the chosen one.
 */
export async function openFirst(path?: Path) {
  const project = currentEntry()?.project
  if (!path && project && project !== settings.projectNow()) return relaunch(settings.home)
  await loadTop(path)
  return false
}
