/*
 * Checks how place names are joined: a bare floor gains 层, and a blank building hides the rest.
 */
import { expect, test } from 'vitest'
import { formatLocation } from './levels'

test.each([
  [['3号楼'], '3号楼'],
  [['3号楼', '2'], '3号楼/2层'],
  [['3号楼', ' 2层 ', '201'], '3号楼/2层/201'],
  [['3号楼', '', undefined], '3号楼/未分配/未分配'],
  [[' ', '2', '201'], '未分配'],
])('the location %j is shown as %s', (names, place) => {
  expect(formatLocation(names)).toBe(place)
})
