/*
 * Runs the real `connectBluetooth` against a simulated phone. `mockPhone` replaces the calls of
 * the Bluetooth plugin and switches to fake timers, so it must come before `outcome`, which starts
 * connecting, lets the time of the scan pass and reduces the result to one text. The tests compare
 * this text with a device id or the reason for a failure.
 */
import { Capacitor } from '@capacitor/core'
import { BleClient, type ScanResult } from '@capacitor-community/bluetooth-le'
import { afterEach, expect, test, vi } from 'vitest'
import { connectBluetooth } from './bluetooth-shell'

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const address = '00:00:00:01:02:34'
const target = { address, name: 'QV-10234', matches: (name: string) => name === 'QV-10234' }

/** Simulates a phone that finds these devices when it scans. Returns the mock of `BleClient.connect`. */
function mockPhone(platform: string, devices: [id: string, name?: string, localName?: string][]) {
  vi.useFakeTimers()
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue(platform)
  const nothing = async () => {}
  for (const each of ['initialize', 'stopLEScan', 'startNotifications', 'disconnect'] as const)
    vi.spyOn(BleClient, each).mockImplementation(nothing)
  vi.spyOn(BleClient, 'isEnabled').mockResolvedValue(true)
  // The devices are reported before the scan call itself resolves, so the code must be ready for
  // results by then.
  vi.spyOn(BleClient, 'requestLEScan').mockImplementation(async (_, onResult) => {
    for (const [deviceId, name, localName] of devices)
      onResult({ device: { deviceId, name }, localName } as ScanResult)
  })
  return vi.spyOn(BleClient, 'connect').mockImplementation(nothing)
}

/** Returns the id of the connected device, or the reason why connecting has failed. */
async function outcome(connect: ReturnType<typeof mockPhone>) {
  // Both outcomes are handled before the clock moves, so an early failure isn't reported as an
  // unhandled rejection.
  const result = connectBluetooth(target, { onMessage() {}, onDisconnect() {} }).then(
    () => connect.mock.lastCall![0],
    error => error.reason ?? error.message,
  )
  // Covers the longest scan, 10 s on an iPhone. Without this step, a scan that finds nothing would
  // never end under fake timers.
  await vi.advanceTimersByTimeAsync(10_000)
  return result
}

test.each([
  [
    'an iPhone connects to the device with the right name',
    'ios',
    [['A', 'QV-7'], ['B'], ['C', 'old', 'QV-10234']],
    'C',
  ],
  ["an iPhone doesn't connect if no device has the right name", 'ios', [['A', 'QV-7']], 'not found'],
  [
    'an Android phone connects to the device with the right address',
    'android',
    [['A', 'QV-7'], [address]],
    address,
  ],
  ["an Android phone also connects to a device that it hasn't found", 'android', [], address],
] as [string, string, [string, string?, string?][], string][])('%s', async (_, platform, found, expected) => {
  expect(await outcome(mockPhone(platform, found))).toBe(expected)
  // This also holds for the rows where nothing suitable was found.
  expect(BleClient.stopLEScan).toHaveBeenCalled()
})

// Each mocked failure applies to one call only, so the next attempt gets past that step again. The
// steps fail from last to first: notifications, connecting, the check whether Bluetooth is on, and
// initializing.
test('if connecting fails, the error says why', async () => {
  const connect = mockPhone('android', [])
  vi.mocked(BleClient.startNotifications).mockRejectedValueOnce(new Error('Setting notification failed.'))
  expect(await outcome(connect)).toBe('Setting notification failed.')
  expect(BleClient.disconnect).toHaveBeenCalledWith(address)
  connect.mockRejectedValueOnce(new Error('Connection timeout.'))
  expect(await outcome(connect)).toBe('timeout')
  vi.mocked(BleClient.isEnabled).mockResolvedValueOnce(false)
  expect(await outcome(connect)).toBe('off')
  vi.mocked(BleClient.initialize).mockRejectedValueOnce(new Error('Permission denied.'))
  expect(await outcome(connect)).toBe('forbidden')
})
