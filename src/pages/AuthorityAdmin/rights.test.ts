import { expect, test } from 'vitest'
import { isLocked, isTicked, leavesOf, tick, toRights, toSave, type Held, type Rights } from './rights'

const leaf = (id: number) => ({ id, description: '' })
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

test.each<[what: string, held: Held[], change: (rights: Rights) => void, saved: number[]]>([
  ['a role as it came', [4, 99, 1], () => {}, [1, 4]],
  ['a role without permissions', [], () => {}, []],
  ['a role inverted', [4, 99, 1], rights => tick(rights, all), [2, 3]],
  ['a role’s group ticked', [4, 1], rights => tick(rights, money, true), [1, 3, 4]],
  ['an operator as they came', rows, () => {}, [1, 2, 3]],
  ['an operator inverted', rows, rights => tick(rights, all), [1, 2, 4]],
  ['an operator with all', rows, rights => tick(rights, all, true), [1, 2, 3, 4]],
  ['an operator without all', rows, rights => tick(rights, all, false), [1, 2]],
  ['an operator without permissions', [], () => {}, []],
])('%s', (_what, held, change, saved) => {
  const rights = toRights(tree, held)
  change(rights)
  expect(toSave(rights, tree)).toEqual(saved)
})

test('a group is ticked if all its permissions are, and locked if the role grants all of them', () => {
  const rights = toRights(tree, rows)
  expect([devices, money, none].map(leaves => isTicked(rights, leaves))).toEqual([true, false, true])
  expect([devices, money].map(leaves => isLocked(rights, leaves))).toEqual([true, false])
  expect(toSave(rights, tree, true)).toEqual(['devices', 'none', 1, 2, 3])
  // The role grants the group itself, though not all of its current permissions.
  const more = toRights(tree, [...rows, { permission_id: 'money', type: 2 }])
  expect(toSave(more, tree, true)).toEqual(['devices', 'money', 'none', 1, 2, 3])
})
