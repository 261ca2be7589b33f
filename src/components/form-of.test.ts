/*
 * Checks that `formOf` fills its form from the first record that arrives and leaves it alone
 * afterwards, by changing the `value` of a small reactive object as a reload would.
 */
import { nextTick, shallowReactive } from 'vue'
import { expect, test } from 'vitest'
import { formOf } from './form-of'

test('a form keeps what the operator has typed when its record reloads', async () => {
  const stored = shallowReactive({ value: undefined as { name: string } | undefined })
  const form = formOf(stored, (record?: { name: string }) => ({ name: record?.name ?? '' }))
  const load = (name?: string) => {
    stored.value = name ? { name } : undefined
    // Watchers run after the current code, so the form is only up to date once this promise
    // resolves.
    return nextTick()
  }
  // This first change uses up the `once` watcher; later ones must not reach the form.
  await load('王伟')
  expect(form.name).toBe('王伟')
  form.name = '王薇'
  // Also if the record couldn't be loaded in between.
  for (const name of ['王伟', undefined, '王伟']) await load(name)
  expect(form.name).toBe('王薇')
})
