// Hot-water plants ("units"): their current sensor values, and their history.
import { call, DEVICE_TIMEOUT } from './call'

/** The current value of a sensor. The field with the value depends on the sensor's kind, `name`. */
export interface SensorReading {
  name: string
  /** The displayed name. */
  label: string
  adc_value?: number
  /** The water temperature in a tank. Its water level is in `adc_value`. */
  temperature?: number
  electricity_meter?: number
  water_meter?: number
}

export interface UnitRecord {
  Id: string
  UnitName: string
  /** The number of the device that monitors the plant. */
  DeviceId: string
  /** 0: running, 3: offline. Anything else: stopped. */
  Status: number
  CreateTime: string
  /** Only in lists. */
  SensorList?: SensorReading[]
  /** The same data as JSON text, in the record of a single plant. */
  SensorInfo?: string
}

const numbers = {
  Status: Number,
  adc_value: Number,
  temperature: Number,
  electricity_meter: Number,
  water_meter: Number,
}

/** Returns all plants at once. */
export const GetPandectList = call<{ name: string }, UnitRecord[]>('getPandectList', { numbers })

/** Called every minute. The timeout ends a hanging request before the next one starts. */
export const GetPandectDetail = call<{ device_id: string }, UnitRecord>('getPandectDetail', {
  numbers,
  timeout: DEVICE_TIMEOUT,
})

/**
 * Where a sensor is connected, and how its curve is smoothed. Send unchanged fields back to the server as they came,
 * even numbers that are texts.
 */
export interface SensorSetting {
  id: number | string
  /** Not unique: two sensors can have the same name. */
  name: string
  type: string
  /** What the sensor is used for. Tells what it measures if `type` doesn't. */
  use_scope: number | string
  interface_index: number | string
  /** Whether the sensor's curve is displayed. */
  flag: 'true' | 'false'
  error_value?: number | string
  response_speed?: number | string
}

export const GetSensorInfo = call<{ device_id: string }, SensorSetting[]>('getSensorInfo')

/** `sensor_info` contains all sensor settings of a plant as JSON text. */
export const UpdateSensorInfo = call<{ sensor_info: string }>('updateSensorInfo')

export interface SensorCurve {
  data: {
    /** The values with their times, oldest first. Null if the sensor sent none. */
    data_list: (number | string | null)[]
    time_list: string[]
    /** Only for temperatures. */
    max_tmp?: number
    min_tmp?: number
    avg_temp?: number
  }
}

export const GetPandectChartInfoByInterface = call<
  {
    device_id: string
    start_time: string
    end_time: string
    interface_index: number | string
    sensor_type: string
  },
  SensorCurve
>('getPandectChartInfoByInterface', { numbers: { max_tmp: Number, min_tmp: Number, avg_temp: Number } })

/**
 * The data for the diagram of a plant. Responses are passed on to the diagram's page unchanged. The timeout is short,
 * because the next poll is worth more than a hanging request, but long enough for a slow server.
 */
export const GetPlantDiagram = {
  unit_info: call<{ device_id: string }>('unit_info', { timeout: DEVICE_TIMEOUT }),
  get_unit_data: call<{ device_id: string }>('get_unit_data', { timeout: DEVICE_TIMEOUT }),
}
