// Statistics of a project by day, place, device and so on. Most are shown on the statistics page.
import { call, type NumberFields } from './call'
import type { PlaceIds } from './device'
import type { Period } from './home'

/**
 * Filters by device type. For "全部", the statistics page sends an empty text, but a card with filters of its own sends
 * "-1".
 */
type ConsumptionQuery = Period & Partial<PlaceIds> & { device_type: number | string }
type TimeFields = { start_time: string; end_time: string }

// ---- Residents

const counts = { total_count: Number, male_count: Number, female_count: Number }
type Counts = NumberFields<typeof counts>
export interface StaffOverview {
  staff_count: Counts
  /** Residents who were registered in the period. */
  newstaff_count: number
  sleeping_user_count: number
  /** Residents who have consumed something in the period. */
  consume_count: { total_count: number }
}
export const GetStaffOverview = call<Period, StaffOverview>('getstaffoverview', {
  numbers: { ...counts, newstaff_count: Number, sleeping_user_count: Number },
})

export interface BuildingStaffCount {
  building_name: string
  /** Residents who have consumed something in the period. */
  active_count: number
  total_count: number
}
export const GetBuildingStaffCountStatistics = call<Period, BuildingStaffCount[]>(
  'getbuildingstaffcountstatistics',
  { numbers: { active_count: Number, total_count: Number } },
)

// ---- Consumption. Money is in yuan

const averages = {
  avg_staff_daily_consumption: Number,
  avg_staff_consume_count: Number,
  avg_total_consume_money: Number,
}
/** The average resident: money spent per day, number of uses, and price of a use. */
export type StaffConsumeOverview = NumberFields<typeof averages>
export const GetStaffConsumeOverview = call<Period & { device_type: number | string }, StaffConsumeOverview>(
  'getstaffconsumeoverview',
  { numbers: averages },
)

/** The consumption in a building, on a floor, in a room or on a device. */
export interface PlaceConsumption {
  id: string
  name: string
  money: number
  count: number
  /** In litres, seconds or uses, depending on the query. */
  consume_value: number
}
const consumption = { numbers: { money: Number, count: Number, consume_value: Number } }
interface ChargeFilter {
  /** 0: litres, 1: seconds, 2: uses, -1: all. Some servers read this field, others the one with the other spelling. */
  chargeoption?: number
  charge_option?: number
  /** Set if the statistics of buildings have a filter of their own. */
  isSelected?: true
}
export const GetBuildingConsumeStatistics = call<ConsumptionQuery & ChargeFilter, PlaceConsumption[]>(
  'getbuildingconsumestatistics',
  consumption,
)
export const GetFloorConsumeStatistics = call<
  ConsumptionQuery & ChargeFilter & { building_id: string },
  PlaceConsumption[]
>('getfloorconsumestatistics', consumption)
export const GetRoomConsumeStatistics = call<
  ConsumptionQuery & ChargeFilter & { floor_id: string },
  PlaceConsumption[]
>('getroomconsumestatistics', consumption)
export const GetRoomDeviceConsumeStatistics = call<
  ConsumptionQuery & ChargeFilter & { room_id: string },
  PlaceConsumption[]
>('getroomdeviceconsumestatistics', consumption)

export interface SourceCount {
  /** The channel through which the orders were placed. */
  source: number
  count: number
  total_money: number
}
export const GetConsumeActionSourceStatistics = call<ConsumptionQuery, SourceCount[]>(
  'getconsumeactionsourcestatistics',
  { numbers: { source: Number, count: Number, total_money: Number } },
)

export interface DeviceTypeCount {
  device_type: number
  count: number
  total_money: number
}
export const GetConsumeDeviceTypeStatistics = call<ConsumptionQuery, DeviceTypeCount[]>(
  'consumedevicetypestatistics',
  { numbers: { device_type: Number, count: Number, total_money: Number } },
)

export interface OrderStatusCount {
  status: string
  count: number
}
export const GetConsumeStatusDistribution = call<ConsumptionQuery, OrderStatusCount[]>(
  'consumestatusdistribution',
  {
    numbers: { count: Number },
  },
)

export interface PayChannelCount {
  /** 0: paid from the balance, 1: paid directly. */
  pay_channel: number
  count: number
}
export const GetConsumePayChannelDistribution = call<ConsumptionQuery, PayChannelCount[]>(
  'consumepaychanneldistribution',
  { numbers: { pay_channel: Number, count: Number } },
)

// ---- Water

type WaterQuery = Partial<Period & PlaceIds> & TimeFields & { device_type: number | string }

/** In °C. The average of the period, which is missing if no water was used, and that of each day. */
export const GetWaterTemperatureAverage = call<
  WaterQuery,
  { avg_water_temp: number | null; data?: { date: string; avg_temperature: number }[] }
>('watertemperatureaverage', { numbers: { avg_water_temp: Number, avg_temperature: Number } })
const velocities = { avg_flow_velocity: Number, max_flow_velocity: Number }
/** In litres per minute. */
export type FlowVelocity = NumberFields<typeof velocities>
export const GetFlowVelocityAverage = call<WaterQuery, FlowVelocity | '[]'>('flowvelocityaverage', {
  numbers: velocities,
})

export interface TemperatureCount {
  /** A range: "from … to". */
  temperature: string
  count: number
}
export const GetWaterTemperatureStatistics = call<
  TimeFields & { consume_type: 'all'; splitValue: 1 } & (
      (Period & Partial<PlaceIds> & { deviceType: 0 }) | { device_type: 0 }
    ),
  TemperatureCount[]
>('watertemperaturestatistics', { numbers: { count: Number } })

/** Statistics by day. */
type DailyQuery = Period & { charge_option: 0; device_type: 0 }
/** `date_time` looks like "20240310". */
export const GetTemperatureAverage = call<DailyQuery, { date_time: string; water_temp: number }[]>(
  'getTemperatureAverage',
  { numbers: { water_temp: Number } },
)
export const GetFlowSpeedAverage = call<DailyQuery, { date_time: string; flow_speed: number }[]>(
  'getFlowSpeedAverage',
  { numbers: { flow_speed: Number } },
)
export const GetFlowSpeedRange = call<DailyQuery, { area: string; count: number }[]>('getFlowSpeedRange', {
  numbers: { count: Number },
})

/** Statistics by day, in the same format as the trend of the orders. */
export const GetFlowSpeedTrend = call<
  Period & PlaceIds & { consume_type: 'all'; deviceType: 0; charge_option: 0; business_mode: 2 },
  { date_time: string; flow_speed: number }[]
>('getconsumetrend', { numbers: { flow_speed: Number } })

export const GetBuildingTemperatures = call<
  Period & { charge_option: -1 },
  { name: string; water_temp: number }[]
>('buildingTemperatures', { numbers: { water_temp: Number } })
export const GetBuildingFlowSpeeds = call<Period, { name: string; flow_speed: number }[]>(
  'buildingFlowSpeeds',
  { numbers: { flow_speed: Number } },
)

// ---- Repairs

type RepairQuery = Period & { device_type?: number }

export interface RepairDay {
  date: string
  repair_count: number
}
export const GetDamageSymptomRepairCountStatistics = call<RepairQuery, RepairDay[]>(
  'damagesymptomrepaircountstatistics',
  { numbers: { repair_count: Number } },
)

export interface DeviceRepairs {
  device_type: number
  /** The device's number. */
  device_addr: number | string
  address: string
  repair_count: number
}
export const GetDeviceRepairCountStatistics = call<Period, DeviceRepairs[]>('devicerepaircountstatistics', {
  numbers: { device_type: Number, repair_count: Number },
})

export interface SymptomCount {
  damage_symptom: string
  count: number
}
export const GetRepairDamageSymptomStatistics = call<Period, SymptomCount[]>(
  'repairdamagesymptomstatistics',
  { numbers: { count: Number } },
)

export interface RepairTimes {
  /** In seconds. */
  avg_time: number
  /** The number of repairs by how many days they took: "untreat", "handling", "1", "3", "10+" … */
  process_time: { day: string | number; count: number }[]
}
export const GetRepairProcessTimeStatistics = call<Period, RepairTimes>('repairprocesstimestatistics', {
  numbers: { avg_time: Number, count: Number },
})
