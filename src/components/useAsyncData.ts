// Loads a record or a report for a page, which shows it with `AsyncData`. For lists that are loaded page by page, use
// `usePagedList`; for the options of a picker, `useOptions`.
import { shallowReactive, toRaw, watch } from 'vue'
import { load } from '@/api/run-call'
import type { Topic } from '@/platform/events'
import { checkLoadPermission, loadFailureText } from '@/store/permission'
import type { Needs } from '@/utils/permissions'
import { trackLatest } from '@/utils/timing'
import { queryOf } from './query-of'
import { whenChanged } from './when-changed'

/**
 * Runs the call immediately, on `reload`, and whenever `query` changes, e.g. the period of a report.
 *
 * `start` is the initial query. Pass a function if it contains a period (see `queryOf`). Pass no `call` if the page's
 * address lacks what it needs, such as an id: then nothing is loaded.
 */
export function useAsyncData<Query extends object, T>(
  call: ((query: Query) => Promise<T>) | undefined,
  start: Query | (() => Query) = {} as Query,
  {
    needs,
    when = () => true,
    isFound,
    previous = 'marked',
    topic,
    emptyText = '暂无相关数据',
  }: {
    /** The permission for the call. */
    needs?: Needs
    /** While this returns false, nothing is loaded or shown. */
    when?: (query: Query) => boolean
    /**
     * For a record: whether it is the requested one. With this option, a rejected call means that the record was
     * deleted, or that the operator may not see it. So the page no longer shows it.
     */
    isFound?: (value: T) => boolean
    /**
     * What happens to the previous data when the query changes.
     * - marked: it stays visible, marked as `isPrevious`. If the call fails, it is removed.
     * - hidden: it is removed immediately. For figures that nobody may mistake for the new ones.
     * - restored: it stays visible, too. If the call fails, the previous query returns as well.
     */
    previous?: 'marked' | 'hidden' | 'restored'
    /** What the data is about. When that changes, it is loaded again. */
    topic?: Topic | Topic[]
    /** Text if the response is empty. */
    emptyText?: string
  } = {},
) {
  const { query, defaultPeriod, updatePeriod } = queryOf(start)
  const startCall = trackLatest()
  /** The query to which `value` belongs, as JSON. */
  let valueQuery = ''
  /** The query of the latest call, as JSON. Empty if nothing was called, because `when` returned false. */
  let latestQuery = ''
  /** What the latest call returns. */
  let latestResult: Promise<T | undefined>
  const state = shallowReactive({
    query,
    defaultPeriod,
    updatePeriod,
    value: undefined as T | undefined,
    /** `value` belongs to another query than the current one. */
    isPrevious: false,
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
    reload: () => loadValue(),
    /**
     * Reloads in the background: a failure sets `outdated`, but shows no toast. If a call is running already, that is
     * enough, unless `anew` is set.
     */
    refresh: ({ anew = false } = {}) => (state.loading && !anew ? latestResult : loadValue({ quiet: true })),
    /**
     * Returns the record as it is stored now, without showing it. For merging changes into it (see `mergeWithStored`).
     * Rejects if the call fails.
     */
    async loadStored() {
      const value = await call!(structuredClone(toRaw(query)))
      return value === null || isFound?.(value) === false ? undefined : value
    },
  })

  /** With `quiet`, a failure shows no toast. */
  const loadValue = ({ quiet } = { quiet: false }) => (latestResult = runCall(quiet))

  async function runCall(quiet: boolean): Promise<T | undefined> {
    const isNewest = startCall()
    updatePeriod()
    const sentQuery = structuredClone(toRaw(query))
    const sentJson = when(query) ? JSON.stringify(sentQuery) : ''
    latestQuery = sentJson
    if (!call || !sentJson)
      return void Object.assign(state, { value: undefined, loading: false, outdated: false, failure: '' })
    state.isPrevious = state.value !== undefined && valueQuery !== sentJson
    if (previous === 'hidden' && state.isPrevious)
      Object.assign(state, { value: undefined, isPrevious: false })
    const hasFailed = !!state.failure
    Object.assign(state, { loading: true, failure: '' })
    const isAllowed = !needs || (await checkLoadPermission(needs, hasFailed && !quiet))
    // If no data is shown, the page shows the reason instead, so there is no toast.
    const silent = quiet || state.value === undefined || (state.isPrevious && previous !== 'restored')
    const outcome = isAllowed ? await load(() => call(sentQuery), { silent }) : undefined
    if (!isNewest()) return sentJson === latestQuery ? latestResult : undefined
    if (previous === 'restored' && state.isPrevious && !outcome?.ok) {
      Object.assign(query, JSON.parse(valueQuery))
      // The previous data may have changed meanwhile.
      return loadValue({ quiet: true })
    }
    if (outcome?.ok)
      state.value = outcome.value !== null && isFound?.(outcome.value) !== false ? outcome.value : undefined
    else if (state.isPrevious || (isFound && outcome?.kind === 'refused')) state.value = undefined
    state.gone = !!isFound && state.value === undefined && (outcome?.kind === 'refused' || !!outcome?.ok)
    valueQuery = sentJson
    Object.assign(state, { loading: false, isPrevious: false, outdated: !outcome?.ok })
    if (state.value === undefined)
      state.failure = outcome?.ok ? emptyText : outcome?.text || loadFailureText(needs)
    return outcome?.ok ? state.value : undefined
  }

  // Code that changes the query may have called `reload` already.
  watch(
    () => (when(query) ? JSON.stringify(query) : ''),
    now => void (now !== latestQuery && loadValue()),
  )
  if (topic)
    whenChanged([topic].flat(), () => loadValue({ quiet: true }).then(() => !state.outdated || state.gone), {
      // The page itself has announced this very record, so it is up to date.
      patch: record => record === state.value,
    })
  void loadValue()
  return state
}

export type AsyncDataState<T> = ReturnType<typeof useAsyncData<object, T>>
