// The filters for the list of work orders.
import type { Filter } from '@/components/filters'
import { isPhone, isPlainText } from '@/utils/checks'
import { DEVTYPE_DATA_ALL } from '@/utils/devices'
import { today } from '@/utils/periods'

/** The initial query, with all fields that can be filtered. Empty texts, and -1 for the device type, mean no limit. */
export const defaultQuery = {
  status: 'untreat',
  type: 0,
  device_addr: '',
  device_type: -1,
  start: '',
  end: '',
  building_id: '',
  floor_id: '',
  room_id: '',
  damage_status: '',
  phone: '',
  processpersonid: '',
}
type Query = typeof defaultQuery

export const states = [
  { name: '待处理', value: 'untreat', color: 'var(--blue)' },
  { name: '处理中', value: 'handling', color: 'var(--teal)' },
  { name: '已完成', value: 'treat', color: 'var(--text-light)' },
  { name: '已评价', value: 'evaluated', color: 'var(--red)' },
  { name: '已关闭', value: 'close', color: '#9a6700' },
  { name: '已取消', value: 'canceled', color: '#dc2c69' },
]

/** If the page is about a certain device or device type, that can't be changed here. So it also stays after "重置". */
export function filtersOf({ device_addr, device_type }: Query): Filter<Query>[] {
  const ofAllTypes = !device_addr && device_type === -1
  const filters: (Filter<Query> | false)[] = [
    { title: '开始时间', kind: 'time', field: 'start', defaultTime: () => today().start, optional: true },
    { title: '结束时间', kind: 'time', field: 'end', defaultTime: () => today().end, optional: true },
    ofAllTypes && { title: '设备类型', kind: 'select', field: 'device_type', options: DEVTYPE_DATA_ALL },
    !device_addr && { title: '楼栋地址', kind: 'building', field: ['building_id', 'floor_id', 'room_id'] },
    { title: '损坏症状', kind: 'text', field: 'damage_status' },
    { title: '手机号', kind: 'text', field: 'phone', inputmode: 'tel' },
    ofAllTypes && { title: '处理人', kind: 'operator', field: 'processpersonid' },
  ]
  return filters.filter(filter => !!filter)
}

export function checkFilters({ phone, damage_status }: Query) {
  if (phone && !isPhone(phone)) return '请输入正确的手机号'
  if (!isPlainText(damage_status)) return '请输入正确的损坏症状~'
}
