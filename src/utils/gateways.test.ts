import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { isSilent } from './gateways'

const minutesAgo = (minutes: number) => dayjs().subtract(minutes, 'minute').format('YYYY-MM-DD HH:mm:ss')

test.each([
  [minutesAgo(59), false],
  [minutesAgo(61), true],
  // If the phone's clock is slow, the time can be in the future.
  [minutesAgo(-5), false],
  ['', true],
  [undefined, true],
])('a gateway whose last heartbeat was at %j is silent: %s', (time, silent) =>
  expect(isSilent(time)).toBe(silent),
)
