import { shallowReactive } from 'vue'
import { expect, test } from 'vitest'
import { useSelection } from './useSelection'

test('once all rows are selected, so are those of the next page; rows that disappear are deselected', () => {
  const list = shallowReactive({ rows: ['a', 'b', 'c'], page: 1, reloading: false })
  const showRows = (page: number, ...rows: string[]) => Object.assign(list, { page, rows })
  const selection = useSelection(list, row => row)
  expect(selection.all).toBe(false)
  selection.active = true
  selection.all = true
  showRows(2, 'a', 'b', 'c', 'd')
  // Both pages reload, with a new row that the operator hasn't seen. It stays unselected.
  showRows(2, 'new', 'a', 'b', 'c', 'd')
  expect(selection.rows).toEqual(['a', 'b', 'c', 'd'])
  selection.toggle('b')
  expect([selection.all, selection.has('b')]).toEqual([false, false])
  showRows(3, 'a', 'b', 'c', 'd', 'e')
  expect(selection.rows).toEqual(['a', 'c', 'd'])

  // A search that leaves a single row, and then the whole list again.
  showRows(1, 'a')
  expect(selection.all).toBe(true)
  showRows(1, 'a', 'b', 'c', 'd')
  expect(selection.rows).toEqual(['a'])
  selection.active = false
  expect(selection.rows).toEqual([])

  // With `selectNewPages: false`, the rows of the next page stay unselected.
  const otherSelection = useSelection(list, row => row, { selectNewPages: false })
  otherSelection.all = true
  showRows(2, 'a', 'b', 'c', 'd', 'e')
  expect(otherSelection.rows).toEqual(['a', 'b', 'c', 'd'])
})
