// The devices of a project, and the endpoints for adding, editing, moving and restarting them.
import type { RebootDevice } from '../../src/api/platform'
import type { AddDevice, GetDeviceInfoFromPm, JoinProject, SetQrCode } from '../../src/api/device'
import { answer, needs, type Reply } from '../answer'
import { isEmpty, isQuiet, type Project } from '../data'
import { base64, bit, integer, matching, oneOf, optional, record, text } from '../fields'
import { update, daysAgo, type Dice, perProject, range, sample } from '../seed'
import { refuse } from '../protocol'
import { buildingsOf, nowhere, type Place } from './buildings'
import { deviceGroupsOf } from './device-groups'
import { isInUse } from './past-entries'

/**
 * The device types, and how many devices of each there are per room, floor or building. For a new type, also extend
 * `past-entries.ts`, `orders.ts` and `device-groups.ts`.
 */
const kinds = [
  { device_type: 0, name: '淋浴', perRoom: 1 },
  { device_type: 5, name: '吹风', perRoom: 1 },
  { device_type: 2, name: '开水', perFloor: 1 },
  { device_type: 3, name: '洗衣', perFloor: 3 },
  { device_type: 9, name: '烘干', perFloor: 1 },
  { device_type: 8, name: '洗鞋', perBuilding: 1 },
  { device_type: 4, name: '管线', perBuilding: 1 },
  { device_type: 1, name: '零售', perBuilding: 1 },
]

export interface Device {
  device_id: number
  device_name: string
  device_type: number
  /** 0: working, 3: offline, 6: in maintenance. */
  status: number
  /** 1: free, 2: in use. */
  consume_status: number
  /** 1: a fault was reported. */
  repair_status: number
  /** 1: the device itself reports a warning. */
  alert_status: number
  place?: Place
  /** When the device was added. Missing for the initial devices. */
  createat?: string
  /** Pulses per litre, for each port that was calibrated. */
  pulses?: Record<number, number>
  /** The settings that were last saved. Until then, they are derived from the device's number. */
  savedSettings?: Settings
}

interface Settings {
  group_id: number
  port_count: number
  consume_mode: number
  primary_consume_net_type: number
  description: string
  control_device_id?: string
}

const normalState = { status: 0, consume_status: 1, repair_status: 0, alert_status: 0 }

function statusOf(dice: Dice, project: Project) {
  const random = isQuiet(project) ? 0 : dice(100)
  // Skips a random number, so that the sample data after this stays as it is. Some tests rely on it.
  dice(6)
  return random > 96 ? 3 : random > 95 ? 6 : 0
}

/**
 * Each room except for the last one of a floor has a shower and a hair dryer. The other devices serve a floor or a
 * building. Some devices were never assigned to a place, and heating plants don't have one.
 */
export const devicesOf = perProject('devices', (dice, project): Device[] => {
  if (isEmpty(project)) return []
  let device_id = 10_000_000 + dice(9000) * 1000
  const buildingDevices = buildingsOf(project).flatMap(building =>
    building.floors.flatMap((floor, level) =>
      floor.rooms.flatMap((room, at) =>
        kinds
          .filter(
            ({ perRoom, perFloor = 0, perBuilding = 0 }) =>
              (perRoom && at < floor.rooms.length - 1) || at < perFloor || (!level && at < perBuilding),
          )
          .map(({ device_type, name }) => ({
            device_id: device_id++,
            device_name: `${name}${room.name}`,
            device_type,
            ...normalState,
            status: statusOf(dice, project),
            place: dice(60) ? { building, floor, room } : undefined,
          })),
      ),
    ),
  )
  buildingDevices[0].device_name = '一号楼值班室旁公共淋浴间（原管理员宿舍，冬季限时开放）淋浴设备'
  for (const device of buildingDevices) if (!project.isIdle && isInUse(device)) device.consume_status = 2
  const heatingPlants = range(1, 3).map(unit => ({
    ...normalState,
    device_id: device_id++,
    device_name: `${unit}号热水机组`,
    device_type: 81,
  }))
  if (!isQuiet(project)) {
    heatingPlants[0].alert_status = 1
    heatingPlants[2].status = 3
    for (const device of sample(dice, 4, buildingDevices.filter(isLaundry))) device.alert_status = 1
    for (const device of sample(dice, 7, buildingDevices)) device.repair_status = 1
  }
  return [...buildingDevices, ...heatingPlants]
})

export const isLaundry = ({ device_type }: Device) => [3, 8, 9].includes(device_type)

export const devicesAt = (
  project: Project,
  ids: { building_id?: string; floor_id?: string; room_id?: string },
) =>
  devicesOf(project).filter(
    ({ place }) =>
      (!ids.building_id || (place?.building.id ?? nowhere) === ids.building_id) &&
      (!ids.floor_id || place?.floor.id === ids.floor_id) &&
      (!ids.room_id || place?.room.id === ids.room_id),
  )

/** Returns a device of the project. Rejects the request if there is none. */
export const deviceOf = (project: Project, id: number) =>
  devicesOf(project).find(({ device_id }) => device_id === id) ?? refuse('设备不存在')

/** Returns one row for each device type that occurs. */
export function byType<T extends { device_type: number }, Row>(
  all: T[],
  row: (device_type: number, sameType: T[]) => Row,
) {
  const types = [...new Set(all.map(({ device_type }) => device_type))]
  return types.map(type =>
    row(
      type,
      all.filter(({ device_type }) => device_type === type),
    ),
  )
}

/** The networks of devices, by the last digit of their number. */
const networks = [6, 1, 2, 1, 4, 5, 64, 7, 80, 48]

/**
 * Returns the network of a device, whatever project it is in. For the platform, all numbers with 8 or 9 digits are
 * devices.
 */
export const networkOf = (device_id: number) =>
  /^\d{8,9}$/.test(String(device_id)) ? networks[device_id % 10] : refuse('设备不存在')

/**
 * The gateway that connects a device, or undefined if it doesn't need one. Devices with similar numbers share a
 * gateway.
 */
export const gatewayOf = (device_id: number) =>
  [1, 5].includes(networkOf(device_id)) ? Math.floor(device_id / 25) : undefined

/** Devices on the 4G network have an eSIM, whose data package can be changed. */
export const hasEsim = (device_id: number) => [6, 64].includes(networkOf(device_id))

answer<typeof GetDeviceInfoFromPm>()(
  'getDeviceInfoFromPm',
  { device_id: integer },
  ({ fields: { device_id } }) => ({
    device_id,
    net_type: networkOf(device_id),
    imei: hasEsim(device_id) ? `861234${String(device_id).padStart(9, '0')}` : '',
  }),
)

const deviceForm = record({
  device_id: integer,
  device_name: optional(text),
  group_id: integer,
  device_type: integer,
  port_count: integer,
  consume_mode: integer,
  net_type: optional(integer),
  imei: optional(text),
  primary_consume_net_type: integer,
  building_id: text,
  floor_id: text,
  room_id: text,
  description: text,
  mult_port_mode: bit,
  control_device_id: optional(matching(/^\d+(,\d+)*$/)),
})
type DeviceForm = NonNullable<ReturnType<typeof deviceForm>>

/** Returns the device with the fields that were saved. */
function toDevice(project: Project, dev: DeviceForm, previousDevice?: Device): Device {
  const { device_id, device_name = String(device_id), device_type, group_id } = dev
  const groups = deviceGroupsOf(project).filter(group => group.device_type === device_type)
  if (group_id !== 1000 && !groups.some(({ id }) => id === group_id))
    refuse('error_args', 'group_id is no group of this type')
  const building = buildingsOf(project).find(({ id }) => id === dev.building_id)
  const floor = building?.floors.find(({ id }) => id === dev.floor_id)
  const room = floor?.rooms.find(({ id }) => id === dev.room_id)
  const place = building && floor && room && { building, floor, room }
  // Only a device that had no place before can be saved without one.
  if (!place && (!previousDevice || previousDevice.place || dev.building_id !== nowhere))
    refuse('error_args', 'there is no such place')
  const { port_count, consume_mode, primary_consume_net_type, description, control_device_id } = dev
  const savedSettings = {
    group_id,
    port_count,
    consume_mode,
    primary_consume_net_type,
    description,
    control_device_id,
  }
  const storedFields = previousDevice ?? { ...normalState, createat: daysAgo(0) }
  return { ...storedFields, device_id, device_name, device_type, place, savedSettings }
}

const add: Reply<{ dev: typeof deviceForm }> = ({ fields: { dev }, project }) => {
  if (devicesOf(project).some(({ device_id }) => device_id === dev.device_id)) refuse('设备编号已存在')
  if (dev.net_type !== networkOf(dev.device_id)) refuse('error_args', 'net_type is not that of the device')
  if (dev.imei === undefined) refuse('error_args', 'imei is missing')
  devicesOf(project).push(toDevice(project, dev))
}

const edit: Reply<{ dev: typeof deviceForm }> = ({ fields: { dev }, project }) => {
  const device = deviceOf(project, dev.device_id)
  update(device, toDevice(project, dev, device))
}

answer<typeof AddDevice>()('adddevice', { tag: oneOf('0', '1'), dev: deviceForm }, call =>
  call.fields.tag === '0' ? needs(21, needs(22, add))(call) : needs(23, edit)(call),
)

// Assigns a device to a project. This needs no permission, because it is also a part of adding a device. With `force`,
// the device is taken out of its previous project, and has no place any more. Otherwise, only its number is checked.
answer<typeof JoinProject>()(
  'joinproject',
  { device_id: integer, app_id: text, force: bit },
  ({ fields, projects }) => {
    const { device_id, app_id, force } = fields
    const project = projects.find(({ projectappid }) => projectappid === app_id) ?? refuse('项目不存在')
    networkOf(device_id)
    const isSameDevice = (device: Device) => device.device_id === device_id
    if (!force || devicesOf(project).some(isSameDevice)) return
    const previousDevices = projects.map(devicesOf).find(devices => devices.some(isSameDevice))
    const [device] = previousDevices?.splice(previousDevices.findIndex(isSameDevice), 1) ?? []
    const newDevice = { ...normalState, device_id, device_name: String(device_id), device_type: 0 }
    devicesOf(project).push({
      ...(device ?? newDevice),
      place: undefined,
      savedSettings: undefined,
      createat: daysAgo(0),
    })
  },
)

answer<typeof SetQrCode>()(
  'setqrcode',
  { device_id: integer, text: base64 },
  ({ fields }) => void networkOf(fields.device_id),
)

answer<typeof RebootDevice>()(
  'rebootdevice',
  { device_id: integer, force: bit, reconnect: optional(bit) },
  needs(23, () => {}),
)
