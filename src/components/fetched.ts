// What one call tells, for a page to show in a Pending: a record or a report. Lists that come page by page are for
// `usePagedList`, the rows of a picker for `useChoices`.
import { shallowReactive, toRaw, watch } from 'vue'
import { load } from '@/api/act'
import type { Topic } from '@/platform/events'
import { failureOf, mayLoad } from '@/store/permission'
import type { Needs } from '@/utils/permissions'
import { newest } from '@/utils/timing'
import { queryOf } from './query-of'
import { whenChanged } from './when-changed'

/**
 * Asked for at once, with `reload`, and whenever its `query` changes, say the period of a report. What is shown stays
 * meanwhile; the answer to a former question is marked, and goes if there comes none to the new one. There is no call
 * where the address doesn't say what to ask for. `start` is what the query begins with: a function where it holds a
 * period (see `queryOf`).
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
    /** The permission that it needs. */
    needs?: Needs
    /** Nothing is asked, and nothing shown, while this doesn't hold. */
    when?: (query: Query) => boolean
    /**
     * Of a record: tells whether it is the one that was asked for. One that the server refuses to tell of any more was
     * removed, or belongs to others.
     */
    is?: (value: T) => boolean
    /** A new question that gets no answer is dropped: what was shown stays, with its own. */
    steady?: boolean
    /** What answers another question is not shown meanwhile: figures that nobody may take for those of the new one. */
    strict?: boolean
    /** What it shows: whenever that has changed, it loads anew. */
    topic?: Topic | Topic[]
    /** Stands where the answer holds nothing. */
    none?: string
  } = {},
) {
  const { query, usual, renew } = queryOf(start)
  const begin = newest()
  /** The question that the value answers. */
  let answered = ''
  /** The one that was asked last. */
  let question = ''
  let last: Promise<T | undefined>
  const state = shallowReactive({
    query,
    usual,
    renew,
    value: undefined as T | undefined,
    /** The value answers another question than the present one. */
    former: false,
    loading: false,
    /** It could not be loaded anew, and may have changed since. */
    outdated: false,
    /** Why there is nothing to show. */
    failure: '',
    /** There is no such record, or none that the operator may see. Without an answer, nobody knows. */
    gone: false,
    /** Gives what came. Overtaken by the same question, it gives what came of that; by another one, nothing. */
    reload: () => ask(),
    /** Where nobody has asked for it: a failure is marked, not toasted. What is on its way will do, unless `anew`. */
    refresh: ({ anew = false } = {}) => (state.loading && !anew ? last : ask({ quiet: true })),
    /** What is stored now, for a change to be put upon; shown is still what was. It fails as the call does. */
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
    // While nothing is shown, the reason stands in its place.
    const silent = quiet || state.value === undefined || (state.former && !steady)
    const outcome = allowed ? await load(() => call(asked), { silent }) : undefined
    if (!isNewest()) return mine === question ? last : undefined
    if (steady && state.former && !outcome?.ok) {
      Object.assign(state.query, JSON.parse(answered))
      // It may have changed by now.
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

  // Whoever has changed the query may have asked already.
  watch(
    () => (when(query) ? JSON.stringify(query) : ''),
    now => void (now !== question && ask()),
  )
  if (topic)
    whenChanged([topic].flat(), () => ask({ quiet: true }).then(() => !state.outdated || state.gone), {
      // What the page itself tells of it is known here.
      take: record => record === state.value,
    })
  void ask()
  return state
}

export type Fetched<T> = ReturnType<typeof fetched<object, T>>
