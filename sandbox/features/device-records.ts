// The records of devices with all their fields, and the list of devices.
import type { GetDeviceDetailById, GetDeviceList } from '../../src/api/device'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { integer, oneOf, optional, text } from '../fields'
import { paginate, refuse } from '../protocol'
import { addSeconds, daysAgo, noise } from '../seed'
import { placeFields } from './buildings'
import { deviceGroupsOf, initialGroup } from './device-groups'
import { deviceOf, devicesAt, gatewayOf, networkOf, type Device } from './devices'

/** The device types for each `consume_type`. */
export const typesByUse: Record<string, number[]> = {
  0: [2, 4],
  1: [0],
  2: [3],
  5: [5],
  6: [8],
  7: [9],
  8: [1],
}

/**
 * When the sandbox was started. The devices' creation dates are relative to this. If they were relative to the current
 * time, they would change with each request.
 */
const startedAt = daysAgo(0)

const hasPorts = (type: number) => [2, 4, 5].includes(type)

/**
 * Builds the full record of a device from three sources: its current state, its saved settings,
 * and values derived from its number. `noise` gets the same arguments on each request, so derived
 * values such as the group stay the same. Each field has its own number for `random`; sharing one
 * would tie two fields together.
 */
export function rowOf(project: Project, device: Device) {
  const { device_id, device_name, device_type, place, status } = device
  const random = (at: number) => noise(device_id, at)
  const port_count = hasPorts(device_type) && random(11) > 0.7 ? 2 : 1
  const defaults = {
    group_id: initialGroup(device_type, random(10)),
    port_count,
    consume_mode: port_count,
    primary_consume_net_type: 0,
    description: random(12) > 0.9 ? '门锁松动，已报厂家，等待配件' : '',
    control_device_id: undefined,
  }
  // Saved settings win over the derived ones, also if a saved key holds undefined. The group must
  // be looked up after this step, or a device that was moved would show its initial group.
  const settings = { ...defaults, ...device.savedSettings }
  const group = deviceGroupsOf(project).find(({ id }) => id === settings.group_id)
  // A value saved by `updateUnitValue` comes first. Otherwise ports in use on types 0, 2 and 4 get
  // 330 to 530 pulses, or 0 if the first random number is 0.2 or less. A second random number of
  // 0.5 gives 330 + 100 = 430.
  const pulses = (port: number) =>
    device.pulses?.[port] ??
    ([0, 2, 4].includes(device_type) && port <= settings.port_count && random(20 + port) > 0.2
      ? 330 + Math.round(200 * random(30 + port))
      : 0)
  const units = [1, 2, 3, 4].map(pulses)
  // `units` starts at port 1, so `units[0]` is `unit_value_1`. `unit_value` joins only the ports
  // in use: two ports with 430 and 0 give "430,0". An offline device was last updated 2 to 21 days
  // ago. For the creation date, a random number of 0.5 gives 40 + 450 = 490 days before the start.
  // The fourth power keeps most complaint counts low: 0.5 adds 0, and 0.9 adds 3.
  return {
    device_id,
    device_name,
    device_type,
    device_mode: device_type === 2 ? (random(13) > 0.5 ? 43 : 40) : 0,
    ...settings,
    mult_port_mode: settings.port_count > 1 ? 1 : 0,
    group_name: group?.name ?? '默认分组',
    group_device_model: group?.device_model ?? '',
    net_type: networkOf(device_id),
    ...bluetoothOf(device_id),
    gateway_addr: String(gatewayOf(device_id) ?? ''),
    status,
    consume_status: device.consume_status,
    alert_status: device.alert_status,
    repair_status: device.repair_status,
    is_consume_sign: random(14) > 0.8 ? 1 : 0,
    alipay_entry_status: random(15) > 0.8 ? 1 : 0,
    ...placeFields(place),
    src_device_ids: settings.control_device_id ?? '',
    pulse: [0, 2, 4].includes(device_type) ? units[0] : undefined,
    unit_value: units.slice(0, settings.port_count).join(','),
    unit_value_1: units[0],
    unit_value_2: units[1],
    unit_value_3: units[2],
    unit_value_4: units[3],
    last_update_time: status === 3 ? daysAgo(2 + Math.floor(20 * random(16))) : daysAgo(0),
    createat: device.createat ?? addSeconds(startedAt, -86_400 * (40 + 900 * random(17))),
    repair_complaints_count: device.repair_status + Math.floor(6 * random(18) ** 4),
  }
}

/** The Bluetooth address of a device, and its name: the manufacturer's prefix and the device's number. */
function bluetoothOf(device_id: number) {
  if (![4, 32, 48, 64, 80].includes(networkOf(device_id))) return { ble_mac: '', ble_name: '' }
  // Padding to 12 digits gives six pairs: 10023456 becomes 00:00:10:02:34:56.
  const bytes = String(device_id).padStart(12, '0').match(/../g)!
  return { ble_mac: bytes.join(':'), ble_name: `QV-${device_id}` }
}

type Filters = Parameters<typeof devicesAt>[1] & { consume_type?: number; device_type?: number }

/** Finds the devices at a place. They can be filtered by their type, and by their use (`consume_type`). */
export const devicesLike = (project: Project, { consume_type = -1, device_type = -1, ...place }: Filters) =>
  devicesAt(project, place).filter(
    device =>
      (device_type === -1 || device.device_type === device_type) &&
      (consume_type === -1 || typesByUse[consume_type]?.includes(device.device_type)),
  )

/**
 * Spread into the fields of both the device list and the device statistics, so they accept the
 * same filters. `devicesLike` treats a missing type or use as -1, which matches all devices.
 */
export const kindFilter = {
  building_id: text,
  floor_id: text,
  room_id: text,
  consume_type: optional(integer),
  device_type: optional(integer),
}

answer<typeof GetDeviceList>()(
  'getdevicelist',
  {
    ...kindFilter,
    group_id: oneOf('-1'),
    net_type: integer,
    device_addr: optional(text),
    maintain_status: optional(oneOf('1', '3')),
    status: optional(integer),
    consume_status: optional(integer),
    repair_status: optional(integer),
    alert_status: optional(integer),
    // Loads all devices at once, for testing them.
    type: optional(oneOf('test')),
    page_index: optional(integer),
    page_size: optional(integer),
  },
  needs(20, ({ fields, project }) => {
    const { device_addr, net_type, maintain_status, status = -1 } = fields
    const { consume_status, repair_status, alert_status } = fields
    const states = { consume_status, repair_status, alert_status }
    // Compares with undefined because 0 is a valid state to filter by. The keys of `states` must
    // be field names of `Device`, since they are used below to read the device.
    const filters = Object.entries(states).filter(([, value]) => value !== undefined)
    // `status` counts as one more filter unless it is -1. `status` 3 together with `alert_status`
    // 1 makes two and is refused.
    if (filters.length + Number(status !== -1) > 1) refuse('error_args', 'there is more than one state')
    // `device_addr` must be the whole device number, and a `net_type` of 0 means all networks.
    // `maintain_status` 1 keeps the devices with `status` 6, and 3 keeps the others. Filtering by
    // `consume_status` also requires `status` 0, so the devices listed as running are those that
    // `countsOf` counts.
    const devices = devicesLike(project, fields)
      .filter(device => !device_addr || String(device.device_id) === device_addr)
      .filter(device => !net_type || networkOf(device.device_id) === net_type)
      .filter(device => !maintain_status || (device.status === 6) === (maintain_status === '1'))
      .filter(device => status === -1 || device.status === status)
      .filter(device => filters.every(([name, value]) => device[name as keyof Device] === value))
      .filter(device => consume_status === undefined || device.status === 0)
    const { type, page_index = -1, page_size = -1 } = fields
    // Exactly one of the two must be given: a request with neither is refused, just like one with
    // both. A `page_index` of -1 counts as missing.
    if (!type === (page_index === -1)) refuse('error_args', 'type and pages exclude each other')
    const { rows, total_count: count } = paginate(devices, { page_index, page_size }, device =>
      rowOf(project, device),
    )
    return { rows, count }
  }),
)

// Uses `rowOf` like the list does, so a device has the same fields and derived values in both.
answer<typeof GetDeviceDetailById>()(
  'getdevicebyid',
  { id: integer },
  needs(20, ({ fields, project }) => rowOf(project, deviceOf(project, fields.id))),
)
