// The devices of a project, and what the platform does with them.
import { answer, needs, type Reply } from '../answer'
import { isEmpty } from '../data'
import { bit, optional, record, text, whole, word } from '../fields'
import { perProject } from '../seed'
import { refuse } from '../wire'
import { buildingsOf } from './buildings'
import { deviceGroupsOf } from './device-groups'

const kinds = [
  { device_type: 0, name: '淋浴', perRoom: 1 },
  { device_type: 5, name: '吹风', perRoom: 1 },
  { device_type: 2, name: '开水', perFloor: 1 },
  { device_type: 3, name: '洗衣', perFloor: 3 },
  { device_type: 9, name: '烘干', perFloor: 1 },
]

/** Every room has its shower and hair dryer, every floor its washers; some were never given a place. */
export const devicesOf = perProject('devices', (dice, project) => {
  let device_id = 10_000_000 + dice(9000) * 1000
  const devices = buildingsOf(project).flatMap(building =>
    building.floors.flatMap(floor =>
      floor.rooms.flatMap((room, at) =>
        kinds
          .filter(({ perRoom, perFloor = 0 }) => perRoom || at < perFloor)
          .map(({ device_type, name }) => ({
            device_id: device_id++,
            device_name: `${name}${room.name}`,
            device_type,
            place: dice(60) ? { building, floor, room } : undefined,
          })),
      ),
    ),
  )
  if (!isEmpty(project))
    devices[0].device_name = '一号楼值班室旁公共淋浴间（原管理员宿舍，冬季限时开放）淋浴设备'
  return devices
})

/** By the last digit of a device's number. */
const networks = [6, 1, 2, 1, 4, 5, 64, 7, 80, 48]

/** The platform knows every device that was made: their numbers have eight or nine digits. */
const networkOf = (device_id: number) =>
  /^\d{8,9}$/.test(String(device_id)) ? networks[device_id % 10] : refuse('设备不存在')

answer('getDeviceInfoFromPm', { device_id: whole }, ({ fields: { device_id } }) => ({
  device_id,
  net_type: networkOf(device_id),
  imei: '',
}))

const newDevice = record({
  device_id: whole,
  device_name: optional(text),
  group_id: whole,
  device_type: whole,
  port_count: whole,
  consume_mode: whole,
  net_type: whole,
  primary_consume_net_type: whole,
  building_id: text,
  floor_id: text,
  room_id: text,
  description: text,
  imei: text,
  mult_port_mode: bit,
  control_device_id: optional(whole),
})

const save: Reply<{ dev: typeof newDevice }> = ({ fields: { dev }, project }) => {
  const { device_id, device_name = String(device_id), device_type, group_id } = dev
  const devices = devicesOf(project)
  if (devices.some(device => device.device_id === device_id)) refuse('设备编号已存在')
  if (dev.net_type !== networkOf(device_id)) refuse('error_args', 'net_type is not that of the device')
  const groups = deviceGroupsOf(project).filter(group => group.device_type === device_type)
  if (group_id !== 1000 && !groups.some(({ id }) => id === group_id))
    refuse('error_args', 'group_id is no group of this type')
  const building = buildingsOf(project).find(({ id }) => id === dev.building_id)
  const floor = building?.floors.find(({ id }) => id === dev.floor_id)
  const room = floor?.rooms.find(({ id }) => id === dev.room_id)
  if (!building || !floor || !room) return refuse('error_args', 'there is no such place')
  devices.push({ device_id, device_name, device_type, place: { building, floor, room } })
}
answer('adddevice', { tag: word('0'), dev: newDevice }, needs(21, needs(22, save)))

// Whoever may add a device also brings it into the project.
answer('joinproject', { device_id: whole, app_id: text, force: bit }, ({ fields, projects }) => {
  if (!projects.some(({ projectappid }) => projectappid === fields.app_id)) refuse('项目不存在')
})

answer(
  'rebootdevice',
  { device_id: whole, force: bit, reconnect: optional(bit) },
  needs(23, () => {}),
)
