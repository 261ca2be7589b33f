import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { showToast } from 'vant'

vi.mock('vant', () => ({ showToast: vi.fn() }))
vi.mock('vant/es/toast/style', () => ({}))

const posted: { action: string; payload: { id: number; url: string } }[] = []
const frame = new EventTarget()
const app = { postMessage: (message: (typeof posted)[0]) => void posted.push(message) }
vi.stubGlobal('parent', app)
vi.stubGlobal('self', { origin: 'http://app.test' })
for (const name of ['addEventListener', 'removeEventListener', 'dispatchEvent'] as const)
  vi.stubGlobal(name, frame[name].bind(frame))
const { requestGet, requestPost } = await import('./request')

beforeEach(() => {
  vi.useFakeTimers()
  posted.length = 0
})
afterEach(() => void vi.useRealTimers())

/** What the app says to the nth request. */
function answer(at: number, res: string) {
  const { id, url } = posted[at].payload
  const data = { action: 'getResponse', payload: { action: url, payload: { id, res } } }
  frame.dispatchEvent(Object.assign(new Event('message'), { source: app, origin: 'http://app.test', data }))
}

test('two requests of one path get their own answers', async () => {
  const [first, second] = [requestGet('brellinServer', '/list'), requestGet('brellinServer', '/list', null)]
  answer(1, '"second"')
  answer(0, '"first"')
  expect((await first).res).toBe('"first"')
  expect((await second).res).toBe('"second"')
  expect(posted.map(({ payload }) => payload)).toMatchObject([{ data: '{}' }, { data: '{}' }])
})

test('a request without an answer ends in time', async () => {
  const get = requestGet('brellinServer', '/list')
  const patient = requestPost('brellinServer', '/close', {}, null, 50_000)
  const failed = expect(get).rejects.toThrow('请求超时')
  expect(posted.map(({ payload }) => payload)).toMatchObject([
    { detail: '{"method":"GET"}' },
    { detail: '{"method":"POST"}' },
  ])
  await vi.advanceTimersByTimeAsync(10_000)
  await failed
  expect(showToast).toHaveBeenCalledExactlyOnceWith('服务器开小差了~')
  answer(1, '"True"')
  expect((await patient).res).toBe('"True"')
})
