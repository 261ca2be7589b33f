// Device groups. The devices of a group have the same prices and, except in the default group, the same type.
import type { GetDeviceModel, GetListDeviceGroup } from '../../src/api/device-group'
import { answer } from '../answer'
import { isEmpty } from '../data'
import { integer, oneOf, text } from '../fields'
import { paginate } from '../protocol'
import { perProject } from '../seed'
import { ratesOf } from './rates'

/** The models of each device type. Vending machines have none. */
export const models = [
  { device_type: 0, name: '水控机', value: 'DEFAULT' },
  { device_type: 0, name: '双模水控机', value: 'WCS6' },
  { device_type: 2, name: '开水机', value: 'DEFAULT' },
  { device_type: 3, name: '通用洗衣机', value: 'DEFAULT' },
  { device_type: 3, name: '9公斤滚筒洗衣机', value: 'HAIER-SXG90-B636UB' },
  { device_type: 3, name: '8公斤波轮洗衣机', value: 'HAIER-SXB80-51UB' },
  { device_type: 3, name: '6.5公斤双缸洗衣机', value: 'KR-SP6-5' },
  { device_type: 4, name: '管线机', value: 'DEFAULT' },
  { device_type: 5, name: '吹风机', value: 'DEFAULT' },
  { device_type: 8, name: '洗鞋机', value: 'DEFAULT' },
  { device_type: 9, name: '烘干机', value: 'DEFAULT' },
]

export const modelOf = (type: number, code: string) =>
  models.find(({ device_type, value }) => device_type === type && value === code)

/** The initial groups. The first one is the default group, which can't be deleted. */
const initialGroups = [
  { device_type: 1, name: '默认分组', device_model: '' },
  { device_type: 0, name: '淋浴标准' },
  { device_type: 0, name: '教职工淋浴', device_model: 'WCS6' },
  { device_type: 0, name: '留学生公寓淋浴（夜间十一点至次日六点停供热水）' },
  { device_type: 2, name: '开水标准' },
  { device_type: 2, name: '图书馆开水' },
  { device_type: 3, name: '洗衣标准' },
  { device_type: 3, name: '大容量洗衣', device_model: 'HAIER-SXG90-B636UB' },
  {
    device_type: 3,
    name: '洗衣体验价',
    device_model: 'HAIER-SXB80-51UB',
    description: '开学季活动用，九月三十日后改回标准价；新设备不要放进来',
  },
  { device_type: 4, name: '管线机标准' },
  { device_type: 5, name: '吹风标准' },
  { device_type: 5, name: '吹风免费时段' },
  { device_type: 8, name: '洗鞋标准' },
  { device_type: 9, name: '烘干标准' },
  { device_type: 9, name: '烘干体验价' },
].map((group, at) => ({ device_model: 'DEFAULT', description: '', ...group, id: 1000 + at }))

/** Returns the initial group of a device: one of those for its type, selected by a number from 0 to below 1. */
export function initialGroup(type: number, share: number) {
  const typeGroups = initialGroups.filter(({ device_type }) => device_type === type)
  return typeGroups[Math.floor(share * typeGroups.length)]?.id ?? 1000
}

export const deviceGroupsOf = perProject('device groups', (dice, project) =>
  isEmpty(project)
    ? []
    : initialGroups.map(group => ({
        ...group,
        // The default group contains the vending machines, for which nobody has set any prices.
        rate_id: group.id === 1000 ? '' : ratesOf(project)[dice(4)].id,
        enable_ble_rate: 0,
      })),
)

answer<typeof GetDeviceModel>()('getDeviceModel', {}, () => models)

answer<typeof GetListDeviceGroup>()(
  'listdevicegroup',
  { name: text, device_type: integer, device_net_type: oneOf('0'), page_index: integer, page_size: integer },
  ({ fields, project }) => {
    const { name, device_type } = fields
    const rows = deviceGroupsOf(project)
      .filter(group => device_type === -1 || group.device_type === device_type)
      .filter(group => group.name.includes(name))
      .map(group => ({
        ...group,
        device_model_name: modelOf(group.device_type, group.device_model)?.name ?? '',
      }))
    return paginate(rows, fields)
  },
)
