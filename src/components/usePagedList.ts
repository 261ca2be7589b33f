// A list that comes page by page, for a PagedList to show. A record or a report is `fetched`.
import { shallowReactive, toRaw, watch } from 'vue'
import { load } from '@/api/act'
import type { Paging } from '@/api/call'
import type { Topic } from '@/platform/events'
import { isTouched } from '@/platform/page'
import { failureOf, mayLoad } from '@/store/permission'
import type { Needs } from '@/utils/permissions'
import { pause } from '@/utils/timing'
import { toList, toRecord } from '@/utils/values'
import { queryOf } from './query-of'
import { whenChanged } from './when-changed'

/** A page of a list. Servers count the whole list under either name, or not at all. */
interface Paged<Row> {
  rows: Row[]
  total_count?: number
  count?: number
}

/** So many pages cover what a screen shows, and what is close to it. */
const FEW = 3

/** What is asked for by its `query`, for a filter sheet and search bars to change. */
export interface Asked<Query> {
  query: Query
  /** Asks again, whether anything has changed or not. */
  reload(): unknown
  /** The period that it would begin with now. */
  usual?(): Partial<Query>
  /** Takes that one over, unless one was chosen. */
  renew?(): void
  /** Search bars settle here what stands in them unsearched, and tell whether anything did. */
  unsearched?: Set<() => boolean>
}

/** What a page needs of a list to go from one of its records to the next. */
export interface Stepped<Row> {
  rows: Row[]
  finished: boolean
  reload(): Promise<unknown>
  more(): Promise<unknown>
}

/**
 * It belongs to the page that asks for it, and loads anew whenever its `query` changes. `start` is what that begins with:
 * a function where it holds a period (see `queryOf`).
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
    /** Of a page; it may be part of the query. Infinity: all rows come at once. */
    size?: number | ((query: Query) => number)
    /** What it shows: whenever that has changed, it loads anew. */
    topic?: Topic | Topic[]
    /** The permission that loading needs; of some lists it depends on what is asked. */
    needs?: Needs | ((query: Query) => Needs)
    /** Tells rows apart. One that comes again is not shown twice: the server may have moved it on to the next page. */
    key?: (row: Reply['rows'][number]) => PropertyKey
    /** Stands before what the server says when it refuses. */
    failed?: string
    /** Of a list on a tab, which loads only then. */
    shown?: () => boolean
    /** Takes over a record that was changed elsewhere. False: that doesn't do, and the list loads anew. */
    patch?: (record: Partial<Reply['rows'][number]>) => boolean
  } = {},
) {
  type Row = Reply['rows'][number]
  const { query, usual, renew } = queryOf(start)
  const unsearched = new Set<() => boolean>()
  const list = shallowReactive({
    query,
    usual,
    renew,
    unsearched,
    rows: [] as Row[],
    /** The newest reply, with what it tells of the whole list. */
    reply: {} as Partial<Reply>,
    /** A first page is on its way, or a further one. */
    reloading: false,
    loading: false,
    /** What is loaded anew takes the place of the same rows. */
    stays: false,
    /** Why there are no rows, or no further ones. */
    failure: '',
    finished: false,
    /** It could not be loaded anew, and may have changed since. */
    outdated: false,
    /** The last page that the rows hold. */
    page: 0,
    /** For the operator: they may have typed something that is not yet searched. */
    async reload() {
      for (const settle of unsearched) settle()
      await fetch(1)
    },
    more: () => (isAnswered() ? fetch(list.page + 1, { anew: false }) : fetch(1)),
    /** Hears which row is the first that is seen. What is former there comes anew. */
    lookAt(row: number) {
      seenFrom = row
      if (!formerPages || row >= former + sizeNow() || isBusy() || list.outdated) return
      const isFar = row < former - FEW * sizeNow()
      void (isFar ? fetch(1, { quiet: true, stays: true }) : renewAbove())
    },
    /** Brings the rows up to date where nobody has asked for it. Whoever has scrolled past two pages keeps what is there. */
    async refresh() {
      if (answered && !isBusy() && !list.failure && list.rows.length <= 2 * sizeNow())
        await fetch(1, { quiet: true, stays: true, unseen: true })
    },
    /** Shows nothing until the next answer comes: for a change of the query that asks for rows of another kind. */
    clear() {
      answered = ''
      former = formerPages = 0
      Object.assign(list, { rows: [], reply: {}, finished: false, outdated: false })
    },
    /** Takes out what no longer belongs here. All that follows moves up, so its page is asked for again. */
    drop(row: Row) {
      const isOther = (each: Row) => each !== row
      former = list.rows.slice(0, former).filter(isOther).length
      list.rows = list.rows.filter(isOther)
      const { count, total_count } = list.reply
      list.reply = {
        ...list.reply,
        count: count && count - 1,
        total_count: total_count && total_count - 1,
      }
      list.page = Math.min(list.page, pageOf(list.rows.length) - 1)
      // What is on its way was counted with it.
      if (list.reloading || refreshing) void fetch(1, { stays: list.stays || refreshing })
      else if (list.loading) void list.more()
    },
    /** What a row is known by. Without a key, no row is the same as one of an earlier answer. */
    keyOf(row: Row, at: number): PropertyKey {
      return key?.(row) ?? `${answers}-${at}`
    },
  })
  /** The query that the list was begun with. */
  let asked = {} as Query
  /** The query that the rows answer, and how often it was begun. */
  let answered = ''
  let answers = 0
  /** The keys of the page that came last, and how often it has come in place of a further one. */
  let ending: PropertyKey[] = []
  let repeats = 0
  const sizeNow = () => (typeof sizeOf === 'function' ? sizeOf(asked) : sizeOf)
  const isAnswered = () => answered === JSON.stringify(asked)
  let newest = 0
  let refreshing = false
  const isBusy = () => list.reloading || list.loading || refreshing
  /** The first row that is seen. */
  let seenFrom = 0
  /** So many rows, from the first on, are as they were before a change. By now, the server has so many pages there. */
  let former = 0
  let formerPages = 0
  /** The page that a row is on. */
  const pageOf = (row: number) => formerPages + Math.floor((row - former) / sizeNow()) + 1

  /** Puts rows behind so many former pages: there, none stays that has moved on. Each is shown once, as it came last. */
  function putBehind(pages: number, rows: Row[]) {
    const known = key && new Map(rows.map(row => [key(row), row]))
    const above = pages ? list.rows.slice(0, pages * sizeNow()).filter(row => !known?.has(key!(row))) : []
    former = above.length
    formerPages = pages
    list.rows = [...above, ...(known?.values() ?? rows)]
  }
  const ask = (first: number, pages: number, size: number) =>
    Promise.all(
      Array.from({ length: pages }, (_, at) => call({ ...asked, page_index: first + at, page_size: size })),
    )

  /** Tells whether the page came, or another request has overtaken it. */
  async function fetch(page: number, { anew = true, quiet = false, stays = false, unseen = false } = {}) {
    const mine = ++newest
    refreshing = unseen
    if (anew) {
      renew()
      asked = structuredClone(toRaw(query))
    }
    const size = sizeNow()
    const held = stays ? pageOf(list.rows.length - 1) || 1 : 1
    // Ten pages are few enough to be asked for at once. Of more, those come anew that are around what is seen.
    const isLong = held > 10
    const first = isLong && isAnswered() ? Math.max(1, pageOf(seenFrom) - 1) : page
    const pages = isLong ? Math.min(FEW, held - first + 1) : held
    const again = !quiet && !!list.failure
    Object.assign(list, { stays, reloading: anew && !unseen, loading: !anew, failure: '' })
    const needed = typeof needs === 'function' ? needs(asked) : needs
    const allowed = !needed || (await mayLoad(needed, again))
    if (mine !== newest) return true
    const { ok, value: replies = [] } = allowed
      ? await load(() => ask(first, pages, size), { failed, silent: quiet })
      : { ok: false }
    // A reply that another request has overtaken changes nothing.
    if (mine !== newest) return true
    refreshing = false
    // Nothing moves under a finger where nobody waits for it.
    if (unseen && isTouched()) return true
    const parts = replies.map(reply => toList<Row>(reply))
    const came = parts.flat()
    // There is nothing at that place any more.
    if (ok && anew && first > 1 && !came.length) return fetch(1, { quiet })
    Object.assign(list, { reloading: false, loading: false })
    if (!ok) {
      // Rows and totals of another query would pass for the answer to this one. Its own stay, and go on from their end.
      if (!isAnswered() && !unseen) list.clear()
      else if (anew) list.outdated = true
      if (!anew || !answered) list.failure = failureOf(needed)
      return false
    }
    answered = JSON.stringify(asked)
    list.page = first + pages - 1
    if (anew) {
      answers++
      list.outdated = false
    }
    // An empty page behind the last one tells nothing of the whole list.
    if (anew || came.length) list.reply = toRecord<Reply>(replies[0])
    if (anew) putBehind(first - 1, came)
    else putBehind(formerPages, [...list.rows.slice(former), ...came])
    // Some servers tell no total, or 0, of a list that goes on.
    const count = list.reply.count ?? list.reply.total_count
    const last = parts.at(-1)!
    // Some repeat their last page for ever. Once, that can be due to rows that have moved on.
    const keys = key ? last.map(key) : []
    const isRepeated = !anew && keys.length > 0 && keys.every((each, at) => each === ending[at])
    repeats = isRepeated ? repeats + 1 : 0
    ending = keys
    list.finished = !last.length || repeats === 2 || (count ? list.rows.length >= count : last.length < size)
    // Whoever has scrolled meanwhile may see former rows.
    list.lookAt(seenFrom)
    return true
  }

  /** Whoever scrolls back finds no former rows, and all that follows stays. */
  async function renewAbove() {
    const mine = ++newest
    refreshing = true
    const above = Math.max(0, formerPages - FEW)
    const { ok, value = [] } = await load(() => ask(above + 1, formerPages - above, sizeNow()), {
      silent: true,
    })
    while (isTouched()) await pause(100)
    if (mine !== newest) return
    refreshing = false
    if (!ok) return void (list.outdated = true)
    putBehind(above, [...value.flatMap(reply => toList<Row>(reply)), ...list.rows.slice(former)])
    list.lookAt(seenFrom)
  }

  // Whoever works through the rows goes on at the same place.
  whenChanged([topic].flat(), () => fetch(1, { quiet: answered !== '', stays: true }), {
    shown,
    // Rows that were asked for before it was changed would bring the former record back.
    take: record => !isBusy() && !!patch?.(record as Partial<Row>),
    begun: false,
  })
  watch(
    () => JSON.stringify(query),
    // A search bar or a sheet that has changed it may have asked already.
    now => void (now !== JSON.stringify(asked) && list.reload()),
  )

  return list
}
