/*
 * Builds the cards from sample records and flattens each into one line of text, so that a single
 * pattern can check the order, labels and values of its rows. The samples are patches of one
 * metered shower.
 */
import { expect, test } from 'vitest'
import type { DeviceStatement, TestResultRecord } from '@/api/test-record'
import type { RecordCard } from '@/components/record'
import { testCard, testedDeviceCard, verdictCard } from './cards'

const cardText = ({ title, rows = [] }: RecordCard) =>
  [title, ...rows.map(row => row && `${row.label}${row.value}`)].join(' ')

/**
 * With `charge_option` 0, the 87 are pulses: 87 / 29 = 3 litres. The description is just "…", so a
 * result shows whether the server's text or a calculated amount was used.
 */
const shower = {
  device_id: 7,
  device_type: 0,
  device_name: '淋浴',
  admin_name: '王',
  charge_option: 0,
  consume_value: 87,
  consume_timing: 22,
  consume_description: '…',
  create_at: '早',
  receive_at: '晚',
  building_name: '3号楼',
  floor_name: '2',
  room_name: '201',
  total_value: 4,
} as DeviceStatement

const washer = { device_type: 3, charge_option: 2, consume_value: 1 }
const dryer = { device_type: 9, charge_option: 2, consume_value: 30 }

// For the metered dryer, 100 pulses / 29 = 3.448, which is rounded to 3.45 minutes.
test.each<[string, Partial<DeviceStatement>, usage: string, lastAmount: string]>([
  ['metered shower', {}, '测试用量… 测试时长22秒', '3升'],
  ['timed shower', { charge_option: 1 }, '测试用量… 测试时长22秒', '87秒'],
  ['hair dryer', { device_type: 5 }, '测试用量… 测试时长22秒', '…'],
  ['washing machine', washer, '测试量…', '…'],
  ['shoe washer', { ...washer, device_type: 8 }, '测试量…', '…'],
  ['dryer', dryer, '测试时长30分钟 测试量…', '30分钟'],
  [
    'metered dryer',
    { ...dryer, charge_option: 0, consume_value: 100 },
    '测试时长3.45分钟 测试量…',
    '3.45分钟',
  ],
])('the cards for the test of a %s show its duration and amount', (_, patch, usage, lastAmount) => {
  const record = { ...shower, ...patch }
  expect(cardText(testCard(record))).toMatch(
    new RegExp(`^3号楼/2层/201 设备编号7 .* 测试人员王 ${usage} 开始时间早 结束时间晚$`),
  )
  // Here the floor is shown as "2", as it is stored, but on the card of a test as "2层".
  expect(cardText(testedDeviceCard(record))).toMatch(
    new RegExp(`^3号楼/2/201 .* 最后测试人员王 最后测试量${lastAmount} 总测试次数4 最后测试时间早$`),
  )
})

test('a device that was never tested shows no usage', () => {
  // The 87 pulses are still in the record and would read as 3 minutes. The empty `create_at` is
  // what keeps the amount blank.
  const untested = { ...shower, device_type: 9, admin_name: '', create_at: '', total_value: 0 }
  expect(cardText(testedDeviceCard(untested))).toMatch(/最后测试人员 最后测试量 总测试次数0 最后测试时间$/)
})

test.each([
  [1, '已通过'],
  [0, '未通过'],
])('the test result %i is shown as "%s"', (testresult, text) => {
  // The cast record has no other fields, so only the status is compared.
  expect(verdictCard({ testresult } as TestResultRecord).status?.text).toBe(text)
})
