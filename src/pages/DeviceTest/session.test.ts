import { beforeEach, expect, test, vi } from 'vitest'
import { provideSender } from '@/api/call'
import { Failure } from '@/api/failure'
import { provideIdentity } from '@/api/identity'
import { readTests } from './open-tests'
import { testSession } from './session'

const phone = vi.hoisted(() => ({ keeps: '{}', isFull: false }))
vi.mock('@/platform/storage', () => ({
  storage: {
    get: () => JSON.parse(phone.keeps),
    set: (_: string, value: unknown) => void (phone.isFull || (phone.keeps = JSON.stringify(value))),
  },
}))

/** What the server knows of the device, and was asked. */
let busy: boolean
let asked: string[]
/** The answer to a start is lost; it arrives so many ms later. */
let lateBy: number | undefined
let losesReset: boolean
/** Another project is chosen before the answer to a start comes: this one, in the end. */
let leaves: Promise<{ value: unknown }> | undefined
const opened = { order_id: 'CS1', device_model: 'QV-WD8', consume_value: 2 }

provideSender(async key => {
  asked.push(key)
  if (key === 'devicereset') busy = false
  if (key === 'devicereset' && losesReset) throw new Failure('网络错误', 'unanswered')
  if (key === 'collectdevicestatus' && busy) throw new Failure('设备繁忙', 'refused', 'error_device_busy')
  if (key === 'createTestConsumeOrder') {
    setTimeout(() => (busy = true), lateBy)
    if (lateBy !== undefined) throw new Failure('网络错误', 'unanswered')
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
async function heard(step: Promise<unknown>) {
  const text = step.then(
    () => '',
    ({ kind, message }) => message || kind,
  )
  await vi.advanceTimersByTimeAsync(60_000)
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
  phone.isFull = false
})

test.each(['end', 'check'] as const)(
  'a start that comes late is not taken for none by the %s',
  async step => {
    lateBy = 2000
    const washing = testSession(washer)
    await expect(washing.start(order, '消费')).rejects.toThrow('没有收到回复，设备可能已开启')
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

test('what another tab of the browser has ended or started is known here, too', async () => {
  const washing = testSession(washer)
  await washing.start(order, '消费')
  const { test: started } = washing
  const { keeps } = phone
  for (const [kept, known] of [
    ['{}', undefined],
    [keeps, started],
  ] as const) {
    phone.keeps = kept
    readTests()
    expect(washing.test).toEqual(known)
  }
  // What a full phone can't keep is known as long as the app runs.
  phone.isFull = true
  const next = testSession({ ...washer, device_id: 2 })
  await next.start(order, '消费')
  readTests()
  expect(next.test).toBeDefined()
})
