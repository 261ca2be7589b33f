// The `query` of `useAsyncData` and `usePagedList`. Only for these two.
import { reactive } from 'vue'

const isTime = (value: unknown) => /^\d{4}-\d\d-\d\d/.test(String(value))

/**
 * If the initial query contains a period such as "the last 30 days", pass a function. Then each reload after midnight
 * moves the period on, until the operator chooses another one.
 */
export function queryOf<Query extends object>(start: Query | (() => Query)) {
  const begin = typeof start === 'function' ? (start as () => Query) : undefined
  const query = reactive(begin?.() ?? start) as Query
  /** The default period, as of today. */
  const defaultPeriod = () =>
    Object.fromEntries(Object.entries(begin?.() ?? {}).filter(([, value]) => isTime(value))) as Partial<Query>
  let former = defaultPeriod()
  /** Updates the period to the default as of today, unless the operator has chosen another one. */
  function updatePeriod() {
    const isFormer = Object.entries(former).every(([field, time]) => query[field as keyof Query] === time)
    former = defaultPeriod()
    if (isFormer) Object.assign(query, former)
  }
  return { query, defaultPeriod, updatePeriod }
}
