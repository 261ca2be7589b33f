// What the page of a device tells of it, by its type.
import type { DeviceRow } from '@/api/device'
import type { InfoRows } from '@/components/record'
import { EnumDeviceType, EnumNetworkTypeMarker, EnumPrimaryNetwork } from '@/utils/devices'

/** Water controllers, boiling-water machines and pipeline machines measure what flows through them. */
export const metersWater = ({ device_type }: DeviceRow) => [0, 2, 4].includes(device_type)

export function infoRows(device: DeviceRow): InfoRows {
  const hasPorts = metersWater(device) || device.device_type === 5
  return [
    { label: '设备类型', value: EnumDeviceType[device.device_type] },
    { label: '设备分组', value: device.group_name },
    { label: '网络类型', value: EnumNetworkTypeMarker[device.net_type], icon: 'signal' },
    { label: '首选网络', value: EnumPrimaryNetwork[device.primary_consume_net_type], icon: 'signal' },
    hasPorts && { label: '设备端口', value: portText(device) },
    hasPorts && { label: '消费模式', value: device.consume_mode === 1 ? '单人' : '多人' },
    metersWater(device) && { label: '单位脉冲', value: pulseText(device) },
    { label: '最后活动时间', value: device.last_update_time, icon: 'time' },
    { label: '报修/投诉次数', value: device.repair_complaints_count },
    { label: '备注', value: device.description },
  ]
}

function portText({ port_count }: DeviceRow) {
  if (!port_count) return '多端口'
  return `${port_count > 1 ? '多' : '单'}端口(端口数：${port_count})`
}

/** Of each port. Where their number is not known, the first one's stands alone or heads a list. */
function pulseText({ port_count, unit_value, ...device }: DeviceRow) {
  const { unit_value_1, unit_value_2, unit_value_3, unit_value_4 } = device
  const ports = port_count
    ? [unit_value_1, unit_value_2, unit_value_3, unit_value_4].slice(0, port_count)
    : [`${unit_value ?? ''}`.split(',')[0]]
  return ports.map((value, at) => `端口${at + 1}：${Number(value) ? value : '未校准'}`).join(' , ')
}
