import { expect, test } from 'vitest'
import { formatValue } from './money'

test.each([
  [123_456, '12.35', '万'],
  [100_000_000, '1', '亿'],
  [99_999_999, '10.00', '千万'],
  [-2_500_000, '-2.50', '百万'],
  [-50, '-50', ''],
  ['9999.5元', '9999.50', ''],
  ['暂无数据', '0', ''],
  [undefined, '0', ''],
])('%s reads %s %s', (value, count, unit) => {
  expect(formatValue(value)).toEqual({ count, unit })
})
