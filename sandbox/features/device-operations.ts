// What is done with single devices.
import { answer, needs } from '../answer'
import { moment, optional, whole, word } from '../fields'
import { deviceOf, devicesOf } from './devices'

answer(
  'deviceMaintain',
  { device_ids: whole, normal_time: moment, act: optional(word('cancel')) },
  needs(23, ({ fields, project }) => {
    deviceOf(project, fields.device_ids).status = fields.act ? 0 : 6
  }),
)

answer(
  'editdevicestatus',
  { device_id: whole, status: word('5') },
  needs(25, ({ fields, project }) => {
    const devices = devicesOf(project)
    devices.splice(devices.indexOf(deviceOf(project, fields.device_id)), 1)
  }),
)
