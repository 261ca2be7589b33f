import { shallowReactive, toRaw, watch } from 'vue'
import { load } from '@/api/act'
import type { Paging } from '@/api/call'
import { on } from '@/platform/events'
import { usePage } from '@/platform/page'
import { failureOf, PermissionInterceptor } from '@/store/permission'
import { toList, toRecord } from '@/utils/values'

/** A page of a list. Servers count the whole list under either name, or not at all. */
interface Paged<Row> {
  rows: Row[]
  total_count?: number
  count?: number
}

/**
 * A list that comes page by page. It belongs to the page that asks for it.
 * `query` may change at any time; it counts from the next `reload` on.
 */
export function usePagedList<Query extends object, Reply extends Paged<unknown>>(
  call: (fields: Query & Paging) => Promise<Reply>,
  query: Query,
  {
    size = 10,
    topic,
    gate,
    key,
    failed,
    shown = () => true,
    patch,
  }: {
    /** Of a page. Infinity: all rows come at once. */
    size?: number
    /** What it shows: whenever that has changed, it loads anew. */
    topic?: string | string[]
    /** The permission that loading needs. */
    gate?: number
    /** Tells rows apart. One that comes again is not shown twice: the server may have moved it on to the next page. */
    key?: (row: Reply['rows'][number]) => unknown
    /** Stands before what the server says when it refuses. */
    failed?: string
    /** Of a list on a tab, which loads only then. */
    shown?: () => boolean
    /** Takes over a record that was changed elsewhere. False: that doesn't do, and the list loads anew. */
    patch?: (record: Partial<Reply['rows'][number]>) => boolean
  } = {},
) {
  type Row = Reply['rows'][number]
  const list = shallowReactive({
    rows: [] as Row[],
    /** The newest reply, with what it tells of the whole list. */
    reply: {} as Partial<Reply>,
    /** A first page is on its way, or a further one. */
    reloading: false,
    loading: false,
    /** Why there are no rows, or no further ones. */
    failure: '',
    finished: false,
    reload: () => fetch(1),
    /** Reloads if something else is asked for than before, or if nothing came of it. */
    search: () => void ((list.failure || JSON.stringify(query) !== JSON.stringify(asked)) && list.reload()),
    more: () => (isAnswered() ? fetch(last + 1, false) : fetch(1)),
    /** Takes out what no longer belongs here. All that follows moves up, so its page is asked for again. */
    drop(row: Row) {
      list.rows = list.rows.filter(each => each !== row)
      last = Math.max(0, last - 1)
      // What is on its way was counted with it.
      if (list.reloading) void list.reload()
      else if (list.loading) void list.more()
    },
  })
  /** The query that the list was begun with. */
  let asked = {} as Query
  /** The query that the rows answer, and the last page of them. */
  let answered = ''
  let last = 0
  const isAnswered = () => answered === JSON.stringify(asked)
  let newest = 0
  /** The rows are not those of now: they are loaded anew when they are next seen. */
  let stale = true

  async function fetch(page: number, anew = true) {
    const mine = ++newest
    const wasStale = stale
    if (anew) {
      asked = structuredClone(toRaw(query))
      stale = false
    }
    Object.assign(list, { reloading: anew, loading: !anew, failure: '' })
    const allowed = !gate || (await PermissionInterceptor(gate))
    if (mine !== newest) return
    const { ok, value } = allowed
      ? await load(() => call({ ...asked, page_index: page, page_size: size }), { failed })
      : { ok: false }
    // A reply that another request has overtaken changes nothing.
    if (mine !== newest) return
    Object.assign(list, { reloading: false, loading: false })
    if (!ok) {
      stale ||= anew && wasStale
      // Rows and totals of another query would pass for the answer to this one. Its own stay, and go on from their end.
      if (!isAnswered()) {
        answered = ''
        Object.assign(list, { rows: [], reply: {}, finished: false })
      }
      if (!anew || !answered) list.failure = failureOf(gate)
      return
    }
    answered = JSON.stringify(asked)
    last = page
    list.reply = toRecord<Reply>(value)
    // Some servers tell no total, or 0, of a list that goes on.
    const count = Number(list.reply.count ?? list.reply.total_count) || Infinity
    const came = toList<Row>(value)
    const rows = anew ? came : [...list.rows, ...came]
    list.rows = key ? [...new Map(rows.map(row => [key(row), row])).values()] : rows
    list.finished = came.length < size || list.rows.length >= count
  }

  const { seen } = usePage()
  const isSeen = () => seen.value && shown()
  const refresh = () => void (isSeen() && stale && list.reload())
  watch(isSeen, refresh, { immediate: true })
  for (const each of [topic ?? []].flat())
    on('changed ' + each, (record?: Partial<Row>) => {
      if (record && !stale && patch?.(record)) return
      stale = true
      refresh()
    })

  return list
}
