import { shallowReactive } from 'vue'
import { expect, test } from 'vitest'
import { useMarks } from './useMarks'

test('only rows that are shown are marked, and with all of them the next page', () => {
  const list = shallowReactive({ rows: ['a', 'b', 'c'] })
  const marks = useMarks(list, row => row)
  expect(marks.all).toBe(false)
  marks.on = true
  marks.all = true
  list.rows = ['a', 'b', 'c', 'd']
  expect(marks.rows).toEqual(['a', 'b', 'c', 'd'])
  marks.toggle('b')
  expect([marks.all, marks.has('b')]).toEqual([false, false])
  list.rows = [...list.rows, 'e']
  expect(marks.rows).toEqual(['a', 'c', 'd'])

  // A search, and back again.
  list.rows = ['d', 'f']
  list.rows = ['a', 'b', 'c', 'd']
  expect(marks.rows).toEqual(['d'])
  marks.on = false
  expect(marks.rows).toEqual([])
})
