/*
 * Runs a whole batch against a simulated server, to show that many slow devices can be ended
 * before their requests time out. The sender queues each request on one of six connections and
 * races it against its timeout. Fake timers let the minute of settling pass at once.
 */
import { expect, test, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { provideSender } from '@/api/call'
import { Failure } from '@/api/failure'
import { pause } from '@/utils/timing'
import { useBatch } from './batch'

vi.mock('@/platform/page', () => ({ usePage: () => ({ isVisible: ref(true) }) }))
vi.mock('@/platform/storage', () => ({ storage: { get() {}, set() {} } }))
vi.mock('@/store/permission', () => ({ checkLoadPermission: async () => true }))

const rows = Array.from({ length: 48 }, (_, at) => ({ device_id: at + 1, device_type: 0, net_type: 6 }))

/** A browser has six connections to a server. The timeout of a request runs even while it waits for one of them. */
const connections = Array.from({ length: 6 }, (): Promise<unknown> => Promise.resolve())
let calls = 0
/** This many start requests are lost on their way to the server. */
let lostStarts = 5

provideSender(async (key, fields, _, timeout) => {
  // A lost start fails before it takes a connection. It counts as unanswered, so the device may be
  // running.
  if (key === 'createTestConsumeOrder' && lostStarts-- > 0) throw new Failure('网络错误', 'unanswered')
  const index = calls++ % connections.length
  // Waits for the previous request on this connection, so each ending blocks the next one for 5
  // seconds.
  connections[index] = connections[index].then(async () => {
    if (key === 'getdevicelist') return { rows }
    if (key === 'remoteEndConsumeOrder') await pause(5000)
    // At 29 pulses per litre, 87 is 3 litres, the amount that `useBatch` starts with.
    return { ...fields, order_id: 'CS1', consume_value: 87 }
  })
  const timeOut = async () => {
    await pause(timeout ?? 200_000)
    throw new Failure('请求失败', 'unanswered')
  }
  return Promise.race([connections[index], timeOut()])
})

test('48 slow showers can be ended at once without a timeout, even if some starts were lost', async () => {
  vi.useFakeTimers()
  const batch = effectScope().run(useBatch)!
  batch.list.query.building_id = '1'
  // Lets the list load, because a watcher fills `tests` from it.
  await vi.advanceTimersByTimeAsync(0)
  await batch.startAll()
  // Not awaited, because the responses only arrive when the fake clock advances.
  void batch.endAll()
  await vi.advanceTimersByTimeAsync(60_000)
  const tests = batch.tests.value
  expect(tests).toHaveLength(48)
  expect(tests.filter(({ session, state }) => session.test || state.failure)).toEqual([])
  // The 5 devices with a lost start end without a result: 48 - 5 = 43.
  expect(tests.filter(({ state }) => state.result)).toHaveLength(43)
})
