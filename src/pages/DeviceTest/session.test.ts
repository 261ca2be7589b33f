import { beforeEach, expect, test, vi } from 'vitest'
import { provideSender } from '@/api/call'
import { Failure } from '@/api/failure'
import { provideIdentity } from '@/api/identity'
import { pause } from '@/utils/timing'
import { testSession } from './session'

vi.mock('@/platform/storage', () => ({ storage: { get() {}, set() {} } }))

/** Whether the device is in use, and the endpoints that were called. */
let busy: boolean
let asked: string[]
/** If set, the connection fails 20 s after a start was sent, and the start reaches the device this many ms later. */
let lateBy: number | undefined
let losesReset: boolean
/** If set, the operator switches projects while a start is pending. This promise is its late response. */
let leaves: Promise<{ value: unknown }> | undefined
const opened = { order_id: 'CS1', device_model: 'QV-WD8', consume_value: 2 }

provideSender(async key => {
  asked.push(key)
  if (key === 'devicereset') busy = false
  if (key === 'devicereset' && losesReset) throw new Failure('网络错误', 'unanswered')
  if (key === 'collectdevicestatus' && busy)
    throw new Failure('设备繁忙,请更换设备或稍后再试', 'refused', 'error_device_busy')
  if (key === 'createTestConsumeOrder') {
    if (lateBy !== undefined) {
      await pause(20_000)
      setTimeout(() => (busy = true), lateBy)
      throw new Failure('网络错误', 'unanswered')
    }
    busy = true
  }
  if (leaves) throw new Failure('', 'cancelled', undefined, leaves)
  return opened
})

let session: AbortController
function choose(projectappid: string) {
  session?.abort()
  session = new AbortController()
  const project = { projectappid, projectname: '', server_addr: '' }
  provideIdentity(
    () => ({ signIn: { project }, version: '', session: session.signal }),
    async () => {},
  )
}

const washer = {
  device_id: 1,
  net_type: 1,
  device_type: 3,
  group_device_model: '',
  ble_mac: '',
  ble_name: '',
}
const order = { net_type: 1, charge_mode: 2, consume_value: 1 } as const
/** Returns the error message of a step, after a minute at most. Empty if the step has succeeded. */
async function heard(step: Promise<unknown>, ms = 60_000) {
  const text = step.then(
    () => '',
    ({ kind, message }) => message || kind,
  )
  await vi.advanceTimersByTimeAsync(ms)
  return text
}

beforeEach(() => {
  vi.useFakeTimers()
  choose('A')
  busy = false
  asked = []
  lateBy = undefined
  losesReset = false
  leaves = undefined
})

test.each(['end', 'check'] as const)(
  'if a start reaches the device after its response was lost, the next call of `%s` notices it',
  async step => {
    lateBy = 15_000
    const washing = testSession(washer)
    expect(await heard(washing.start(order, '消费'), 20_000)).toBe('没有收到回复，设备可能已开启，请先结束')
    expect(await heard(washing[step]())).toBe('请在设备上手动结束：设备繁忙')
    busy = false
    expect(await heard(washing[step]())).toBe('')
    expect(washing.test).toBeUndefined()
  },
)

test('a device is only reset to end its own test: not hours later, and not in another project', async () => {
  await testSession(washer).start(order, '消费')
  const former = testSession(washer)
  choose('B')
  expect(testSession(washer).test).toBeUndefined()
  expect(await heard(former.end())).toBe('cancelled')
  expect(asked).toEqual(['createTestConsumeOrder'])

  // The operator switches projects during a start, which then seems to have failed. Its late response still has to
  // appear as a test, so that it can be ended.
  let answer: (ended: { value: unknown }) => void
  leaves = new Promise(resolve => (answer = resolve))
  const under = testSession({ ...washer, device_id: 2 })
  expect(await heard(under.start(order, '消费'))).toBe('cancelled')
  leaves = undefined
  busy = false
  expect(await heard(under.end())).toBe('')
  expect(under.test).toBeUndefined()
  busy = true
  answer!({ value: opened })
  await vi.advanceTimersByTimeAsync(0)
  expect(under.test?.order?.order_id).toBe('CS1')
  asked = []

  choose('A')
  await vi.advanceTimersByTimeAsync(4 * 60 * 60_000)
  expect(await heard(testSession(washer).end())).toBe('请在设备上手动结束：设备繁忙')
  busy = false
  await testSession(washer).end()
  await testSession(washer).start(order, '消费')
  await testSession(washer).end()
  expect(asked.filter(key => key === 'devicereset')).toHaveLength(1)
})

test("a device that has finished its test isn't reset again, because somebody else may be using it", async () => {
  const resets = () => asked.filter(key => key === 'devicereset').length
  const washing = testSession(washer)
  await washing.start(order, '消费')
  losesReset = true
  expect(await heard(washing.end())).toBe('')
  expect(washing.test).toBeUndefined()
  expect(resets()).toBe(1)

  // The dryer was ordered for two minutes, so after five minutes somebody else is using it.
  const drying = testSession({ ...washer, device_type: 9 })
  await drying.start(order, '消费')
  await vi.advanceTimersByTimeAsync(5 * 60_000)
  expect(await heard(drying.end())).toBe('请在设备上手动结束：设备繁忙')
  expect(resets()).toBe(1)
})
