// The stack of open pages. Covered pages stay mounted. Each page has its own entry in the browser's history, so that
// the back key, reloading and typed addresses work.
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
import { host, reloadApp } from './host'
import { ReloadRequiredError } from './import-part'

export interface OpenPage {
  id: number
  /** Its position in the history. 0 is the first one. */
  at: number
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
  free?: boolean
  /**
   * Called before any back action closes the page. A handler returns true if it has dealt with it. `byKey` is false for
   * the browser's own back button, which has already moved in the history, and true for everything else.
   */
  onBack: Set<(byKey: boolean) => boolean>
  /** The dialogs with a form that are open on this page, the last one on top. */
  forms: Set<object>
}

let routes: Record<string, Route> = {}
let home: Path
let admit: (needs: Needs) => Promise<boolean> = async () => true
/** The id of the chosen project, or an empty text. */
let projectNow = () => ''
let nextId = 0

/** The mounted pages, bottom first. After a reload, only the top one is mounted. */
const stack = shallowRef<OpenPage[]>([])
/** The mounted tab pages. They stay until a relaunch. */
const tabs = shallowRef<OpenPage[]>([])

export const topPage = computed(() => stack.value.at(-1))
export const openPages = computed(() => [...new Set([...tabs.value, ...stack.value])])
export const isOpen = (page: OpenPage) => openPages.value.includes(page)

/** The form that the operator is filling in: the top dialog, or else the page itself. */
export const currentForm = (): object | undefined => [...(topPage.value?.forms ?? [])].at(-1) ?? topPage.value
export const isFormClosed = (form: object | undefined) =>
  !openPages.value.some(page => page === form || page.forms.has(form!))

// ---- Addresses

/** How a page is opened. */
interface Opening {
  /** Opened by the app itself, or through a history entry that the app wrote, rather than by a link from anywhere. */
  own: boolean
  /** Skip the permission check. */
  free?: boolean
  /** The objects in its query. They can't be written into the address. */
  records?: Query
}

const needsOf = ({ needs }: Pick<Route, 'needs'>, query: Texts) =>
  typeof needs === 'function' ? needs(query) : needs
const routeOf = (path: string) => (Object.hasOwn(routes, path.slice(1)) ? routes[path.slice(1)] : undefined)

/** Keeps only the props that the page declares. Vue would add the others to its root element as attributes. */
function declaredProps(component: Component & { props?: object }, given: Query): Query {
  const known = Object.keys(component.props ?? {})
  return Object.fromEntries(Object.entries(given).filter(([name]) => known.includes(name)))
}

let offered = false

/**
 * Offers to reload the app, if that is the only thing that can help. Never reload without asking, except for a tap that
 * opens a page: if the reload doesn't help, the app could reload forever.
 */
export async function offerReload() {
  if (offered) return
  offered = true
  const agreed = await askOperator('需要重新打开应用才能继续，未提交的内容会丢失。现在重新打开吗？')
  offered = false
  if (agreed) await reloadApp()
}

/**
 * Takes the place of a page that can only be loaded after a reload. Reloads the app at this page's address, but asks
 * first if the operator has typed something.
 */
const ReloadPage: Component = {
  setup() {
    onMounted(async () => {
      await order
      if (document.querySelector('[data-typed]')) await offerReload()
      else await reloadApp()
      goBack()
    })
    return () => null
  },
}

/** If the very first page can't be loaded, another reload won't help. */
function orReloadPage(failure: unknown) {
  if (failure instanceof ReloadRequiredError && topPage.value) return { default: ReloadPage }
  throw failure
}

async function load(written: string, { own, free, records }: Opening): Promise<OpenPage | undefined> {
  const [path, given] = readAddress(written)
  const route = routeOf(path)
  if (!route) return void toast('页面不存在')
  let loaded = () => {}
  const slow = setTimeout(() => (loaded = showBusy()), 100)
  try {
    const component = markRaw((await route.page().catch(orReloadPage)).default)
    const query = { ...given, ...route.convertQuery?.(given) }
    if (!own) for (const field of route.internalFields ?? []) delete query[field]
    return {
      id: nextId++,
      at: 0,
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
      needs: free ? undefined : needsOf(route, query),
      lacksRecord: !!route.needsRecord && !records,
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

// ---- The browser's history. The state of an entry contains its depth, and `run`, which is new after each relaunch.

let run = ''
let depth = 0
let order: Promise<void> = Promise.resolve()
let arrived: (() => void) | undefined

interface Entry {
  run: string
  depth: number
  free?: boolean
  /** The project when the page was opened. Another browser tab may have switched projects since. */
  project?: string
}

const here = () => location.hash.slice(1)
/** Loads the page of the current history entry. */
const loadEntry = (entry: Entry | null) => load(here(), { own: !!entry, free: entry?.free })

/** Moving in the history is asynchronous, so each step waits for the one before. */
const inOrder = (step: () => void | Promise<void>) => (order = order.then(step))

/** Writes the page into the history, as a new entry or over the current one. */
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

/** Links in frames add history entries between ours. The Navigation API skips them; in older browsers they count. */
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

// ---- Opening and closing pages

let busy = false
/** The number of relaunches. A page that was still loading during a relaunch is dropped. */
let launches = 0

/**
 * Loads a page after a tap, if the operator has the permission. Ignores further taps meanwhile. Returns undefined if
 * the operator has left the current page before the new one has loaded.
 */
async function loadForTap(address: string, opening: Omit<Opening, 'own'> = {}) {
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

/** The query can only be omitted if the page has no required props. */
type Given<P extends Path> = object extends QueryOf<P> ? [query?: QueryOf<P>] : [query: QueryOf<P>]

const records = (query: Query = {}) => {
  const found = Object.entries(query).filter(([, value]) => typeof value === 'object' && value)
  return found.length ? Object.fromEntries(found) : undefined
}

/** Opens a page above the current one: `openPage('/pages/UserAdmin/UserDetail/UserDetail', { userId })`. */
export const openPage = <P extends Path>(path: P, ...[query]: Given<P>) => open(path, query as Query)

/**
 * The same without a permission check, for links that everybody may follow. Reloading the page doesn't check either.
 */
export const openUnchecked = <P extends Path>(path: P, ...[query]: Given<P>) =>
  open(path, query as Query, { free: true })

/** The same with a complete address, for functions and for pages in frames. */
export function openAddress(address: string, { more, free }: { more?: Query; free?: boolean } = {}) {
  const [path, query] = readAddress(address)
  return open(path, { ...query, ...more }, { free })
}

/** Prefetches a page before it is opened. */
export const prefetchPage = async (address = '') => routeOf(readAddress(address)[0])?.page()

async function open(path: string, query?: Query, { free }: Pick<Opening, 'free'> = {}) {
  if (outside) return outside.open(path, query, free)
  const page = await loadForTap(toAddress(path, query), { free, records: records(query) })
  if (page) place(page)
}

function place(page: OpenPage, history: 'pushState' | 'replaceState' = 'pushState') {
  returned = false
  stack.value = [...stack.value, page]
  write(history, page, ++depth)
}

/** Opens a page in place of the current one. */
export const replacePage = <P extends Path>(path: P, ...[query]: Given<P>) =>
  replace(toAddress(path, query as Query), { records: records(query as Query) })

async function replace(address: string, opening: Omit<Opening, 'own'>) {
  const page = await loadForTap(address, opening)
  if (!page) return
  stack.value = [...stack.value.slice(0, -1), page]
  write('replaceState', page, depth)
}

/**
 * Goes back to the nearest page with this path, and closes everything above it. If there is none, opens it in place of
 * the current page. Handlers of a back action can call this.
 */
export async function backTo(path: Path) {
  // If the browser has already gone back one entry, wait until that is undone.
  await order
  const below = stack.value.slice(0, -1).findLast(page => page.path === path)
  if (below) goBack(depth - below.at)
  else await replace(path, { free: true })
}

/** Closes all pages and opens this one. Returns false if it couldn't be loaded, or if another relaunch has begun. */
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

/** Shows a tab page in the state in which it was left. */
export async function switchTab(path: Path) {
  const kept = tabs.value.find(tab => tab.path === path)
  const page = kept ?? (await loadForTap(path))
  if (!page) return
  if (!kept) tabs.value = [...tabs.value, page]
  stack.value = [page]
  write('replaceState', page, depth)
}

/** Closes the top page, or several. */
export function goBack(pages = 1) {
  if (outside) return outside.goBack(pages)
  if (!depth) return void (topPage.value?.route.tab || relaunch(home as '/views/Home/Home'))
  if (topPage.value?.route.chain === 'restart') returned = false
  const by = Math.min(pages, depth)
  depth -= by
  move(-by)
  if (!uncover()) inOrder(() => void revive())
}

/** Closes the pages above the current history entry. Returns false if the entry's own page isn't mounted. */
function uncover() {
  const left = stack.value.filter(({ at }) => at <= depth)
  const alive = left.at(-1)?.at === depth
  if (alive) stack.value = left
  return alive
}

/**
 * Builds the page of the current history entry, after a reload or when going forward. The previous page stays visible
 * until it has loaded.
 */
async function revive() {
  const at = depth
  const page = await loadEntry(history.state)
  // The operator may have moved on meanwhile.
  if (!page || at !== depth) return
  page.at = at
  if (page.route.tab) tabs.value = [page]
  stack.value = [...stack.value.filter(below => below.at < at), page]
}

// ---- Leaving a page: with its back arrow, the device's back key, a swipe from the edge, or the browser's back button

/**
 * True after a system back on a page with the chain `jump`: then the next one jumps. Reset when another page is opened,
 * and by the chain `restart`.
 */
let returned = false

/** How many pages a system back closes; see `chain` in `Route`. */
function stepsBack() {
  const { chain } = topPage.value!.route
  // A chain never begins with a tab page, but with the page opened from it.
  const pages = stack.value.filter(({ route }) => !route.tab)
  const head = pages.findLast(({ route }) => !route.chain) ?? pages[0]
  const jumps = chain === 'jump' && returned
  if (chain === 'jump') returned = true
  if (chain === 'restart') returned = false
  return jumps ? Math.max(1, depth - head.at) : 1
}

/** Calls the page's handlers for a back action, the last one first. Returns whether one of them has dealt with it. */
export const handled = (byKey: boolean) =>
  [...(topPage.value?.onBack ?? [])].reverse().some(back => back(byKey))

/** Called by the back arrow of a page. */
export const leave = () => void (handled(true) || goBack())

function systemBack() {
  if (handled(true)) return
  if (depth) goBack(stepsBack())
  else host.leave()
}

async function onHistory({ state }: PopStateEvent) {
  if (arrived) return arrived()
  // An entry without a state is an address that somebody typed. Open its page above the others.
  if (!state) {
    const address = here()
    const page = await loadEntry(null)
    // The operator may have gone back while the page was loading.
    if (address !== here()) return
    return page ? place(page, 'replaceState') : void move(-1)
  }
  const by = state.depth - depth
  // The entry belongs to a frame, not to one of our pages.
  if (!by) return
  // The pages of this entry were closed by a relaunch, so undo the step.
  if (state.run !== run) return void move(-by)
  if (by > 0) {
    returned = false
    depth = state.depth
    return revive()
  }
  if (by === -1 && handled(false)) return void move(1)
  const steps = by === -1 ? stepsBack() : -by
  depth -= steps
  // The browser has already gone back one entry, so go the others.
  if (steps > 1 && by === -1) move(1 - steps)
  if (!uncover()) await revive()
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

// ---- Start

/** In a web page in a frame: the app around it, which opens pages for it. */
let outside: Outside | undefined
interface Outside {
  open(path: string, query?: Query, free?: boolean): void
  relaunch(address: string): boolean
  goBack(pages: number): void
}

/**
 * For a web page in a frame, which consists of a single page. Returns a function to call when the app covers or
 * uncovers it.
 */
export function startFrame(component: Component, given: Query, around: Outside) {
  outside = around
  const page = {
    component: markRaw(component),
    props: declaredProps(component, given),
    path: '',
    address: '',
  }
  const layer = (): OpenPage => ({
    ...page,
    id: nextId++,
    at: 0,
    route,
    lacksRecord: false,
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
 * Starts the page stack. Takes all routes, the page to open when there is no other, the permission check, and a
 * function that returns the id of the chosen project.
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
  host.onBackKey(systemBack)
  // The second tap of a double tap must not hit the page that the first one has opened.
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
  // Mark fields that contain typed text, so that a reload asks first. A search is quickly typed again.
  addEventListener('input', ({ target }) => {
    if (target instanceof HTMLElement && !target.matches('[type=search]')) target.dataset.typed = ''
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
 * Opens the first page after a start: the one in the address, or home. Returns true if home was opened because the
 * address belongs to another project than the chosen one.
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
