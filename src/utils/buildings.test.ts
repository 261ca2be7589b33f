/*
 * Checks that `places` copes with malformed trees, by walking its options down to the rooms and
 * joining the texts on the way.
 */
import { expect, test } from 'vitest'
import { places, type BuildingTree } from './buildings'

const validBuilding = { '2号楼#_#b2': { '1层#_#f1': ['101#_#r1'] } }
/** Returns the paths to all rooms, e.g. "1号楼/1层/101". */
const roomPaths = (tree: unknown, all = false) =>
  places(tree as BuildingTree, { all }).flatMap(building =>
    building.children!.flatMap(floor =>
      floor.children!.map(room => [building, floor, room].map(({ text }) => text).join('/')),
    ),
  )

test.each([
  ['a floor without a room list', { '1层#_#f': null }, ['1号楼/1层/']],
  ['a room list that is a text', { '1层#_#f': '热水' }, ['1号楼/1层/']],
  ['a room list that is a record', { '1层#_#f': { a: 1 } }, ['1号楼/1层/']],
  [
    "a list with entries that aren't rooms",
    { '1层#_#f': [null, 7, {}, '102', '101#_#r'] },
    ['1号楼/1层/101'],
  ],
  ['a floor without an id', { 1: ['101#_#r'], '2层#_#f': ['201#_#r'] }, ['1号楼/2层/201']],
  ['a building without floors', null, ['1号楼//']],
  ['a building that is a list', ['101#_#r'], ['1号楼//']],
])("%s doesn't affect the other buildings", (_, building, paths) => {
  // The malformed building comes first, so an error in it would also cost the valid one its path.
  const tree = { '1号楼#_#b1': building, ...validBuilding }
  expect(roomPaths(tree)).toEqual([...paths, '2号楼/1层/101'])
  // With `all`, the valid building ends in three paths: "全部" as its floor, then "全部" and 101 on
  // floor 1.
  expect(roomPaths(tree, true).slice(-3)).toEqual(['2号楼/全部/全部', '2号楼/1层/全部', '2号楼/1层/101'])
})

// The last row needs double brackets, because a bare `[]` would be spread into no arguments.
test.each([[true], ['[]'], [null], [[]]])('%j contains no buildings', tree => {
  expect(roomPaths(tree)).toEqual([])
})
