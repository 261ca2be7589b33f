// The `query` of `useAsyncData` and `usePagedList`. Only for these two.
import { reactive } from 'vue'

const isTime = (value: unknown) => /^\d{4}-\d\d-\d\d/.test(String(value))

/**
 * If the initial query contains a period such as "the last 30 days", pass a function. Then each reload after midnight
 * moves the period on, until the operator chooses another one.
 */
export function queryOf<Query extends object>(start: Query | (() => Query)) {
  const getStart = typeof start === 'function' ? (start as () => Query) : undefined
  const query = reactive(getStart?.() ?? start) as Query
  /** Returns the default period, as of today. */
  const defaultPeriod = () =>
    Object.fromEntries(
      Object.entries(getStart?.() ?? {}).filter(([, value]) => isTime(value)),
    ) as Partial<Query>
  /** The default period when the data was last loaded. */
  let latestDefault = defaultPeriod()
  /** Updates the period to the default as of today, unless the operator has chosen another one. */
  function updatePeriod() {
    const isDefault = Object.entries(latestDefault).every(
      ([field, time]) => query[field as keyof Query] === time,
    )
    latestDefault = defaultPeriod()
    if (isDefault) Object.assign(query, latestDefault)
  }
  /** Returns the selected period as text. Empty if the query has no default period, or if the operator has removed it. */
  const periodText = () =>
    Object.keys(latestDefault)
      .map(field => query[field as keyof Query])
      .filter(Boolean)
      .join(' ~ ')
  return { query, defaultPeriod, updatePeriod, periodText }
}
