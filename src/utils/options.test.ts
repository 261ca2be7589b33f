/*
 * Checks how tables of codes become picker rows, and how they are inverted to look up a code by
 * name.
 */
import { expect, test } from 'vitest'
import { EnumDeviceType, EnumDeviceTypeIndex, NETTYPE_DATA } from './devices'
import { byName, options } from './options'

test('a picker offers "全部" once, followed by the options with their codes as numbers', () => {
  // An empty string still adds the row for all, since only undefined leaves it out.
  const rows = options(EnumDeviceType, { all: '' })
  expect(rows.slice(0, 2)).toEqual([
    { name: '全部', value: '' },
    { name: '水控机', value: 0 },
  ])
  // The table has its own "全部" with the code -1, which must give way.
  expect(rows.filter(({ name }) => name === '全部')).toHaveLength(1)
  expect(rows.at(-1)).toEqual({ name: '人脸设备', value: 90 })
})

test('options have the right codes, and codes can be looked up by name', () => {
  expect(NETTYPE_DATA).toContainEqual({ name: '蓝牙和NBIOT', value: 32 })
  expect(EnumDeviceTypeIndex).toMatchObject({ 全部: -1, 水控机: 0, 管网监控: 82 })
  // A code without a name must not appear under the name "undefined".
  expect(byName({ 1: '零售机', 2: undefined })).toEqual({ 零售机: 1 })
})
