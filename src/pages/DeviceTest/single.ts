// What the test of one device can be set to, and the order that comes of it.
import type { DeviceRow } from '@/api/device'
import type { TestOrderParams } from '@/api/device-test'
import type { Check } from '@/platform/feedback'
import { deviceUnits, EnumDeviceType, hasController } from '@/utils/devices'
import { levelsToTest, programmesToTest } from '@/utils/laundry'
import { COUNTED, isWithinLimit, METERED, TIMED } from './measures'
import { sentWay, waysOf } from './ways'

type Device = Pick<DeviceRow, 'device_type' | 'net_type' | 'group_device_model'>

const HAIR_DRYER = 5
/** They run a programme, however long that takes. */
export const runsProgramme = (type: number) => deviceUnits[type] === '次'

export interface TestForm {
  /** None: the server decides. */
  way?: number
  mode: number
  programme: number
  level: number
  amount: string
}

/** Laundry machines take what there is. For one on the wireless network there is nothing to choose, either. */
export const waysShown = ({ device_type, net_type }: Device) =>
  hasController(device_type) || [1, 5].includes(net_type) ? [] : waysOf(net_type)

/** Each device starts with its own first choices. How much is to flow stays for the next one. */
export const firstChoices = ({ device_type, net_type, group_device_model }: Device) => ({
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
  const typed: Check[] = [
    [amount, '请输入消费量'],
    [/^\d+$/.test(amount) && value > 0, '消费量必须为正整数'],
  ]
  if (deviceUnits[type] === '分钟')
    return [
      ...typed,
      [value >= 2 && value <= 100, `${EnumDeviceType[type]}消费时间必须在2到100分钟内`],
      [value <= 10, '计次模式最大消费量不能超过10分钟'],
    ]
  return [...typed, isWithinLimit(type, mode, value)]
}

/** Pulses that a test takes for a litre. */
const PULSES = 30

export function orderOf(device: Device, form: TestForm): Omit<TestOrderParams, 'device_id'> {
  const { way, mode, programme, level } = form
  const amount = Number(form.amount)
  const net_type = sentWay(way, device.group_device_model)
  if (mode !== COUNTED)
    return { net_type, charge_mode: mode, consume_value: mode === METERED ? amount * PULSES : amount }
  const consume_value = runsProgramme(device.device_type) ? programme : amount
  return { net_type, charge_mode: COUNTED, consume_value, temp_level: level }
}
