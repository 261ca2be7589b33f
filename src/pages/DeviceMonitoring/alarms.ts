// Shows the alarms of washing machines, shoe washers and dryers as cards.
import type { DeviceAlarmRecord } from '@/api/alarm'
import type { RecordCard } from '@/components/record'
import { openPage } from '@/platform/pages'
import { recordPlace } from '@/utils/buildings'
import { allTypesOption, EnumDeviceType, laundryTypes, typeOptions } from '@/utils/devices'
import { durationBetween, withAge } from '@/utils/times'

export const types = [allTypesOption, ...typeOptions(laundryTypes)]

/** The server's `cancel_time` for an alarm that is still active. */
const NONE_YET = '2000-01-01 00:00:00'

/**
 * The options can be left out one by one or altogether. By default the card names the device and
 * the age of the alarm, but not the order. Without the device, the title is undefined and the
 * three device rows are dropped, which suits a place where the device is already known.
 */
export function alarmCard(
  alarm: DeviceAlarmRecord,
  { showsDevice = true, showsAge = true, showsOrder = false } = {},
): RecordCard {
  const { alarm_time, cancel_time, device_type } = alarm
  // An active alarm is measured up to now, so its duration is as of the moment when the card is
  // built. Otherwise the placeholder date would be taken for the end. `durationBetween` takes the
  // end first.
  const end = cancel_time === NONE_YET ? Date.now() : cancel_time
  return {
    title: showsDevice ? recordPlace(alarm) : undefined,
    rows: [
      showsDevice && { label: '设备编号', value: alarm.device_id },
      showsDevice && { label: '设备类型', value: EnumDeviceType[device_type] },
      showsDevice && { label: '设备名称', value: alarm.device_name, wide: true },
      { label: '告警时间', value: showsAge ? withAge(alarm_time) : alarm_time, wide: true },
      { label: '持续时间', value: durationBetween(end, alarm_time), wide: true },
      { label: '告警详情', value: alarm.alarm_desc, wide: true },
      showsOrder && { label: '关联订单', value: alarm.ref_id, kind: 'order', wide: true },
    ],
  }
}

/**
 * The details page gets the number of the device in addition to the `id` of the alarm.
 */
export const openAlarm = ({ id, device_id }: DeviceAlarmRecord) =>
  openPage('/pages/DeviceMonitoring/chilCpn/AlarmDetails', { id, device_id })
