// What is asked of each device of a batch, and what its test comes to.
import type { DeviceRow } from '@/api/device'
import type { TestEndResult, TestOrderParams } from '@/api/device-test'
import type { Check } from '@/platform/feedback'
import { EnumDeviceTypeIndex, hasController } from '@/utils/devices'
import { COUNTED, isWithinLimit, METERED, type Unit } from './measures'

/** What all devices of a batch are tested with. Laundry machines have no say in the first two. */
export interface BatchSettings {
  /** 0: by water or power, 1: by time. */
  charge_mode: 0 | 1
  /** Litres, kWh or seconds, as it was typed. */
  amount: string
  /** Of dryers. */
  temp_level: number
}

/** So many pulses stand for a litre. */
const PULSES = 29

/** These are reached over the wireless network. */
const isWireless = (net_type: number) => [1, 5, 80].includes(net_type)

export function orderFor(
  { device_type, net_type, mult_port_mode }: Pick<DeviceRow, 'device_type' | 'net_type' | 'mult_port_mode'>,
  { charge_mode, amount, temp_level }: BatchSettings,
): Omit<TestOrderParams, 'device_id'> {
  const isDryer = device_type === EnumDeviceTypeIndex.烘干机
  const typed = charge_mode === METERED ? Math.trunc(PULSES * Number(amount)) : Number(amount)
  const consume_value = isDryer ? 2 : hasController(device_type) ? 1 : typed
  return {
    net_type: isWireless(net_type) ? 1 : 6,
    charge_mode: hasController(device_type) ? COUNTED : charge_mode,
    consume_value,
    ...(isDryer && { temp_level }),
    ...(mult_port_mode === 1 && { consume_value1: consume_value }),
  }
}

/** Of what can be typed. Too little water would be none. */
export function amountChecks({ charge_mode, amount }: BatchSettings, device_type: number): Check[] {
  const typed = Number(amount)
  return [
    [amount, '请输入消费量'],
    [!Number.isNaN(typed), '消费量只能是数字'],
    [(charge_mode ? typed : Math.trunc(PULSES * typed)) > 0, '消费量必须大于0'],
    isWithinLimit(device_type, charge_mode, typed),
  ]
}

/** Laundry machines take as long as they take. */
export const isTimed = (unit: Unit) => unit !== '次' && unit !== '分钟'

/** What a device gave. Of an order that was over before anybody ended it, only the unit is known. */
export interface Measured {
  unit: Unit
  amount?: number
  /** In seconds; of all ports, and of the first. */
  seconds?: number
  firstPort?: number
  /** Units a minute, with three decimals. */
  speed?: string
}

export function measured(unit: Unit, ended: Partial<TestEndResult>): Measured {
  const { consume_value, consume_timing: seconds, consume_timing_1: firstPort, unit_value } = ended
  // Some servers only say that it is over.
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

/** The same as a sentence. */
export function measuredText({ unit, amount, seconds, firstPort, speed }: Measured) {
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

/** What a batch came to, device by device. */
export interface BatchReport {
  /** Where they stand. */
  place: string
  device_type: number
  unit: Unit
  devices: { device_id: number; place: string; result?: Measured; failure: string }[]
}
