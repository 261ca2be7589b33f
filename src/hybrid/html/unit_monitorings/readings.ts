// Converts the sensor data of a plant to the values that its devices show.
import type { Index, PlantNode } from './layout'
import { readingText } from './sensors'

/** The kinds of channels. A channel belongs to the first one that is a part of its name. */
const channelKinds = [
  'adc_value',
  'software_electricity_meter',
  'electricity_meter',
  'relay_status',
  'software_water_meter',
  'water_meter',
] as const

/** The values of each kind, in the order of the response. Layouts refer to them by their index. */
export type DeviceData = Record<(typeof channelKinds)[number], string[]>

export function readDeviceData(reply: object): DeviceData {
  const lists = Object.fromEntries(channelKinds.map(kind => [kind, [] as string[]])) as DeviceData
  for (const [name, value] of Object.entries(reply)) {
    const kind = channelKinds.find(kind => name.includes(kind))
    if (kind) lists[kind].push(Math.max(0, Number(value)).toFixed(2))
  }
  return lists
}

/** Replaces missing and negative values by 0. */
const orZero = (text: unknown) => (Number(text) >= 0 ? String(text) : '0.00')

/** Returns the values of a device. Until data has loaded, all are 0. */
export function nodeReadings(node: PlantNode, data?: DeviceData) {
  const valueAt = (list: keyof DeviceData, index: Index = '') =>
    index === '' ? undefined : data?.[list][index]
  const sensor = (kind: Parameters<typeof readingText>[0], index?: Index) =>
    orZero(readingText(kind, valueAt('adc_value', index)))
  /** `array` is 1 if the consumption is calculated by software, rather than measured by a meter. */
  const meter = (kind: 'electricity_meter' | 'water_meter', array?: number) =>
    orZero(valueAt(Number(array) === 1 ? `software_${kind}` : kind, node[kind]))
  return {
    temperature: () => sensor('temperature', node.name === 'water_tank' ? node.temperature : node.adc_value),
    pressure: () => sensor('pressure', node.adc_value),
    level: () => sensor('water_level', node.adc_value),
    /** How full the tank is, in per cent. */
    proportion: () =>
      node.tank_height
        ? orZero(((Number(sensor('water_level', node.adc_value)) / node.tank_height) * 100).toFixed(2))
        : '0.00',
    current: () => sensor('electric_current', node.adc_value),
    electricity: () => meter('electricity_meter', node.electricity_array),
    water: () => meter('water_meter', node.water_electricity_array),
  }
}

/** The four digits of an ammeter. It can't show more than 99.99. */
export const ammeterDigits = (amperes: string) =>
  Math.min(Number(amperes), 99.99).toFixed(2).replace('.', '').padStart(4, '0')

/**
 * The six digits of an electricity meter, of which the last two are decimals. If the value is longer, its first digits
 * are cut off.
 */
export const meterDigits = (reading: string) => reading.replace('.', '').padStart(6, '0').slice(-6)
