import { expect, test } from 'vitest'
import { isLocked, isTicked, leavesOf, ofOperator, ofRole, tick, toSave, type Rights } from './rights'

const leaf = (id: number) => ({ id, description: '' })
const tree = [
  { id: 'devices', description: '', children: [leaf(1), leaf(2)] },
  { id: 'money', description: '', children: [leaf(3), leaf(4)] },
  { id: 'none', description: '' },
]
const all = tree.flatMap(leavesOf)
const [devices, money, none] = tree.map(leavesOf)

/** Both permissions for devices come with the role, and one that the tree doesn't know; 3 is the operator's own. */
const operator = () =>
  ofOperator([
    { permission_id: 3, type: 1 },
    { permission_id: 99, type: 2 },
    { permission_id: 2, type: 2 },
    { permission_id: 1, type: 2 },
  ])

test.each<[what: string, rights: Rights, change: (rights: Rights) => void, saved: number[]]>([
  ['a role as it came', ofRole('[4,99,1]'), () => {}, [1, 4]],
  ['a role without permissions', ofRole('[]'), () => {}, []],
  ['a role inverted', ofRole('[4,99,1]'), rights => tick(rights, all), [2, 3]],
  ['a role’s group ticked', ofRole('[4,1]'), rights => tick(rights, money, true), [1, 3, 4]],
  ['an operator as they came', operator(), () => {}, [1, 2, 3]],
  ['an operator inverted', operator(), rights => tick(rights, all), [1, 2, 4]],
  ['an operator with all', operator(), rights => tick(rights, all, true), [1, 2, 3, 4]],
  ['an operator without all', operator(), rights => tick(rights, all, false), [1, 2]],
  ['an operator without permissions', ofOperator('[]'), () => {}, []],
])('%s', (_what, rights, change, saved) => {
  change(rights)
  expect(toSave(rights, tree)).toEqual(saved)
})

test('a group is held whole with all its leaves, and locked where the role brings them all', () => {
  const rights = operator()
  expect([devices, money, none].map(leaves => isTicked(rights, leaves))).toEqual([true, false, true])
  expect([devices, money].map(leaves => isLocked(rights, leaves))).toEqual([true, false])
  expect(toSave(rights, tree, true)).toEqual(['devices', 'none', 1, 2, 3])
  // The role brings the group itself, if not all that belongs to it by now.
  rights.locked.add('money')
  expect(toSave(rights, tree, true)).toEqual(['devices', 'money', 'none', 1, 2, 3])
})
