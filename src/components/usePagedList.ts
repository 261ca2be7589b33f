// A list that is loaded page by page. `PagedList` shows it. For a record or a report, use `useAsyncData`.
import { shallowReactive, toRaw, watch } from 'vue'
import type { Paging } from '@/api/call'
import { load } from '@/api/run-call'
import type { Topic } from '@/platform/events'
import { isTouched } from '@/platform/page'
import { checkLoadPermission, loadFailureText } from '@/store/permission'
import type { Needs } from '@/utils/permissions'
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
  const { query, defaultPeriod, updatePeriod } = queryOf(start)
  const unsearched = new Set<() => boolean>()
  const list = shallowReactive({
    query,
    defaultPeriod,
    updatePeriod,
    unsearched,
    rows: [] as Row[],
    /** The latest response, for the totals that it contains. */
    reply: {} as Partial<Reply>,
    /** `reloading`: the first page is being loaded. `loading`: a further one is. */
    reloading: false,
    loading: false,
    /** Replace the rows in place and keep the scroll position. */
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
      await fetch(1)
    },
    loadMore: () => (isCurrent() ? fetch(list.page + 1, { anew: false }) : fetch(1)),
    /**
     * Reloads in the background. Does nothing after more than two pages, so as not to disturb an operator who has
     * scrolled down.
     */
    async refresh() {
      if (shownQuery && !isBusy() && !list.failure && list.rows.length <= 2 * sizeNow())
        await fetch(1, { quiet: true, inPlace: true, unseen: true })
    },
    /** Removes all rows until the next response. For a new query that returns a different kind of rows. */
    clear() {
      shownQuery = ''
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
      list.page = Math.min(list.page, Math.floor(list.rows.length / sizeNow()))
      // A pending response was requested before the removal, so repeat the request.
      if (list.reloading || refreshing) void fetch(1, { inPlace: list.inPlace || refreshing })
      else if (list.loading) void list.loadMore()
    },
    /** The `key` of a row for `v-for`. If rows can't be identified, they get new keys with each reload. */
    keyOf(row: Row, at: number): PropertyKey {
      return key?.(row) ?? `${reloads}-${at}`
    },
  })
  /** The query with which the first page was requested. Further pages use it as well. */
  let sentQuery = {} as Query
  /** The query to which the rows belong, as JSON, and how often the list has been loaded from its first page. */
  let shownQuery = ''
  let reloads = 0
  /** The keys of the last page that was received, and how often in a row the server has repeated it. */
  let ending: PropertyKey[] = []
  let repeats = 0
  const sizeNow = () => (typeof sizeOf === 'function' ? sizeOf(sentQuery) : sizeOf)
  const isCurrent = () => shownQuery === JSON.stringify(sentQuery)
  let latest = 0
  let refreshing = false
  const isBusy = () => list.reloading || list.loading || refreshing
  /** A row that was received twice is only shown once. */
  const unique = (rows: Row[]) => (key ? [...new Map(rows.map(row => [key(row), row])).values()] : rows)

  /** Returns false if loading has failed. True if it has succeeded, or if the response was ignored. */
  async function fetch(page: number, { anew = true, quiet = false, inPlace = false, unseen = false } = {}) {
    const mine = ++latest
    refreshing = unseen
    if (anew) {
      updatePeriod()
      sentQuery = structuredClone(toRaw(query))
    }
    const size = sizeNow()
    // To keep the scroll position, all rows are reloaded, as a single long page.
    const pages = inPlace ? Math.ceil(list.rows.length / size) || 1 : 1
    const again = !quiet && !!list.failure
    Object.assign(list, { inPlace, reloading: anew && !unseen, loading: !anew, failure: '' })
    const needed = typeof needs === 'function' ? needs(sentQuery) : needs
    const allowed = !needed || (await checkLoadPermission(needed, again))
    if (mine !== latest) return true
    const request = { ...sentQuery, page_index: page, page_size: pages * size }
    const { ok, value: reply } = allowed
      ? await load(() => call(request), { failed, silent: quiet })
      : { ok: false }
    // A newer request has taken the place of this one.
    if (mine !== latest) return true
    refreshing = false
    // Nobody is waiting for a background reload. Don't move the rows while a finger is on the screen.
    if (unseen && isTouched()) return true
    Object.assign(list, { reloading: false, loading: false })
    if (!ok) {
      // The rows and totals of another query would look like the result of this one. Those of the same query can stay,
      // and loading can continue after them.
      if (!isCurrent() && !unseen) list.clear()
      else if (anew) list.outdated = true
      if (!anew || !shownQuery) list.failure = loadFailureText(needed)
      return false
    }
    shownQuery = JSON.stringify(sentQuery)
    const newRows = toList<Row>(reply)
    list.page = page + pages - 1
    if (anew) {
      reloads++
      list.outdated = false
    }
    // An empty page after the last one has no totals.
    if (anew || newRows.length) list.reply = toRecord<Reply>(reply)
    list.rows = unique(anew ? newRows : [...list.rows, ...newRows])
    // Some servers return no total, or 0, although the list has more pages.
    const count = list.reply.count ?? list.reply.total_count
    // Some servers repeat their last page endlessly. A single repetition proves nothing, because rows may have moved to
    // the next page.
    const keys = key ? newRows.map(key) : []
    const isRepeated = !anew && keys.length > 0 && keys.every((each, at) => each === ending[at])
    repeats = isRepeated ? repeats + 1 : 0
    ending = keys
    list.finished =
      !newRows.length || repeats === 2 || (count ? list.rows.length >= count : newRows.length < size)
    // Some servers limit the size of a page. Then the next request continues after the last complete page.
    if (pages > 1 && !list.finished) list.page = Math.floor(newRows.length / size)
    return true
  }

  // This also loads the list for the first time. Keep the scroll position, so that an operator who works through the
  // rows can go on with the next one.
  whenChanged([topic].flat(), () => fetch(1, { quiet: shownQuery !== '', inPlace: true }), {
    shown,
    // Don't update a row while a request is running: its response may still contain the old record.
    patch: record => !isBusy() && !!patch?.(record as Partial<Row>),
    isLoaded: false,
  })
  watch(
    () => JSON.stringify(query),
    // A search bar or filter sheet that changes the query may have reloaded the list already.
    now => void (now !== JSON.stringify(sentQuery) && list.reload()),
  )

  return list
}
