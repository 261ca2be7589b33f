// Hot-water plants ("units"): what their sensors read now, and over time.
import { call, SOON_BY_DEVICE } from './call'

/** What one sensor reads now. Which field holds it depends on its kind, the `name`. */
export interface SensorReading {
  name: string
  /** For people. */
  label: string
  adc_value?: number
  /** Of the water in a tank, whose `adc_value` is its level. */
  temperature?: number
  electricity_meter?: number
  water_meter?: number
}

export interface UnitRecord {
  Id: string
  UnitName: string
  /** Of the device that watches the plant. */
  DeviceId: string
  /** 0: works. 3: it tells nothing. All else: stopped. */
  Status: number
  CreateTime: string
  /** In lists. */
  SensorList?: SensorReading[]
  /** The same as JSON text, in the record of a single plant. */
  SensorInfo?: string
}

const numbers = {
  Status: Number,
  adc_value: Number,
  temperature: Number,
  electricity_meter: Number,
  water_meter: Number,
}

/** All plants at once. */
export const GetPandectList = call<{ name: string }, UnitRecord[]>('getPandectList', { numbers })

/** Asked for every minute: one that hangs is given up before the next. */
export const GetPandectDetail = call<{ device_id: string }, UnitRecord>('getPandectDetail', {
  numbers,
  patience: SOON_BY_DEVICE,
})

/** Where a sensor is connected, and how its curve is smoothed. It goes back to the server as it came, with its texts. */
export interface SensorSetting {
  id: number | string
  /** Not always its own: two may have the same. */
  name: string
  type: string
  /** What it is used for, which says what it measures where its `type` doesn't. */
  use_scope: number | string
  interface_index: number | string
  /** Whether its curve is shown. */
  flag: 'true' | 'false'
  error_value?: number | string
  response_speed?: number | string
}

export const GetSensorInfo = call<{ device_id: string }, SensorSetting[]>('getSensorInfo')

/** `sensor_info` is the JSON text of all settings of a plant. */
export const UpdateSensorInfo = call<{ sensor_info: string }>('updateSensorInfo')

export interface SensorCurve {
  data: {
    /** Oldest first, with their times; null where the sensor told nothing. */
    data_list: (number | string | null)[]
    time_list: string[]
    /** Of temperatures. */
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
 * What the diagram of a plant shows: its page reads the replies, which are only passed on here. On a connection that hangs,
 * the next poll is worth more than this one; a slow server still gets to answer.
 */
export const GetPlantDiagram = {
  unit_info: call<{ device_id: string }>('unit_info', { patience: SOON_BY_DEVICE }),
  get_unit_data: call<{ device_id: string }>('get_unit_data', { patience: SOON_BY_DEVICE }),
}
