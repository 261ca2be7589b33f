import { EnumDeviceTypeIndex } from '@/utils/devices'
import { call } from './call'

export interface DeviceAlarmCount {
  device_type: number
  total: number
}

export const FindDeviceAlarmCountByDeviceType = call<{ device_types: number[] }, DeviceAlarmCount[]>(
  'findDeviceAlarmCountByDeviceType',
  { numbers: { device_type: Number, total: Number } },
)

const { 洗衣机, 洗鞋机, 烘干机 } = EnumDeviceTypeIndex
export const laundryMachines = { device_types: [洗衣机, 洗鞋机, 烘干机] }
