// For `fetched` and `usePagedList` alone: what they ask with. Pages find it as their `query`.
import { reactive } from 'vue'

const isTime = (value: unknown) => /^\d{4}-\d\d-\d\d/.test(String(value))

/**
 * A query that begins with a period is given as a function: until the operator chooses another period, it goes on with
 * the days.
 */
export function queryOf<Query extends object>(start: Query | (() => Query)) {
  const begin = typeof start === 'function' ? (start as () => Query) : undefined
  const query = reactive(begin?.() ?? start) as Query
  /** The period that it would begin with now. */
  const usual = () =>
    Object.fromEntries(Object.entries(begin?.() ?? {}).filter(([, value]) => isTime(value))) as Partial<Query>
  let former = usual()
  /** Takes that one over, unless another was chosen. */
  function renew() {
    const isFormer = Object.entries(former).every(([field, time]) => query[field as keyof Query] === time)
    former = usual()
    if (isFormer) Object.assign(query, former)
  }
  return { query, usual, renew }
}
