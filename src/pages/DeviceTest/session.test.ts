import { beforeEach, expect, test, vi } from 'vitest'
import { provideSender } from '@/api/call'
import { Failure } from '@/api/failure'
import { provideIdentity } from '@/api/identity'
import { pause } from '@/utils/timing'
import { testSession } from './session'

vi.mock('@/platform/storage', () => ({ storage: { get() {}, set() {} } }))

/** What the server knows of the device, and was asked. */
let busy: boolean
let asked: string[]
/** The connection hangs, and is lost after 20 s; a start arrives so many ms after that. */
let lateBy: number | undefined
let losesReset: boolean
/** Another project is chosen before the answer to a start comes: this one, in the end. */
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
/** What the operator hears, a minute later at most. */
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
  'a start that comes late is not taken for none by the %s',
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

test('a machine is reset for its own test, not hours later, and only in its own project', async () => {
  await testSession(washer).start(order, '消费')
  const former = testSession(washer)
  choose('B')
  expect(testSession(washer).test).toBeUndefined()
  expect(await heard(former.end())).toBe('cancelled')
  expect(asked).toEqual(['createTestConsumeOrder'])

  // Its number, too, comes for the project that was left, though the order was taken for none by then.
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

test('a machine that is done is not reset again: somebody else may use it by then', async () => {
  const resets = () => asked.filter(key => key === 'devicereset').length
  const washing = testSession(washer)
  await washing.start(order, '消费')
  losesReset = true
  expect(await heard(washing.end())).toBe('')
  expect(washing.test).toBeUndefined()
  expect(resets()).toBe(1)

  // A dryer runs for the minutes that were ordered.
  const drying = testSession({ ...washer, device_type: 9 })
  await drying.start(order, '消费')
  await vi.advanceTimersByTimeAsync(5 * 60_000)
  expect(await heard(drying.end())).toBe('请在设备上手动结束：设备繁忙')
  expect(resets()).toBe(1)
})
