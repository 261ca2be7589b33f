// The settings for testing a single device, and the order that results from them.
import type { DeviceRow } from '@/api/device'
import type { TestOrderParams } from '@/api/device-test'
import type { Check } from '@/platform/feedback'
import { deviceUnits, EnumDeviceType, hasController } from '@/utils/devices'
import { levelsToTest, programmesToTest } from '@/utils/laundry'
import { COUNTED, isWithinLimit, METERED, TIMED } from './measures'
import { orderNetType, waysOf } from './ways'

type Device = Pick<DeviceRow, 'device_type' | 'net_type' | 'group_device_model'>

const HAIR_DRYER = 5
/** Whether the device runs a programme, so that the operator can't choose an amount. */
export const runsProgramme = (type: number) => deviceUnits[type] === '次'

export interface TestForm {
  /** How the order reaches the device, see `waysOf`. Undefined if the device's network isn't among the known ones. */
  way?: number
  mode: number
  programme: number
  level: number
  amount: string
}

/**
 * The ways for the operator to choose from. Empty for laundry machines, and for devices that can only be reached over
 * the 433 MHz network.
 */
export const waysToChoose = ({ device_type, net_type }: Device) =>
  hasController(device_type) || [1, 5].includes(net_type) ? [] : waysOf(net_type)

/**
 * The initial settings for a device. The amount isn't reset, so that the operator can test several devices with the
 * same one.
 */
export const initialSettings = ({ device_type, net_type, group_device_model }: Device) => ({
  way: waysOf(net_type)[0]?.value,
  mode: hasController(device_type) ? COUNTED : device_type === HAIR_DRYER ? TIMED : METERED,
  programme: programmesToTest(group_device_model)[0].value,
  level: levelsToTest(group_device_model)[0].value,
})

export const isTestable = (type: number): Check => [
  deviceUnits[type] !== null,
  `${EnumDeviceType[type]}暂不支持测试消费`,
]

export function amountChecks(type: number, { mode, amount }: TestForm): Check[] {
  if (runsProgramme(type)) return []
  const value = Number(amount)
  const formatChecks: Check[] = [
    [amount, '请输入消费量'],
    [/^\d+$/.test(amount) && value > 0, '消费量必须为正整数'],
  ]
  if (deviceUnits[type] === '分钟')
    return [
      ...formatChecks,
      [value >= 2 && value <= 100, `${EnumDeviceType[type]}消费时间必须在2到100分钟内`],
      [value <= 10, '计次模式最大消费量不能超过10分钟'],
    ]
  return [...formatChecks, isWithinLimit(type, mode, value)]
}

/** Pulses per litre. */
const PULSES = 30

export function orderOf(device: Device, form: TestForm): Omit<TestOrderParams, 'device_id'> {
  const { way, mode, programme, level } = form
  const amount = Number(form.amount)
  const net_type = orderNetType(way, device.group_device_model)
  if (mode !== COUNTED)
    return { net_type, charge_mode: mode, consume_value: mode === METERED ? amount * PULSES : amount }
  const consume_value = runsProgramme(device.device_type) ? programme : amount
  return { net_type, charge_mode: COUNTED, consume_value, temp_level: level }
}
