// Listing, editing and sending rate profiles.
import type {
  AddDeviceRate,
  DeleteDeviceRate,
  EditDeviceRate,
  GetGprsDeviceRateList,
  GetWirelessDeviceRateList,
  SendToDeviceRate,
} from '../../src/api/rate'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { bit, integer, number, optional, record, text, type Values } from '../fields'
import { paginate, refuse } from '../protocol'
import { guid, update } from '../seed'
import { deviceGroupsOf } from './device-groups'
import { gatewaysOf } from './gateways'
import { ratesOf } from './rates'

/**
 * Both listing calls take these fields. The optional ones may be left out, and list fills in
 * defaults for the paging.
 */
const query = {
  rate_name: text,
  load_gateways: bit,
  load_device_group: optional(bit),
  page_index: optional(integer),
  page_size: optional(integer),
}

const groupsOf = (project: Project, id: string) =>
  deviceGroupsOf(project).filter(({ rate_id }) => rate_id === id)

const gatewaysWith = (project: Project, id: string) =>
  gatewaysOf(project).filter(({ rate_id }) => rate_id === id)

/**
 * Builds the rows for both listing calls, which differ only in net_type. An empty rate_name
 * matches every profile of that kind, because includes('') is true. The answer is the bare rows,
 * without a count.
 */
function list(project: Project, net_type: number, fields: Values<typeof query>) {
  const { rate_name, load_device_group, page_index = -1, page_size = 0 } = fields
  const found = ratesOf(project).filter(
    rate => rate.net_type === net_type && rate.rate_name.includes(rate_name),
  )
  const rows = found.map(rate => {
    // Bindings are looked up from the gateways' and groups' side by rate_id, as a profile doesn't
    // store them. A gateway with id 12 and name A becomes "12(A)", and several are joined with
    // commas. A gateway profile without gateways gets an empty string, while a device group
    // profile gets undefined.
    const gateways = gatewaysWith(project, rate.id).map(({ row, name }) => `${row.gatewayid}(${name})`)
    const groups = groupsOf(project, rate.id).map(({ name }) => ({ group_name: name }))
    return {
      ...rate,
      gateways: net_type === 1 ? gateways.join() : undefined,
      device_groups: net_type === 2 && load_device_group ? groups : undefined,
    }
  })
  return paginate(rows, { page_index, page_size }).rows
}

/** Operators who can see gateways or device groups need this list, too, because these refer to rate profiles. */
const readPermissions = [46, 26, 60]
answer<typeof GetWirelessDeviceRateList>()(
  'GetWirelessDeviceRateList',
  query,
  needs(readPermissions, ({ fields, project }) => list(project, 1, fields)),
)
answer<typeof GetGprsDeviceRateList>()(
  'GetGprsDeviceRateList',
  query,
  needs(readPermissions, ({ fields, project }) => list(project, 2, fields)),
)

/**
 * Callers use the result without testing it, so they depend on refuse not returning.
 */
const rateOf = (project: Project, id: string) =>
  ratesOf(project).find(rate => rate.id === id) ?? refuse('error_rate_not_exists')

/**
 * Adding and editing share these fields, so a setting added here is expected by both calls.
 * Editing also takes id and volume_level.
 */
const settings = {
  rate_name: text,
  company_name: text,
  net_type: integer,
  price: number,
  value: integer,
  pluse: integer,
  charge_mode: integer,
  charge_unit: integer,
  measurement_switch: bit,
  measurement_timeout: integer,
  no_flow_water_temp: integer,
  timeout_auto_balance: integer,
  enable_ble_normally_open: bit,
  enable_timing_mode_measure_check: bit,
  display_rate_switch: bit,
  expiry_date_switch: bit,
  report_switch: bit,
  no_memory_value_switch: bit,
  graphic_unlocking_switch: bit,
  enable_button_switch: bit,
  no_card_pulse_enable: bit,
  wcs6_card_consume_enable: bit,
  water_temp_enable: bit,
  enable_physical_card_id: bit,
  hall_enable: bit,
  hall_waring: integer,
  enable_device_show_hall_warning: bit,
  enable_wcs6_balance_transfer: bit,
  enable_display_water_consumption: bit,
  enable_water_value_warning: bit,
  warning_value: integer,
  disable_key_volume: bit,
  disable_display_water_consumption: bit,
  disable_magnet_warning: bit,
  disable_current_warning: bit,
  disable_power_warning: bit,
  valve_current_max: number,
}

/**
 * Runs before anything is stored, so a refused profile leaves the list unchanged. The company name
 * needs 1 to 4 characters, and pluse may be 1 and 60000 themselves.
 */
function check({ company_name, pluse }: { company_name: string; pluse: number }) {
  if (!company_name || company_name.length > 4) refuse('error_company_name_length')
  if (pluse < 1 || pluse > 60000) refuse('error_unit_pulse')
}

answer<typeof AddDeviceRate>()(
  'addDeviceRate',
  { rate_info: record(settings) },
  needs(46, ({ fields: { rate_info }, project }) => {
    check(rate_info)
    // The time is part of the seed, so that a second profile with the same name, added later, gets
    // an id of its own.
    const id = guid('rate', project.projectappid, rate_info.rate_name, String(Date.now()))
    // The fields after the spread are set by the server. With is_default 0 the new profile can be
    // deleted again, and volume_level stays undefined until an edit supplies it.
    ratesOf(project).push({ ...rate_info, id, is_default: 0, volume_level: undefined })
  }),
)

answer<typeof EditDeviceRate>()(
  'updatemodify',
  { rate_info: record({ ...settings, id: text, volume_level: integer }) },
  needs(46, ({ fields: { rate_info }, project }) => {
    const rate = rateOf(project, rate_info.id)
    // The listings select by net_type. A changed kind would move the profile to the other listing
    // while its gateways or device groups still refer to it.
    if (rate_info.net_type !== rate.net_type) refuse('error_args', 'a profile stays of its kind')
    check(rate_info)
    update(rate, rate_info)
  }),
)

answer<typeof DeleteDeviceRate>()(
  'delteDeviceRate',
  { rate_id: text },
  needs(46, ({ fields, project }) => {
    const rate = rateOf(project, fields.rate_id)
    // These checks come before the removal, because gateways and device groups hold only the
    // rate_id. Deleting a bound profile would leave them with an id that rateOf refuses.
    if (rate.is_default) refuse('error_args', 'the default profile stays')
    if (gatewaysWith(project, rate.id).length) refuse('error_rate_bound_gateway')
    if (groupsOf(project, rate.id).length) refuse('error_rate_bound_device_group')
    const rates = ratesOf(project)
    // The array is the project's stored list, so it is changed in place. The index can't be -1,
    // since rateOf found the profile in this list.
    rates.splice(rates.indexOf(rate), 1)
  }),
)

// Only checks that the profile exists. The void keeps the profile itself out of the answer.
answer<typeof SendToDeviceRate>()(
  'sendToDeviceRate',
  { rate_id: text, use_fixed_unitvalue: bit },
  needs(46, ({ fields, project }) => void rateOf(project, fields.rate_id)),
)
