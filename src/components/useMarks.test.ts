import { shallowReactive } from 'vue'
import { expect, test } from 'vitest'
import { useMarks } from './useMarks'

test('once all rows are marked, so are those of the next page; rows that disappear lose their mark', () => {
  const list = shallowReactive({ rows: ['a', 'b', 'c'], page: 1, reloading: false })
  const come = (page: number, ...rows: string[]) => Object.assign(list, { page, rows })
  const marks = useMarks(list, row => row)
  expect(marks.all).toBe(false)
  marks.on = true
  marks.all = true
  come(2, 'a', 'b', 'c', 'd')
  // Both pages reload, with a new row that the operator hasn't seen. It stays unmarked.
  come(2, 'new', 'a', 'b', 'c', 'd')
  expect(marks.rows).toEqual(['a', 'b', 'c', 'd'])
  marks.toggle('b')
  expect([marks.all, marks.has('b')]).toEqual([false, false])
  come(3, 'a', 'b', 'c', 'd', 'e')
  expect(marks.rows).toEqual(['a', 'c', 'd'])

  // A search that leaves a single row, and then the whole list again.
  come(1, 'a')
  expect(marks.all).toBe(true)
  come(1, 'a', 'b', 'c', 'd')
  expect(marks.rows).toEqual(['a'])
  marks.on = false
  expect(marks.rows).toEqual([])

  // With `grows: false`, the rows of the next page stay unmarked.
  const seen = useMarks(list, row => row, { grows: false })
  seen.all = true
  come(2, 'a', 'b', 'c', 'd', 'e')
  expect(seen.rows).toEqual(['a', 'b', 'c', 'd'])
})
