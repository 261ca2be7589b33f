// How a test order reaches a device, by the networks that the device is on.
import { options } from '@/utils/options'

const names = { 6: '移动网络4G', 1: '无线433联网', 4: '蓝牙' }
/** The phone carries it. */
export const BLUETOOTH = 4

const offered: Record<number, (keyof typeof names)[] | undefined> = {
  1: [1],
  5: [1],
  4: [BLUETOOTH],
  32: [BLUETOOTH],
  48: [BLUETOOTH],
  6: [6],
  64: [6, BLUETOOTH],
  80: [1, BLUETOOTH],
}

/** The usual one first. */
export const waysOf = (net_type: number) => options(names, { codes: offered[net_type] ?? [] })

/** What the order says of it. Machines of one model have a way of their own over any network. */
export function sentWay(way: number | undefined, model: string) {
  if (way !== BLUETOOTH && model === 'DEFAULT-2') return 2
  return way ?? 6
}
