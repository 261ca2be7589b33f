/*
 * Builds cards from sample orders and work orders, then compares the texts that a page would show.
 * The samples hold only the fields that matter and are cast to the record types. Usage cards are
 * compared as one string, so a missing, extra or moved row fails. The last test reads only the
 * final row of a work order.
 */
import { expect, test } from 'vitest'
import type { ConsumeRecord } from '@/api/order'
import type { WorkOrderRecord } from '@/api/work-order'
import { usageCard, workOrderCard } from './order-cards'
import { toText, type RecordCard } from './record'

/**
 * Drops entries such as `false` and empty texts. Values aren't passed through `toText`, so a
 * missing one would appear as "undefined".
 */
const textOf = ({ title, status, rows = [] }: RecordCard) =>
  [title, status?.text, ...rows.map(row => row && `${row.label ?? ''}${row.value}`)].filter(Boolean).join(' ')

const showerOrder = {
  consume_type: 'bath',
  device_id: 10123001,
  device_type: 0,
  consume_money: 1.9,
  create_at: '2026-03-01 21:30:00',
  status: 'finished',
  balance: 8.125,
  keep_time: 75,
  charge_option: 0,
  consume_value: 4000,
  unit_value: 400,
  consume_timing: 60,
  water_temp: 41.5,
} as ConsumeRecord

// The usage texts end with a space because the balance row follows.
test.each<[Partial<ConsumeRecord>, string]>([
  [{}, '消费时长：1分15秒 水量流速：10.000 升/分钟 用水时长：1分0秒 水温：41.5℃ '],
  [{ unit_value: 0 }, '消费时长：1分15秒 用水时长：1分0秒 水温：41.5℃ '],
  [{ device_type: 5 }, '消费时长：1分15秒 使用时长：1分0秒 '],
  [{ device_type: 3, charge_option: 2, water_temp: 0 }, '消费时长：1分15秒 使用时长：1分0秒 '],
  [{ consume_type: 'retail', device_type: 1 }, ''],
])('an order with %j shows "%s"', (patch, usage) => {
  const text = textOf(usageCard({ ...showerOrder, ...patch }))
  const kind = patch.consume_type ? '零售' : '洗浴'
  expect(text).toBe(`${kind} 10123001 ￥1.90 2026-03-01 21:30:00 已结算 ${usage}账户余额:￥8.125`)
})

test('a complaint without a device or a description shows placeholders', () => {
  const order = {
    order_type: 1,
    status: 'unheard-of',
    device_type: 44,
    device_addr: 0,
    create_at: '2000-01-01',
  }
  // The age depends on today's date, so only its form is checked.
  expect(textOf(workOrderCard({ ...order, description: '' } as WorkOrderRecord))).toMatch(
    /^未分配 无 设备类型其它 投诉时间2000-01-01 \(\d+年前\) 投诉描述空$/,
  )
})

// Only "[]" falls back to the description; a broken or missing list gives an empty text.
test.each([
  ['["不出水","漏水"]', '不出水,漏水'],
  ['[]', '洗到一半'],
  ['["不出水', '无'],
  [undefined, '无'],
])('a finished work order with the symptoms %j shows "%s"', (damage_status, text) => {
  const order = { status: 'finished', description: '洗到一半', damage_status } as WorkOrderRecord
  const last = workOrderCard(order).rows!.at(-1)
  expect(toText(last && last.value)).toBe(text)
})
