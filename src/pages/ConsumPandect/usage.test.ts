/*
 * Checks the texts that describe a single order: consumption, usage details, progress, diagnosis,
 * payment, deductions and the suggested refund. Most cases patch the same shower order and compare
 * the result as plain text, with rows flattened by `textsOf` or a similar mapping. A change to the
 * base order therefore affects the expectations of many cases at once.
 */
import { expect, test } from 'vitest'
import type { ConsumeRecord } from '@/api/order'
import type { InfoRows } from '@/components/record'
import { deductRows, paymentText } from './payment'
import { toRefund } from './refund'
import { consumedText, diagnosisRows, processRows, usageRows } from './usage'

/**
 * The values are chosen to be easy to trace: 4000 / 400 gives 10 litres, and 10 litres in 60
 * seconds give a flow of 10 litres per minute.
 */
const shower = {
  consume_type: 'bath',
  device_type: 0,
  charge_option: 0,
  consume_value: 4000,
  unit_value: 400,
  consume_timing: 60,
  keep_time: 72,
  port_name: 1,
  water_temp: 41.5,
  device_settle_type: 1,
} as ConsumeRecord
/**
 * A row may be falsy when it doesn't apply, and is dropped. A missing label counts as empty text.
 */
const textsOf = (rows: InfoRows) => rows.map(row => row && `${row.label ?? ''}${row.value}`).filter(Boolean)

const ports = { device_port_count: 2, water_volume_1: 1.5, water_volume_2: 2.25 }

// With two ports, the volumes are added, 1.5 + 2.25 = 3.750, and listed separately. With one port,
// only the sum is shown. The 3725.4 seconds are 3600 + 2 * 60 + 5, with the fraction dropped.
test.each<[Partial<ConsumeRecord>, string]>([
  [{}, '10.000升'],
  [{ unit_value: 0 }, '0升'],
  [{ consume_value: undefined }, '0.000升'],
  [ports, '3.750升 (端口一:1.500升) (端口二:2.250升)'],
  [{ ...ports, device_port_count: 1 }, '3.750升'],
  [{ ...ports, consume_type: 'blower', device_type: 5 }, '3.750度'],
  [{ charge_option: 1, consume_value: 3725.4 }, '1小时2分5秒'],
  [{ charge_option: 1, device_port_count: 2, consume_value_1: 60 }, '1分0秒 (端口一:1分0秒) (端口二:0秒)'],
  [{ charge_option: 2, consume_value: 30, device_type: 5 }, '30秒'],
  [{ charge_option: 2, consume_value: 0, device_type: 5 }, '0'],
  [{ charge_option: 2, consume_value: 2 }, '2'],
  [{ charge_option: undefined }, ''],
])('the consumption of an order with %o is shown as "%s"', (patch, text) =>
  expect(consumedText({ ...shower, ...patch })).toBe(text),
)

test.each<[Partial<ConsumeRecord>, string]>([
  [{}, '订单时长：1分12秒 用水时长：1分0秒 水量流速：10.000升/分钟 水温：41.5℃ 结算类型：按键结算'],
  [
    {
      consume_type: 'drinking',
      device_type: 2,
      ...ports,
      water_velocity_1: 2,
      water_velocity_2: 3,
      consume_timing_1: 9,
    },
    '用水时长：1分0秒 (端口一:9秒) (端口二:0秒) 水量流速(端口一)：2升/分钟 水量流速(端口二)：3升/分钟 水温：41.5℃ 结算类型：按键结算',
  ],
  [
    { consume_type: 'blower', device_type: 5, charge_option: 1, port_name: 2, consume_value: 9 },
    '订单时长：1分12秒 使用时长：1分0秒 消费端口：右端口 结算类型：按键结算',
  ],
  [
    {
      consume_type: 'laundry',
      device_type: 3,
      device_model: 'DEFAULT',
      net_type: 4,
      consume_value: 3,
      water_temp: 0,
    },
    '消费模式：两洗一漂一脱水 结算类型：按键结算',
  ],
  [
    { consume_type: 'dryer', device_type: 9, consume_value: 40, temp_level: 3, water_temp: 0 },
    '烘衣时长：40分钟 温度等级：中温 结算类型：按键结算',
  ],
])('an order with %j has the usage details "%s"', (patch, text) => {
  const rows = textsOf(usageRows({ ...shower, ...patch }))
  // The expected texts in the table leave out this last row about electricity, which is the same
  // in all of these cases.
  expect(rows.join(' ')).toBe(text + ' 耗电：0.0000kW·h（度）----0J（焦耳）')
})

test('a retail order has no usage details', () => {
  expect(textsOf(usageRows({ ...shower, consume_type: 'retail', device_settle_type: undefined }))).toEqual([
    '结算类型：undefined',
  ])
})

// A missing log may also arrive as the text 'null'. Steps end with a semicolon and are shown with
// the latest first, without their leading number.
test.each([
  [null, ['暂无进度上传']],
  ['null', ['暂无进度上传']],
  ['01 2026-03-01 21:30:00,设备启动;', ['2026-03-01 21:30:00设备启动']],
  [
    '01 2026-03-01 21:30:00,设备启动;02 2026-03-01 21:31:00,洗涤中,剩余,32,分钟;',
    ['2026-03-01 21:31:00洗涤中剩余\n32 分钟', '2026-03-01 21:30:00设备启动'],
  ],
])('the progress log %j is shown as %j', (process_log, steps) =>
  expect(textsOf(processRows({ ...shower, process_log }))).toEqual(steps),
)

// The mark "!" stands for a coloured row. The limits lie between neighbouring cases: 400 mA and 14
// V are plain as maximum, 450 mA and 15 V are marked. Without any reading, a finished order says
// 设备不支持, but if only the minimum is absent, that one says 无.
test.each<[Partial<ConsumeRecord>, string]>([
  [{ status: 'consuming', max_current: 450 }, '最高电流：0mA 最低电流：0mA 最大电压：0V 最低电压：0V'],
  [{}, '最高电流：设备不支持 最低电流：设备不支持 最大电压：设备不支持 最低电压：设备不支持'],
  [{ consume_type: 'retail' }, ''],
  [
    { max_current: 400, min_current: 30, max_voltage: 14, min_voltage: 10.5 },
    '最高电流：400mA 最低电流：30mA! 最大电压：14V 最低电压：10.5V',
  ],
  [
    { max_current: 450, min_current: 100, max_voltage: 15, min_voltage: 10 },
    '最高电流：450mA! 最低电流：100mA! 电流过高! 电流过低! 最大电压：15V! 最低电压：10V! 电压过低! 电压过高!',
  ],
  [
    { max_current: 300, min_current: 20, max_voltage: 12, min_voltage: 11 },
    '最高电流：300mA 最低电流：20mA! 疑似阀门断路! 最大电压：12V 最低电压：11V',
  ],
  [{ max_current: 300, max_voltage: 12 }, '最高电流：300mA 最低电流：无 最大电压：12V 最低电压：无'],
])('an order with %j has the diagnosis "%s"', (patch, text) => {
  // The status comes before the patch, so that the first case can replace it with 'consuming'.
  const rows = diagnosisRows({ ...shower, status: 'finished', ...patch })
  // Only the text before the first full-width comma is compared, so any explanation after it can
  // change freely.
  const texts = rows.map(
    row => row && `${row.label ?? ''}${String(row.value).split('，')[0]}${row.color ? '!' : ''}`,
  )
  expect(texts.filter(Boolean).join(' ')).toBe(text)
})

const payment = { pay_trade_status: 'TRADE_SUCCESS', pay_channel: 2 }

// A balance of zero is listed when nothing else was paid through a service, but left out beside a
// coupon and a paid amount. The last three cases give an empty text: the payment is still pending,
// channel 0 is unknown, or a coupon amount contradicts `use_coupon: 0`.
test.each<[Partial<ConsumeRecord>, string]>([
  [{}, '(余额:0.0000元)'],
  [{ deduct_from_balance: 1.5 }, '(余额:1.5000元)'],
  [{ deduct_from_coupon: 2, use_coupon: 1 }, '(余额:0.0000元; 优惠劵:2.0000元)'],
  [{ deduct_from_balance: 0.5, deduct_from_pay: 1, ...payment }, '(余额:0.5000元; 支付宝:1.0000元)'],
  [
    { deduct_from_coupon: 2, use_coupon: 1, deduct_from_withhold: 1, ...payment },
    '(优惠劵:2.0000元; 支付宝:1.0000元)',
  ],
  [{ deduct_from_pay: 1, ...payment, pay_trade_status: 'WAIT_BUYER_PAY' }, ''],
  [{ deduct_from_pay: 1, ...payment, pay_channel: 0 }, ''],
  [{ deduct_from_balance: 1, deduct_from_coupon: 2, use_coupon: 0 }, ''],
])('the payment of an order with %j is shown as "%s"', (patch, text) =>
  expect(paymentText({ ...shower, ...patch })).toBe(text),
)

// Each deduction gives two rows, one for its source and one for its amount. The cast is needed
// because the record is passed as JSON text here.
test.each([
  ['', 0],
  ['[]', 0],
  ['[{"channel":0,"desc":"","money":1}]', 2],
])('the deductions %j are shown in %d rows', (deduct_record, count) =>
  expect(deductRows({ ...shower, deduct_record } as unknown as ConsumeRecord)).toHaveLength(count),
)

// Two decimals are used only if they lose nothing: 3.5 becomes '3.50', but 1.236 would be rounded
// to 1.24, so it is kept in full.
test.each([
  [3.5, '3.50'],
  [1.236, '1.236'],
  [0, '0.00'],
])('for an order of %d, the refund form suggests %s', (consume_money, money) =>
  expect(toRefund({ ...shower, consume_money }).money).toBe(money),
)
