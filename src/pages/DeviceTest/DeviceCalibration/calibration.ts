import type { TestEndResult } from '@/api/device-test'

/** The port that the water came from, and its pulses; nothing, where several have counted, or none. */
export function countedPort(result: Partial<TestEndResult>) {
  const { consume_value_1, consume_value_2, consume_value_3, consume_value_4 } = result
  const ports = [consume_value_1, consume_value_2, consume_value_3, consume_value_4].map(
    (pulses = 0, at) => ({ port: at + 1, pulses }),
  )
  const counted = ports.filter(({ pulses }) => pulses > 0)
  return counted.length === 1 ? counted[0] : undefined
}

/** Pulses per litre; nothing, where that can't be: so much water has not flowed. */
export function unitValue(pulses: number, litres: string) {
  const value = /^\d+(\.\d+)?$/.test(litres) ? Math.round(pulses / Number(litres)) : 0
  return value > 0 && isFinite(value) ? value : undefined
}
