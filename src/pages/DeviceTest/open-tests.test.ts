import { beforeEach, expect, test, vi } from 'vitest'

const phone = vi.hoisted(() => ({ keeps: 'null', isFull: false }))
vi.mock('@/platform/storage', () => ({
  storage: {
    get: () => JSON.parse(phone.keeps) ?? undefined,
    set: (_: string, value: unknown) => void (phone.isFull || (phone.keeps = JSON.stringify(value))),
  },
}))

/** The running test order of each device, as the server knows it. */
const running = new Map<number, string>()
let orders = 0
/** The response to a start is lost after this many ms. Undefined: it arrives. */
let hangsFor: number | undefined

/** Opens the app in a new browser tab. It has its own memory, but shares the phone's storage with the other tabs. */
async function openTab() {
  vi.resetModules()
  const { provideSender } = await import('@/api/call')
  const { Failure } = await import('@/api/failure')
  const { testSession } = await import('./session')
  const { devicesWithOpenTest, syncTests } = await import('./open-tests')
  provideSender(async (key, fields) => {
    const { device_id, order_id } = fields as { device_id: number; order_id: string }
    if (key === 'createTestConsumeOrder') {
      if (hangsFor) {
        await new Promise(end => setTimeout(end, hangsFor))
        throw new Failure('网络错误', 'unanswered')
      }
      running.set(device_id, `CS${orders++}`)
      return { order_id: running.get(device_id), consume_value: 30 }
    }
    if (running.get(device_id) !== order_id) throw new Failure('订单已结束', 'refused', 'order_finished')
    running.delete(device_id)
  })
  const sessionOf = (device_id: number) =>
    testSession({
      device_id,
      net_type: 6,
      device_type: 0,
      group_device_model: '',
      ble_mac: '',
      ble_name: '',
    })
  return {
    start: (id: number) => sessionOf(id).start({ net_type: 6, charge_mode: 0, consume_value: 30 }, '消费'),
    end: (id: number) => sessionOf(id).end(),
    /** Shows the tab again. Returns the devices with a running test. */
    open() {
      syncTests()
      return devicesWithOpenTest().sort()
    },
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  Object.assign(phone, { keeps: 'null', isFull: false })
  running.clear()
  hangsFor = undefined
})

test.each([
  ['keeps them', () => {}],
  ['is cleared', () => (phone.keeps = 'null')],
  ['is full for a while', () => (phone.isFull = true)],
])("all tabs know which tests are running when the phone's storage %s", async (_what, happens) => {
  const [one, other] = [await openTab(), await openTab()]
  await one.start(1)
  happens()
  await one.start(2)
  happens()
  await other.start(3)
  phone.isFull = false
  one.open()
  expect(other.open()).toEqual([1, 2, 3])

  // Test 2 was ended in one tab, and started again. The other tab still knows the previous order, and is told that it
  // is over.
  await one.end(1)
  await one.end(2)
  vi.advanceTimersByTime(1000)
  await one.start(2)
  expect((await other.end(2)).wasOver).toBe(true)
  happens()
  for (const tab of [one, other, one]) expect(tab.open()).toEqual([2, 3])
  expect([...running.keys()].sort()).toEqual([2, 3])
})

test('if the response to a start is lost, the test shows as running, even if another tab has ended it', async () => {
  hangsFor = 100_000
  const [one, other] = [await openTab(), await openTab()]
  const lost = expect(one.start(1)).rejects.toThrow('设备可能已开启')
  expect(other.open()).toEqual([1])
  const ended = other.end(1)
  await vi.advanceTimersByTimeAsync(60_000)
  expect((await ended).wasOver).toBe(true)
  expect(one.open()).toEqual([])
  await vi.advanceTimersByTimeAsync(40_000)
  await lost
  for (const tab of [one, other]) expect(tab.open()).toEqual([1])
})

test('a test that was stored by the previous app version disappears from all tabs when one ends it', async () => {
  const { start } = await openTab()
  await start(1)
  phone.keeps = phone.keeps.replace(/,"notedAt":\d+/, '')
  const [one, other] = [await openTab(), await openTab()]
  for (const tab of [one, other]) expect(tab.open()).toEqual([1])
  await one.end(1)
  for (const tab of [one, other, await openTab()]) expect(tab.open()).toEqual([])
})
