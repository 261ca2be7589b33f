// A list that is loaded page by page. `PagedList` shows it. For a record or a report, use `useAsyncData`.
import { shallowReactive, toRaw, watch } from 'vue'
import type { Paging } from '@/api/call'
import { load } from '@/api/run-call'
import type { Topic } from '@/platform/events'
import { isTouched } from '@/platform/page'
import { checkLoadPermission, loadFailureText } from '@/store/permission'
import type { Needs } from '@/utils/permissions'
import { trackLatest } from '@/utils/timing'
import { toList, toRecord } from '@/utils/values'
import { queryOf } from './query-of'
import { whenChanged } from './when-changed'

/**
 * The response for one page. Some servers return the length of the whole list as `total_count`, some as `count`, some
 * not at all.
 */
interface Paged<Row> {
  rows: Row[]
  total_count?: number
  count?: number
}

/** A query that filters and search bars change, and the functions that they need for it. */
export interface QueryControls<Query> {
  query: Query
  /** Loads the data again, even if the query hasn't changed. */
  reload(): unknown
  /** The default period, as of today. */
  defaultPeriod?(): Partial<Query>
  /** Updates the period in the query to the default as of today, unless the operator has chosen another one. */
  updatePeriod?(): void
  /**
   * Each search bar adds a function that deals with text that was typed but not searched. It returns whether there was
   * any.
   */
  unsearched?: Set<() => boolean>
}

/**
 * - more: loads the next page, because the operator has scrolled to the end.
 * - reload: loads the first page, for the operator or for a new query. The list scrolls to its top.
 * - update: loads the rows on the screen again, because something has changed. The scroll position stays. A failure
 *   marks the list as outdated, but shows no toast.
 * - refresh: the same in the background, without a loading indicator.
 */
type Mode = 'more' | 'reload' | 'update' | 'refresh'

/** An update loads about this many rows. On a slow network (40 kB/s), 50 orders take 2.5 seconds, and 600 take 30. */
const UPDATED_ROWS = 50

/** What a detail page needs from a list to go on to the next record. */
export interface RecordSequence<Row> {
  rows: Row[]
  finished: boolean
  reload(): Promise<unknown>
  loadMore(): Promise<unknown>
}

/**
 * The list belongs to the page that calls this, and reloads whenever its `query` changes. `start` is the initial query.
 * Pass a function if it contains a period (see `queryOf`).
 */
export function usePagedList<Query extends object, Reply extends Paged<unknown>>(
  call: (fields: Query & Paging) => Promise<Reply | '[]'>,
  start: Query | (() => Query),
  {
    size: sizeOf = 10,
    topic = [],
    needs,
    key,
    failed,
    shown,
    patch,
  }: {
    /** The number of rows per page. Can depend on the query. Infinity if the server returns all rows at once. */
    size?: number | ((query: Query) => number)
    /** What the rows are about. When that changes, the list reloads. */
    topic?: Topic | Topic[]
    /** The permission for loading the list. Can depend on the query. */
    needs?: Needs | ((query: Query) => Needs)
    /**
     * Identifies a row. If a row moves to the next page on the server, it is loaded twice, but must be shown only once.
     */
    key?: (row: Reply['rows'][number]) => PropertyKey
    /** Stands before the server's reason when it rejects the request. */
    failed?: string
    /** For a list on a tab: whether the tab is open. The list is only loaded then. */
    shown?: () => boolean
    /**
     * Updates the row of a record that was changed elsewhere. Returns false if that isn't possible; then the list
     * reloads.
     */
    patch?: (record: Partial<Reply['rows'][number]>) => boolean
  } = {},
) {
  type Row = Reply['rows'][number]
  const { query, defaultPeriod, updatePeriod, periodText } = queryOf(start)
  const unsearched = new Set<() => boolean>()
  const list = shallowReactive({
    query,
    defaultPeriod,
    updatePeriod,
    periodText,
    unsearched,
    rows: [] as Row[],
    /** The latest response, for the totals that it contains. */
    reply: {} as Partial<Reply>,
    /** The rows are being loaded again. */
    reloading: false,
    /** The next page is being loaded. */
    loading: false,
    /** The latest request replaces the rows in place, so the scroll position must stay. */
    inPlace: false,
    /** Why there are no rows, or why no more could be loaded. */
    failure: '',
    finished: false,
    /** Reloading has failed, so the rows may be outdated. */
    outdated: false,
    /** The last page that was loaded. */
    page: 0,
    /** Reloads for the operator. Text in a search bar that wasn't searched yet is dealt with first. */
    async reload() {
      for (const settle of unsearched) settle()
      await loadRows('reload')
    },
    loadMore: () => loadRows(isCurrent() ? 'more' : 'reload'),
    /**
     * Reloads in the background. Does nothing after more than two pages, so as not to disturb an operator who has
     * scrolled down.
     */
    async refresh() {
      if (shownQuery && !runningMode && !list.failure && list.rows.length <= 2 * sizeNow())
        await loadRows('refresh')
    },
    /** `PagedList` calls this with the index of the first row on the screen. Outdated rows near it are updated. */
    setFirstVisible(row: number) {
      firstVisible = row
      const isNearOutdated = firstUpdated.page > 1 && row < firstUpdated.row + sizeNow()
      if (isNearOutdated && !runningMode && !list.outdated) void loadRows('update')
    },
    /** Removes all rows until the next response. For a new query that returns a different kind of rows. */
    clear() {
      shownQuery = ''
      firstUpdated = { row: 0, page: 1 }
      Object.assign(list, { rows: [], reply: {}, finished: false, outdated: false })
    },
    /**
     * Removes a row that no longer belongs to the list. On the server, all following rows move up, so the last page has
     * to be loaded again.
     */
    removeRow(row: Row) {
      list.rows = list.rows.filter(each => each !== row)
      const { count, total_count } = list.reply
      list.reply = {
        ...list.reply,
        count: count && count - 1,
        total_count: total_count && total_count - 1,
      }
      list.page = Math.min(list.page, pageOf(list.rows.length) - 1)
      // The pending response may still contain the row, so repeat the request.
      if (runningMode) void loadRows(runningMode)
    },
    /** The `key` of a row for `v-for`. If rows can't be identified, they get new keys with each reload. */
    keyOf(row: Row, at: number): PropertyKey {
      return key?.(row) ?? `${reloads}-${at}`
    },
  })
  /** The query with which the first page was requested. Further pages are loaded with it, too. */
  let sentQuery = {} as Query
  /** The query to which the rows belong, as JSON. Empty if there are none yet. */
  let shownQuery = ''
  const isCurrent = () => shownQuery === JSON.stringify(sentQuery)
  const sizeNow = () => (typeof sizeOf === 'function' ? sizeOf(sentQuery) : sizeOf)
  const startRequest = trackLatest()
  /** Undefined while nothing is being loaded. */
  let runningMode: Mode | undefined
  /** How often the rows have been loaded again. */
  let reloads = 0

  /** The index of the first row on the screen. */
  let firstVisible = 0
  /** The first row that was loaded by the latest update: its index, and its page. The rows above it are outdated. */
  let firstUpdated = { row: 0, page: 1 }
  /** Returns the page on which a row is, by its index. */
  const pageOf = (row: number) => firstUpdated.page + Math.floor((row - firstUpdated.row) / sizeNow())

  /** Returns the pages to load. An update loads those around the first visible row, or all if there are only a few. */
  function pagesFor(mode: Mode) {
    if (mode === 'more') return [list.page + 1]
    if (mode === 'reload' || !isCurrent()) return [1]
    const last = Math.max(1, pageOf(list.rows.length - 1))
    const maxPages = Math.max(3, Math.ceil(UPDATED_ROWS / sizeNow()))
    const idealFirst = pageOf(firstVisible) - Math.floor(maxPages / 2)
    const first = Math.max(1, Math.min(idealFirst, last - maxPages + 1))
    return Array.from({ length: Math.min(maxPages, last) }, (_, at) => first + at)
  }

  /** A row that was received twice is only shown once. */
  const unique = (rows: Row[]) => (key ? [...new Map(rows.map(row => [key(row), row])).values()] : rows)

  /**
   * Shows these rows, which begin with a page. The previous rows above them stay until the operator scrolls up. Those
   * below are loaded again when the operator reaches the end of the list.
   */
  function replaceRows(page: number, rows: Row[]) {
    const keys = new Set(key && rows.map(key))
    const rowsAbove = list.rows.slice(0, (page - 1) * sizeNow()).filter(row => !key || !keys.has(key(row)))
    list.rows = [...rowsAbove, ...unique(rows)]
    firstUpdated = { row: rowsAbove.length, page }
    list.outdated = false
    reloads++
  }

  /** The keys of the last page that was received, and how often in a row the server has repeated it. */
  let lastKeys: PropertyKey[] = []
  let repeats = 0
  /** Whether the list ends with the page that was just received. */
  function isLast(page: Row[], mode: Mode) {
    // Some servers repeat their last page endlessly. A single repetition proves nothing, because rows may have moved to
    // the next page.
    const keys = key ? page.map(key) : []
    const isRepeated = mode === 'more' && keys.length > 0 && keys.every((each, at) => each === lastKeys[at])
    repeats = isRepeated ? repeats + 1 : 0
    lastKeys = keys
    // Some servers return no total, or 0, although the list has more pages.
    const count = list.reply.count ?? list.reply.total_count
    return !page.length || repeats === 2 || (count ? list.rows.length >= count : page.length < sizeNow())
  }

  /** Returns false if loading has failed. True if it has succeeded, or if the response was ignored. */
  async function loadRows(mode: Mode): Promise<boolean> {
    const isNewest = startRequest()
    runningMode = mode
    const inPlace = mode === 'update' || mode === 'refresh'
    if (mode !== 'more') {
      updatePeriod()
      sentQuery = structuredClone(toRaw(query))
    }
    const pages = pagesFor(mode)
    const hasFailed = !!list.failure
    Object.assign(list, {
      inPlace,
      reloading: mode === 'reload' || mode === 'update',
      loading: mode === 'more',
      failure: '',
    })

    const permission = typeof needs === 'function' ? needs(sentQuery) : needs
    const isAllowed = !permission || (await checkLoadPermission(permission, hasFailed && !inPlace))
    if (!isNewest()) return true
    const loadPage = (page: number) => call({ ...sentQuery, page_index: page, page_size: sizeNow() })
    const { ok, value: replies = [] } = isAllowed
      ? await load(() => Promise.all(pages.map(loadPage)), { failed, silent: inPlace })
      : { ok: false }
    if (!isNewest()) return true
    runningMode = undefined
    // Nobody is waiting for a background refresh. Don't move the rows while a finger is on the screen.
    if (mode === 'refresh' && isTouched()) return true
    Object.assign(list, { reloading: false, loading: false })
    if (!ok) {
      // The rows and totals of another query would look like the result of this one. Those of the same query can stay,
      // and loading can continue after them.
      if (!isCurrent() && mode !== 'refresh') list.clear()
      else if (mode !== 'more') list.outdated = true
      if (mode === 'more' || !shownQuery) list.failure = loadFailureText(permission)
      return false
    }

    const receivedPages = replies.map(reply => toList<Row>(reply))
    const rows = receivedPages.flat()
    // The list has become so short that it no longer has these pages.
    if (inPlace && pages[0] > 1 && !rows.length) return loadRows('reload')
    shownQuery = JSON.stringify(sentQuery)
    list.page = pages.at(-1)!
    // An empty page after the last one has no totals.
    if (mode !== 'more' || rows.length) list.reply = toRecord<Reply>(replies[0])
    if (mode === 'more') list.rows = unique([...list.rows, ...rows])
    else replaceRows(pages[0], rows)
    list.finished = isLast(receivedPages.at(-1)!, mode)
    // Meanwhile, the operator may have scrolled up to outdated rows.
    list.setFirstVisible(firstVisible)
    return true
  }

  // This also loads the list for the first time.
  whenChanged([topic].flat(), () => loadRows(shownQuery ? 'update' : 'reload'), {
    shown,
    // Don't update a row while a request is running: its response may still contain the old record.
    patch: record => !runningMode && !!patch?.(record as Partial<Row>),
    isLoaded: false,
  })
  watch(
    () => JSON.stringify(query),
    // A search bar or filter sheet that changes the query may have reloaded the list already.
    now => void (now !== JSON.stringify(sentQuery) && list.reload()),
  )

  return list
}
