// Who may do what. Every feature and most actions have a code that the operator must hold.
import { load } from '@/api/act'
import { Failure } from '@/api/failure'
import { signInExpired } from '@/api/identity'
import { toast } from '@/platform/feedback'
import { formNow } from '@/platform/pages'
import type { Needs } from '@/utils/permissions'
import { GROUP_IDS, MAINTENANCE_GROUP } from '@/utils/settings'
import { toList } from '@/utils/values'
import { pinia, useRootStore } from '.'
import { operatorAnew, operatorReady } from './session'

const root = useRootStore(pinia)

const has = (code: number) =>
  toList<{ code: number }>(root.userInfo.permissions).some(each => each.code === code)

/** The quiet test, for what a page shows. It holds nothing before the operator's record has come. */
export function can(needs: Needs) {
  if (!root.operatorLoaded) return false
  if (needs === 'is_pm') return !!root.userSystemInfo.userinfo?.is_pm
  if (needs === 'maintenance') return inMaintenanceGroup()
  if (typeof needs === 'object' && 'oneOf' in needs) return needs.oneOf.some(has)
  const all = [needs].flat()
  return all.length > 0 && all.every(has)
}

/** For what is asked without a word to the operator: who may not ask gets no answer. */
export function need(needs: Needs) {
  if (!can(needs)) throw new Failure('权限不足', 'refused')
}

/** Who may not do something is told so before the work. Of nobody it is known before their record has come. */
export const lacks = (needs?: Needs) => !!needs && root.operatorLoaded && !can(needs)

/** What stands where something didn't load: without its permission, it never will. */
export const failureOf = (needs?: Needs) => (lacks(needs) ? '权限不足' : '加载失败')

/** Where a build names no such group, nobody belongs to it. */
const isOf = (own: unknown, group: string) => !!group && own === group
// They decide what is shown to the maker's own people.
export const inMaintenanceGroup = () => isOf(root.userInfo.group_name, MAINTENANCE_GROUP)
export const inOperationsGroup = () => isOf(root.userInfo.group_id, GROUP_IDS.Calvex运维)

/**
 * True, and runs the action, if the operator has what it needs; otherwise says why not. It answers a tap: before that is
 * refused, the server is asked `anew`.
 */
export async function permitted(needs: Needs, action?: () => void, anew = true): Promise<boolean> {
  const form = formNow()
  if (root.userSystemInfo.userinfo && !root.operatorLoaded) {
    if (!root.isLaunched) {
      toast('正在登录，请稍后再试')
      return false
    }
    const { ok } = await load(operatorReady, { busy: '加载中...', masked: true })
    if (!ok || (anew && form !== formNow())) return false
  }
  if (!root.userInfo.permissions) {
    toast('请先登录~')
    setTimeout(signInExpired, 100)
    return false
  }
  if (anew && !can(needs)) {
    const { ok, text } = await load(operatorAnew, { busy: '加载中...', masked: true, silent: true })
    // The page or the dialog was left, or another project was chosen.
    if (form !== formNow() || (!ok && !text)) return false
  }
  if (can(needs)) {
    action?.()
    return true
  }
  if (anew) toast('权限不足', { icon: 'error' })
  return false
}

/** The same for what a page loads by itself: the reason stands in its place, until somebody tries `again`. */
export const mayLoad = (needs: Needs, again = false) => permitted(needs, undefined, again)
