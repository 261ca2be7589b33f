// Which functions the operator can use, and what a tap on a function's tile does.
import { toast } from '@/platform/feedback'
import { openAddress, openPage } from '@/platform/pages'
import {
  findFunction,
  gridFunctions,
  searchWords,
  type AppFunction,
  type FunctionEntry,
} from '@/utils/functions'
import { throttle } from '@/utils/timing'
import { pinia, useRootStore } from '.'
import { can, inMaintenanceGroup, withPermission } from './permission'

const root = useRootStore(pinia)

/** Whether the operator has the permission for a function. */
export const isUnlocked = ({ permissions }: FunctionEntry) =>
  permissions === 0 || can(permissions) || (permissions === -1 && inMaintenanceGroup())

function isOffered(entry: AppFunction) {
  if (!inMaintenanceGroup()) return !entry.jurisdiction && isUnlocked(entry)
  if (entry.development === 'interior') return !!root.userSystemInfo.userinfo?.is_pm
  return !!entry.development || isUnlocked(entry)
}

/**
 * The functions that the operator can use, by category. With a search text, only those whose title or alternative names
 * contain it.
 */
export function offeredGroups(search = '') {
  const text = search.toUpperCase()
  const isMatch = ({ title }: AppFunction) =>
    `${title} ${searchWords[title] ?? ''}`.toUpperCase().includes(text)
  const offeredFunctions = gridFunctions.filter(entry => isOffered(entry) && isMatch(entry))
  const titles = [...new Set(offeredFunctions.map(({ category }) => category!))]
  return titles.map(title => ({ title, list: offeredFunctions.filter(({ category }) => category === title) }))
}

/** Opens a function. Throttled, so that a double tap opens it only once. */
export const openFunction = throttle(500, (title: string) => {
  const { route, pm, permissions = 0 } = findFunction(title) ?? {}
  if (title === '切换其他首页') root.authority = root.authority === 1 ? 2 : 1
  else if (pm && !can('is_pm')) toast('权限不足，无法访问')
  // A tile can need a permission even if other ways to the same page don't, so check it here. If the tile is for
  // everybody, skip the page's own check, too.
  else if (route && permissions > 0) withPermission(permissions, () => openAddress(route))
  else if (route) openAddress(route, { unchecked: permissions === 0 })
  else openPage('/pages/CommonEmpty/CommonEmpty', { title })
})
