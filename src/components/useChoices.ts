// The rows of a picker, where a server has them: groups, models, rates …
import { reactive, shallowRef } from 'vue'
import { load } from '@/api/act'
import { showBusy } from '@/platform/feedback'
import { can, permitted } from '@/store/permission'
import { operatorReady } from '@/store/session'
import { toList } from '@/utils/values'

/**
 * The rows are asked for ahead, unless the picker is used `rare`ly; `ready`, for its `before`, waits for them, and asks
 * again where that failed. Who lacks what they `needs` is told only when they want to choose.
 */
export function useChoices<Row>(
  call: () => Promise<Row[]>,
  { needs, rare }: { needs?: number; rare?: boolean } = {},
) {
  const rows = shallowRef<Row[]>()

  async function fetch() {
    const { ok, value } = await load(call)
    if (ok) rows.value = toList(value)
    return ok
  }
  async function fetchAhead() {
    // After a reload the page is there before its operator is known.
    if (needs) await load(operatorReady, { silent: true })
    return (!needs || can(needs)) && fetch()
  }
  let came = rare ? Promise.resolve(false) : fetchAhead()

  async function ready() {
    if (rows.value) return true
    if (needs && !(await permitted(needs))) return false
    const done = showBusy('加载中...', false)
    const ok = (await came) || (await (came = fetch()))
    done()
    return ok
  }

  return reactive({ rows, ready })
}
