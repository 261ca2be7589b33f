/*
 * Shows that prices are rounded before they are added: 10.13 + 20.13 gives 30.26.
 */
import { expect, test } from 'vitest'
import { receiptTotals } from './receipt'

test('the total of a receipt is the sum of the rounded amounts in its table', () => {
  const row = (total_money: number) => ({ device_type: 0, total_count: 2, total_money })
  // The unrounded sum, 30.252, would give 30.25.
  expect(receiptTotals([row(10.126), row(20.126)])).toEqual({ amount: '30.26', devices: 4 })
})
