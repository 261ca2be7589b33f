// Which functions the operator is offered, and what a tap on one does.
import { toast } from '@/platform/feedback'
import { openAddress, openPage } from '@/platform/pages'
import {
  functionOf,
  gridFunctions,
  otherWords,
  type AppFunction,
  type FunctionEntry,
} from '@/utils/functions'
import { throttle } from '@/utils/timing'
import { pinia, useRootStore } from '.'
import { can, inMaintenanceGroup, permitted } from './permission'

const root = useRootStore(pinia)

/** Whether the operator has what a function asks for. */
export const isUnlocked = ({ permissions }: FunctionEntry) =>
  permissions === 0 || can(permissions) || (permissions === -1 && inMaintenanceGroup())

function isOffered(entry: AppFunction) {
  if (!inMaintenanceGroup()) return !entry.jurisdiction && isUnlocked(entry)
  if (entry.development === 'interior') return !!root.userSystemInfo.userinfo?.is_pm
  return !!entry.development || isUnlocked(entry)
}

/** What the operator may start, by category, as far as its title or another word for it has the text. */
export function offeredGroups(search = '') {
  const text = search.toUpperCase()
  const isMeant = ({ title }: AppFunction) =>
    `${title} ${otherWords[title] ?? ''}`.toUpperCase().includes(text)
  const offered = gridFunctions.filter(entry => isOffered(entry) && isMeant(entry))
  const titles = [...new Set(offered.map(({ category }) => category!))]
  return titles.map(title => ({ title, list: offered.filter(({ category }) => category === title) }))
}

/** Starts a function. The second tap of a double tap starts nothing. */
export const openFunction = throttle(500, (title: string) => {
  const { route, pm, permissions = 0 } = functionOf(title) ?? {}
  if (title === '切换其他首页') root.authority = root.authority === 1 ? 2 : 1
  else if (pm && !can('is_pm')) toast('权限不足，无法访问')
  // A tile asks for its own permission: others may lead to the same page without any. What is offered to everybody asks
  // for nothing, though others ask on their way.
  else if (route && permissions > 0) permitted(permissions, () => openAddress(route))
  else if (route) openAddress(route, { free: permissions === 0 })
  else openPage('/pages/CommonEmpty/CommonEmpty', { title })
})
