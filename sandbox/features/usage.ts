// What each device of a project was used for.
import { answer, needs } from '../answer'
import { moment, number, orEmpty, text, whole } from '../fields'
import { sum, sumMoney } from '../seed'
import { page } from '../wire'
import { daysIn, orderOf, ordersOn } from './consumption'
import { devicesAt, type Device } from './devices'

/** What devices were used for in a period, one by one. */
export function usageOf(devices: Device[], start: string, end: string) {
  const days = daysIn(start, end)
  return devices.map(device => {
    const { fen, seconds, litres, warmth } = orderOf(device)
    const { device_id, device_name, device_type, place } = device
    const consume_count = sum(days, day => ordersOn(device, day))
    return {
      device_id,
      device_name,
      device_type,
      device_area: place ? `${place.building.name} / ${place.floor.name} / ${place.room.name}` : '',
      consume_count,
      total_consume_water: consume_count * litres,
      total_consume_time: consume_count * seconds,
      total_consume_money: (consume_count * fen) / 100,
      price: fen / 100,
      warmth,
    }
  })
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
    const devices = devicesAt(project, fields)
      .filter(({ device_type }) => device_type === fields.device_type)
      .filter(({ device_id }) => !fields.device_id || String(device_id) === fields.device_id)
    const rows = usageOf(devices, fields.start, fields.end)
      .filter(row => between(row.price, fields.consume_money_gt, fields.consume_money_lt))
      .filter(row => between(row.warmth, fields.consume_temp_gt, fields.consume_temp_lt))
      .filter(row =>
        between(row.total_consume_time, fields.total_consume_time_gt, fields.total_consume_time_lt),
      )
      .filter(row => between(row.consume_count, fields.total_consume_count_gt, fields.total_consume_count_lt))
    const falling = !!fields.order_by_column_desc
    const column = (fields.order_by_column_desc || fields.order_by_column_asc).replace('col_', '') as Column
    rows.sort((a, b) => (a[column] > b[column] ? 1 : a[column] < b[column] ? -1 : 0) * (falling ? -1 : 1))
    return {
      ...page(rows, fields),
      external_fields: {
        total_consume_money: sumMoney(rows, row => row.total_consume_money),
        total_consume_count: sum(rows, row => row.consume_count),
        total_count: rows.length,
        total_consume_water: Math.round(sum(rows, row => row.total_consume_water)),
      },
    }
  }),
)
