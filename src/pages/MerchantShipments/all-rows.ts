import type { Paging } from '@/api/call'

/** Loads all pages of a list, to search it in a way that the server doesn't support. */
export async function allRows<Query, Row>(
  call: (query: Query & Paging) => Promise<{ rows: Row[]; total_count?: number }>,
  query: Query,
  page_size: number,
) {
  const all: Row[] = []
  for (let page_index = 1; ; page_index++) {
    const { rows, total_count } = await call({ ...query, page_index, page_size })
    all.push(...rows)
    const hasMore = total_count ? page_index * page_size < total_count : rows.length === page_size
    if (!rows.length || !hasMore) return all
  }
}
