import { reactive, shallowRef } from 'vue'
import { load } from '@/api/act'
import { showBusy } from '@/platform/feedback'
import { toList } from '@/utils/values'

/**
 * The rows of a picker. They are asked for ahead; `ready`, for its `before`, waits for them, and asks again where that
 * failed.
 */
export function useChoices<Row>(call: () => Promise<Row[]>) {
  const rows = shallowRef<Row[]>()

  async function fetch() {
    const { ok, value } = await load(call)
    if (ok) rows.value = toList(value)
    return ok
  }
  let came = fetch()

  async function ready() {
    if (rows.value) return true
    const done = showBusy('加载中...', false)
    const ok = (await came) || (await (came = fetch()))
    done()
    return ok
  }

  return reactive({ rows, ready })
}
