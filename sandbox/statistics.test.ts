// Checks that the figures of the statistics pages agree with each other and with the lists of orders, residents and
// repairs.
import { expect, test } from 'vitest'
import type { Endpoint } from '../src/api/paths'
import type { Sandbox } from '.'
import { clientOf, eachTest, type TextFields } from './client'
import { phones } from './data'
import { changeEntry, entriesOf } from './features/books'
import { buildingsOf } from './features/buildings'
import { exactYuan, sumMoney } from './seed'

let sandbox: Sandbox
// At noon on the last day of `week`, so that day is only half over and its later orders must be
// missing from every figure alike.
eachTest(new Date('2026-03-31T12:00:00'), newSandbox => void (sandbox = newSandbox))
const { signIn } = clientOf(() => sandbox)

type Rows = Record<string, string | number>[]
/**
 * Some endpoints send numbers as text, so each value is converted first. `sumMoney` rounds to
 * three decimals, so 0.1 + 0.2 gives 0.3 and totals can be compared with `toEqual`.
 */
const total = (rows: Rows, name: string) => sumMoney(rows, row => Number(row[name]))

/**
 * Signs in and returns a function that makes the test fail as soon as an endpoint reports an
 * error, naming the endpoint. So the tests below can use the data directly.
 */
async function signInManager(project = 103) {
  const manager = await signIn(phones.manager, project)
  return async (key: Endpoint, fields: TextFields) => {
    const { error, data } = await manager.project(key, fields)
    expect(error, key).toBe('')
    // An empty list arrives as the text '[]'. A real array lets `total` and `length` work on it.
    return data === '[]' ? [] : data
  }
}

const week = { start: '2026-03-25 00:00:00', end: '2026-03-31 23:59:59' }
/**
 * The endpoints disagree on names: most take `device_type`, the trend takes `deviceType`. An empty
 * value means all types in both.
 */
const weekQuery = { ...week, device_type: '' }
const trendQuery = { ...week, deviceType: '', business_mode: '5', consume_type: 'all' }
/**
 * Limits only the rows. The counts and sums that come with a list cover all its matches, which is
 * what the tests compare.
 */
const firstPage = { page_index: '1', page_size: '10' }
const allPlaces = { building_id: '', floor_id: '', room_id: '' }

test('orders add up to the same totals by day, place, device type, status and payment, in each building', async () => {
  const request = await signInManager()
  // Must be the record of project 103, the default of `signInManager`, because the ids found here
  // are sent in its requests.
  const buildings = buildingsOf(sandbox.projects[2])
  const [{ id: building_id }] = buildings
  const buildingRows: Rows = []
  // The whole project has to come first: its pass fills `buildingRows`, with which the passes for
  // the single buildings are compared.
  for (const place of [allPlaces, ...buildings.map(({ id }) => ({ ...allPlaces, building_id: id }))]) {
    const list = await request('getstaffconsumerecord', { ...week, ...place, ...firstPage })
    const totals = { count: list.count, money: list.totaldeclmal }
    // Equal totals would prove little if they were all 0, so each place needs plenty of orders.
    expect(totals.count).toBeGreaterThan(500)
    expect(await request('getconsumeoverview', { ...weekQuery, ...place, consume_type: 'all' })).toEqual({
      consume_count: totals.count,
      consume_money: totals.money,
      consume_refund_money: list.refund_money,
    })
    const days = await request('getconsumetrend', { ...trendQuery, ...place })
    expect(days).toHaveLength(7)
    expect({ count: total(days, 'count'), money: total(days, 'money') }).toEqual(totals)
    // These two call the sum `total_money`, unlike the `money` of the trend. The key is passed as
    // the message, to show which endpoint disagrees.
    for (const key of ['getconsumeactionsourcestatistics', 'consumedevicetypestatistics'] as const) {
      const groups = await request(key, { ...weekQuery, ...place })
      expect({ count: total(groups, 'count'), money: total(groups, 'total_money') }, key).toEqual(totals)
    }
    for (const key of ['consumestatusdistribution', 'consumepaychanneldistribution'] as const)
      expect(total(await request(key, { ...weekQuery, ...place }), 'count'), key).toBe(totals.count)
    const places: Rows = await request('getbuildingconsumestatistics', { ...weekQuery, ...place })
    // Compares the object itself, not its content, which works because the list above holds this
    // same object. A single building must then return exactly the row it had among all buildings.
    if (place === allPlaces) buildingRows.push(...places)
    else expect(places).toEqual(buildingRows.filter(({ id }) => id === place.building_id))
  }

  // Also compare a building with its floors, a floor with its rooms, and a room with its devices.
  const chargedQuery = { ...weekQuery, chargeoption: '0', charge_option: '0' }
  const [building] = await request('getbuildingconsumestatistics', { ...chargedQuery, building_id })
  // From here on, each request takes the id of the first row of the one before: building, floor,
  // room, devices.
  const floors: Rows = await request('getfloorconsumestatistics', { ...chargedQuery, building_id })
  const rooms: Rows = await request('getroomconsumestatistics', {
    ...chargedQuery,
    floor_id: `${floors[0].id}`,
  })
  const room_id = `${rooms[0].id}`
  const devices: Rows = await request('getroomdeviceconsumestatistics', { ...chargedQuery, room_id })
  for (const [whole, parts] of [
    [building, floors],
    [floors[0], rooms],
    [rooms[0], devices],
  ] as const)
    for (const name of ['money', 'count', 'consume_value'])
      expect(total(parts, name), name).toBeCloseTo(Number(whole[name]), 1)
  const device = await request('getstaffconsumerecord', {
    ...week,
    ...firstPage,
    device_id: `${devices[0].id}`,
  })
  // `slice` picks a single row, so that its amount is converted and rounded by `total` like the
  // others before the exact comparison with the order list.
  expect([total(devices.slice(0, 1), 'money'), devices[0].count]).toEqual([device.totaldeclmal, device.count])

  // Needs the plain `project`, because `request` would fail the test on the expected error.
  const { project } = await signIn(phones.manager, 103)
  // The id exists, but belongs to a building. It must be refused as a floor instead of giving an
  // empty result.
  const wrongFloor = await project('getroomconsumestatistics', { ...chargedQuery, floor_id: building_id })
  expect(wrongFloor.error).toMatch('no such place')
})

test('the statistics are updated when the amount of an order changes', async () => {
  const request = await signInManager()
  const projectRecord = sandbox.projects[2]
  // Asks the endpoint again on each call, so a total kept from an earlier request would be
  // noticed.
  const money = async () =>
    (await request('getconsumeoverview', { ...weekQuery, consume_type: 'all' })).consume_money as number
  const before = await money()
  const order = [...entriesOf(projectRecord, 'order', week)].find(({ status }) => status === 'finished')!
  changeEntry(projectRecord, order, { money: order.money + 5 })
  expect(exactYuan((await money()) - before)).toBe(5)
  // `changeEntry` updates `order` itself, so its amount already includes the first 5: an order of
  // 3 goes to 8, then to 13. The second change makes sure that the statistics follow more than
  // once.
  changeEntry(projectRecord, order, { money: order.money + 5 })
  expect(exactYuan((await money()) - before)).toBe(10)
})

test('the statistics of water, residents and repairs match the lists', async () => {
  const request = await signInManager()
  // These endpoints name the limits of the period `start_time` and `end_time`; `intervalQuery`
  // carries both pairs of names.
  const waterQuery = { start_time: week.start, end_time: week.end, device_type: '0' }
  const dailyQuery = { ...week, charge_option: '0', device_type: '0' }
  const showerOrders = await request('getstaffconsumerecord', { ...week, ...firstPage, device_type: '0' })
  const intervalQuery = { ...week, start_time: week.start, end_time: week.end, consume_type: 'all' }
  const temperatures = await request('watertemperaturestatistics', {
    ...intervalQuery,
    deviceType: '0',
    splitValue: '1',
  })
  const speeds = await request('getFlowSpeedRange', dailyQuery)
  const { max_water_temp, avg_water_temp, min_water_temp } = await request(
    'watertemperatureaverage',
    waterQuery,
  )
  const { max_flow_velocity, avg_flow_velocity } = await request('flowvelocityaverage', {
    ...week,
    ...waterQuery,
  })
  // Each order with water data falls into exactly one band of temperature and one of flow, so both
  // must cover the same number.
  expect(total(temperatures, 'count')).toBe(total(speeds, 'count'))
  // Cancelled and running orders have no flow rate.
  expect(total(speeds, 'count') / showerOrders.count).toBeGreaterThan(0.98)
  // The bands are one degree wide and start at a whole degree: a minimum of 36.4 gives '36 ℃ ~ 37
  // ℃'. The last band has to contain the maximum in the same way.
  expect(temperatures[0].temperature).toBe(
    `${Math.floor(min_water_temp)} ℃ ~ ${Math.floor(min_water_temp) + 1} ℃`,
  )
  expect(temperatures.at(-1).temperature).toMatch(`${Math.floor(max_water_temp)} ℃`)
  expect(speeds.at(-1).area).toMatch(`${Math.floor(max_flow_velocity)} - `)
  const days = [
    await request('getTemperatureAverage', dailyQuery),
    await request('getFlowSpeedAverage', dailyQuery),
  ]
  expect(days.map(({ length }) => length)).toEqual([7, 7])
  // Averages the seven daily averages, which weighs a quiet day as much as a busy one. The overall
  // average doesn't, so the two may differ by up to half a unit.
  expect(total(days[0], 'water_temp') / 7).toBeCloseTo(avg_water_temp, 0)
  expect(total(days[1], 'flow_speed') / 7).toBeCloseTo(avg_flow_velocity, 0)

  const allResidents = await request('getUserWhiteList', firstPage)
  // The same list with a period returns only the residents who were added in it.
  const newResidents = await request('getUserWhiteList', {
    ...firstPage,
    start_time: week.start,
    end_time: week.end,
  })
  const residentFigures = await request('getstaffoverview', week)
  expect(residentFigures.staff_count.total_count).toBe(allResidents.count)
  expect(residentFigures.sleeping_user_count).toBe(allResidents.cash_coupon_balance.InactiveCount)
  expect(residentFigures.newstaff_count).toBe(newResidents.count)
  // Keeps the comparisons of new residents from passing with 0 on both sides.
  expect(newResidents.count).toBeGreaterThan(0)
  const buildings = await request('getbuildingstaffcountstatistics', week)
  expect(total(buildings, 'total_count')).toBe(allResidents.count)
  // Active residents are those with an order in the period, so the buildings must add up to the
  // residents counted under `consume_count`.
  expect(total(buildings, 'active_count')).toBe(residentFigures.consume_count.total_count)
  const { new_staff_trend, active_staff_trend } = await request('getnewstafftrend', week)
  expect([new_staff_trend.length, active_staff_trend.length]).toEqual([7, 7])
  expect(total(new_staff_trend, 'count')).toBe(newResidents.count)
  const averages = await request('getstaffconsumeoverview', weekQuery)
  const { consume_money } = await request('getconsumeoverview', { ...weekQuery, consume_type: 'all' })
  // The daily average times the seven days of the week gives the amount per active resident. Times
  // the number of those residents, it has to return the total consumption.
  const moneyPerResident = averages.avg_staff_daily_consumption * 7
  expect(moneyPerResident * residentFigures.consume_count.total_count).toBeCloseTo(consume_money)
  // Here `avg_total_consume_money` is the average of one order: 4 orders of 3.5 make 14 per
  // resident, the same as 2 a day for 7 days.
  expect(averages.avg_staff_consume_count * averages.avg_total_consume_money).toBeCloseTo(moneyPerResident)

  const year = { start: '2025-04-01 00:00:00', end: '2026-03-31 23:59:59' }
  // Counts the repairs in the list, with any status if none is given.
  const repairs = async (status = '') =>
    (await request('listRepair', { ...year, ...firstPage, type: '0', status })).count
  // Returns one row per day, whatever its name suggests: 1 April 2025 to 31 March 2026 are 365
  // days.
  const dates = await request('damagesymptomrepaircountstatistics', year)
  expect(dates).toHaveLength(365)
  expect(total(dates, 'repair_count')).toBe(await repairs())
  expect(total(await request('devicerepaircountstatistics', year), 'repair_count')).toBe(await repairs())
  const { process_time, avg_time } = await request('repairprocesstimestatistics', year)
  // Cancelled repairs have no processing time, so they are left out. Untreated ones are included,
  // in a first row of their own with 'untreat' in place of a number of days.
  expect(total(process_time, 'count')).toBe((await repairs()) - (await repairs('canceled')))
  expect(process_time[0]).toEqual({ day: 'untreat', count: await repairs('untreat') })
  // The average is in seconds, and 86,400 make a day, so it has to exceed 43,200.
  expect(avg_time / 86_400).toBeGreaterThan(0.5)
  // Each symptom in the statistics also has to work as a filter of the list and find the same
  // number of repairs there.
  for (const { damage_symptom, count } of await request('repairdamagesymptomstatistics', year)) {
    const symptomQuery = { ...year, ...firstPage, type: '0', damage_status: damage_symptom }
    expect((await request('listRepair', symptomQuery)).count, damage_symptom).toBe(count)
  }
})
