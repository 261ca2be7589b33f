import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { isSilent } from './gateways'

const minutesAgo = (minutes: number) => dayjs().subtract(minutes, 'minute').format('YYYY-MM-DD HH:mm:ss')

test.each([
  [minutesAgo(59), false],
  [minutesAgo(61), true],
  // A phone's clock may be slow.
  [minutesAgo(-5), false],
  ['', true],
  [undefined, true],
])('heard at %s: silent %s', (time, silent) => expect(isSilent(time)).toBe(silent))
