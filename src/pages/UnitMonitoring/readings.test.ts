/*
 * Checks the texts that `unitReadings` makes from a plant's sensors, including negative, absent
 * and unknown ones. Each sensor goes through three records: as a list in `SensorList`, as JSON
 * text in `SensorInfo`, and with `Status` 3, where its texts turn into dashes but the number of
 * rows stays. A second table holds sensor fields that give no rows at all.
 */
import { expect, test } from 'vitest'
import type { SensorReading } from '@/api/unit'
import { unitReadings } from './readings'

const unit = { Id: '1', UnitName: '', DeviceId: '1', Status: 1, CreateTime: '' }
/**
 * Temperature 52.125 keeps its three decimals because tank temperatures skip `toFixed`; the
 * gauge's equal value is rounded to 52.13.
 */
const tank = { name: 'water_tank', label: '水箱', adc_value: 1.5, temperature: 52.125 }
const gauge = { name: 'water_temperature_gauge', label: '出水', adc_value: 52.125 }

test.each<[string, SensorReading, string[]]>([
  ['a tank shows its level and its temperature', tank, ['1.50m', '52.125℃']],
  ['a tank shows 0 for negative values', { ...tank, adc_value: -0.5, temperature: -1 }, ['0', '0']],
  ['a thermometer shows its temperature', gauge, ['52.13℃']],
  ['a thermometer shows 0 for temperatures below zero', { ...gauge, adc_value: -0.5 }, ['0.00℃']],
  ['a sensor without a value shows dashes', { ...gauge, adc_value: undefined }, ['--']],
  [
    'an electricity meter shows its reading',
    { name: 'electricity_meter', label: '', adc_value: 7, electricity_meter: 9.5 },
    ['9.50kW·h'],
  ],
  ['an unknown sensor shows its value without a unit', { ...gauge, name: 'ph_meter' }, ['52.13']],
])('%s', (_, sensor, texts) => {
  const readingTexts = (fields: object) => unitReadings({ ...unit, ...fields }).map(({ text }) => text)
  expect(readingTexts({ SensorList: [sensor] })).toEqual(texts)
  // `SensorInfo` is only read because `unit` has no `SensorList`, which would win.
  expect(readingTexts({ SensorInfo: JSON.stringify([sensor]) })).toEqual(texts)
  expect(readingTexts({ SensorList: [sensor], Status: 3 })).toEqual(texts.map(() => '--'))
})

test.each([[{ SensorList: '[]' }], [{ SensorList: ['', null] }], [{ SensorInfo: '[{' }], [{}]])(
  'a plant with %j has no readings',
  fields => expect(unitReadings({ ...unit, ...(fields as object) })).toEqual([]),
)
