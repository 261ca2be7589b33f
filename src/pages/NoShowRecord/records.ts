// How the pages show a missed booking.
import type { AppointmentRecord } from '@/api/appointment'
import type { InfoRow } from '@/components/record'
import { recordPlace } from '@/utils/buildings'
import { EnumDeviceType } from '@/utils/devices'
import { EnumSex } from '@/utils/residents'
import { dateText } from '@/utils/times'

/** Identifies a missed booking. The records have no id. */
export const keyOf = ({ staff_id, device_id, appointment_expiry_time }: AppointmentRecord) =>
  [staff_id, device_id, appointment_expiry_time].join()

/**
 * A name of 11 characters stays whole, while one of 12 becomes its first 11 plus three dots. A
 * missing name is returned as it is, because the comparison with undefined is false.
 */
const shorten = (name: string) => (name?.length > 11 ? name.slice(0, 11) + '...' : name)
/**
 * Both lists use this, so they show the same text for the time. `keyOf` uses the raw value
 * instead.
 */
const expiry = (record: AppointmentRecord) => dateText(record.appointment_expiry_time, true)

/** The fields in the list of the whole project. */
export const summaryRows = (record: AppointmentRecord): InfoRow[] => [
  { label: '用户名', value: shorten(record.user_name) },
  { label: '手机号', value: record.phone },
  { label: '用户性别', value: EnumSex[record.sex] },
  { label: '设备编号', value: record.device_id },
  { label: '设备类型', value: EnumDeviceType[record.device_type] },
  { label: '设备地址', value: recordPlace(record), wide: true },
  { label: '失约时间', value: expiry(record), wide: true },
]

/**
 * Unlike the summary, this shows the user's name in full, and adds the groups of the user and the
 * device. A field that both lists need must be added to each of them.
 */
export const detailRows = (record: AppointmentRecord): InfoRow[] => [
  { label: '用户名', value: record.user_name },
  { label: '手机号', value: record.phone },
  { label: '性别', value: EnumSex[record.sex] },
  { label: '用户分组', value: record.group_name },
  { label: '设备类型', value: EnumDeviceType[record.device_type] },
  { label: '设备编号', value: record.device_id },
  { label: '设备地址', value: recordPlace(record), wide: true },
  { label: '设备分组', value: record.device_group_name },
  { label: '失约时间', value: expiry(record), wide: true },
]
