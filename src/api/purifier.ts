// Data from machines that purify and boil drinking water.
import { call, type NumberFields } from './call'

interface DeviceQuery {
  device_id: number | string
}
type DevicePeriod = DeviceQuery & { start_time: string; end_time: string }

const readings = {
  WaterTemperature1: Number,
  WaterTemperature2: Number,
  WaterPress1: Number,
  WaterPress2: Number,
  WaterTds1: Number,
  WaterTds2: Number,
  WaterPercentage: Number,
  SurplusWater: Number,
  ElectricityVoltage: Number,
  ElectricityPower1: Number,
  ElectricityCurrent1: Number,
  PowerVoltage: Number,
  EventType: Number,
}
/**
 * The current sensor values. Temperatures are in 0.01 ℃, pressures in kPa, water in litres, and electricity in
 * thousandths.
 */
export type PurifierLiveData = NumberFields<typeof readings>
export const GetPurifierData = call<DeviceQuery, PurifierLiveData>('purifierData', { numbers: readings })

const electricity = { TotalHeatingPowerConsumption: Number, TotalInsulationPowerConsumption: Number }
const consumption = { ConsumeCount: Number, ConsumeMoney: Number }
const dayTotals = {
  ...electricity,
  ...consumption,
  TotalRawwaterReplenishment: Number,
  TotalRawwaterReplenishmentCount: Number,
  ConsumeWater: Number,
  TotalWastewaterVolume: Number,
  WastewaterRatio: Number,
  AverageTdsPurewater: Number,
  Profit: Number,
}
interface TimedRecord {
  CreateAt: string
}
/** The totals of a day: water in litres, the wasted share in per cent, electricity in kWh, money in yuan. */
export type PurifierDayReport = TimedRecord & NumberFields<typeof dayTotals>
export const GetPurifierReportDay = call<
  DeviceQuery & { start_date: string; end_date: string },
  PurifierDayReport[]
>('purifierReportDay', { numbers: dayTotals })

export type PurifierConsumption = TimedRecord & NumberFields<typeof consumption>
export const GetPurifierConsumeCount = call<DevicePeriod, PurifierConsumption[]>('purifierConsumeCount', {
  numbers: consumption,
})

/** The electricity for heating the water and for keeping it warm, in kWh. */
export type PurifierElectricity = TimedRecord & NumberFields<typeof electricity>
export const GetPurifierElectricity = call<DevicePeriod, PurifierElectricity[]>('purifierElectricity', {
  numbers: electricity,
})

const tds = { AverageTdsRawwater: Number, AverageTdsPurewater: Number }
/** The dissolved solids in the water on one day, in ppm. */
export type PurifierTds = { CreateDate: string } & NumberFields<typeof tds>
export const GetPurifierTds = call<DevicePeriod, PurifierTds[]>('purifierTds', { numbers: tds })

/** The fill level of the tank. */
export const GetPurifierReportWater = call<DevicePeriod, (TimedRecord & { WaterPercentage: number })[]>(
  'purifierReportWater',
  { numbers: { WaterPercentage: Number } },
)

const measurements = {
  RawWaterVolume: Number,
  PureWaterVolume: Number,
  WasteWaterVolume: Number,
  WastewaterRatio: Number,
  HeatingPowerConsumption: Number,
  PreservationTime: Number,
  PreservationPowerConsumption: Number,
}
/**
 * An event, such as refilling. It only has the measurements that belong to its type. Here, the wasted share is a
 * fraction, not a percentage.
 */
export type PurifierEvent = TimedRecord & { EventType: number } & Partial<NumberFields<typeof measurements>>
export const GetPurifierEvents = call<DevicePeriod, PurifierEvent[]>('purifierEvents', {
  numbers: { EventType: Number, ...measurements },
})
