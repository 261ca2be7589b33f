/*
 * Checks the default entry that `firstEntry` builds for a device group, one type at a time.
 * `entryOf` supplies a group in which only type and model vary. Showers and hair dryers are
 * compared field by field, while types priced through `charge_group` are flattened to one line of
 * text per model.
 */
import { expect, test } from 'vitest'
import { firstEntry } from './first-entry'

const entryOf = (device_type: number, device_model = 'DEFAULT') =>
  firstEntry({
    id: 1003,
    name: '淋浴标准',
    device_type,
    device_model,
    device_model_name: '',
    rate_id: '',
  })

test('a new entry has a price per litre for showers, and packages by time for hair dryers', () => {
  // `toMatchObject` ignores fields that aren't listed, but the arrays must have the same length.
  // The numeric id 1003 must come back as the string '1003'.
  expect(entryOf(0)).toMatchObject({
    device_group_id: '1003',
    charge_option: 'metering',
    consume_unit_value: 30,
    charge_money: 1,
    charge_units: [{ price: 0.05, threshold: 1, value: 1 }],
    charge_group: [],
  })
  expect(entryOf(5)).toMatchObject({
    charge_option: 'timing',
    consume_unit_value: 3_600_000,
    fixed_value_enable: 1,
    charge_units: [
      { price: 0.3, value: 180 },
      { price: 0.5, value: 300 },
      { price: 1, value: 600 },
    ],
  })
})

test.each([
  [2, 'DEFAULT', '1 端口1 0.05, 1 端口2 0.05, 1 端口3 0.05'],
  [4, 'DEFAULT', '1 端口1 0.05, 1 端口2 0.05'],
  [3, 'DEFAULT', '1 单脱水, 2 一洗一漂一脱水, 3 两洗一漂一脱水, 4 两洗两漂一脱水'],
  [3, 'KR-WP6-5', '4 单脱 1, 1 标准 2, 2 轻污 3, 3 重污 4, 5 桶自洁 1'],
  [3, 'QV-WP6-5', '1 标准, 2 快速, 3 大物, 4 单脱, 5 桶自洁'],
  [3, 'HAILE-SXB60-58RQ', '1 标准, 2 快速, 3 大物, 4 单脱, 5 桶自洁, 6 轻污, 7 重污'],
  [
    3,
    'QV-WD13-5',
    '1 普通混合, 2 白色特脏, 3 混纺尼龙, 4 单脱, 5 桶自洁, 8 精致衣物, 113 普通混合+加强洗, 114 白色特脏+加强洗, 115 混纺尼龙+加强洗',
  ],
  [8, '', '1 标准, 2 快速, 3 大物, 4 单脱, 5 桶自洁'],
  [9, 'KR-DD6', '10 低温 0.8, 10 高温 1'],
  [9, 'QV-DD8', '10 低温 0.8, 10 中温 0.9, 10 高温 1'],
  [9, 'HAIER-SGDZ13.6-5107UB', '10 冷风 0.7, 10 低温 0.8, 10 中温 0.9, 10 高温 1'],
  // A dryer of an unknown model gets the defaults of a washing machine.
  [9, 'QV-DD99', '1 标准, 2 快速, 3 大物, 4 单脱, 5 桶自洁'],
])('the defaults for device type %i and model "%s" are %s', (type, model, rows) => {
  // `join` turns a missing price into an empty string and `trim` drops the space it leaves, so "1
  // 标准" means a programme without a price. For washing machines, `openEntry` later fills in 1.
  const prices = entryOf(type, model).charge_group.map(({ value, name, price }) =>
    [value, name, price].join(' ').trim(),
  )
  expect(prices.join(', ')).toBe(rows)
})
