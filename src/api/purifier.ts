// What boiling-water machines tell that purify their water.
import { call, type Figures } from './call'

interface OfDevice {
  device_id: number | string
}
type Asked = OfDevice & { start_time: string; end_time: string }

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
/** What its sensors read now: temperatures in 0.01 ℃, pressures in kPa, electricity in thousandths, water in litres. */
export type PurifierLiveData = Figures<typeof readings>
export const GetPurifierData = call<OfDevice, PurifierLiveData>('purifierData', { numbers: readings })

const electricity = { TotalHeatingPowerConsumption: Number, TotalInsulationPowerConsumption: Number }
const consumed = { ConsumeCount: Number, ConsumeMoney: Number }
const daily = {
  ...electricity,
  ...consumed,
  TotalRawwaterReplenishment: Number,
  TotalRawwaterReplenishmentCount: Number,
  ConsumeWater: Number,
  TotalWastewaterVolume: Number,
  WastewaterRatio: Number,
  AverageTdsPurewater: Number,
  Profit: Number,
}
interface Timed {
  CreateAt: string
}
/** A day: water in litres, its wasted part in per cent, electricity in kWh, money in yuan. */
export type PurifierDayReport = Timed & Figures<typeof daily>
export const GetPurifierReportDay = call<
  OfDevice & { start_date: string; end_date: string },
  PurifierDayReport[]
>('purifierReportDay', { numbers: daily })

export type PurifierConsumption = Timed & Figures<typeof consumed>
export const GetPurifierConsumeCount = call<Asked, PurifierConsumption[]>('purifierConsumeCount', {
  numbers: consumed,
})

/** In kWh: to heat the water, and to keep it warm. */
export type PurifierElectricity = Timed & Figures<typeof electricity>
export const GetPurifierElectricity = call<Asked, PurifierElectricity[]>('purifierElectricity', {
  numbers: electricity,
})

const tds = { AverageTdsRawwater: Number, AverageTdsPurewater: Number }
/** What was dissolved in the water of a day, in ppm. */
export type PurifierTds = { CreateDate: string } & Figures<typeof tds>
export const GetPurifierTds = call<Asked, PurifierTds[]>('purifierTds', { numbers: tds })

/** How full its tank was. */
export const GetPurifierReportWater = call<Asked, (Timed & { WaterPercentage: number })[]>(
  'purifierReportWater',
  { numbers: { WaterPercentage: Number } },
)

const measured = {
  RawWaterVolume: Number,
  PureWaterVolume: Number,
  WasteWaterVolume: Number,
  WastewaterRatio: Number,
  HeatingPowerConsumption: Number,
  PreservationTime: Number,
  PreservationPowerConsumption: Number,
}
/** Something that it did. Only what belongs to its type is measured; here, the wasted part is a fraction. */
export type PurifierEvent = Timed & { EventType: number } & Partial<Figures<typeof measured>>
export const GetPurifierEvents = call<Asked, PurifierEvent[]>('purifierEvents', {
  numbers: { EventType: Number, ...measured },
})
