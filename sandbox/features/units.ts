// The hot-water plants of a project, with their sensors. Each plant is monitored by a device.
import dayjs from 'dayjs'
import type {
  GetPandectChartInfoByInterface,
  GetPandectDetail,
  GetPandectList,
  GetSensorInfo,
  UpdateSensorInfo,
} from '../../src/api/unit'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { dateTime, integer, listOf, number, oneOf, optional, record, text, type Values } from '../fields'
import { refuse } from '../protocol'
import { daysAgo, noise, perProject, sum, update } from '../seed'
import { devicesOf, type Device } from './devices'

/**
 * Simulates the sensors of hot-water plants and answers requests for their readings, settings and
 * history. The sensors table holds a formula for each sensor, which valueAt applies to the hour of
 * the day and the assumed water use. Settings, readings and charts all refer to a sensor by its
 * position in that table. Requests with a device_id resolve it through monitorOf. Saving changes
 * the objects from settingsOf in place, but has no influence on the simulated values.
 */
const setting = {
  id: integer,
  name: text,
  type: text,
  use_scope: integer,
  interface_index: integer,
  flag: oneOf('true', 'false'),
  error_value: optional(text),
  response_speed: optional(number),
}

/**
 * Returns the value of a sensor at an hour of the day, from 0 to 24. `usage` tells how much water the residents are
 * using, from 0 to 1.
 */
type ReadValue = (hour: number, usage: number) => number

/** `kind` is the sensor type with which the app must request the sensor's history. */
const sensor = (
  name: string,
  kind: string,
  read: ReadValue,
  changes: Partial<Values<typeof setting>> = {},
) => ({
  kind,
  read,
  setting: {
    name,
    type: kind,
    use_scope: 12,
    flag: 'true' as const,
    error_value: '0.0005',
    response_speed: 8,
    ...changes,
  },
})

const hiddenSetting = { flag: 'false' as const }
/**
 * The keys must be present with undefined, because only then does the spread in sensor() override
 * the defaults. Leaving them out would keep '0.0005' and 8.
 */
const withoutErrorValues = { error_value: undefined, response_speed: undefined }

/**
 * The order matters: sensorReadings picks sensors by position, and the position also determines
 * interface_index and the last digit of the setting's id. Inserting a sensor in the middle would
 * shift all of these. Where a type is overridden, the setting shows a different type from the kind
 * that the chart request expects.
 */
const sensors = [
  sensor('出水温度', '温度传感器', (_, usage) => 55 - 9 * usage, { use_scope: 1 }),
  sensor('回水温度', '温度传感器', (_, usage) => 47 - 12 * usage, { use_scope: 3, ...withoutErrorValues }),
  sensor('回水温度', '温度传感器', (_, usage) => 43 - 10 * usage, { use_scope: 4, ...hiddenSetting }),
  sensor('水箱水位', '水位传感器', (_, usage) => 2.1 - 1.2 * usage, { type: '未知', use_scope: 0 }),
  sensor('供水压力', '压力传感器', (_, usage) => 0.42 - 0.15 * usage, { type: '继电器', use_scope: 8 }),
  sensor('压缩机电流', '电流传感器', (_, usage) => 6 + 18 * usage, hiddenSetting),
  sensor('补水表', '物理水表', hour => 1840 + 1.6 * hour, { use_scope: 1 }),
  sensor(
    '学生公寓三期地下一层热泵机房总配电柜二号回路备用电表（勿动）',
    '软件电表',
    hour => 52310 + 11 * hour,
    hiddenSetting,
  ),
]

/** How much water the residents are using. Most take a shower between 21:00 and 23:00, some at about 7:00. */
const usageAt = (hour: number) =>
  Math.exp(-((hour - 22) ** 2) / 3) + 0.35 * Math.exp(-((hour - 7) ** 2) / 1.5)

function valueAt(device: Device, index: number, time: dayjs.Dayjs) {
  // The last argument asks for fractions, so 21:30 gives 21.5 and the curves run smoothly.
  const hour = time.diff(time.startOf('day'), 'hour', true)
  const { read, kind } = sensors[index]
  // At 22:00 the usage is about 1, so the first sensor reads about 55 - 9 = 46.
  const value = read(hour, usageAt(hour))
  // Meters only count up, so their values have no random variation.
  const variation = kind.endsWith('表') ? 0 : 0.05 * (noise(device.device_id + index, time.unix()) - 0.5)
  // The variation is relative to the value: a noise of 1 gives 0.025 and turns 40 into 41, a noise
  // of 0 turns it into 39.
  return value * (1 + variation)
}

/**
 * hasSensors depends on this order and on object identity. Another order would make a different
 * plant the one without sensors, and a copy of a device would not be found and would count as
 * having them.
 */
const monitorsOf = (project: Project) => devicesOf(project).filter(({ device_type }) => device_type === 81)

/** The second plant of each project has no sensors and no diagram yet. */
export const hasSensors = (project: Project, device: Device) => monitorsOf(project).indexOf(device) !== 1

/**
 * Each setting is copied for its device, so saving changes one plant and leaves the table as it
 * is. Device 123 and index 4 give the id 1234 and interface_index 5. The ids stay distinct only
 * with at most ten sensors per plant, since an index of 10 would run into the next device's ids.
 */
export const settingsOf = perProject('sensor settings', (_, project) =>
  monitorsOf(project)
    .filter(device => hasSensors(project, device))
    .flatMap(device =>
      sensors.map(({ setting }, index) => ({
        device,
        index,
        setting: { ...setting, id: device.device_id * 10 + index, interface_index: index + 1 },
      })),
    ),
)

/** Returns the device that monitors a plant. Plants are identified by the number of this device. */
export function monitorOf(project: Project, id: number) {
  // Searches only the monitoring devices of this project, so the number of any other device is
  // refused as well.
  const device = monitorsOf(project).find(({ device_id }) => device_id === id)
  return device ?? refuse('error_args', 'no plant is monitored by this device')
}

/** The current sensor values of a plant. */
function sensorReadings(project: Project, device: Device) {
  if (!hasSensors(project, device)) return []
  // Rounds to three decimals and converts back to a number, as toFixed returns text.
  const currentValue = (index: number) => Number(valueAt(device, index, dayjs()).toFixed(3))
  // Only names that end in '_meter' move their value out of adc_value into a field of their own.
  // 'voltmeter' and 'ammeter' have no underscore, so they keep adc_value.
  const reading = (name: string, label: string, value: number, temperature?: number) => ({
    name,
    label,
    adc_value: name.endsWith('_meter') ? undefined : value,
    temperature,
    water_meter: name === 'water_meter' ? value : undefined,
    electricity_meter: name === 'electricity_meter' ? value : undefined,
  })
  // The numbers are positions in the sensors table. The tank combines the level from position 3
  // with the temperature from position 0. The outdoor temperature is a constant and belongs to no
  // sensor.
  return [
    reading('water_tank', '1号水箱', currentValue(3), currentValue(0)),
    reading('water_temperature_gauge', '出水温度', currentValue(0)),
    reading('water_temperature_gauge', '回水温度', currentValue(1)),
    reading('water_temperature_gauge', '室外温度', -3.5),
    reading('voltmeter', '供水压力', currentValue(4)),
    reading('ammeter', '压缩机电流', currentValue(5)),
    reading('water_meter', '补水表', currentValue(6)),
    reading('electricity_meter', sensors[7].setting.name, currentValue(7)),
  ]
}

/**
 * Id is the remainder by 1000 as text, so 12007 becomes '7'. DeviceId keeps the full number, which
 * the other requests need.
 */
const unitOf = (device: Device) => ({
  Id: `${device.device_id % 1000}`,
  UnitName: device.device_name,
  DeviceId: `${device.device_id}`,
  Status: device.status,
  CreateTime: daysAgo(device.status ? 2 : 0),
})

answer<typeof GetPandectList>()(
  'getPandectList',
  { name: text },
  needs(150, ({ fields, project }) => {
    const found = monitorsOf(project).filter(({ device_name }) => device_name.includes(fields.name))
    // An empty name is contained in every device name and lists all plants. No match is answered
    // with the text '[]'.
    if (!found.length) return '[]'
    return found.map(device => ({
      ...unitOf(device),
      SensorList: sensorReadings(project, device),
      SensorInfo: undefined,
    }))
  }),
)

answer<typeof GetPandectDetail>()(
  'getPandectDetail',
  { device_id: integer },
  needs(150, ({ fields, project }) => {
    const device = monitorOf(project, fields.device_id)
    // Here the readings travel as JSON text in SensorInfo, whereas the list sends them as objects
    // in SensorList.
    return {
      ...unitOf(device),
      SensorList: undefined,
      SensorInfo: JSON.stringify(sensorReadings(project, device)),
    }
  }),
)

answer<typeof GetSensorInfo>()(
  'getSensorInfo',
  { device_id: integer },
  needs(150, ({ fields, project }) => {
    const device = monitorOf(project, fields.device_id)
    // A plant without sensors has no settings, which leads to the text '[]' below.
    const plantSettings = settingsOf(project).filter(each => each.device === device)
    return plantSettings.length ? plantSettings.map(({ setting }) => setting) : '[]'
  }),
)

answer<typeof UpdateSensorInfo>()(
  'updateSensorInfo',
  { sensor_info: text },
  needs(150, ({ fields, project }) => {
    // The field holds JSON text, so the settings inside it are checked separately, before anything
    // is changed.
    const newSettings = listOf(record(setting))(JSON.parse(fields.sensor_info))
    const all = settingsOf(project)
    // The first id decides which plant is meant. A missing or empty list yields undefined, matches
    // no setting and is refused, which is why the lines below can assume a list.
    const { device } = all.find(({ setting }) => setting.id === newSettings?.[0]?.id) ?? refuse('error_args')
    const plantSettings = all.filter(each => each.device === device)
    if (newSettings!.length !== plantSettings.length)
      refuse('error_args', 'all settings of a plant are saved together')
    // Settings are paired by position, not by id. The list must therefore have the full length and
    // the order in which getSensorInfo returns it.
    plantSettings.forEach(({ setting }, at) => update(setting, newSettings![at]))
  }),
)

answer<typeof GetPandectChartInfoByInterface>()(
  'getPandectChartInfoByInterface',
  {
    device_id: integer,
    start_time: dateTime,
    end_time: dateTime,
    interface_index: integer,
    sensor_type: text,
  },
  needs(150, ({ fields, project }) => {
    const { device_id, start_time, end_time, interface_index, sensor_type } = fields
    const device = monitorOf(project, device_id)
    // The request names the sensor by interface_index, which starts at 1; index is its position in
    // the sensors table and selects the formula.
    const { index, setting } =
      settingsOf(project).find(
        each => each.device === device && each.setting.interface_index === interface_index,
      ) ?? refuse('error_args', 'no sensor has this interface_index')
    // Compared with kind, not with the type in the setting. The water level sensor, for example,
    // shows '未知' there but must be requested as '水位传感器'.
    if (sensor_type !== sensors[index].kind) refuse('error_args', `the sensor is no ${sensor_type}`)
    if (start_time >= end_time) refuse('error_args', 'the period ends before it starts')

    const start = dayjs(start_time)
    // Cuts the period off at the present, so no future values are sent.
    const end = dayjs(Math.min(+dayjs(end_time), Date.now()))
    // The step grows with the period to keep the chart at no more than 601 points. A day has 1440
    // minutes and gets the minimum of 5; a week has 10080, which gives a step of 17 and 593
    // points.
    const minutes = Math.max(5, Math.ceil(end.diff(start, 'minute') / 600))
    // A device that is offline sends no values.
    const count = device.status === 3 ? 0 : Math.floor(end.diff(start, 'minute') / minutes) + 1
    // A period that starts in the future has a negative length after the cut, so the count is
    // raised to 0 and the lists stay empty.
    const times = Array.from({ length: Math.max(0, count) }, (_, at) => start.add(at * minutes, 'minute'))
    const values = times.map(time => valueAt(device, index, time))
    // Only temperatures get a greatest, least and mean value. With no values, the extra 0 prevents
    // -Infinity as the greatest, the length 0 stands in for the least, and the divisor 1 avoids a
    // division by zero.
    const isTemperature = sensor_type === '温度传感器'
    return {
      external_fields: { interface_name: setting.name, sensor_type },
      data: {
        data_list: values.map(value => value.toFixed(3)),
        time_list: times.map(time => time.format('YYYY-MM-DD HH:mm:ss')),
        max_tmp: isTemperature ? Math.max(0, ...values).toFixed(1) : undefined,
        min_tmp: isTemperature ? (values.length && Math.min(...values)).toFixed(1) : undefined,
        avg_temp: isTemperature ? sum(values, value => value) / (values.length || 1) : undefined,
      },
    }
  }),
)
