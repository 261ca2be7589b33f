import { afterAll, expect, test, vi } from 'vitest'
import { isOffline } from './gateways'

afterAll(() => void vi.useRealTimers())

test.each([
  ['2024-05-01 11:01:00', 'Asia/Shanghai', false],
  ['2024-05-01 10:59:00', 'Asia/Shanghai', true],
  // The server's times are in China time, wherever the operator is.
  ['2024-05-01 11:01:00', 'Asia/Tokyo', false],
  ['2024-05-01 10:59:00', 'Europe/Berlin', true],
  // If the phone's clock is slow, the time can be in the future.
  ['2024-05-01 12:05:00', 'Asia/Shanghai', false],
  ['', 'Asia/Shanghai', true],
  [undefined, 'Asia/Shanghai', true],
])(
  'at 12:00 in China, a gateway with the last heartbeat at %j is offline on a phone in %s: %s',
  (time, zone, offline) => {
    process.env.TZ = zone
    vi.setSystemTime('2024-05-01T12:00:00+08:00')
    expect(isOffline(time)).toBe(offline)
  },
)
