// Statistics of consumption orders: by day, place and device, and by how they were started and paid.
import type {
  GetBuildingConsumeStatistics,
  GetConsumeActionSourceStatistics,
  GetConsumeDeviceTypeStatistics,
  GetConsumePayChannelDistribution,
  GetConsumeStatusDistribution,
  GetFloorConsumeStatistics,
  GetRoomConsumeStatistics,
  GetRoomDeviceConsumeStatistics,
  GetStaffConsumeOverview,
} from '../../src/api/statistics'
import type { GetConsumeOverview, GetConsumeTrend } from '../../src/api/home'
import { answer, needs, type Call } from '../answer'
import { dateTime, integer, matching, oneOf, optional, orEmpty, text } from '../fields'
import { datesIn, exactYuan, sum, sumMoney } from '../seed'
import { refuse } from '../protocol'
import type { Place } from './buildings'
import { typesByUse } from './device-records'
import { devicesOf } from './devices'
import { sumsOf, type Total } from './order-sums'
import { uses } from './orders'

/**
 * Turns the grouped totals of `sumsOf` into the answers for the statistics page and the overview.
 * Each handler picks the grouping it needs from the same sums, and the place statistics join the
 * totals per device with the devices of the project. `sumsOf` also checks the place and keeps its
 * results for a while. Its maps and totals are therefore shared between requests: read them, but
 * never change them.
 */
const period = { start: dateTime, end: dateTime }
const place = { building_id: optional(text), floor_id: optional(text), room_id: optional(text) }
const type = orEmpty(integer)
const allTypes = oneOf('all')
const queryFields = { ...period, ...place, device_type: type }

answer<typeof GetConsumeOverview>()(
  'getconsumeoverview',
  { ...queryFields, consume_type: allTypes },
  needs(64, ({ fields, project }) => {
    // Each order has exactly one status, so adding up the status groups counts it once.
    const orders = [...sumsOf(project, fields).status.values()]
    return {
      consume_count: sum(orders, ({ count }) => count),
      consume_money: sumMoney(orders, ({ money }) => money),
      consume_refund_money: sumMoney(orders, ({ refunded }) => refunded),
    }
  }),
)

/**
 * Merges the totals of one day, one for each requested device type. The flow rate is weighted by
 * orders: speed sums of 12 for two orders and 7 for one give 19 / 3, about 6.33, whereas the mean
 * of both averages would be 6.5. Without water it is 0, which avoids dividing by zero.
 */
function dayOf(date: string, totals: Total[]) {
  const ordersWithWater = sum(totals, total => total.ordersWithWater)
  return {
    date_time: `${date} 00:00:00`,
    count: sum(totals, ({ count }) => count),
    money: sumMoney(totals, ({ money }) => money),
    refund_money: sumMoney(totals, ({ refunded }) => refunded),
    flow_speed: ordersWithWater && sum(totals, ({ speed }) => speed) / ordersWithWater,
  }
}

answer<typeof GetConsumeTrend>()(
  'getconsumetrend',
  {
    ...period,
    ...place,
    deviceType: optional(type),
    charge_option: optional(oneOf('0')),
    business_mode: oneOf('2', '5'),
    // The app sends either "all", or a list of codes.
    consume_type: optional(allTypes),
    consume_types: optional(matching(/^([0125678](,[0125678])*)?$/)),
  },
  needs([64, 200], ({ fields: { deviceType = -1, consume_types, ...fields }, project }) => {
    // A given `consume_types` takes precedence over `deviceType`. Codes that `typesByUse` doesn't
    // know add no device types. Without both fields, the type is -1, which `sumsOf` takes as all
    // types.
    const types =
      consume_types === undefined
        ? [deviceType]
        : consume_types.split(',').flatMap(code => typesByUse[code] ?? [])
    // `sumsOf` accepts a single device type, so several types need one call each.
    const days = types.map(device_type => sumsOf(project, { ...fields, device_type }).day)
    // A day without orders is missing from the maps, so the dates of all types are merged, and a
    // day on which none has orders gets no row. Dates like 2000-01-31 sort correctly as text.
    const dates = [...new Set(days.flatMap(day => [...day.keys()]))].sort()
    return dates.map(date =>
      dayOf(
        date,
        days.flatMap(day => day.get(date) ?? []),
      ),
    )
  }),
)

answer<typeof GetStaffConsumeOverview>()(
  'getstaffconsumeoverview',
  { ...period, device_type: type },
  needs(64, ({ fields, project }) => {
    // Only residents with at least one order in the period have a total, so the averages leave out
    // all others.
    const residents = [...sumsOf(project, fields).resident.values()]
    const count = sum(residents, resident => resident.count)
    const money = sumMoney(residents, resident => resident.money)
    const divide = (total: number, count: number) => count && total / count
    // For example, 2 residents who spend 28 yuan on 14 orders in 7 days make 28 / (2 * 7) = 2 yuan
    // per resident and day, 7 orders per resident, and 2 yuan per order. Without orders, all three
    // are 0.
    return {
      avg_staff_daily_consumption: divide(money, residents.length * datesIn(fields).length),
      avg_staff_consume_count: divide(count, residents.length),
      avg_total_consume_money: divide(money, count),
    }
  }),
)

answer<typeof GetConsumeActionSourceStatistics>()(
  'getconsumeactionsourcestatistics',
  queryFields,
  needs(64, ({ fields, project }) =>
    [...sumsOf(project, fields).source].map(([source, { count, money }]) => ({
      source,
      count,
      total_money: exactYuan(money),
    })),
  ),
)

answer<typeof GetConsumeDeviceTypeStatistics>()(
  'consumedevicetypestatistics',
  queryFields,
  needs(64, ({ fields, project }) =>
    [...sumsOf(project, fields).type].map(([device_type, { count, money }]) => ({
      device_type,
      count,
      total_money: exactYuan(money),
    })),
  ),
)

// Running and cancelled orders count as well, since the sums include orders of every status.
answer<typeof GetConsumeStatusDistribution>()(
  'consumestatusdistribution',
  queryFields,
  needs(64, ({ fields, project }) =>
    [...sumsOf(project, fields).status].map(([status, { count }]) => ({ status, count })),
  ),
)

// The codes here are just 0 and 1. Orders with channel 2 and 3 both end up under 1.
answer<typeof GetConsumePayChannelDistribution>()(
  'consumepaychanneldistribution',
  queryFields,
  needs(64, ({ fields, project }) =>
    [...sumsOf(project, fields).payChannel].map(([pay_channel, { count }]) => ({ pay_channel, count })),
  ),
)

// ---- Places

const chargeQueryFields = {
  ...queryFields,
  chargeoption: optional(integer),
  charge_option: optional(integer),
  isSelected: optional(oneOf('true')),
}

/** The consumption in litres, seconds or uses, depending on how it is charged. */
const consumptionOf = ({ litres, seconds, count }: Total, charge: number) =>
  [litres, seconds][charge] ?? count

/** Returns the consumption of each building, floor, room or device. Amounts are returned as text. */
function consumptionIn(level: keyof Place | 'device', { fields, project }: Call<typeof chargeQueryFields>) {
  // Either spelling of the field will do. -1 stands for any way of charging.
  const { chargeoption, charge_option = chargeoption ?? -1 } = fields
  if (chargeoption !== undefined && chargeoption !== charge_option)
    refuse('error_args', 'chargeoption and charge_option differ')
  const { device: totals } = sumsOf(project, fields)
  const rows = new Map<
    string,
    { id: string; name: string; money: number; count: number; consumption: number }
  >()
  // Devices that have left the project get no row, even where their orders are part of the sums.
  // The totals are looked up by the device object itself, not by its id.
  for (const device of devicesOf(project)) {
    const total = totals.get(device)
    const { device_id, device_name, device_type, place } = device
    // Skips devices without orders or without a place, and those charged in another way. With -1,
    // the list contains the requested value, so each device passes.
    if (!total || !place || ![-1, uses[device_type].charge_option].includes(charge_option)) continue
    const { id, name } = level === 'device' ? { id: String(device_id), name: device_name } : place[level]
    const row = rows.get(id) ?? { id, name, money: 0, count: 0, consumption: 0 }
    row.money += total.money
    row.count += total.count
    // With -1, neither litres nor seconds is picked, so the number of orders is added. Only then
    // can rows mix devices that are charged differently.
    row.consumption += consumptionOf(total, charge_option)
    rows.set(id, row)
  }
  // Rounding comes last, so that the errors of single devices don't add up: 12.346 litres become
  // 12.35, and 3.8 yuan become "3.80".
  return [...rows.values()].map(({ money, consumption, ...row }) => ({
    ...row,
    money: money.toFixed(2),
    consume_value: Math.round(consumption * 100) / 100,
  }))
}

/**
 * Needs at least one character, so a request for floors, rooms or devices must name the place they
 * belong to.
 */
const id = matching(/./)

answer<typeof GetBuildingConsumeStatistics>()(
  'getbuildingconsumestatistics',
  chargeQueryFields,
  needs(64, call => consumptionIn('building', call)),
)
answer<typeof GetFloorConsumeStatistics>()(
  'getfloorconsumestatistics',
  { ...chargeQueryFields, building_id: id },
  needs(64, call => consumptionIn('floor', call)),
)
answer<typeof GetRoomConsumeStatistics>()(
  'getroomconsumestatistics',
  { ...chargeQueryFields, floor_id: id },
  needs(64, call => consumptionIn('room', call)),
)
answer<typeof GetRoomDeviceConsumeStatistics>()(
  'getroomdeviceconsumestatistics',
  { ...chargeQueryFields, room_id: id },
  needs(64, call => consumptionIn('device', call)),
)
