// The options of a picker, if they come from a server: groups, models, rates …
import { reactive, shallowRef } from 'vue'
import { load } from '@/api/run-call'
import { showBusy } from '@/platform/feedback'
import { can, checkPermission } from '@/store/permission'
import { ensureOperator } from '@/store/session'
import { toList } from '@/utils/values'

/**
 * Loads the options in advance, unless they are `lazy`, for a picker that is rarely used. Pass `ready` to the picker as
 * `beforeOpen`: it waits for them, and tries again if that has failed. An operator without the permission is only told
 * so when they open the picker.
 */
export function useOptions<Row>(
  call: () => Promise<Row[]>,
  { needs, lazy }: { needs?: number; lazy?: boolean } = {},
) {
  const rows = shallowRef<Row[]>()

  /** Loads the options. Returns whether that has succeeded. */
  async function loadRows() {
    const { ok, value } = await load(call)
    if (ok) rows.value = toList(value)
    return ok
  }
  async function loadInAdvance() {
    // After a reload of the app, permissions are unknown until the operator's record has loaded.
    if (needs) await load(ensureOperator, { silent: true })
    return (!needs || can(needs)) && loadRows()
  }
  let lastAttempt = lazy ? Promise.resolve(false) : loadInAdvance()

  async function ready() {
    if (rows.value) return true
    if (needs && !(await checkPermission(needs))) return false
    const hide = showBusy('加载中...', false)
    const ok = (await lastAttempt) || (await (lastAttempt = loadRows()))
    hide()
    return ok
  }

  return reactive({ rows, ready })
}
