// The devices of a project, and what the platform does with them.
import { answer, needs } from '../answer'
import { isEmpty } from '../data'
import { bit, optional, text, whole } from '../fields'
import { perProject } from '../seed'
import { refuse } from '../wire'
import { buildingsOf } from './buildings'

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

answer(
  'joinproject',
  { device_id: whole, app_id: text, force: bit },
  needs(23, ({ fields, projects }) => {
    if (!projects.some(({ projectappid }) => projectappid === fields.app_id)) refuse('项目不存在')
  }),
)

answer(
  'rebootdevice',
  { device_id: whole, force: bit, reconnect: optional(bit) },
  needs(23, () => {}),
)
