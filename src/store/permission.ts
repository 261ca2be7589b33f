// Checks what the operator may do. Each feature and most actions need a permission code from the operator's record.
import { Failure } from '@/api/failure'
import { signInExpired } from '@/api/identity'
import { load } from '@/api/run-call'
import { toast } from '@/platform/feedback'
import { currentForm } from '@/platform/pages'
import type { Needs } from '@/utils/permissions'
import { GROUP_IDS, MAINTENANCE_GROUP } from '@/utils/settings'
import { toList } from '@/utils/values'
import { pinia, useRootStore } from '.'
import { ensureOperator, refreshOperator } from './session'

const root = useRootStore(pinia)

const has = (code: number) =>
  toList<{ code: number }>(root.userInfo.permissions).some(each => each.code === code)

/** Whether the operator has a permission. For deciding what a page shows. False until their record has loaded. */
export function can(needs: Needs) {
  if (!root.operatorLoaded) return false
  if (needs === 'is_pm') return !!root.userSystemInfo.userinfo?.is_pm
  if (needs === 'maintenance') return inMaintenanceGroup()
  if (typeof needs === 'object' && 'oneOf' in needs) return needs.oneOf.some(has)
  const codes = [needs].flat()
  return codes.length > 0 && codes.every(has)
}

/** Throws if the operator lacks a permission. For requests in the background, where nobody needs to be told. */
export function requirePermission(needs: Needs) {
  if (!can(needs)) throw new Failure('权限不足', 'refused')
}

/**
 * Whether it is certain that the operator lacks a permission, to tell them before they start. False until their record
 * has loaded.
 */
export const lacksPermission = (needs?: Needs) => !!needs && root.operatorLoaded && !can(needs)

/** The text in place of data that couldn't be loaded. If the permission is missing, trying again is useless. */
export const loadFailureText = (needs?: Needs) => (lacksPermission(needs) ? '权限不足' : '加载失败')

/** A build without such a group has an empty setting, which must not match an operator without a group. */
const isSameGroup = (ownGroup: unknown, group: string) => !!group && ownGroup === group
// These decide what is only shown to the manufacturer's own staff.
export const inMaintenanceGroup = () => isSameGroup(root.userInfo.group_name, MAINTENANCE_GROUP)
export const inOperationsGroup = () => isSameGroup(root.userInfo.group_id, GROUP_IDS.Calvex运维)

/**
 * Returns whether the operator has a permission. If they have tapped something and lack it, first loads their record
 * again, because a colleague may have granted it since, and then tells them.
 */
async function check(needs: Needs, hasTapped: boolean): Promise<boolean> {
  const form = currentForm()
  if (root.userSystemInfo.userinfo && !root.operatorLoaded) {
    if (!root.isLaunched) {
      toast('正在登录，请稍后再试')
      return false
    }
    const { ok } = await load(ensureOperator, { busy: '加载中...', masked: true })
    if (!ok || (hasTapped && form !== currentForm())) return false
  }
  if (!root.userInfo.permissions) {
    toast('请先登录~')
    setTimeout(signInExpired, 100)
    return false
  }
  if (hasTapped && !can(needs)) {
    const { ok, text } = await load(refreshOperator, { busy: '加载中...', masked: true, silent: true })
    // The operator has left the page or the dialog, or has switched projects.
    if (form !== currentForm() || (!ok && !text)) return false
  }
  const isAllowed = can(needs)
  if (hasTapped && !isAllowed) toast('权限不足', { icon: 'error' })
  return isAllowed
}

/** Returns whether the operator has a permission. If not, tells them. Call it after a tap. */
export const checkPermission = (needs: Needs) => check(needs, true)

/** Runs an action after a tap if the operator has the permission, and tells them otherwise. */
export async function withPermission(needs: Needs, action: () => void) {
  const isAllowed = await checkPermission(needs)
  if (isAllowed) action()
  return isAllowed
}

/**
 * Checks the permission for data that a page loads by itself. If it is missing, the page shows the reason, so there is
 * no toast. Pass `isRetry` if the operator has tapped to retry.
 */
export const checkLoadPermission = (needs: Needs, isRetry = false) => check(needs, isRetry)
