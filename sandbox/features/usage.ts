// What the devices of a project were used for, by device and by day.
import dayjs from 'dayjs'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { moment, number, orEmpty, text, whole } from '../fields'
import { dice, range } from '../seed'
import { page } from '../wire'
import { devicesOf } from './devices'

/** One device in a period. The same day gives the same figures whenever it is asked for. */
function usage(device: ReturnType<typeof devicesOf>[number], start: string, end: string) {
  const { device_id, device_name, device_type, place } = device
  const own = dice(`usage ${device_id}`)
  const [price, seconds, litres, warmth] = [20 + own(300), 60 + own(900), 10 + own(60), 36 + own(12)]
  const lastDay = Math.max(-1, dayjs(end).diff(start, 'day'))
  const orders = range(0, lastDay).map(day =>
    dice(`${device_id} ${dayjs(start).add(day, 'day').format('YYYYMMDD')}`)(9),
  )
  const consume_count = orders.reduce((sum, count) => sum + count, 0)
  return {
    device_id,
    device_name,
    device_type,
    device_area: place ? `${place.building.name} / ${place.floor.name} / ${place.room.name}` : '',
    consume_count,
    total_consume_water: device_type === 0 ? consume_count * (litres + 0.3333) : 0,
    total_consume_time: consume_count * seconds,
    total_consume_money: (consume_count * price) / 100 + (consume_count ? 0.001 : 0),
    price: price / 100,
    warmth,
  }
}

type Column = 'device_id' | 'device_name' | 'consume_count' | `total_consume_${'water' | 'time' | 'money'}`

answer(
  'deviceconsume',
  {
    device_type: whole,
    page_index: whole,
    page_size: whole,
    device_name: text,
    device_id: text,
    search_text: text,
    start: moment,
    end: moment,
    consume_money_gt: orEmpty(number),
    consume_money_lt: orEmpty(number),
    consume_temp_gt: orEmpty(number),
    consume_temp_lt: orEmpty(number),
    total_consume_time_gt: orEmpty(number),
    total_consume_time_lt: orEmpty(number),
    total_consume_count_gt: orEmpty(number),
    total_consume_count_lt: orEmpty(number),
    building_id: text,
    floor_id: text,
    room_id: text,
    order_by_column_asc: text,
    order_by_column_desc: text,
  },
  needs(111, ({ fields, project }) => {
    const between = (value: number, least: number | '', most: number | '') =>
      (least === '' || value >= least) && (most === '' || value <= most)
    const rows = placed(project, fields)
      .filter(({ device_type }) => device_type === fields.device_type)
      .filter(({ device_id }) => !fields.device_id || String(device_id) === fields.device_id)
      .map(device => usage(device, fields.start, fields.end))
      .filter(row => between(row.price, fields.consume_money_gt, fields.consume_money_lt))
      .filter(row => between(row.warmth, fields.consume_temp_gt, fields.consume_temp_lt))
      .filter(row =>
        between(row.total_consume_time, fields.total_consume_time_gt, fields.total_consume_time_lt),
      )
      .filter(row => between(row.consume_count, fields.total_consume_count_gt, fields.total_consume_count_lt))
    const falling = !!fields.order_by_column_desc
    const column = (fields.order_by_column_desc || fields.order_by_column_asc).replace('col_', '') as Column
    rows.sort((a, b) => (a[column] > b[column] ? 1 : a[column] < b[column] ? -1 : 0) * (falling ? -1 : 1))
    const sum = (of: (row: (typeof rows)[number]) => number) => rows.reduce((all, row) => all + of(row), 0)
    return {
      ...page(rows, fields),
      external_fields: {
        total_consume_money: sum(row => row.total_consume_money),
        total_consume_count: sum(row => row.consume_count),
        total_count: rows.length,
        total_consume_water: Math.round(sum(row => row.total_consume_water)),
      },
    }
  }),
)

const placed = (project: Project, ids: { building_id: string; floor_id: string; room_id: string }) =>
  devicesOf(project).filter(
    ({ place }) =>
      (!ids.building_id || place?.building.id === ids.building_id) &&
      (!ids.floor_id || place?.floor.id === ids.floor_id) &&
      (!ids.room_id || place?.room.id === ids.room_id),
  )
