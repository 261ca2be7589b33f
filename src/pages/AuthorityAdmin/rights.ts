// The state of the checkboxes in the editor for permissions. A checkbox stands for one or more leaves of the permission
// tree: a single permission, those of a group, or all.
import { storedValues } from '@/api/merge-with-stored'
import type { OperatorPermission, PermissionGroup, PermissionId, PermissionLeaf } from '@/api/role'
import { toList } from '@/utils/values'

/**
 * The state of each permission and of each group, by id.
 * - 0: not granted
 * - 1: granted
 * - 2: granted through the operator's role, so that it can only be removed from the role
 */
export type Rights = Record<PermissionId, 0 | 1 | 2>

export const leavesOf = ({ children }: PermissionGroup) => toList<PermissionLeaf>(children)

/**
 * A granted permission as the server returns it: its id if it belongs to a role, an object if it belongs to an
 * operator.
 */
export type GrantedPermission = PermissionId | OperatorPermission

export function toRights(tree: PermissionGroup[], permissions: GrantedPermission[]) {
  const rights: Rights = Object.fromEntries(
    tree.flatMap(group => [group, ...leavesOf(group)]).map(({ id }) => [id, 0]),
  )
  for (const each of permissions) {
    const { permission_id, type } = typeof each === 'object' ? each : { permission_id: each, type: 1 }
    if (permission_id in rights && rights[permission_id] < 2) rights[permission_id] = type === 2 ? 2 : 1
  }
  return rights
}

export const isChanged = (rights: Rights, leaves: PermissionLeaf[]) =>
  leaves.some(({ id }) => rights[id] !== storedValues(rights)[id])

/** The permissions that saving would take away. */
export const removedPermissions = (rights: Rights, leaves: PermissionLeaf[]) =>
  leaves.filter(({ id }) => storedValues(rights)[id] && !rights[id])

export const isTicked = (rights: Rights, leaves: PermissionLeaf[]) => leaves.every(({ id }) => rights[id])
export const isLocked = (rights: Rights, leaves: PermissionLeaf[]) =>
  leaves.every(({ id }) => rights[id] === 2)

/** Ticks or unticks permissions, except those that come from the role. Without `on`, inverts each of them. */
export function tick(rights: Rights, leaves: PermissionLeaf[], on?: boolean) {
  for (const { id } of leaves) if (rights[id] < 2) rights[id] = (on ?? !rights[id]) ? 1 : 0
}

/**
 * Returns the ids to save, in the order of the tree. Permissions that aren't in the tree are left out. With
 * `withGroups`, the ids of completely granted groups come first.
 */
export function toSave(rights: Rights, tree: PermissionGroup[], withGroups = false) {
  const isFullyGranted = (group: PermissionGroup) =>
    isTicked(rights, leavesOf(group)) || rights[group.id] === 2
  const leaves = tree.flatMap(leavesOf).filter(({ id }) => rights[id])
  return [...(withGroups ? tree.filter(isFullyGranted) : []), ...leaves].map(({ id }) => id)
}
