// The fields that describe the maintenance of a device.
import type { DeviceRow } from '@/api/device'
import type { MaintainRecordRow } from '@/api/maintenance'
import type { InfoRows } from '@/components/record'
import { EnumNetworkTypeMarker } from '@/utils/devices'

const NOBODY = '00000000-0000-0000-0000-000000000000'

/**
 * If `handled_by` equals `NOBODY`, the person who started the maintenance is also shown as the one
 * who ended it.
 */
export function maintenanceRows(record: MaintainRecordRow): InfoRows {
  const { start_time, user_name, normal_time, handled_by, handled_name } = record
  // `normal_time` is shown in both cases, but as the expected end while the maintenance is ongoing
  // and as the actual end afterwards. The row for who ended it is left out until then.
  const isOngoing = record.status === 1
  return [
    { label: '开始维护时间:', value: start_time, wide: true },
    { label: '开始操作人:', value: user_name, wide: true },
    { label: isOngoing ? '预计结束维护时间:' : '结束维护时间:', value: normal_time, wide: true },
    !isOngoing && {
      label: '结束操作人:',
      value: handled_by === NOBODY ? user_name : handled_name,
      wide: true,
    },
  ]
}

/**
 * This is the status of the device. The status of a maintenance record has its own codes, where 1
 * means ongoing.
 */
export const isMaintained = ({ status }: DeviceRow) => status === 6

/** Describes the current maintenance of a device. If there is none, describes the device itself. */
export function deviceRows(device: DeviceRow, latestRecord: MaintainRecordRow): InfoRows {
  // Both lists start with this row. Without `as const`, the icon would widen to a plain string,
  // since the object is declared apart from the typed return value.
  const network = {
    label: '网络类型',
    value: EnumNetworkTypeMarker[device.net_type],
    icon: 'signal' as const,
  }
  // The record is read only in this branch, so its content doesn't matter for a device that isn't
  // under maintenance.
  if (isMaintained(device))
    return [
      network,
      { label: '开始维护时间', value: latestRecord.start_time, icon: 'time' },
      { label: '结束维护时间', value: latestRecord.normal_time, icon: 'time' },
      { label: '操作人', value: latestRecord.user_name },
    ]
  return [
    network,
    { label: '最后活动时间', value: device.last_update_time, icon: 'time' },
    { label: '导入时间', value: device.createat, icon: 'time' },
    { label: '报修/投诉次数', value: device.repair_complaints_count },
    { label: '备注', value: device.description },
  ]
}
