// Formats the amount of water, electricity or time that a device was tested with.
import type { TestRecord } from '@/api/test-record'
import { toText, withUnit } from '@/components/record'
import { deviceUnits, metersWater } from '@/utils/devices'

/** Converts pulses: 29 are one litre, or one minute of a dryer. */
const fromPulses = (pulses: number) => Number((pulses / 29).toFixed(2))

type Amount = Pick<TestRecord, 'device_type' | 'charge_option' | 'consume_value' | 'consume_description'>

export function testAmount({ device_type, charge_option, consume_value, consume_description }: Amount) {
  const value = charge_option === 0 ? fromPulses(consume_value) : consume_value
  if (deviceUnits[device_type] === '分钟') return withUnit(value, '分钟')
  if (charge_option === 0 && metersWater(device_type)) return withUnit(value, '升')
  return charge_option === 1 ? withUnit(value, '秒') : toText(consume_description)
}

export const testText = (test: TestRecord) =>
  `消费量：${testAmount(test)}，使用时长：${withUnit(test.consume_timing, '秒')}（端口1:${withUnit(test.consume_timing_1, '秒')})`
