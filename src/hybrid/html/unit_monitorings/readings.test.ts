/*
 * Feeds one sample reply through `readDeviceData` and reads it back through `nodeReadings`, then
 * checks the digits of the two kinds of meters separately.
 */
import { expect, test } from 'vitest'
import type { PlantNode } from './layout'
import { ammeterDigits, meterDigits, nodeReadings, readDeviceData } from './readings'

/**
 * The order counts, not the number in the name: `adc_value_9` gets index 0 and `adc_value_2` index
 * 1. The value 'x' still takes a place, as 'NaN', so it wouldn't shift the channels after it.
 */
const data = readDeviceData({
  adc_value_9: 1250,
  adc_value_2: '1380',
  software_electricity_meter_1: 12345.678,
  electricity_meter_1: -3,
  software_water_meter_1: '7.5',
  water_meter_1: 1,
  water_meter_2: 'x',
  firmware: 3,
})

const read = (node: Partial<PlantNode>) => nodeReadings(node as PlantNode, data)

test('a channel is found by its kind and its position in the response', () => {
  expect(read({ adc_value: 1 }).temperature()).toBe('25.00')
  expect(read({ name: 'water_tank', adc_value: 0, temperature: 1 }).temperature()).toBe('25.00')
  expect(read({ adc_value: 0, tank_height: 2 }).level()).toBe('1.52')
  // This is calculated from the rounded level: 1.52 / 2 × 100 = 76.00. The unrounded level would
  // give 75.94.
  expect(read({ adc_value: 0, tank_height: 2 }).proportion()).toBe('76.00')
  expect(read({ electricity_meter: 0, electricity_array: 1 }).electricity()).toBe('12345.68')
  expect(read({ water_meter: 0, water_electricity_array: 1 }).water()).toBe('7.50')
  expect(read({ water_meter: 0 }).water()).toBe('1.00')
})

test('missing, negative and non-numeric readings are shown as zero', () => {
  expect(read({ adc_value: '' }).pressure()).toBe('0.00')
  // There is no value at this index, so the conversion returns -20.00, which `orZero` replaces.
  expect(read({ adc_value: 7 }).temperature()).toBe('0.00')
  expect(read({ electricity_meter: 0 }).electricity()).toBe('0.00')
  expect(read({ water_meter: 1 }).water()).toBe('0.00')
})

test.each([
  ['5.30', '0530'],
  ['28.76', '2876'],
  ['100.00', '9999'],
])('an ammeter shows %s as %s', (amperes, digits) => expect(ammeterDigits(amperes)).toBe(digits))

test.each([
  ['12345.67', '234567'],
  ['12.30', '001230'],
  ['0.00', '000000'],
])('an electricity meter shows %s as %s', (reading, digits) => expect(meterDigits(reading)).toBe(digits))
