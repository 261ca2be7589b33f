import { call } from './call'

interface AverageQuery {
  start_time: string
  end_time: string
  device_type: string
}

/** In degrees Celsius. */
export const GetWaterTemperatureAverage = call<AverageQuery, { avg_water_temp: number }>(
  'watertemperatureaverage',
  { numbers: { avg_water_temp: Number } },
)
/** In litres per minute. */
export const GetFlowVelocityAverage = call<AverageQuery, { avg_flow_velocity: number }>(
  'flowvelocityaverage',
  { numbers: { avg_flow_velocity: Number } },
)
