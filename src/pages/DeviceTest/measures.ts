// The units in which tests are measured, and their limits.
import type { Check } from '@/platform/feedback'
import { deviceUnits, hasController } from '@/utils/devices'
import { options } from '@/utils/options'

/** The servers' codes for `charge_mode`: by water or power, by time, by use. */
export const [METERED, TIMED, COUNTED] = [0, 1, 2]

const modes = { [METERED]: '计量', [TIMED]: '计时', [COUNTED]: '计次' }
export const modesOf = (type: number) =>
  options(modes, { codes: hasController(type) ? [COUNTED] : [METERED, TIMED] })

export type Unit = '升' | '度' | '秒' | '分钟' | '次'

export function unitOf(type: number, mode: number): Unit {
  return mode === TIMED && !hasController(type) ? '秒' : (deviceUnits[type] ?? '升')
}

export const isWithinLimit = (type: number, mode: number, amount: number): Check =>
  mode === METERED
    ? [amount <= 10, `计量模式单次最大消费量不能超过10${unitOf(type, mode)}`]
    : [amount <= 6000, '计时模式单次最大消费量不能超过6000秒']
