// The query for the ranking of devices, and its filters and sort orders.
import type { Paging } from '@/api/call'
import { GetDeviceConsume } from '@/api/device'
import { limitFilter, type Filter } from '@/components/filters'
import { EnumDeviceType, excludeTypes, typesWithService } from '@/utils/devices'
import { periodOf } from '@/utils/periods'
import { options, type Option } from '@/utils/options'

/** The device types to choose from. Type 4 has a different name here than in the rest of the app. */
export const types = options({ ...EnumDeviceType, 4: '饮水机' }, { codes: excludeTypes(typesWithService, 1) })

/**
 * Each value is a column name and a direction with one space between them, because `loadUsage`
 * splits it there. The start value of `order` in `initialQuery` has to be one of these values to
 * show up as chosen.
 */
const orders: Option<string>[] = [
  { name: '订单个数降序', value: 'consume_count desc' },
  { name: '订单个数升序', value: 'consume_count asc' },
  { name: '总消费时长升序', value: 'total_consume_time asc' },
  { name: '总消费时长降序', value: 'total_consume_time desc' },
  { name: '总消费金额升序', value: 'total_consume_money asc' },
  { name: '总消费金额降序', value: 'total_consume_money desc' },
  { name: '设备号升序', value: 'device_id asc' },
  { name: '设备号降序', value: 'device_id desc' },
  { name: '设备名升序', value: 'device_name asc' },
  { name: '设备名降序', value: 'device_name desc' },
  { name: '消费水量升序', value: 'total_consume_water asc' },
  { name: '消费水量降序', value: 'total_consume_water desc' },
]

type Query = ReturnType<typeof initialQuery>

/**
 * `Query` is derived from this object, so a field added here can be used in `filters`, and
 * `loadUsage` sends it along. The period comes from `periodOf` at the time of the call. An empty
 * text means that the limit or place isn't set.
 */
export const initialQuery = (preset = 0) => ({
  device_type: 0,
  device_id: '',
  building_id: '',
  floor_id: '',
  room_id: '',
  ...periodOf(preset),
  total_consume_time_gt: '',
  total_consume_time_lt: '',
  consume_temp_gt: '',
  consume_temp_lt: '',
  consume_money_gt: '',
  consume_money_lt: '',
  total_consume_count_gt: '',
  total_consume_count_lt: '',
  order: 'consume_count desc',
})

/**
 * `order` is taken out because the request expects the sort column in one of two fields, depending
 * on the direction. The other fields are sent as they are.
 */
export function loadUsage({ order, ...fields }: Query & Paging) {
  const [column, direction] = order.split(' ')
  // For 'device_id asc', the ascending field becomes 'col_device_id' and the descending one stays
  // empty.
  const columnFor = (sorting: 'asc' | 'desc') => (sorting === direction ? 'col_' + column : '')
  const columns = { order_by_column_asc: columnFor('asc'), order_by_column_desc: columnFor('desc') }
  return GetDeviceConsume({ ...fields, ...columns, device_name: '', search_text: '' })
}

export const filters: Filter<Query>[] = [
  { title: '开始时间', kind: 'time', field: 'start' },
  { title: '结束时间', kind: 'time', field: 'end' },
  limitFilter('最低总时长', 'total_consume_time_gt', '秒'),
  limitFilter('最高总时长', 'total_consume_time_lt', '秒'),
  limitFilter('最低水温', 'consume_temp_gt', '℃'),
  limitFilter('最高水温', 'consume_temp_lt', '℃'),
  limitFilter('单笔最低消费', 'consume_money_gt', '元'),
  limitFilter('单笔最高消费', 'consume_money_lt', '元'),
  limitFilter('最低订单数', 'total_consume_count_gt', '条'),
  limitFilter('最高订单数', 'total_consume_count_lt', '条'),
  { title: '排序', kind: 'select', field: 'order', options: orders },
]

/**
 * Looks only at filters of the kind 'text', so times and the sort order are skipped. An empty
 * limit passes, because `Number('')` is 0. A text such as '12a' becomes NaN and returns the
 * message. Undefined means that the query can be sent.
 */
export const check = (draft: Query) =>
  filters.some(({ kind, field }) => kind === 'text' && Number.isNaN(Number(draft[field])))
    ? '请输入正确的筛选条件~'
    : undefined
