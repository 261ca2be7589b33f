import { shallowReactive, toRaw } from 'vue'
import { load } from '@/api/act'
import { on } from '@/platform/events'
import { onPageShow } from '@/platform/page'
import { toList, toRecord } from '@/utils/values'

export interface Paged<Row> {
  rows: Row[]
  total_count: number
}

interface Paging {
  page_index: number
  page_size: number
}

/**
 * A list that comes page by page. It belongs to the page that asks for it.
 * `query` may change at any time; it counts from the next `reload` on.
 */
export function usePagedList<Query extends object, Row>(
  call: (fields: Query & Paging) => Promise<Paged<Row>>,
  query: Query,
  { size = 10, topic }: { size?: number; topic?: string } = {},
) {
  const list = shallowReactive({
    rows: [] as Row[],
    /** A first page is on its way, or a further one. */
    reloading: false,
    loading: false,
    failed: false,
    finished: false,
    reload: () => fetch(1),
    more: () => fetch(pages + 1),
  })
  /** The pages that have come, and the query that they were asked with. */
  let pages = 0
  let asked = {} as Query
  let newest = 0

  async function fetch(page: number) {
    const mine = ++newest
    if (page === 1) asked = structuredClone(toRaw(query))
    Object.assign(list, { reloading: page === 1, loading: page > 1, failed: false })
    const { ok, value } = await load(() => call({ ...asked, page_index: page, page_size: size }))
    // A reply that another request has overtaken changes nothing.
    if (mine !== newest) return
    Object.assign(list, { reloading: false, loading: false, failed: !ok })
    if (!ok) return
    const { rows, total_count = 0 } = toRecord<Paged<Row>>(value)
    const came = toList<Row>(rows)
    pages = page
    list.rows = page === 1 ? came : [...list.rows, ...came]
    list.finished = !came.length || list.rows.length >= total_count
  }

  let stale = true
  const refresh = () => {
    if (stale) list.reload()
    stale = false
  }
  onPageShow(refresh)
  if (topic) on('changed ' + topic, () => (stale = true))

  return list
}
