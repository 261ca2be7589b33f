import { expect, test } from 'vitest'
import { notifyChanged, on, shareChanges } from './events'

test("a change made in a frame reaches the app, but isn't sent back to the frame", () => {
  const [told, heard]: object[][] = [[], []]
  const hear = shareChanges(change => told.push(change))
  on<object>('changed device', record => heard.push(record))

  hear({ topic: 'device', record: { id: 1 } })
  void notifyChanged('device', { id: 2 })
  expect(heard).toEqual([{ id: 1 }, { id: 2 }])
  expect(told).toEqual([{ topic: 'device', record: { id: 2 } }])
})
