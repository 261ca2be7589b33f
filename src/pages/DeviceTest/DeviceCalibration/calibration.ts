// Calculations for the calibration of a water meter.
import type { TestEndResult } from '@/api/device-test'

/** Returns the port that has counted pulses, and their number. Undefined if no port or several ports have. */
export function countedPort(result: Partial<TestEndResult>) {
  const { consume_value_1, consume_value_2, consume_value_3, consume_value_4 } = result
  const ports = [consume_value_1, consume_value_2, consume_value_3, consume_value_4].map(
    (pulses = 0, at) => ({ port: at + 1, pulses }),
  )
  const usedPorts = ports.filter(({ pulses }) => pulses > 0)
  return usedPorts.length === 1 ? usedPorts[0] : undefined
}

/** Returns the pulses per litre. Undefined if the amount of water is invalid, or impossible for so few pulses. */
export function unitValue(pulses: number, litres: string) {
  const value = /^\d+(\.\d+)?$/.test(litres) ? Math.round(pulses / Number(litres)) : 0
  return value > 0 && isFinite(value) ? value : undefined
}
