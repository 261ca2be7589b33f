// Checks that the figures of the statistics pages agree with each other and with the lists of orders, residents and
// repairs.
import { expect, test } from 'vitest'
import type { Endpoint } from '../src/api/paths'
import type { Sandbox } from '.'
import { clientOf, eachTest, type Texts } from './client'
import { phones } from './data'
import { changeEntry, entriesOf } from './features/books'
import { buildingsOf } from './features/buildings'
import { exactYuan, sumMoney } from './seed'

let sandbox: Sandbox
eachTest(new Date('2026-03-31T12:00:00'), fresh => void (sandbox = fresh))
const { signIn } = clientOf(() => sandbox)

type Rows = Record<string, string | number>[]
const total = (rows: Rows, name: string) => sumMoney(rows, row => Number(row[name]))

async function asManager(project = 103) {
  const manager = await signIn(phones.manager, project)
  return async (key: Endpoint, fields: Texts) => {
    const { refused, data } = await manager.project(key, fields)
    expect(refused, key).toBe('')
    return data === '[]' ? [] : data
  }
}

const week = { start: '2026-03-25 00:00:00', end: '2026-03-31 23:59:59' }
const weekQuery = { ...week, device_type: '' }
const trend = { ...week, deviceType: '', business_mode: '5', consume_type: 'all' }
const page = { page_index: '1', page_size: '10' }
const anywhere = { building_id: '', floor_id: '', room_id: '' }

test('orders add up to the same totals by day, place, device type, status and payment, in each building', async () => {
  const ask = await asManager()
  const buildings = buildingsOf(sandbox.projects[2])
  const [{ id: building_id }] = buildings
  const inBuildings: Rows = []
  for (const place of [anywhere, ...buildings.map(({ id }) => ({ ...anywhere, building_id: id }))]) {
    const list = await ask('getstaffconsumerecord', { ...week, ...place, ...page })
    const all = { count: list.count, money: list.totaldeclmal }
    expect(all.count).toBeGreaterThan(500)
    expect(await ask('getconsumeoverview', { ...weekQuery, ...place, consume_type: 'all' })).toEqual({
      consume_count: all.count,
      consume_money: all.money,
      consume_refund_money: list.refund_money,
    })
    const days = await ask('getconsumetrend', { ...trend, ...place })
    expect(days).toHaveLength(7)
    expect({ count: total(days, 'count'), money: total(days, 'money') }).toEqual(all)
    for (const key of ['getconsumeactionsourcestatistics', 'consumedevicetypestatistics'] as const) {
      const sorts = await ask(key, { ...weekQuery, ...place })
      expect({ count: total(sorts, 'count'), money: total(sorts, 'total_money') }, key).toEqual(all)
    }
    for (const key of ['consumestatusdistribution', 'consumepaychanneldistribution'] as const)
      expect(total(await ask(key, { ...weekQuery, ...place }), 'count'), key).toBe(all.count)
    const places: Rows = await ask('getbuildingconsumestatistics', { ...weekQuery, ...place })
    if (place === anywhere) inBuildings.push(...places)
    else expect(places).toEqual(inBuildings.filter(({ id }) => id === place.building_id))
  }

  // Also compare a building with its floors, a floor with its rooms, and a room with its devices.
  const chargedQuery = { ...weekQuery, chargeoption: '0', charge_option: '0' }
  const [building] = await ask('getbuildingconsumestatistics', { ...chargedQuery, building_id })
  const floors: Rows = await ask('getfloorconsumestatistics', { ...chargedQuery, building_id })
  const rooms: Rows = await ask('getroomconsumestatistics', { ...chargedQuery, floor_id: `${floors[0].id}` })
  const room_id = `${rooms[0].id}`
  const devices: Rows = await ask('getroomdeviceconsumestatistics', { ...chargedQuery, room_id })
  for (const [whole, parts] of [
    [building, floors],
    [floors[0], rooms],
    [rooms[0], devices],
  ] as const)
    for (const name of ['money', 'count', 'consume_value'])
      expect(total(parts, name), name).toBeCloseTo(Number(whole[name]), 1)
  const device = await ask('getstaffconsumerecord', { ...week, ...page, device_id: `${devices[0].id}` })
  expect([total(devices.slice(0, 1), 'money'), devices[0].count]).toEqual([device.totaldeclmal, device.count])

  const { project } = await signIn(phones.manager, 103)
  const asFloor = await project('getroomconsumestatistics', { ...chargedQuery, floor_id: building_id })
  expect(asFloor.refused).toMatch('no such place')
})

test('the statistics are updated when the amount of an order changes', async () => {
  const ask = await asManager()
  const here = sandbox.projects[2]
  const money = async () =>
    (await ask('getconsumeoverview', { ...weekQuery, consume_type: 'all' })).consume_money as number
  const before = await money()
  const order = [...entriesOf(here, 'order', week)].find(({ status }) => status === 'finished')!
  changeEntry(here, order, { money: order.money + 5 })
  expect(exactYuan((await money()) - before)).toBe(5)
  changeEntry(here, order, { money: order.money + 5 })
  expect(exactYuan((await money()) - before)).toBe(10)
})

test('the statistics of water, residents and repairs match the lists', async () => {
  const ask = await asManager()
  const water = { start_time: week.start, end_time: week.end, device_type: '0' }
  const daily = { ...week, charge_option: '0', device_type: '0' }
  const showers = await ask('getstaffconsumerecord', { ...week, ...page, device_type: '0' })
  const intervals = { ...week, start_time: week.start, end_time: week.end, consume_type: 'all' }
  const temperatures = await ask('watertemperaturestatistics', {
    ...intervals,
    deviceType: '0',
    splitValue: '1',
  })
  const speeds = await ask('getFlowSpeedRange', daily)
  const { max_water_temp, avg_water_temp, min_water_temp } = await ask('watertemperatureaverage', water)
  const { max_flow_velocity, avg_flow_velocity } = await ask('flowvelocityaverage', { ...week, ...water })
  expect(total(temperatures, 'count')).toBe(total(speeds, 'count'))
  // Cancelled and running orders have no flow rate.
  expect(total(speeds, 'count') / showers.count).toBeGreaterThan(0.98)
  expect(temperatures[0].temperature).toBe(
    `${Math.floor(min_water_temp)} ℃ ~ ${Math.floor(min_water_temp) + 1} ℃`,
  )
  expect(temperatures.at(-1).temperature).toMatch(`${Math.floor(max_water_temp)} ℃`)
  expect(speeds.at(-1).area).toMatch(`${Math.floor(max_flow_velocity)} - `)
  const days = [await ask('getTemperatureAverage', daily), await ask('getFlowSpeedAverage', daily)]
  expect(days.map(({ length }) => length)).toEqual([7, 7])
  expect(total(days[0], 'water_temp') / 7).toBeCloseTo(avg_water_temp, 0)
  expect(total(days[1], 'flow_speed') / 7).toBeCloseTo(avg_flow_velocity, 0)

  const everybody = await ask('getUserWhiteList', page)
  const newcomers = await ask('getUserWhiteList', { ...page, start_time: week.start, end_time: week.end })
  const residents = await ask('getstaffoverview', week)
  expect(residents.staff_count.total_count).toBe(everybody.count)
  expect(residents.sleeping_user_count).toBe(everybody.cash_coupon_balance.InactiveCount)
  expect(residents.newstaff_count).toBe(newcomers.count)
  expect(newcomers.count).toBeGreaterThan(0)
  const buildings = await ask('getbuildingstaffcountstatistics', week)
  expect(total(buildings, 'total_count')).toBe(everybody.count)
  expect(total(buildings, 'active_count')).toBe(residents.consume_count.total_count)
  const { new_staff_trend, active_staff_trend } = await ask('getnewstafftrend', week)
  expect([new_staff_trend.length, active_staff_trend.length]).toEqual([7, 7])
  expect(total(new_staff_trend, 'count')).toBe(newcomers.count)
  const means = await ask('getstaffconsumeoverview', weekQuery)
  const { consume_money } = await ask('getconsumeoverview', { ...weekQuery, consume_type: 'all' })
  const each = means.avg_staff_daily_consumption * 7
  expect(each * residents.consume_count.total_count).toBeCloseTo(consume_money)
  expect(means.avg_staff_consume_count * means.avg_total_consume_money).toBeCloseTo(each)

  const year = { start: '2025-04-01 00:00:00', end: '2026-03-31 23:59:59' }
  const repairs = async (status = '') =>
    (await ask('listRepair', { ...year, ...page, type: '0', status })).count
  const dates = await ask('damagesymptomrepaircountstatistics', year)
  expect(dates).toHaveLength(365)
  expect(total(dates, 'repair_count')).toBe(await repairs())
  expect(total(await ask('devicerepaircountstatistics', year), 'repair_count')).toBe(await repairs())
  const { process_time, avg_time } = await ask('repairprocesstimestatistics', year)
  expect(total(process_time, 'count')).toBe((await repairs()) - (await repairs('canceled')))
  expect(process_time[0]).toEqual({ day: 'untreat', count: await repairs('untreat') })
  expect(avg_time / 86_400).toBeGreaterThan(0.5)
  for (const { damage_symptom, count } of await ask('repairdamagesymptomstatistics', year)) {
    const alike = { ...year, ...page, type: '0', damage_status: damage_symptom }
    expect((await ask('listRepair', alike)).count, damage_symptom).toBe(count)
  }
})
