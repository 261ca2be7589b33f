/*
 * Passes one received and one local change through the same `shareChanges` connection, and records
 * what listeners and the other side get.
 */
import { expect, test } from 'vitest'
import { notifyChanged, on, shareChanges } from './events'

test("a change made in a frame reaches the app, but isn't sent back to the frame", () => {
  const sentToFrame: object[] = []
  const changedDevices: object[] = []
  const receive = shareChanges(change => sentToFrame.push(change))
  on<object>('changed device', record => changedDevices.push(record))

  receive({ topic: 'device', record: { id: 1 } })
  // Needs no await: `notifyChanged` calls its listeners before it first waits, so both arrays are
  // filled by now.
  void notifyChanged('device', { id: 2 })
  expect(changedDevices).toEqual([{ id: 1 }, { id: 2 }])
  expect(sentToFrame).toEqual([{ topic: 'device', record: { id: 2 } }])
})
