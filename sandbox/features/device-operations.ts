// Actions on a single device.
import type {
  EditDeviceStatus,
  EndDeviceAlert,
  QueryDeviceRateById,
  SendToDeviceRateById,
  SetDeviceReset,
  UnbindController,
} from '../../src/api/device'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { bit, integer, oneOf, optional, text } from '../fields'
import { refuse } from '../protocol'
import { deviceGroupsOf } from './device-groups'
import { rowOf } from './device-records'
import { endTest } from './device-tests'
import { deviceOf, devicesOf, isLaundry } from './devices'
import { ratesOf } from './rates'

/** Returns a device that can receive commands. Rejects the request if it is offline. */
function onlineDeviceOf(project: Project, id: number) {
  // Only `status` 3 is refused. A device under maintenance (6) still passes.
  const device = deviceOf(project, id)
  return device.status === 3 ? refuse('error_device_offline') : device
}

answer<typeof EditDeviceStatus>()(
  'editdevicestatus',
  { device_id: integer, status: oneOf('5') },
  needs(25, ({ fields, project }) => {
    const devices = devicesOf(project)
    // Status 5 is never stored: it takes the device out of the project's list. Tests and verdicts
    // that refer to the device keep their own reference to it.
    devices.splice(devices.indexOf(deviceOf(project, fields.device_id)), 1)
  }),
)

answer<typeof SetDeviceReset>()(
  'devicereset',
  { device_id: integer, order_id: optional(text) },
  needs(23, ({ fields, project }) => {
    // Set here as well, because `endTest` changes `consume_status` only if it finds a running
    // test. An offline device is refused first, and then its test goes on.
    onlineDeviceOf(project, fields.device_id).consume_status = 1
    endTest(project, fields.device_id)
  }),
)

answer<typeof UnbindController>()('unbindController', { device_id: integer }, ({ fields, project }) => {
  const device = deviceOf(project, fields.device_id)
  if (!isLaundry(device)) refuse('error_args', 'a device of this type has no controller')
  // Without saved settings this does nothing. Afterwards `rowOf` falls back to its default, and
  // `src_device_ids` is empty.
  delete device.savedSettings?.control_device_id
})

answer<typeof EndDeviceAlert>()(
  'systemNotifyClose',
  { device_id: integer },
  needs([23, 103], ({ fields, project }) => {
    // Uses `deviceOf`, so the alert of an offline device can be closed too.
    deviceOf(project, fields.device_id).alert_status = 0
  }),
)

answer<typeof QueryDeviceRateById>()(
  'queryDeviceRateById',
  { device_id: integer },
  needs(46, ({ fields, project }) => {
    const { group_id } = rowOf(project, deviceOf(project, fields.device_id))
    const group = deviceGroupsOf(project).find(({ id }) => id === group_id)
    // Goes from the device to its group and on to the group's rate. A missing group leads to the
    // same refusal as a missing rate.
    return ratesOf(project).find(({ id }) => id === group?.rate_id) ?? refuse('error_rate_not_exists')
  }),
)

// Changes no data: it checks that the device is online and returns its number.
answer<typeof SendToDeviceRateById>()(
  'sendToDeviceRateById',
  { device_id: integer, use_fixed_unitvalue: optional(bit) },
  needs(46, ({ fields, project }) => ({ DeviceId: onlineDeviceOf(project, fields.device_id).device_id })),
)
