import { expect, test } from 'vitest'
import { EnumDeviceType, EnumDeviceTypeIndex, NETTYPE_DATA } from './devices'
import { byName, options } from './options'

test('a picker offers "全部" once, then the rows with codes as the servers take them', () => {
  const rows = options(EnumDeviceType, { all: '' })
  expect(rows.slice(0, 2)).toEqual([
    { name: '全部', value: '' },
    { name: '水控机', value: 0 },
  ])
  expect(rows.filter(({ name }) => name === '全部')).toHaveLength(1)
  expect(rows.at(-1)).toEqual({ name: '人脸设备', value: 90 })
})

test('every row and every name leads to its code', () => {
  expect(NETTYPE_DATA).toContainEqual({ name: '蓝牙和NBIOT', value: 32 })
  expect(EnumDeviceTypeIndex).toMatchObject({ 全部: -1, 水控机: 0, 管网监控: 82 })
  // A name that was taken out of another table must not be found as "undefined".
  expect(byName({ 1: '零售机', 2: undefined })).toEqual({ 零售机: 1 })
})
