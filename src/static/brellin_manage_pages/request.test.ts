/*
 * Runs `send` against a simulated app. The stubbed `parent` collects the posted requests, and
 * `respond` answers one by dispatching a message event on an `EventTarget` that replaces the
 * window's listeners. Fake timers let the timeouts pass without waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const sentMessages: { action: string; payload: { id: number; url: string; detail: string } }[] = []
const frame = new EventTarget()
const app = { postMessage: (message: (typeof sentMessages)[0]) => void sentMessages.push(message) }
vi.stubGlobal('parent', app)
vi.stubGlobal('self', { origin: 'http://app.test' })
for (const name of ['addEventListener', 'removeEventListener', 'dispatchEvent'] as const)
  vi.stubGlobal(name, frame[name].bind(frame))
/**
 * Imported only now, because a static import would be evaluated before the stubs are in place.
 */
const { send } = await import('./request')

beforeEach(() => {
  vi.useFakeTimers()
  // Emptied in place, since `app` pushes to this array. The ids keep counting across tests, so
  // `respond` reads them from the messages.
  sentMessages.length = 0
})
afterEach(() => void vi.useRealTimers())

/** Sends the app's response to the nth request. */
function respond(index: number, response: object) {
  const { id, url } = sentMessages[index].payload
  const data = { action: 'getResponse', payload: { action: url, payload: { id, ...response } } }
  frame.dispatchEvent(Object.assign(new Event('message'), { source: app, origin: 'http://app.test', data }))
}

test('two calls with the same path get their own responses, even if one is rejected', async () => {
  const [first, second] = [send('consumepaychanneldistribution'), send('consumepaychanneldistribution')]
  // Answered in reverse order, so that only the id can match each response to its call.
  respond(1, { res: '"权限不足"', failed: 'refused' })
  respond(0, { res: '"[]"' })
  expect(await first).toBe('[]')
  await expect(second).rejects.toMatchObject({ message: '权限不足', kind: 'refused' })
})

test.each([
  ['查询超时', '查询超时'],
  ['null', '暂无数据'],
])(
  'if the server sends the text "%s" instead of a list, the error message is "%s"',
  async (text, message) => {
    const list = send('consumepaychanneldistribution')
    respond(0, { res: JSON.stringify(text) })
    await expect(list).rejects.toMatchObject({ message, kind: 'refused' })
  },
)

test('a call without a response fails after 10 seconds, but a change to a device has more time', async () => {
  const query = send('consumepaychanneldistribution')
  const change = send('rebootdevice')
  // Attached before the clock moves, or the rejection would have no handler yet.
  const expectation = expect(query).rejects.toMatchObject({ message: '服务器开小差了~', kind: 'unanswered' })
  await vi.advanceTimersByTimeAsync(10_000)
  await expectation
  respond(1, { res: '[]' })
  expect(await change).toEqual([])
})
