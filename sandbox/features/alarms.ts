// What washers and dryers report of themselves.
import { answer } from '../answer'
import { listOf, whole } from '../fields'
import { byType, devicesOf } from './devices'

answer('findDeviceAlarmCountByDeviceType', { device_types: listOf(whole) }, ({ fields, project }) => {
  const alarms = devicesOf(project).filter(
    ({ device_type, alert_status }) => alert_status && fields.device_types.includes(device_type),
  )
  return byType(alarms, (device_type, { length: total }) => ({ device_type, total }))
})
