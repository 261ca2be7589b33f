// Data from machines that purify and boil drinking water. It is derived from the orders in the books.
import type {
  GetPurifierConsumeCount,
  GetPurifierData,
  GetPurifierElectricity,
  GetPurifierEvents,
  GetPurifierReportDay,
  GetPurifierReportWater,
  GetPurifierTds,
  PurifierEvent,
} from '../../src/api/purifier'
import { answer, needs } from '../answer'
import type { Project } from '../data'
import { dateTime, integer } from '../fields'
import { refuse } from '../protocol'
import { addSeconds, datesIn, daysAgo, noise, range, sum, sumMoney } from '../seed'
import { entriesOf, tally } from './books'
import { rowOf } from './device-records'
import { deviceOf, type Device } from './devices'

/** The capacity of the tank, and the level below which it is refilled. In litres. */
const FULL = 20
const LOW = 8

/** The share of the electricity that is used for keeping the water warm. */
const KEEP_WARM_SHARE = 0.15

/** The `device_mode` of machines that purify their water. */
export const PURIFIER_MODE = 43

/** The prices of a litre of water and of a kilowatt hour, in yuan. */
export const PRICES = { litre: 0.004, energy: 0.55 }

const round = (value: number) => Math.round(value * 100) / 100

/** The consumption and the refills of a machine on one day, up to now. The day begins with a full tank. */
function dayOf(project: Project, device: Device, date: string) {
  const midnight = `${date} 00:00:00`
  const query = { start: midnight, end: `${date} 23:59:59`, devices: [device] }
  const orders = [...entriesOf(project, 'order', query)]
  const random = (seed: number) => noise(device.device_id + seed, Number(date.replaceAll('-', '')))
  const refills: { at: string; pure: number }[] = []
  const levels = [{ at: midnight, litres: FULL }]
  for (const { create_at, litres } of orders) {
    const remaining = levels.at(-1)!.litres - litres
    if (remaining < LOW) refills.push({ at: create_at, pure: FULL - remaining })
    levels.push({ at: create_at, litres: remaining < LOW ? FULL : remaining })
  }
  const energy = sum(orders, ({ joules }) => joules) / 3.6e6
  return {
    date,
    orders,
    refills,
    levels,
    heatingEnergy: (1 - KEEP_WARM_SHARE) * energy,
    keepWarmEnergy: KEEP_WARM_SHARE * energy,
    /** The share of the incoming water that is wasted. */
    wasteShare: 0.22 + 0.1 * random(1),
    tds: { raw: 160 + 60 * random(2), pure: 8 + 6 * random(3) },
  }
}
type Day = ReturnType<typeof dayOf>

/** The days of a period, up to now. */
function daysOf(project: Project, id: number, start: string, end: string) {
  const device = deviceOf(project, id)
  if (rowOf(project, device).device_mode !== PURIFIER_MODE) refuse('error_args', 'the device is no purifier')
  const now = daysAgo(0)
  return datesIn({ start, end: end < now ? end : now }).map(date => dayOf(project, device, date))
}

/** The totals of each day in a period. */
export function purifierReport(project: Project, id: number, start: string, end: string) {
  return daysOf(project, id, start, end).map(
    ({ date, orders, refills, heatingEnergy, keepWarmEnergy, wasteShare, tds }) => {
      const raw = sum(refills, ({ pure }) => pure) / (1 - wasteShare)
      const money = sumMoney(orders, order => order.money)
      return {
        CreateAt: `${date} 00:00:00`,
        TotalRawwaterReplenishment: round(raw),
        TotalRawwaterReplenishmentCount: refills.length,
        ConsumeWater: round(sum(orders, ({ litres }) => litres)),
        ConsumeCount: orders.length,
        ConsumeMoney: money,
        TotalWastewaterVolume: round(raw * wasteShare),
        WastewaterRatio: refills.length ? round(100 * wasteShare) : 0,
        TotalHeatingPowerConsumption: round(heatingEnergy),
        TotalInsulationPowerConsumption: round(keepWarmEnergy),
        AverageTdsPurewater: round(tds.pure),
        Profit: round(money - PRICES.litre * raw - PRICES.energy * (heatingEnergy + keepWarmEnergy)),
      }
    },
  )
}

/** Creates an event. Measurements that don't belong to its type are undefined. */
const event = (CreateAt: string, EventType: number, measurements: Partial<PurifierEvent> = {}) => ({
  CreateAt,
  EventType,
  RawWaterVolume: measurements.RawWaterVolume,
  PureWaterVolume: measurements.PureWaterVolume,
  WasteWaterVolume: measurements.WasteWaterVolume,
  WastewaterRatio: measurements.WastewaterRatio,
  HeatingPowerConsumption: measurements.HeatingPowerConsumption,
  PreservationTime: measurements.PreservationTime,
  PreservationPowerConsumption: measurements.PreservationPowerConsumption,
})

/** The events of a day: keeping the water warm at night, and then each refilling, followed by heating. */
function eventsOf({ date, refills, heatingEnergy, keepWarmEnergy, wasteShare }: Day) {
  return [
    event(`${date} 00:30:00`, 8),
    event(`${date} 05:30:00`, 16, { PreservationTime: 18_000, PreservationPowerConsumption: keepWarmEnergy }),
    ...refills.flatMap(({ at, pure }) => [
      event(addSeconds(at, 20), 0),
      event(addSeconds(at, 260), 1, {
        RawWaterVolume: pure / (1 - wasteShare),
        PureWaterVolume: pure,
        WasteWaterVolume: (pure * wasteShare) / (1 - wasteShare),
        WastewaterRatio: wasteShare,
      }),
      event(addSeconds(at, 265), 2),
      event(addSeconds(at, 600), 4, { HeatingPowerConsumption: heatingEnergy / refills.length }),
    ]),
  ]
}

const deviceId = { device_id: integer }
const deviceAndPeriod = { ...deviceId, start_time: dateTime, end_time: dateTime }

answer<typeof GetPurifierReportDay>()(
  'purifierReportDay',
  { ...deviceId, start_date: dateTime, end_date: dateTime },
  needs(20, ({ fields: { device_id, start_date, end_date }, project }) =>
    purifierReport(project, device_id, start_date, end_date),
  ),
)

answer<typeof GetPurifierEvents>()(
  'purifierEvents',
  deviceAndPeriod,
  needs(20, ({ fields: { device_id, start_time, end_time }, project }) => {
    const now = daysAgo(0)
    return daysOf(project, device_id, start_time, end_time)
      .flatMap(eventsOf)
      .filter(({ CreateAt }) => CreateAt <= now)
      .map((event, index) => ({ ID: index + 1, ...event }))
      .reverse()
  }),
)

/** One row for each hour in which there were orders. */
answer<typeof GetPurifierConsumeCount>()(
  'purifierConsumeCount',
  deviceAndPeriod,
  needs(20, ({ fields: { device_id, start_time, end_time }, project }) =>
    daysOf(project, device_id, start_time, end_time).flatMap(({ orders }) =>
      [...tally(orders, ({ create_at }) => create_at.slice(0, 13))].map(([hour, { count, money }]) => ({
        CreateAt: `${hour}:00:00`,
        ConsumeCount: count,
        ConsumeMoney: money,
      })),
    ),
  ),
)

answer<typeof GetPurifierElectricity>()(
  'purifierElectricity',
  deviceAndPeriod,
  needs(20, ({ fields: { device_id, start_time, end_time }, project }) =>
    daysOf(project, device_id, start_time, end_time).flatMap(({ orders, heatingEnergy, keepWarmEnergy }) =>
      [...tally(orders, ({ create_at }) => create_at.slice(0, 13))].map(([hour, { count }]) => ({
        CreateAt: `${hour}:00:00`,
        TotalHeatingPowerConsumption: (heatingEnergy * count) / orders.length,
        TotalInsulationPowerConsumption: (keepWarmEnergy * count) / orders.length,
      })),
    ),
  ),
)

answer<typeof GetPurifierTds>()(
  'purifierTds',
  deviceAndPeriod,
  needs(20, ({ fields: { device_id, start_time, end_time }, project }) =>
    daysOf(project, device_id, start_time, end_time).map(({ date, tds }) => ({
      CreateDate: `${date} 00:00:00`,
      AverageTdsRawwater: round(tds.raw),
      AverageTdsPurewater: round(tds.pure),
    })),
  ),
)

const levelAt = ({ levels }: Day, time: string) => levels.findLast(({ at }) => at <= time)!.litres

/** One row for each half hour. */
answer<typeof GetPurifierReportWater>()(
  'purifierReportWater',
  deviceAndPeriod,
  needs(20, ({ fields: { device_id, start_time, end_time }, project }) => {
    const now = daysAgo(0)
    return daysOf(project, device_id, start_time, end_time).flatMap(day =>
      range(0, 47)
        .map(halfHour => addSeconds(`${day.date} 00:00:00`, halfHour * 1800))
        .filter(time => time <= now)
        .map(time => ({ CreateAt: time, WaterPercentage: Math.round((100 * levelAt(day, time)) / FULL) })),
    )
  }),
)

answer<typeof GetPurifierData>()(
  'purifierData',
  deviceId,
  needs(20, ({ fields: { device_id }, project }) => {
    const now = daysAgo(0)
    const [today] = daysOf(project, device_id, now, now)
    const litres = levelAt(today, now)
    // Sensor values vary a little, and change every 15 seconds.
    const vary = (value: number, seed: number) =>
      Math.round(value * (0.98 + 0.04 * noise(Math.floor(Date.now() / 15_000), seed)))
    return {
      WaterTemperature1: vary(9420, 1),
      WaterTemperature2: vary(1780, 2),
      WaterPress1: vary(285, 3),
      WaterPress2: vary(410, 4),
      WaterTds1: Math.round(today.tds.raw),
      WaterTds2: Math.round(today.tds.pure),
      WaterPercentage: Math.round((100 * litres) / FULL),
      SurplusWater: litres,
      ElectricityVoltage: vary(221_000, 5),
      ElectricityPower1: vary(1_460_000, 6),
      ElectricityCurrent1: vary(6600, 7),
      PowerVoltage: vary(121, 8),
      EventType: litres === FULL ? 1 : 0,
    }
  }),
)
