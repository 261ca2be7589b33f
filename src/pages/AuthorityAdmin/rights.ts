// What somebody may do, as boxes to tick. A box stands for some leaves of the tree: one, those of a group, or all.
import { storedOf } from '@/api/rebase'
import type { OperatorPermission, PermissionGroup, PermissionId, PermissionLeaf } from '@/api/role'
import { toList } from '@/utils/values'

/**
 * Each permission of the tree, and each group, by its id. 0: not theirs. 1: theirs. 2: it comes with the operator's role,
 * and only the role can lose it.
 */
export type Rights = Record<PermissionId, 0 | 1 | 2>

export const leavesOf = ({ children }: PermissionGroup) => toList<PermissionLeaf>(children)

/** Of a role, the server tells ids, of an operator rows. */
export type Held = PermissionId | OperatorPermission

export function toRights(tree: PermissionGroup[], held: Held[]) {
  const rights: Rights = Object.fromEntries(
    tree.flatMap(group => [group, ...leavesOf(group)]).map(({ id }) => [id, 0]),
  )
  for (const each of held) {
    const { permission_id, type } = typeof each === 'object' ? each : { permission_id: each, type: 1 }
    if (permission_id in rights && rights[permission_id] < 2) rights[permission_id] = type === 2 ? 2 : 1
  }
  return rights
}

export const isChanged = (rights: Rights, leaves: PermissionLeaf[]) =>
  leaves.some(({ id }) => rights[id] !== storedOf(rights)[id])

/** What they may do now, and won't once this is saved. */
export const losses = (rights: Rights, leaves: PermissionLeaf[]) =>
  leaves.filter(({ id }) => storedOf(rights)[id] && !rights[id])

export const isTicked = (rights: Rights, leaves: PermissionLeaf[]) => leaves.every(({ id }) => rights[id])
export const isLocked = (rights: Rights, leaves: PermissionLeaf[]) =>
  leaves.every(({ id }) => rights[id] === 2)

/** Ticks or unticks what is not locked. Without `on`, each changes its state. */
export function tick(rights: Rights, leaves: PermissionLeaf[], on?: boolean) {
  for (const { id } of leaves) if (rights[id] < 2) rights[id] = (on ?? !rights[id]) ? 1 : 0
}

/** Only what the tree shows is saved, in its order; `withGroups`, the groups that are held whole come first. */
export function toSave(rights: Rights, tree: PermissionGroup[], withGroups = false) {
  const isWhole = (group: PermissionGroup) => isTicked(rights, leavesOf(group)) || rights[group.id] === 2
  const leaves = tree.flatMap(leavesOf).filter(({ id }) => rights[id])
  return [...(withGroups ? tree.filter(isWhole) : []), ...leaves].map(({ id }) => id)
}
