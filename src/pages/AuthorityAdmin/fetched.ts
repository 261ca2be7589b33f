import { shallowReactive } from 'vue'
import { load } from '@/api/act'

/**
 * Asks at once, and again with `retry`. What comes, and when, stays with the one it was asked for: whoever is chosen
 * next has a `fetched` of their own.
 */
export function fetched<T>(call: () => Promise<T>) {
  const state = shallowReactive({
    value: undefined as T | undefined,
    loading: false,
    /** Why nothing came. */
    failure: '',
    async retry() {
      Object.assign(state, { loading: true, failure: '' })
      const { ok, value, text } = await load(call, { silent: true })
      state.loading = false
      if (ok) state.value = value
      else state.failure = text || '加载失败'
    },
  })
  void state.retry()
  return state
}

export type Fetched<T> = ReturnType<typeof fetched<T>>
