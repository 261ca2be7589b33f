import type { Paging } from '@/api/call'

/** A long list that is searched for one of its rows. */
export interface Searched<Row> {
  /** Before anything was typed, the `name` is empty. */
  search: (query: { name: string } & Paging) => Promise<{ rows: Row[]; total_count?: number }>
  /** Of a page. */
  size: number
  /** How a row reads, and what tells it from others of its name. */
  text: (row: Row) => { name: string; note?: string }
  /** Stands where there is nothing before anything was typed. */
  hint: string
}
