import { beforeEach, expect, test, vi } from 'vitest'
import { provideSender } from '@/api/call'
import { Failure } from '@/api/failure'
import { provideIdentity } from '@/api/identity'
import { pause } from '@/utils/timing'
import { testSession } from './session'

vi.mock('@/platform/storage', () => ({ storage: { get() {}, set() {} } }))

/** Whether the device is in use, and the endpoints that were called. */
let isBusy: boolean
let calls: string[]
/** If set, the connection fails 20 s after a start was sent, and the start reaches the device this many ms later. */
let startDelay: number | undefined
let losesReset: boolean
/** If set, the operator switches projects while a start is pending. This promise is its late response. */
let lateResponse: Promise<{ value: unknown }> | undefined
const createdOrder = { order_id: 'CS1', device_model: 'QV-WD8', consume_value: 2 }

provideSender(async key => {
  calls.push(key)
  if (key === 'devicereset') isBusy = false
  if (key === 'devicereset' && losesReset) throw new Failure('网络错误', 'unanswered')
  if (key === 'collectdevicestatus' && isBusy)
    throw new Failure('设备繁忙,请更换设备或稍后再试', 'refused', 'error_device_busy')
  if (key === 'createTestConsumeOrder') {
    if (startDelay !== undefined) {
      await pause(20_000)
      setTimeout(() => (isBusy = true), startDelay)
      throw new Failure('网络错误', 'unanswered')
    }
    isBusy = true
  }
  if (lateResponse) throw new Failure('', 'cancelled', undefined, lateResponse)
  return createdOrder
})

let session: AbortController
function openProject(projectappid: string) {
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
async function errorOf(step: Promise<unknown>, ms = 60_000) {
  const text = step.then(
    () => '',
    ({ kind, message }) => message || kind,
  )
  await vi.advanceTimersByTimeAsync(ms)
  return text
}

beforeEach(() => {
  vi.useFakeTimers()
  openProject('A')
  isBusy = false
  calls = []
  startDelay = undefined
  losesReset = false
  lateResponse = undefined
})

test.each(['end', 'check'] as const)(
  'if a start reaches the device after its response was lost, the next call of `%s` notices it',
  async step => {
    startDelay = 15_000
    const washerTest = testSession(washer)
    expect(await errorOf(washerTest.start(order, '消费'), 20_000)).toBe(
      '没有收到回复，设备可能已开启，请先结束',
    )
    expect(await errorOf(washerTest[step]())).toBe('请在设备上手动结束：设备繁忙')
    isBusy = false
    expect(await errorOf(washerTest[step]())).toBe('')
    expect(washerTest.test).toBeUndefined()
  },
)

test('a device is only reset to end its own test: not hours later, and not in another project', async () => {
  await testSession(washer).start(order, '消费')
  const previousSession = testSession(washer)
  openProject('B')
  expect(testSession(washer).test).toBeUndefined()
  expect(await errorOf(previousSession.end())).toBe('cancelled')
  expect(calls).toEqual(['createTestConsumeOrder'])

  // The operator switches projects during a start, which then seems to have failed. Its late response still has to
  // appear as a test, so that it can be ended.
  let answer: (ended: { value: unknown }) => void
  lateResponse = new Promise(resolve => (answer = resolve))
  const secondWasher = testSession({ ...washer, device_id: 2 })
  expect(await errorOf(secondWasher.start(order, '消费'))).toBe('cancelled')
  lateResponse = undefined
  isBusy = false
  expect(await errorOf(secondWasher.end())).toBe('')
  expect(secondWasher.test).toBeUndefined()
  isBusy = true
  answer!({ value: createdOrder })
  await vi.advanceTimersByTimeAsync(0)
  expect(secondWasher.test?.order?.order_id).toBe('CS1')
  calls = []

  openProject('A')
  await vi.advanceTimersByTimeAsync(4 * 60 * 60_000)
  expect(await errorOf(testSession(washer).end())).toBe('请在设备上手动结束：设备繁忙')
  isBusy = false
  await testSession(washer).end()
  await testSession(washer).start(order, '消费')
  await testSession(washer).end()
  expect(calls.filter(key => key === 'devicereset')).toHaveLength(1)
})

test("a device that has finished its test isn't reset again, because somebody else may be using it", async () => {
  const resets = () => calls.filter(key => key === 'devicereset').length
  const washerTest = testSession(washer)
  await washerTest.start(order, '消费')
  losesReset = true
  expect(await errorOf(washerTest.end())).toBe('')
  expect(washerTest.test).toBeUndefined()
  expect(resets()).toBe(1)

  // The dryer was ordered for two minutes, so after five minutes somebody else is using it.
  const dryerTest = testSession({ ...washer, device_type: 9 })
  await dryerTest.start(order, '消费')
  await vi.advanceTimersByTimeAsync(5 * 60_000)
  expect(await errorOf(dryerTest.end())).toBe('请在设备上手动结束：设备繁忙')
  expect(resets()).toBe(1)
})
