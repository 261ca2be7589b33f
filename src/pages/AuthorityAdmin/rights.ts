// What somebody may do, as boxes to tick. A box stands for some leaves of the tree: one, those of a group, or all.
import type { OperatorPermission, PermissionGroup, PermissionId, PermissionLeaf } from '@/api/role'
import { toList } from '@/utils/values'

export interface Rights {
  ticked: Set<PermissionId>
  /** What the server keeps. */
  saved: Set<PermissionId>
  /** They come with the operator's role: only the role can lose them. */
  locked: Set<PermissionId>
}

export const leavesOf = ({ children }: PermissionGroup) => toList<PermissionLeaf>(children)

const begin = (ids: PermissionId[], locked: PermissionId[] = []): Rights => ({
  ticked: new Set(ids),
  saved: new Set(ids),
  locked: new Set(locked),
})

export const ofRole = (reply: unknown) => begin(toList(reply))

export function ofOperator(reply: unknown) {
  const rows = toList<OperatorPermission>(reply)
  const ids = (some: OperatorPermission[]) => some.map(({ permission_id }) => permission_id)
  return begin(ids(rows), ids(rows.filter(({ type }) => type === 2)))
}

export const isChanged = ({ ticked, saved }: Rights, leaves: PermissionLeaf[]) =>
  leaves.some(({ id }) => ticked.has(id) !== saved.has(id))

/** What they may do now, and won't once this is saved. */
export const losses = ({ ticked, saved }: Rights, leaves: PermissionLeaf[]) =>
  leaves.filter(({ id }) => saved.has(id) && !ticked.has(id))

export const isTicked = ({ ticked }: Rights, leaves: PermissionLeaf[]) =>
  leaves.every(({ id }) => ticked.has(id))
export const isLocked = ({ locked }: Rights, leaves: PermissionLeaf[]) =>
  leaves.every(({ id }) => locked.has(id))

/** Ticks or unticks what is not locked. Without `on`, each changes its state. */
export function tick({ ticked, locked }: Rights, leaves: PermissionLeaf[], on?: boolean) {
  for (const { id } of leaves) {
    if (locked.has(id)) continue
    if (on ?? !ticked.has(id)) ticked.add(id)
    else ticked.delete(id)
  }
}

/** Only what the tree shows is saved, in its order; `withGroups`, the groups that are held whole come first. */
export function toSave(rights: Rights, tree: PermissionGroup[], withGroups = false) {
  const isWhole = (group: PermissionGroup) => isTicked(rights, leavesOf(group)) || rights.locked.has(group.id)
  const leaves = tree.flatMap(leavesOf).filter(({ id }) => rights.ticked.has(id))
  return [...(withGroups ? tree.filter(isWhole) : []), ...leaves].map(({ id }) => id)
}
