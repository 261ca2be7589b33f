import { call } from './call'

export interface DeviceAlarmCount {
  device_type: number
  total: number
}

export const FindDeviceAlarmCountByDeviceType = call<{ device_types: number[] }, DeviceAlarmCount[]>(
  'findDeviceAlarmCountByDeviceType',
  { numbers: { device_type: Number, total: Number } },
)
