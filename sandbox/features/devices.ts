// The devices of a project, and what the platform does with them.
import type { RebootDevice } from '../../src/api/platform'
import type { AddDevice, GetDeviceInfoFromPm, JoinProject, SetQrCode } from '../../src/api/device'
import { answer, needs, type Reply } from '../answer'
import { isEmpty, isQuiet, type Project } from '../data'
import { base64, bit, matching, optional, record, text, whole, word } from '../fields'
import { change, daysAgo, type Dice, perProject, range, some } from '../seed'
import { refuse } from '../wire'
import { buildingsOf, nowhere, type Place } from './buildings'
import { deviceGroupsOf } from './device-groups'

/** What residents do with a type is told in `past.ts` and `orders.ts`, and its groups in `device-groups.ts`. */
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
  /** 0: works, 3: offline, 6: in maintenance. */
  status: number
  /** 1: free, 2: in use. */
  consume_status: number
  /** 1: somebody has reported it. */
  repair_status: number
  /** 1: it gives a warning itself. */
  alert_status: number
  place?: Place
  /** When it was added. The others have been there all along. */
  createat?: string
  /** Per litre, of the ports that were calibrated since. */
  pulses?: Record<number, number>
  /** What was last saved for it; otherwise it follows from its number. */
  set?: Settings
}

interface Settings {
  group_id: number
  port_count: number
  consume_mode: number
  primary_consume_net_type: number
  description: string
  control_device_id?: string
}

const fine = { status: 0, consume_status: 1, repair_status: 0, alert_status: 0 }

function stateOf(dice: Dice, project: Project) {
  const broken = isQuiet(project) ? 0 : dice(100)
  return { ...fine, status: broken > 96 ? 3 : broken > 95 ? 6 : 0, consume_status: dice(6) ? 1 : 2 }
}

/**
 * Every room but the last of a floor has its shower and hair dryer, every floor its washers; some were never given a
 * place. What heats the water stands in no room.
 */
export const devicesOf = perProject('devices', (dice, project): Device[] => {
  if (isEmpty(project)) return []
  let device_id = 10_000_000 + dice(9000) * 1000
  const inRooms = buildingsOf(project).flatMap(building =>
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
            ...stateOf(dice, project),
            place: dice(60) ? { building, floor, room } : undefined,
          })),
      ),
    ),
  )
  inRooms[0].device_name = '一号楼值班室旁公共淋浴间（原管理员宿舍，冬季限时开放）淋浴设备'
  const heating = range(1, 3).map(unit => ({
    ...fine,
    device_id: device_id++,
    device_name: `${unit}号热水机组`,
    device_type: 81,
  }))
  if (!isQuiet(project)) {
    heating[0].alert_status = 1
    heating[2].status = 3
    for (const device of some(dice, 4, inRooms.filter(isLaundry))) device.alert_status = 1
    for (const device of some(dice, 7, inRooms)) device.repair_status = 1
  }
  return [...inRooms, ...heating]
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

/** A device of the project, or a refusal. */
export const deviceOf = (project: Project, id: number) =>
  devicesOf(project).find(({ device_id }) => device_id === id) ?? refuse('设备不存在')

/** One row for each type that there is. */
export function byType<T extends { device_type: number }, Row>(
  all: T[],
  row: (device_type: number, alike: T[]) => Row,
) {
  const types = [...new Set(all.map(({ device_type }) => device_type))]
  return types.map(type =>
    row(
      type,
      all.filter(({ device_type }) => device_type === type),
    ),
  )
}

/** By the last digit of a device's number. */
const networks = [6, 1, 2, 1, 4, 5, 64, 7, 80, 48]

/** The platform knows every device that was made: their numbers have eight or nine digits. */
export const networkOf = (device_id: number) =>
  /^\d{8,9}$/.test(String(device_id)) ? networks[device_id % 10] : refuse('设备不存在')

/** The gateway that a device sends over, where it needs one: devices with neighbouring numbers share it. */
export const gatewayOf = (device_id: number) =>
  [1, 5].includes(networkOf(device_id)) ? Math.floor(device_id / 25) : undefined

/** Those on the fourth generation of the mobile network have a card that can be booked anew. */
export const hasEsim = (device_id: number) => [6, 64].includes(networkOf(device_id))

answer<typeof GetDeviceInfoFromPm>()(
  'getDeviceInfoFromPm',
  { device_id: whole },
  ({ fields: { device_id } }) => ({
    device_id,
    net_type: networkOf(device_id),
    imei: hasEsim(device_id) ? `861234${String(device_id).padStart(9, '0')}` : '',
  }),
)

const saved = record({
  device_id: whole,
  device_name: optional(text),
  group_id: whole,
  device_type: whole,
  port_count: whole,
  consume_mode: whole,
  net_type: optional(whole),
  imei: optional(text),
  primary_consume_net_type: whole,
  building_id: text,
  floor_id: text,
  room_id: text,
  description: text,
  mult_port_mode: bit,
  control_device_id: optional(matching(/^\d+(,\d+)*$/)),
})
type Saved = NonNullable<ReturnType<typeof saved>>

/** What a device is after it was saved. */
function settled(project: Project, dev: Saved, before?: Device): Device {
  const { device_id, device_name = String(device_id), device_type, group_id } = dev
  const groups = deviceGroupsOf(project).filter(group => group.device_type === device_type)
  if (group_id !== 1000 && !groups.some(({ id }) => id === group_id))
    refuse('error_args', 'group_id is no group of this type')
  const building = buildingsOf(project).find(({ id }) => id === dev.building_id)
  const floor = building?.floors.find(({ id }) => id === dev.floor_id)
  const room = floor?.rooms.find(({ id }) => id === dev.room_id)
  const place = building && floor && room && { building, floor, room }
  // Only a device that has none may stay without.
  if (!place && (!before || before.place || dev.building_id !== nowhere))
    refuse('error_args', 'there is no such place')
  const { port_count, consume_mode, primary_consume_net_type, description, control_device_id } = dev
  const set = { group_id, port_count, consume_mode, primary_consume_net_type, description, control_device_id }
  const former = before ?? { ...fine, createat: daysAgo(0) }
  return { ...former, device_id, device_name, device_type, place, set }
}

const add: Reply<{ dev: typeof saved }> = ({ fields: { dev }, project }) => {
  if (devicesOf(project).some(({ device_id }) => device_id === dev.device_id)) refuse('设备编号已存在')
  if (dev.net_type !== networkOf(dev.device_id)) refuse('error_args', 'net_type is not that of the device')
  if (dev.imei === undefined) refuse('error_args', 'imei is missing')
  devicesOf(project).push(settled(project, dev))
}

const edit: Reply<{ dev: typeof saved }> = ({ fields: { dev }, project }) => {
  const device = deviceOf(project, dev.device_id)
  change(device, settled(project, dev, device))
}

answer<typeof AddDevice>()('adddevice', { tag: word('0', '1'), dev: saved }, call =>
  call.fields.tag === '0' ? needs(21, needs(22, add))(call) : needs(23, edit)(call),
)

// Whoever may add a device also brings it into the project: by force from wherever it was, and without a place.
answer<typeof JoinProject>()(
  'joinproject',
  { device_id: whole, app_id: text, force: bit },
  ({ fields, projects }) => {
    const { device_id, app_id, force } = fields
    const project = projects.find(({ projectappid }) => projectappid === app_id) ?? refuse('项目不存在')
    networkOf(device_id)
    const is = (device: Device) => device.device_id === device_id
    if (!force || devicesOf(project).some(is)) return
    const former = projects.map(devicesOf).find(devices => devices.some(is))
    const [device] = former?.splice(former.findIndex(is), 1) ?? []
    const unknown = { ...fine, device_id, device_name: String(device_id), device_type: 0 }
    devicesOf(project).push({
      ...(device ?? unknown),
      place: undefined,
      set: undefined,
      createat: daysAgo(0),
    })
  },
)

answer<typeof SetQrCode>()(
  'setqrcode',
  { device_id: whole, text: base64 },
  ({ fields }) => void networkOf(fields.device_id),
)

answer<typeof RebootDevice>()(
  'rebootdevice',
  { device_id: whole, force: bit, reconnect: optional(bit) },
  needs(23, () => {}),
)
