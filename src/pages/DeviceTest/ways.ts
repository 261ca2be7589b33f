// The ways in which a test order can reach a device. They depend on the device's networks.
import { options } from '@/utils/options'

const names = { 6: '移动网络4G', 1: '无线433联网', 4: '蓝牙' }
/** The phone sends the order to the device. */
export const BLUETOOTH = 4

const waysByNetwork: Record<number, (keyof typeof names)[] | undefined> = {
  1: [1],
  5: [1],
  4: [BLUETOOTH],
  32: [BLUETOOTH],
  48: [BLUETOOTH],
  6: [6],
  64: [6, BLUETOOTH],
  80: [1, BLUETOOTH],
}

/** The ways for devices with this `net_type`, the usual one first. */
export const waysOf = (net_type: number) => options(names, { codes: waysByNetwork[net_type] ?? [] })

/**
 * Returns the `net_type` for the order. Machines of the model "DEFAULT-2" have their own code, unless the order is sent
 * over Bluetooth.
 */
export function orderNetType(way: number | undefined, model: string) {
  if (way !== BLUETOOTH && model === 'DEFAULT-2') return 2
  return way ?? 6
}
