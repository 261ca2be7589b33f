// Loads a record or a report for a page, which shows it with `Pending`. For lists that are loaded page by page, use
// `usePagedList`; for the options of a picker, `useChoices`.
import { shallowReactive, toRaw, watch } from 'vue'
import { load } from '@/api/act'
import type { Topic } from '@/platform/events'
import { failureOf, mayLoad } from '@/store/permission'
import type { Needs } from '@/utils/permissions'
import { newest } from '@/utils/timing'
import { queryOf } from './query-of'
import { whenChanged } from './when-changed'

/**
 * Runs the call immediately, on `reload`, and whenever `query` changes, e.g. the period of a report. The previous data
 * stays visible meanwhile. If it belongs to another query, it is marked as `former`, and removed if the new call fails.
 *
 * `start` is the initial query. Pass a function if it contains a period (see `queryOf`). Pass no `call` if the page's
 * address lacks what it needs, such as an id: then nothing is loaded.
 */
export function fetched<Query extends object, T>(
  call: ((query: Query) => Promise<T>) | undefined,
  start: Query | (() => Query) = {} as Query,
  {
    needs,
    when = () => true,
    is,
    steady,
    strict,
    topic,
    none = '暂无相关数据',
  }: {
    /** The permission for the call. */
    needs?: Needs
    /** While this returns false, nothing is loaded or shown. */
    when?: (query: Query) => boolean
    /**
     * For a record: whether it is the requested one. If the server rejects the call, the record counts as deleted, or
     * as one that the operator may not see.
     */
    is?: (value: T) => boolean
    /** If the call fails after the query has changed, go back to the previous query and its data. */
    steady?: boolean
    /** Hide the previous data as soon as the query changes. For figures that nobody may mistake for the new ones. */
    strict?: boolean
    /** What the data is about. When that changes, it is loaded again. */
    topic?: Topic | Topic[]
    /** Text if the response is empty. */
    none?: string
  } = {},
) {
  const { query, usual, renew } = queryOf(start)
  const begin = newest()
  /** The query to which `value` belongs, as JSON. */
  let answered = ''
  /** The query of the latest call, as JSON. */
  let question = ''
  let last: Promise<T | undefined>
  const state = shallowReactive({
    query,
    usual,
    renew,
    value: undefined as T | undefined,
    /** `value` belongs to another query than the current one. */
    former: false,
    loading: false,
    /** Reloading has failed, so `value` may be outdated. */
    outdated: false,
    /** Why there is nothing to show. */
    failure: '',
    /**
     * The record doesn't exist, or the operator may not see it. Stays false if there was no response, because then
     * nobody knows.
     */
    gone: false,
    /**
     * Loads the data and returns it. If a newer call has started meanwhile, returns the result of that one if it has
     * the same query, otherwise undefined.
     */
    reload: () => ask(),
    /**
     * Reloads in the background: a failure sets `outdated`, but shows no toast. If a call is running already, that is
     * enough, unless `anew` is set.
     */
    refresh: ({ anew = false } = {}) => (state.loading && !anew ? last : ask({ quiet: true })),
    /**
     * Returns the record as it is stored now, without showing it. For merging changes into it (see `rebase`). Rejects
     * if the call fails.
     */
    async now() {
      const value = await call!(structuredClone(toRaw(query)))
      return value === null || is?.(value) === false ? undefined : value
    },
  })

  const ask = (how?: { quiet: boolean }) => (last = askNow(how))

  async function askNow({ quiet } = { quiet: false }): Promise<T | undefined> {
    const isNewest = begin()
    renew()
    const asked = structuredClone(toRaw(query))
    question = when(query) ? JSON.stringify(asked) : ''
    const mine = question
    if (!call || !mine)
      return void Object.assign(state, { value: undefined, loading: false, outdated: false, failure: '' })
    state.former = state.value !== undefined && answered !== mine
    if (strict && state.former) Object.assign(state, { value: undefined, former: false })
    const again = !quiet && !!state.failure
    Object.assign(state, { loading: true, failure: '' })
    const allowed = !needs || (await mayLoad(needs, again))
    // If no data is shown, the page shows the reason instead, so there is no toast.
    const silent = quiet || state.value === undefined || (state.former && !steady)
    const outcome = allowed ? await load(() => call(asked), { silent }) : undefined
    if (!isNewest()) return mine === question ? last : undefined
    if (steady && state.former && !outcome?.ok) {
      Object.assign(state.query, JSON.parse(answered))
      // The previous data may have changed meanwhile.
      return ask({ quiet: true })
    }
    if (outcome?.ok)
      state.value = outcome.value !== null && is?.(outcome.value) !== false ? outcome.value : undefined
    else if (state.former || (is && outcome?.refused)) state.value = undefined
    state.gone = !!is && state.value === undefined && !!(outcome?.refused || outcome?.ok)
    answered = mine
    Object.assign(state, { loading: false, former: false, outdated: !outcome?.ok })
    if (state.value === undefined) state.failure = outcome?.ok ? none : outcome?.text || failureOf(needs)
    return outcome?.ok ? state.value : undefined
  }

  // Code that changes the query may have called `reload` already.
  watch(
    () => (when(query) ? JSON.stringify(query) : ''),
    now => void (now !== question && ask()),
  )
  if (topic)
    whenChanged([topic].flat(), () => ask({ quiet: true }).then(() => !state.outdated || state.gone), {
      // The page itself has announced this very record, so it is up to date.
      take: record => record === state.value,
    })
  void ask()
  return state
}

export type Fetched<T> = ReturnType<typeof fetched<object, T>>
