/*
 * Checks how a link repeats frames, picks the device's answer and reports why it ended. A
 * simulated device, shared by all tests, answers the writes, and can be moved out of reach through
 * `near`. The table of exchanges compares the exact times of writes and outcomes on a fake clock.
 * The tests after it cover reconnecting and the messages for a failed connection.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { frame } from '../../../sandbox/features/device-tests'
import { playDevice } from '../../../tests/bluetooth'
import { connect, type Link } from './bluetooth-link'

const device_id = 10234
const shower = { device_id, ble_mac: '00:00:00:01:02:34', ble_name: `QV-${device_id}` }

vi.stubGlobal('navigator', {})
const device = playDevice()

// Each test starts at 0 ms, so `Date.now()` can be compared directly with the times in the table.
beforeEach(() => vi.useFakeTimers({ now: 0 }))
afterEach(() => vi.useRealTimers())

interface Exchange {
  /** The commands with which the device responds to each write. After the last one, it stays silent. */
  answers?: number[][]
  /** Called one second after the first write. */
  meanwhile?: (link: Link) => unknown
  /** The command that is accepted as the response, or the error. */
  result: number | string
  /** The times when the frame was written, and when the exchange ended. In ms. */
  writeTimes: number[]
  endTime: number
}

// The times follow from `waits`. An answer takes 20 ms, so one to the second frame, sent at 4300,
// arrives at 4320. The fifth frame is sent at 4 * 4300 = 17200, and after the last wait of 4000 ms
// the app gives up at 21200.
test.each<[string, Exchange]>([
  ["a device's response is accepted", { answers: [[1]], result: 1, writeTimes: [0], endTime: 20 }],
  [
    'a response with the other command is accepted as well',
    { answers: [[65]], result: 65, writeTimes: [0], endTime: 20 },
  ],
  [
    'a frame without a response is sent again',
    { answers: [[], [1]], result: 1, writeTimes: [0, 4300], endTime: 4320 },
  ],
  [
    'responses to other commands are ignored',
    { answers: [[66, 3, 4, 1]], result: 1, writeTimes: [0], endTime: 20 },
  ],
  [
    'after five frames without a response, the connection has failed',
    { result: '连接失败,请重新连接', writeTimes: [0, 4300, 8600, 12900, 17200], endTime: 21200 },
  ],
  [
    "if the device can't read a frame, it isn't sent again",
    { answers: [[240]], result: '连接失败', writeTimes: [0], endTime: 20 },
  ],
  [
    'if the device gets out of reach, the app stops waiting for its response',
    { meanwhile: () => (device.near = false), result: '当前连接已断开', writeTimes: [0], endTime: 1000 },
  ],
  [
    'if the connection is closed, the app stops waiting for the response',
    { meanwhile: link => link.close(), result: 'cancelled', writeTimes: [0], endTime: 1000 },
  ],
])('%s', async (_, { answers = [], meanwhile, result, writeTimes, endTime }) => {
  // An earlier case may have left the shared device out of reach.
  device.near = true
  const link = await connect(shower)
  const actualWriteTimes: number[] = []
  // `push` returns the new length, so the first write gets `answers[0]`. Writes beyond the list
  // get no answer.
  device.answer = () => answers[actualWriteTimes.push(Date.now()) - 1] ?? []
  // Rejections are handled here at once, because they occur while the clock is being advanced. A
  // cancelled request has an empty message, so its kind is compared instead.
  const outcome = link.request(frame(1, device_id), 'cmd_handshark').then(
    response => [response, Date.now()],
    ({ kind, message }) => [message || kind, Date.now()],
  )
  if (meanwhile) setTimeout(() => meanwhile(link), 1000)
  // Far longer than the longest exchange, so that a surplus repetition would show up in
  // `actualWriteTimes`.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await outcome).toEqual([typeof result === 'number' ? frame(result, device_id, 1) : result, endTime])
  expect(actualWriteTimes).toEqual(writeTimes)
})

test('identical responses count for each command, and a lost device can be connected again', async () => {
  const request = async (link: Link) => {
    const response = link.request(frame(4, device_id), 'cmd_endconsume')
    // Enough for the answer, but too short for a repetition after 4300 ms.
    await vi.advanceTimersByTimeAsync(20)
    return response
  }
  device.answer = command => [command]
  const link = await connect(shower)
  expect(await request(link)).toBe(await request(link))

  device.near = false
  expect(link.isOver).toBe(true)
  // The link keeps the reason for its end, so this rejects before a frame is written.
  await expect(link.request(frame(4, device_id), 'cmd_endconsume')).rejects.toThrow('当前连接已断开')
  await expect(connect(shower)).rejects.toMatchObject({ kind: 'refused', message: '连接失败' })
  device.near = true
  // A new link has its own state. The old one stays over, even when the device is near again.
  expect(await request(await connect(shower))).toBe(frame(4, device_id, 1))
})

test('if a browser finds no device, the error says why', async () => {
  const other = { ...shower, ble_name: 'QV-7' }
  device.near = false
  await expect(connect(other)).rejects.toThrow('扫描错误,连接失败')
  // The browser has Bluetooth, but reports it as unavailable, so the message asks to turn it on.
  const bluetooth = { requestDevice: () => Promise.reject(new Error()), getAvailability: async () => false }
  vi.stubGlobal('navigator', { bluetooth })
  await expect(connect(other)).rejects.toThrow('手机蓝牙未开启，请开启后再进行测试')
  vi.stubGlobal('navigator', {})
  // `toThrow` accepts a part of the message. The full text also advises using the mobile app.
  await expect(connect(other)).rejects.toThrow('当前浏览器不支持蓝牙')
})
