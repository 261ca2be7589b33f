/*
 * Builds rights from a small permission tree, changes them with `tick` and compares the ids that
 * `toSave` returns. The table cases take these steps in this order, because `tick` alters the
 * rights in place and returns nothing. A last test covers whole groups. Both tests share the tree,
 * and its order decides that of the expected ids.
 */
import { expect, test } from 'vitest'
import {
  isLocked,
  isTicked,
  leavesOf,
  tick,
  toRights,
  toSave,
  type GrantedPermission,
  type Rights,
} from './rights'

const leaf = (id: number) => ({ id, description: '' })
/**
 * Group ids are texts and leaf ids are numbers, so both fit into one record of rights. The last
 * group has no leaves.
 */
const tree = [
  { id: 'devices', description: '', children: [leaf(1), leaf(2)] },
  { id: 'money', description: '', children: [leaf(3), leaf(4)] },
  { id: 'none', description: '' },
]
const all = tree.flatMap(leavesOf)
const [devices, money, none] = tree.map(leavesOf)

/**
 * The role grants both permissions for devices, and 99, which isn't in the tree. The operator personally has 3, and 2
 * as well.
 */
const rows = [
  { permission_id: 3, type: 1 },
  { permission_id: 99, type: 2 },
  { permission_id: 2, type: 2 },
  { permission_id: 2, type: 1 },
  { permission_id: 1, type: 2 },
]

// In `rows`, 1 and 2 get state 2, 3 gets 1 and 4 stays 0. The later personal row for 2 doesn't
// lower its state, so inverting only swaps 3 and 4.
test.each<
  [what: string, permissions: GrantedPermission[], change: (rights: Rights) => void, saved: number[]]
>([
  ["a role that wasn't edited is saved without unknown permissions", [4, 99, 1], () => {}, [1, 4]],
  ['inverting a role swaps granted and missing permissions', [4, 99, 1], rights => tick(rights, all), [2, 3]],
  [
    'ticking a group grants all its permissions to a role',
    [4, 1],
    rights => tick(rights, money, true),
    [1, 3, 4],
  ],
  ["an operator who wasn't edited keeps all permissions", rows, () => {}, [1, 2, 3]],
  [
    "inverting an operator's permissions doesn't change those of the role",
    rows,
    rights => tick(rights, all),
    [1, 2, 4],
  ],
  ['an operator can get all permissions', rows, rights => tick(rights, all, true), [1, 2, 3, 4]],
  [
    'an operator without personal permissions keeps those of the role',
    rows,
    rights => tick(rights, all, false),
    [1, 2],
  ],
  ['a role or an operator can have no permissions', [], () => {}, []],
])('%s', (_what, permissions, change, saved) => {
  const rights = toRights(tree, permissions)
  change(rights)
  expect(toSave(rights, tree)).toEqual(saved)
})

test('a group is ticked if all its permissions are, and locked if the role grants all of them', () => {
  // A group without leaves counts as ticked, because `every` is true for an empty list.
  const rights = toRights(tree, rows)
  expect([devices, money, none].map(leaves => isTicked(rights, leaves))).toEqual([true, false, true])
  expect([devices, money].map(leaves => isLocked(rights, leaves))).toEqual([true, false])
  expect(toSave(rights, tree, true)).toEqual(['devices', 'none', 1, 2, 3])
  // The role grants the group itself, though not all of its current permissions.
  const rightsWithGroup = toRights(tree, [...rows, { permission_id: 'money', type: 2 }])
  // State 2 on the group adds its id, but 4 is still left out.
  expect(toSave(rightsWithGroup, tree, true)).toEqual(['devices', 'money', 'none', 1, 2, 3])
})
