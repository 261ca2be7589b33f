/*
 * Runs `infoRows` on partial devices and compares the text of the port row and the pulse row. A
 * missing expectation is undefined and stands for a row that the type doesn't get: type 5 has
 * ports but no pulses, type 3 has neither.
 */
import { expect, test } from 'vitest'
import type { DeviceRow } from '@/api/device'
import type { InfoRow } from '@/components/record'
import { infoRows } from './rows'

/**
 * Entries that don't apply are falsy instead of rows, so `row` is checked before its label.
 */
const findValue = (rows: unknown[], label: string) =>
  (rows as InfoRow[]).find(row => row && row.label === label)?.value

test.each<[Partial<DeviceRow>, string?, string?]>([
  [{ device_type: 0, port_count: 1, unit_value_1: 380 }, '单端口(端口数：1)', '端口1：380'],
  [
    { device_type: 2, port_count: 2, unit_value_1: 0, unit_value_2: 400, unit_value_3: 7 },
    '多端口(端口数：2)',
    '端口1：未校准 , 端口2：400',
  ],
  [{ device_type: 4, unit_value: '380,400', unit_value_1: 380 }, '多端口', '端口1：380'],
  [{ device_type: 4, port_count: 0, unit_value: '0' }, '多端口', '端口1：未校准'],
  [{ device_type: 5, port_count: 2 }, '多端口(端口数：2)'],
  [{ device_type: 3, port_count: 1 }],
])('a device with %j shows the ports %j and the pulses %j', (device, ports, pulses) => {
  const rows = infoRows(device as DeviceRow)
  expect([findValue(rows, '设备端口'), findValue(rows, '单位脉冲')]).toEqual([ports, pulses])
})
