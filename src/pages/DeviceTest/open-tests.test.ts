import { beforeEach, expect, test, vi } from 'vitest'

const phone = vi.hoisted(() => ({ storedText: 'null', isFull: false }))
vi.mock('@/platform/storage', () => ({
  storage: {
    get: () => JSON.parse(phone.storedText) ?? undefined,
    set: (_: string, value: unknown) => void (phone.isFull || (phone.storedText = JSON.stringify(value))),
  },
}))

/** The running test order of each device, as the server knows it. */
const running = new Map<number, string>()
let orders = 0
/** The response to a start is lost after this many ms. Undefined: it arrives. */
let lossDelay: number | undefined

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
      if (lossDelay) {
        await new Promise(end => setTimeout(end, lossDelay))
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
  Object.assign(phone, { storedText: 'null', isFull: false })
  running.clear()
  lossDelay = undefined
})

test.each([
  ['keeps them', () => {}],
  ['is cleared', () => (phone.storedText = 'null')],
  ['is full for a while', () => (phone.isFull = true)],
])("all tabs know which tests are running when the phone's storage %s", async (_what, changeStorage) => {
  const [firstTab, secondTab] = [await openTab(), await openTab()]
  await firstTab.start(1)
  changeStorage()
  await firstTab.start(2)
  changeStorage()
  await secondTab.start(3)
  phone.isFull = false
  firstTab.open()
  expect(secondTab.open()).toEqual([1, 2, 3])

  // Test 2 was ended in one tab, and started again. The other tab still knows the previous order, and is told that it
  // is over.
  await firstTab.end(1)
  await firstTab.end(2)
  vi.advanceTimersByTime(1000)
  await firstTab.start(2)
  expect((await secondTab.end(2)).wasOver).toBe(true)
  changeStorage()
  for (const tab of [firstTab, secondTab, firstTab]) expect(tab.open()).toEqual([2, 3])
  expect([...running.keys()].sort()).toEqual([2, 3])
})

test('if the response to a start is lost, the test shows as running, even if another tab has ended it', async () => {
  lossDelay = 100_000
  const [firstTab, secondTab] = [await openTab(), await openTab()]
  const lostStart = expect(firstTab.start(1)).rejects.toThrow('设备可能已开启')
  expect(secondTab.open()).toEqual([1])
  const ending = secondTab.end(1)
  await vi.advanceTimersByTimeAsync(60_000)
  expect((await ending).wasOver).toBe(true)
  expect(firstTab.open()).toEqual([])
  await vi.advanceTimersByTimeAsync(40_000)
  await lostStart
  for (const tab of [firstTab, secondTab]) expect(tab.open()).toEqual([1])
})

test('a test that was stored by the previous app version disappears from all tabs when one ends it', async () => {
  const { start } = await openTab()
  await start(1)
  phone.storedText = phone.storedText.replace(/,"notedAt":\d+/, '')
  const [firstTab, secondTab] = [await openTab(), await openTab()]
  for (const tab of [firstTab, secondTab]) expect(tab.open()).toEqual([1])
  await firstTab.end(1)
  for (const tab of [firstTab, secondTab, await openTab()]) expect(tab.open()).toEqual([])
})
