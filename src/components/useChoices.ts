import { reactive, shallowRef } from 'vue'
import { load } from '@/api/act'
import { showBusy } from '@/platform/feedback'
import { toList } from '@/utils/values'

/**
 * The rows of a picker. They are asked for ahead, perhaps without a word of a failure; `ready`, for its `before`, waits
 * for them, and asks again where that failed.
 */
export function useChoices<Row>(call: () => Promise<Row[]>, { silent = false } = {}) {
  const rows = shallowRef<Row[]>()

  async function fetch(silent = false) {
    const { ok, value } = await load(call, { silent })
    if (ok) rows.value = toList(value)
    return ok
  }
  let came = fetch(silent)

  async function ready() {
    if (rows.value) return true
    const done = showBusy('加载中...', false)
    const ok = (await came) || (await (came = fetch()))
    done()
    return ok
  }

  return reactive({ rows, ready })
}
