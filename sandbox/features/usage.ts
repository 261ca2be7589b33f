// The consumption on devices and in buildings.
import type { GetBuildingListStatisticsConsume } from '../../src/api/building'
import type { GetDeviceConsume, GetDeviceListStatisticsConsume } from '../../src/api/device'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { dateTime, day, integer, matching, number, orEmpty, text } from '../fields'
import { paginate, refuse } from '../protocol'
import { daysAgo, exactYuan, sum, sumMoney } from '../seed'
import { entriesOf, tally, type Query } from './books'
import { buildingsOf } from './buildings'
import { rowOf } from './device-records'
import { deviceOf, devicesAt, type Device } from './devices'
import { residentsOf } from './residents'

/**
 * Adds up the orders of a period per device, then filters, sorts or sums these rows for the
 * consumption requests. One function builds a row for each device and fills it from the orders,
 * and the others start from its result. The device list keeps the rows apart and pages them,
 * whereas the statistics for devices and buildings reduce them to one set of totals. Nothing is
 * stored here, so each request reflects the orders as they are at that moment.
 */
type Period = Pick<Query, 'start' | 'end'>

/** Returns the consumption on each device in a period, including unused devices. */
function usageOf(project: Project, devices: Device[], { start, end }: Period) {
  // Rows start at zero so that a device without orders still appears. A device that has no place
  // gets an empty area.
  const emptyRow = ({ device_id, device_name, device_type, place }: Device) => ({
    device_id,
    device_name,
    device_type,
    device_area: place ? `${place.building.name} / ${place.floor.name} / ${place.room.name}` : '',
    consume_count: 0,
    total_consume_water: 0,
    total_consume_time: 0,
    total_consume_energy: 0,
    total_consume_money: 0,
    /** The sum of the orders' temperatures, for the average. */
    total_temperature: 0,
  })
  // The keys are the device objects themselves, so an order finds its row only if it refers to the
  // same object. The map keeps the order of the devices, which is the order of the result.
  const rows = new Map(devices.map(device => [device, emptyRow(device)]))
  for (const order of entriesOf(project, 'order', { start, end, devices })) {
    // The entries are limited to the devices that have a row, hence the non-null assertion.
    const row = rows.get(order.device)!
    row.consume_count++
    row.total_consume_water += order.litres
    row.total_consume_time += order.seconds
    row.total_consume_energy += order.joules
    // Corrected after each addition, because binary fractions do not add up exactly: 0.1 + 0.2 is
    // slightly more than 0.3.
    row.total_consume_money = exactYuan(row.total_consume_money + order.money)
    row.total_temperature += order.temperature
  }
  return [...rows.values()]
}

/**
 * The columns to sort by, as they are called once the prefix is removed: col_consume_count becomes
 * consume_count.
 */
type Column = 'device_id' | 'device_name' | 'consume_count' | `total_consume_${'water' | 'time' | 'money'}`

answer<typeof GetDeviceConsume>()(
  'deviceconsume',
  {
    device_type: integer,
    page_index: integer,
    page_size: integer,
    device_name: text,
    device_id: text,
    search_text: text,
    start: dateTime,
    end: dateTime,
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
    // Both limits are inclusive, and an empty one is open. An unused device has the average 0 / 0,
    // which is NaN: it passes if both limits are empty and fails as soon as one is set.
    const between = (value: number, min: number | '', max: number | '') =>
      (min === '' || value >= min) && (max === '' || value <= max)
    const devices = devicesAt(project, fields)
      .filter(({ device_type }) => device_type === fields.device_type)
      .filter(({ device_id }) => !fields.device_id || String(device_id) === fields.device_id)
    // Three orders for 12 yuan in total are compared as 4 yuan, but the limits for time and count
    // apply to the totals of the device.
    const rows = usageOf(project, devices, fields)
      // The filters for the amount and the temperature apply to the average order on a device.
      .filter(({ total_consume_money, consume_count }) =>
        between(total_consume_money / consume_count, fields.consume_money_gt, fields.consume_money_lt),
      )
      .filter(({ total_temperature, consume_count }) =>
        between(total_temperature / consume_count, fields.consume_temp_gt, fields.consume_temp_lt),
      )
      .filter(row =>
        between(row.total_consume_time, fields.total_consume_time_gt, fields.total_consume_time_lt),
      )
      .filter(row => between(row.consume_count, fields.total_consume_count_gt, fields.total_consume_count_lt))
    // The descending column wins if both are given. If neither is, the column is empty, all rows
    // compare as equal, and the stable sort leaves them in the order of the devices.
    const isDescending = !!fields.order_by_column_desc
    const column = (fields.order_by_column_desc || fields.order_by_column_asc).replace('col_', '') as Column
    rows.sort(
      (a, b) => (a[column] > b[column] ? 1 : a[column] < b[column] ? -1 : 0) * (isDescending ? -1 : 1),
    )
    // The rows are sorted before they are cut into pages. The external fields cover all filtered
    // rows, so they are the same on every page.
    return {
      ...paginate(rows, fields),
      external_fields: {
        total_consume_money: sumMoney(rows, row => row.total_consume_money),
        total_consume_count: sum(rows, row => row.consume_count),
        total_count: rows.length,
        total_consume_water: Math.round(sum(rows, row => row.total_consume_water)),
        total_consume_value: undefined,
      },
    }
  }),
)

/** Adds up the consumption on several devices. */
function sumUsage(usage: ReturnType<typeof usageOf>) {
  const count = sum(usage, row => row.consume_count)
  const money = sumMoney(usage, row => row.total_consume_money)
  // Without orders, the average is the count itself, 0, which avoids a division by zero. Otherwise
  // it is rounded to cents: 10 yuan for 3 orders give 3.33.
  return {
    total_consume_count: count,
    total_consume_money: money,
    avg_consume_money: count && Math.round((money / count) * 100) / 100,
    total_consume_energy: sum(usage, row => row.total_consume_energy),
    total_consume_timing: sum(usage, row => row.total_consume_time),
    total_water_volume: Math.round(sum(usage, row => row.total_consume_water) * 100) / 100,
  }
}

/** The total consumption on a device since it was added. */
export const totalUsage = (project: Project, device: Device) =>
  sumUsage(usageOf(project, [device], { start: rowOf(project, device).createat, end: daysAgo(0) }))

// The pattern admits only digits between single commas, so each part converts to a number. The
// results come in the order of the requested ids.
answer<typeof GetDeviceListStatisticsConsume>()(
  'getDeviceListStatisticsConsume',
  { device_id: matching(/^\d+(,\d+)*$/) },
  needs(20, ({ fields, project }) =>
    fields.device_id.split(',').map(id => totalUsage(project, deviceOf(project, Number(id)))),
  ),
)

answer<typeof GetBuildingListStatisticsConsume>()(
  'getBuildingListStatisticsConsume',
  { start: day, end: day, building_id: matching(/^[^,]+(,[^,]+)*$/) },
  needs(20, ({ fields: { start, end, building_id }, project }) =>
    building_id.split(',').map(id => {
      // Checked for each id, so one unknown building refuses the whole request.
      if (!buildingsOf(project).some(building => building.id === id))
        refuse('error_args', `no building ${id}`)
      const devices = devicesAt(project, { building_id: id })
      // The request names whole days. If start and end are the same day, the period still runs
      // from its first to its last second.
      const period = { start: `${start} 00:00:00`, end: `${end} 23:59:59` }
      // Tallied by resident, so someone with five orders counts as one active user.
      const users = tally(entriesOf(project, 'order', { ...period, devices }), ({ resident }) => resident)
      // The first count is of residents who live in the building, the second of those who used a
      // device there, wherever they live. The second can therefore be the larger one.
      return {
        ...sumUsage(usageOf(project, devices, period)),
        school_staff_count: residentsOf(project).filter(({ place }) => place?.building.id === id).length,
        active_staff_count: users.size,
      }
    }),
  ),
)
