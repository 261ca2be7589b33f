// The groups that a project sorts the devices of each type into. All devices of a group charge alike.
import { answer } from '../answer'
import { isEmpty } from '../data'
import { text, whole, word } from '../fields'
import { perProject } from '../seed'
import { page } from '../wire'
import { ratesOf } from './rates'

const names: [device_type: number, ...groups: string[]][] = [
  [0, '淋浴标准', '教职工淋浴', '留学生公寓淋浴（夜间十一点至次日六点停供热水）'],
  [2, '开水标准', '图书馆开水'],
  [3, '洗衣标准', '大容量洗衣', '洗衣体验价'],
  [4, '管线机标准'],
  [5, '吹风标准', '吹风免费时段'],
  [8, '洗鞋标准'],
  [9, '烘干标准', '烘干体验价'],
]

export const deviceGroupsOf = perProject('device groups', (dice, project) => {
  let id = 1001
  if (isEmpty(project)) return []
  return names.flatMap(([device_type, ...groups]) =>
    groups.map(name => ({
      id: id++,
      name,
      description: '',
      device_type,
      device_model: 'DEFAULT',
      rate_id: ratesOf(project)[dice(4)].id,
      enable_ble_rate: 0,
    })),
  )
})

answer(
  'listdevicegroup',
  { name: text, device_type: whole, device_net_type: word('0'), page_index: whole, page_size: whole },
  ({ fields, project }) => {
    const { name, device_type } = fields
    const rows = deviceGroupsOf(project)
      .filter(group => device_type === -1 || group.device_type === device_type)
      .filter(group => group.name.includes(name))
    return page(rows, fields)
  },
)
