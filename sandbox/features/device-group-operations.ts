// Adding, editing and deleting device groups, and assigning rate profiles to them.
import type {
  AddDeviceGroup,
  DeleteDeviceGroup,
  UpdateDeviceGroup,
  UpdateDeviceGroupRate,
} from '../../src/api/device-group'
import { answer, needs } from '../answer'
import { userId, type Project } from '../data'
import { bit, integer, matching, optional, record, text } from '../fields'
import { refuse } from '../protocol'
import { update } from '../seed'
import { deviceGroupsOf, modelOf, models } from './device-groups'
import { rowOf } from './device-records'
import { devicesOf } from './devices'
import { ratesOf } from './rates'

/**
 * Shared by adding and editing. A name has 1 to 50 characters without any white space. The
 * lookahead refuses exactly the text "null"; "nullable" passes.
 */
const settings = {
  name: matching(/^(?!null$)\S{1,50}$/),
  description: optional(text),
  device_model: text,
}

/**
 * Returns the stored group itself, not a copy: editing changes it in place, and deleting searches
 * the list for this same object.
 */
const groupOf = (project: Project, id: number) =>
  deviceGroupsOf(project).find(group => group.id === id) ?? refuse('error_device_group_not_exists')

/**
 * For a new group `id` is undefined, so every group is compared. When editing, the group's own id
 * is left out, so that it can be saved with its name unchanged.
 */
function checkName(project: Project, name: string, id?: number) {
  if (deviceGroupsOf(project).some(group => group.name === name && group.id !== id))
    refuse('error_group_name_exists')
}

answer<typeof AddDeviceGroup>()(
  'addDeviceGroup',
  { device_group: record({ ...settings, device_type: integer }) },
  needs(61, ({ fields: { device_group }, project }) => {
    const { name, description = '', device_type, device_model } = device_group
    const hasModels = models.some(model => model.device_type === device_type)
    // A type with models needs one of its own codes, and a type without any needs an empty one.
    // 'WCS6' passes for type 0 but not for type 2, and type 1 refuses even 'DEFAULT'.
    if (hasModels ? !modelOf(device_type, device_model) : device_model)
      refuse('error_args', 'device_model is no model of this type')
    checkName(project, name)
    const groups = deviceGroupsOf(project)
    // The initial groups have the ids 1000 to 1014, so the first one added gets 1015. Without any
    // groups it gets 1001, which keeps new ids above the limit that `deleteDeviceGroup` checks.
    // Once the group with the highest id is deleted, its id is given out again.
    const id = Math.max(1000, ...groups.map(({ id }) => id)) + 1
    const rate_id = ratesOf(project)[0]?.id ?? ''
    groups.unshift({ id, name, description, device_type, device_model, rate_id, enable_ble_rate: 0 })
  }),
)

answer<typeof UpdateDeviceGroup>()(
  'updateDeviceGroup',
  { device_group: record({ ...settings, id: integer }) },
  needs(62, ({ fields: { device_group }, project }) => {
    const { id, name, description = '', device_model } = device_group
    const group = groupOf(project, id)
    // The model is fixed once the group exists; the request must repeat it.
    if (device_model !== group.device_model) refuse('error_args', 'device_model is not that of the group')
    checkName(project, name, id)
    // A request without a description clears the stored one, because it defaults to an empty text
    // above.
    update(group, { name, description })
  }),
)

answer<typeof DeleteDeviceGroup>()(
  'deleteDeviceGroup',
  { id: integer },
  needs(63, ({ fields: { id }, project }) => {
    const group = groupOf(project, id)
    if (id <= 1000) refuse('error_args', 'this group stays')
    // The group must come from `rowOf`: a device without a saved `group_id` has one that is
    // derived from its number, and the device object alone doesn't show it.
    if (devicesOf(project).some(device => rowOf(project, device).group_id === id))
      refuse('error_group_exists_devices')
    const groups = deviceGroupsOf(project)
    groups.splice(groups.indexOf(group), 1)
  }),
)

answer<typeof UpdateDeviceGroupRate>()(
  'updateDeviceRate',
  { group_id: integer, rate_id: text, system_user_id: text, enable_ble_rate: bit },
  needs(46, ({ fields, project, operator }) => {
    const { group_id, rate_id, system_user_id, enable_ble_rate } = fields
    if (system_user_id !== userId(operator.phone, project))
      refuse('error_args', 'system_user_id is not the operator')
    if (!ratesOf(project).some(({ id }) => id === rate_id)) refuse('error_rate_not_exists')
    // Both the rate and the group are checked before anything is written, so a refused request
    // leaves the group as it was.
    update(groupOf(project, group_id), { rate_id, enable_ble_rate })
  }),
)
