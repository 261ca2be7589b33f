// The orders of a batch test and their results.
import type { DeviceRow } from '@/api/device'
import type { TestEndResult, TestOrderParams } from '@/api/device-test'
import type { Check } from '@/platform/feedback'
import { EnumDeviceTypeIndex, hasController } from '@/utils/devices'
import { COUNTED, isWithinLimit, METERED, type Unit } from './measures'

/** The settings for all devices of a batch. The first two don't apply to laundry machines. */
export interface BatchSettings {
  /** 0: by water or power, 1: by time. */
  charge_mode: 0 | 1
  /** In litres, kWh or seconds, as typed. */
  amount: string
  /** Only for dryers. */
  temp_level: number
}

/** Pulses per litre. */
const PULSES = 29

/** Whether orders reach the device over the 433 MHz network, and not over the mobile network. */
const isWireless = (net_type: number) => [1, 5, 80].includes(net_type)

export function orderFor(
  { device_type, net_type, mult_port_mode }: Pick<DeviceRow, 'device_type' | 'net_type' | 'mult_port_mode'>,
  { charge_mode, amount, temp_level }: BatchSettings,
): Omit<TestOrderParams, 'device_id'> {
  const isDryer = device_type === EnumDeviceTypeIndex.烘干机
  const typedAmount = charge_mode === METERED ? Math.trunc(PULSES * Number(amount)) : Number(amount)
  const consume_value = isDryer ? 2 : hasController(device_type) ? 1 : typedAmount
  return {
    net_type: isWireless(net_type) ? 1 : 6,
    charge_mode: hasController(device_type) ? COUNTED : charge_mode,
    consume_value,
    ...(isDryer && { temp_level }),
    ...(mult_port_mode === 1 && { consume_value1: consume_value }),
  }
}

/** The checks for the typed amount. Water is ordered in whole pulses, so a tiny amount would become 0. */
export function amountChecks({ charge_mode, amount }: BatchSettings, device_type: number): Check[] {
  const typedAmount = Number(amount)
  return [
    [amount, '请输入消费量'],
    [!Number.isNaN(typedAmount), '消费量只能是数字'],
    [(charge_mode ? typedAmount : Math.trunc(PULSES * typedAmount)) > 0, '消费量必须大于0'],
    isWithinLimit(device_type, charge_mode, typedAmount),
  ]
}

/** Whether results contain the duration. For laundry machines, it only depends on the programme. */
export const isTimed = (unit: Unit) => unit !== '次' && unit !== '分钟'

/**
 * The result of a test. `amount` is missing if it is unknown, e.g. because the order was over before the operator ended
 * it.
 */
export interface TestResult {
  unit: Unit
  amount?: number
  /** In seconds. `seconds` is the duration for all ports together, `firstPort` that of the first one. */
  seconds?: number
  firstPort?: number
  /** Units per minute, with three decimals. */
  speed?: string
}

export function toTestResult(unit: Unit, endResult: Partial<TestEndResult>): TestResult {
  const { consume_value, consume_timing: seconds, consume_timing_1: firstPort, unit_value } = endResult
  // Some servers only confirm that the order has ended.
  if (typeof consume_value !== 'number') return { unit }
  if (!isTimed(unit)) return { unit, amount: consume_value }
  if (unit === '秒') return { unit, amount: consume_value, seconds, firstPort }
  const amount = unit === '升' ? consume_value / PULSES : consume_value
  const speed = (consume_value / unit_value! / seconds!) * 60
  return {
    unit,
    amount: Number(amount.toFixed(3)),
    seconds,
    firstPort,
    speed: Number.isFinite(speed) ? speed.toFixed(3) : '0',
  }
}

export const speedName = (unit: Unit) => (unit === '度' ? '用电速度' : '水量流速')

/** Describes a result in one sentence. */
export function resultText({ unit, amount, seconds, firstPort, speed }: TestResult) {
  if (amount === undefined) return '已结束，用量未知'
  return [
    `消费量：${speed ? amount.toFixed(3) : amount}${unit}`,
    Number.isFinite(seconds) &&
      `使用时长：${seconds}秒${Number.isFinite(firstPort) ? `（端口1:${firstPort}秒）` : ''}`,
    speed && `${speedName(unit)}：${speed}${unit}/分钟`,
  ]
    .filter(Boolean)
    .join('，')
}

/** The results of a batch test. */
export interface BatchReport {
  /** The name of the tested place. */
  place: string
  device_type: number
  unit: Unit
  devices: { device_id: number; place: string; result?: TestResult; failure: string }[]
}
