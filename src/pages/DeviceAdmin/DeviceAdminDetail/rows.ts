// The rows with the details of a device. Some only exist for certain types.
import type { DeviceRow } from '@/api/device'
import type { InfoRows } from '@/components/record'
import {
  EnumDeviceType,
  EnumNetworkTypeMarker,
  EnumPrimaryNetwork,
  hasPorts,
  metersWater,
  pulseText,
} from '@/utils/devices'

/**
 * Rows that don't apply stay in the list as falsy entries, so whoever reads the list has to skip
 * them.
 */
export function infoRows(device: DeviceRow): InfoRows {
  const hasMeter = metersWater(device.device_type)
  // Metering water is enough to get the port rows, so the pulse row never appears without the port
  // row.
  const hasPortRows = hasMeter || hasPorts(device.device_type)
  return [
    { label: '设备类型', value: EnumDeviceType[device.device_type] },
    { label: '设备分组', value: device.group_name },
    { label: '网络类型', value: EnumNetworkTypeMarker[device.net_type], icon: 'signal' },
    { label: '首选网络', value: EnumPrimaryNetwork[device.primary_consume_net_type], icon: 'signal' },
    hasPortRows && { label: '设备端口', value: portText(device) },
    hasPortRows && { label: '消费模式', value: device.consume_mode === 1 ? '单人' : '多人' },
    hasMeter && { label: '单位脉冲', value: pulseText(device) },
    { label: '最后活动时间', value: device.last_update_time, icon: 'time' },
    { label: '报修/投诉次数', value: device.repair_complaints_count },
    { label: '备注', value: device.description },
  ]
}

/**
 * A missing count or 0 gives the plain '多端口'. Otherwise the number is included: 1 gives
 * '单端口(端口数：1)' and 2 gives '多端口(端口数：2)'.
 */
function portText({ port_count }: DeviceRow) {
  if (!port_count) return '多端口'
  return `${port_count > 1 ? '多' : '单'}端口(端口数：${port_count})`
}
