import { shallowReactive } from 'vue'
import { load } from '@/api/act'
import { failureOf, PermissionInterceptor } from '@/store/permission'
import { newest } from '@/utils/timing'

/**
 * What one call tells, for a page to show: asked for at once, and again with `reload`. What is shown stays meanwhile, and
 * when that fails. `gate` is the permission that it needs; `is` tells whether it is what was asked for. There is no call
 * where the address doesn't say what to ask for.
 */
export function fetched<T>(
  call: (() => Promise<T>) | undefined,
  { gate, is = () => true }: { gate?: number; is?: (value: T) => boolean } = {},
) {
  const begin = newest()
  const state = shallowReactive({
    value: undefined as T | undefined,
    loading: false,
    /** Why there is nothing to show. */
    failure: '',
    /** Gives what came, unless a later question has overtaken this one. */
    async reload() {
      if (!call) return
      const isNewest = begin()
      Object.assign(state, { loading: true, failure: '' })
      const allowed = !gate || (await PermissionInterceptor(gate))
      // While nothing is shown, the reason stands in its place.
      const outcome = allowed ? await load(call, { silent: state.value === undefined }) : undefined
      if (!isNewest()) return
      state.loading = false
      if (outcome?.ok) state.value = outcome.value !== null && is(outcome.value) ? outcome.value : undefined
      if (state.value === undefined)
        state.failure = outcome?.ok ? '暂无相关数据' : outcome?.text || failureOf(gate)
      return outcome?.ok ? state.value : undefined
    },
  })
  void state.reload()
  return state
}

export type Fetched<T> = ReturnType<typeof fetched<T>>
