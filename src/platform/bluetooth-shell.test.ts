import { Capacitor } from '@capacitor/core'
import { BleClient, type ScanResult } from '@capacitor-community/bluetooth-le'
import { afterEach, expect, test, vi } from 'vitest'
import { connectBluetooth } from './bluetooth-shell'

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

const address = '00:00:00:01:02:34'
const wanted = { address, name: 'QV-10234', matches: (name: string) => name === 'QV-10234' }

/** Simulates a phone that finds these devices when it scans. */
function phone(platform: string, heard: [id: string, name?: string, localName?: string][]) {
  vi.useFakeTimers()
  vi.spyOn(Capacitor, 'getPlatform').mockReturnValue(platform)
  const nothing = async () => {}
  for (const each of ['initialize', 'stopLEScan', 'startNotifications', 'disconnect'] as const)
    vi.spyOn(BleClient, each).mockImplementation(nothing)
  vi.spyOn(BleClient, 'isEnabled').mockResolvedValue(true)
  vi.spyOn(BleClient, 'requestLEScan').mockImplementation(async (_, hear) => {
    for (const [deviceId, name, localName] of heard)
      hear({ device: { deviceId, name }, localName } as ScanResult)
  })
  return vi.spyOn(BleClient, 'connect').mockImplementation(nothing)
}

/** Returns the id of the connected device, or the reason why connecting has failed. */
async function outcome(connecting: ReturnType<typeof phone>) {
  const ended = connectBluetooth(wanted, { onMessage() {}, onDisconnect() {} }).then(
    () => connecting.mock.lastCall![0],
    error => error.reason ?? error.message,
  )
  await vi.advanceTimersByTimeAsync(10_000)
  return ended
}

test.each([
  [
    'an iPhone connects to the device with the right name',
    'ios',
    [['A', 'QV-7'], ['B'], ['C', 'old', 'QV-10234']],
    'C',
  ],
  ["an iPhone doesn't connect if no device has the right name", 'ios', [['A', 'QV-7']], 'unseen'],
  [
    'an Android phone connects to the device with the right address',
    'android',
    [['A', 'QV-7'], [address]],
    address,
  ],
  ["an Android phone also connects to a device that it hasn't found", 'android', [], address],
] as [string, string, [string, string?, string?][], string][])('%s', async (_, platform, heard, expected) => {
  expect(await outcome(phone(platform, heard))).toBe(expected)
  expect(BleClient.stopLEScan).toHaveBeenCalled()
})

test('if connecting fails, the error says why', async () => {
  const connecting = phone('android', [])
  vi.mocked(BleClient.startNotifications).mockRejectedValueOnce(new Error('Setting notification failed.'))
  expect(await outcome(connecting)).toBe('Setting notification failed.')
  expect(BleClient.disconnect).toHaveBeenCalledWith(address)
  connecting.mockRejectedValueOnce(new Error('Connection timeout.'))
  expect(await outcome(connecting)).toBe('late')
  vi.mocked(BleClient.isEnabled).mockResolvedValueOnce(false)
  expect(await outcome(connecting)).toBe('off')
  vi.mocked(BleClient.initialize).mockRejectedValueOnce(new Error('Permission denied.'))
  expect(await outcome(connecting)).toBe('forbidden')
})
