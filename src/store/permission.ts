// Who may do what. Every feature and most actions have a code that the operator must hold.
import { load } from '@/api/act'
import { toast } from '@/platform/feedback'
import { MAINTENANCE_GROUP } from '@/utils/settings'
import { toList } from '@/utils/values'
import { pinia, useRootStore } from '.'
import { operatorReady, signInExpired } from './session'

const root = useRootStore(pinia)

const codes = () => toList<{ code: number }>(root.userInfo.permissions).map(({ code }) => code)

/** The quiet test, for what a page shows. It holds nothing before the operator's record has come. */
export const can = (code: number) => root.operatorLoaded && codes().includes(code)

/** What stands where something didn't load: without its permission, it never will. */
export const failureOf = (gate?: number) =>
  gate && root.operatorLoaded && !can(gate) ? '权限不足' : '加载失败'

/** Decides what is shown to the maker's own people, never what they may do. */
export const inMaintenanceGroup = () => root.userInfo.group_name === MAINTENANCE_GROUP

/** True, and runs the action, if the operator holds its code, or all of several; otherwise says why not. */
export async function PermissionInterceptor(
  needed: number | number[],
  action?: () => void,
): Promise<boolean> {
  if (root.userSystemInfo.userinfo && !root.operatorLoaded) {
    if (!root.isLaunched) {
      toast('正在登录，请稍后再试')
      return false
    }
    const { ok } = await load(operatorReady, { busy: '加载中...', masked: true })
    if (!ok) return false
  }
  if (!root.userInfo.permissions) {
    toast('请先登录~')
    setTimeout(signInExpired, 100)
    return false
  }
  const all = [needed].flat()
  if (all.length && all.every(can)) {
    action?.()
    return true
  }
  toast('权限不足', { icon: 'error' })
  return false
}
