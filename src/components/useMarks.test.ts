import { shallowReactive } from 'vue'
import { expect, test } from 'vitest'
import { useMarks } from './useMarks'

test('only rows that are shown are marked, and with all of them the next page', () => {
  const loaded = (keys: string) => [...keys].map(key => ({ key }))
  const list = shallowReactive({ rows: loaded('abc') })
  const marks = useMarks(list, ({ key }) => key)
  const marked = () => marks.rows.map(({ key }) => key).join('')
  expect(marks.all).toBe(false)
  marks.on = true
  marks.all = true
  list.rows = [...list.rows, ...loaded('d')]
  expect(marked()).toBe('abcd')
  marks.toggle(list.rows[1])
  expect([marks.all, marks.has(list.rows[1])]).toEqual([false, false])
  list.rows = [...list.rows, ...loaded('e')]
  expect(marked()).toBe('acd')

  // A search, and back again: all that it found were marked, and none of the others.
  list.rows = loaded('a')
  expect(marks.all).toBe(true)
  list.rows = loaded('abcd')
  expect(marked()).toBe('a')
  marks.on = false
  expect(marked()).toBe('')
})
