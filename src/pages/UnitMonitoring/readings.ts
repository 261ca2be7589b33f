// The card of a hot-water plant: its status, and the values of its sensors.
import type { SensorReading, UnitRecord } from '@/api/unit'
import { dateText, withAge } from '@/utils/times'
import { isRecord, toList } from '@/utils/values'

/** The field that contains the value of a sensor, and its unit, by the kind of the sensor. */
const kinds: Partial<Record<string, [field: keyof SensorReading, unit: string]>> = {
  water_temperature_gauge: ['adc_value', '℃'],
  electricity_meter: ['electricity_meter', 'kW·h'],
  ammeter: ['adc_value', 'A'],
  water_meter: ['water_meter', 'm³'],
  voltmeter: ['adc_value', 'MPa'],
}

/** Formats a value. In the record of a single plant, numbers can be texts. */
function formatValue(value: unknown, format: (value: number) => string) {
  const number = parseFloat(String(value))
  return Number.isNaN(number) ? '--' : format(number)
}

function rowsOf(sensor: SensorReading) {
  const { name, label, adc_value, temperature } = sensor
  if (name === 'water_tank')
    return [
      {
        title: `${label}(水位)`,
        text: formatValue(adc_value, level => (level < 0 ? '0' : level.toFixed(2) + 'm')),
      },
      { title: `${label}(温度)`, text: formatValue(temperature, heat => (heat < 0 ? '0' : heat + '℃')) },
    ]
  const [field, unit] = kinds[name] ?? ['adc_value', '']
  return [{ title: label, text: formatValue(sensor[field], value => Math.max(0, value).toFixed(2) + unit) }]
}

/** The values of a plant's sensors. Empty if it has none. */
export const unitReadings = ({ Status, SensorList, SensorInfo }: UnitRecord) =>
  toList<SensorReading>(SensorList ?? SensorInfo)
    .filter(isRecord)
    .flatMap(rowsOf)
    .map(row => (Status === 3 ? { ...row, text: '--' } : row))

export const unitCard = (unit: UnitRecord, now: number) => ({
  title: unit.UnitName,
  status: unit.Status ? { text: '停止工作', color: 'var(--red)' } : { text: '正常', color: 'var(--green)' },
  rows: [
    unit.CreateTime && {
      label: '最后活动时间',
      value: withAge(dateText(unit.CreateTime, true), now),
      wide: true,
    },
  ],
  listInfo: unitReadings(unit),
})
