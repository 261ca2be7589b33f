import { call, SOON_BY_DEVICE, type Figures, type Numbers, type Paging } from './call'
import { rateNumbers, type RateInfo } from './rate'

/** A device of the project. */
export interface DeviceRow {
  device_id: number
  device_name: string
  device_type: number
  /** Some machines of a type can do more than others: these measure the electricity, for example. */
  device_mode: number
  group_id: number
  group_name: string
  /** The model's code. */
  group_device_model: string
  net_type: number
  /** The network that orders come over; 0: the device decides. */
  primary_consume_net_type: number
  /** How it is found over Bluetooth. */
  ble_mac: string
  ble_name: string
  /** What it reports through. */
  gateway_addr: string
  /** 0: works, 3: offline, 6: in maintenance. */
  status: number
  /** Of a device that works, 1: free, 2: in use. */
  consume_status: number
  /** 1: it gives a warning. */
  alert_status: number
  /** 1: somebody has reported it. */
  repair_status: number
  /** 1: the payment service has signed it, or has it on its list. */
  is_consume_sign: number
  alipay_entry_status: number
  building_id: string
  floor_id: string
  room_id: string
  building_name: string
  floor_name: string
  room_name: string
  /** 0 or nothing: only the first port is known. */
  port_count?: number
  mult_port_mode?: 0 | 1
  /** 1: one person at a time, 2: several. */
  consume_mode: number
  /** Pulses per litre: of each port, 0 for one that was never calibrated, or all in one text. */
  unit_value: string
  unit_value_1?: number
  unit_value_2?: number
  unit_value_3?: number
  unit_value_4?: number
  /** Only of a device that measures by pulses at all. */
  pulse?: number
  /** Of the controller that a washer, dryer or shoe washer is bound to. */
  control_device_id?: number
  /** The same as its own record tells it; several have commas between them. */
  src_device_ids?: string
  description: string
  last_update_time: string
  createat: string
  /** How often it was reported and complained about. */
  repair_complaints_count: number
}

const device: Numbers<DeviceRow> = {
  device_id: Number,
  device_type: Number,
  device_mode: Number,
  group_id: Number,
  net_type: Number,
  primary_consume_net_type: Number,
  status: Number,
  consume_status: Number,
  alert_status: Number,
  repair_status: Number,
  is_consume_sign: Number,
  alipay_entry_status: Number,
  port_count: Number,
  mult_port_mode: Number,
  consume_mode: Number,
  unit_value_1: Number,
  unit_value_2: Number,
  unit_value_3: Number,
  unit_value_4: Number,
  pulse: Number,
  control_device_id: Number,
  repair_complaints_count: Number,
}

/** Where devices stand; empty ids stand for all places. */
export interface PlaceIds {
  building_id: string
  floor_id: string
  room_id: string
}

/** Devices are told apart by what they are used for, or by their type. */
type KindFilter = { consume_type: number } | { device_type: number }

/** One state at a time. */
export type StateFilter =
  { status?: number } | { consume_status: number } | { repair_status: 1 } | { alert_status: 1 }

interface Listed extends Paging {
  device_addr: string
  net_type?: number
  /** 1: in maintenance, 3: not. */
  maintain_status?: 1 | 3
}
/** Page by page; or else all that can be tested, at once. */
type DeviceQuery = PlaceIds & KindFilter & StateFilter & (Listed | { type: 'test' })

/** Of all groups and networks, unless the query names one: servers want to be told. */
const ofAll = <Query>(query: Query) => ({ group_id: -1, net_type: 0, ...query })

export const GetDeviceList = (query: DeviceQuery) =>
  call<DeviceQuery, { rows: DeviceRow[]; count: number }>('getdevicelist', {
    numbers: { ...device, count: Number },
  })(ofAll(query))

/** An empty record: there is none. */
export const GetDeviceDetailById = call<{ id: number | string }, DeviceRow>('getdevicebyid', {
  numbers: device,
})

/** What can be set for a device. */
export interface DeviceSettings {
  device_id: number | string
  device_name?: string
  group_id: number
  device_type: number
  port_count: number
  /** 1: one person at a time, 2: several. */
  consume_mode: number
  /** Only of a new device. */
  net_type?: number
  imei?: string
  /** The network that orders come over; 0: the device decides. */
  primary_consume_net_type: number
  building_id: string
  floor_id: string
  room_id: string
  description: string
  mult_port_mode: 0 | 1
  /** Of the controller that a washer, dryer or shoe washer is bound to. */
  control_device_id?: number | string
}

/** Adds a device (0) or changes one (1). */
export const AddDevice = call<{ tag: 0 | 1; dev: DeviceSettings }>('adddevice')

export const JoinProject = call<{ device_id: number | string; app_id: string; force: 0 | 1 }>('joinproject')

/** What the platform knows of a device, whatever project it is in. */
export const GetDeviceInfoFromPm = call<
  { device_id: string },
  { device_id: number; net_type: number; imei: string }
>('getDeviceInfoFromPm', { numbers: { device_id: Number, net_type: Number } })

/**
 * One device, several with commas between their numbers, or all of a type at a place. Without a number and a building it
 * would be the whole project.
 */
export type MaintainedDevices =
  { device_ids: `${number}${string}` } | ({ device_ids: ''; device_type: number } & PlaceIds)

export type MaintainParams = MaintainedDevices & {
  /** The planned end; every start has one. */
  normal_time?: string
  /** Ends the maintenance. */
  act?: 'cancel'
  /** The operator who ends it. */
  system_id?: string
}
export const SetDeviceMaintain = call<MaintainParams>('deviceMaintain')
/** The planned end where none is planned. */
export const OPEN_END = '2099-01-01 00:00:00'

// What is done with one device.
export const EditDeviceStatus = call<{ device_id: number; status: 5 }>('editdevicestatus')
export const SetDeviceReset = call<{ device_id: number; order_id?: string }>('devicereset', {
  patience: SOON_BY_DEVICE,
})
export const UnbindController = call<{ device_id: number }>('unbindController')
/** `use_fixed_unitvalue`: with the pulses that its calibration found. */
export const SendToDeviceRateById = call<{ device_id: number; use_fixed_unitvalue?: 0 | 1 }>(
  'sendToDeviceRateById',
)
export const QueryDeviceRateById = call<{ device_id: number }, RateInfo>('queryDeviceRateById', {
  numbers: rateNumbers,
})
export const EndDeviceAlert = call<{ device_id: number }>('systemNotifyClose')
/** `text` is what the device's code is to say, in URL-safe Base64. */
export const SetQrCode = call<{ device_id: string; text: string }>('setqrcode')

const usage = {
  device_id: Number,
  device_type: Number,
  consume_count: Number,
  /** In litres, seconds and yuan. */
  total_consume_water: Number,
  total_consume_time: Number,
  total_consume_money: Number,
}
/** What one device was used for in a period. */
export interface DeviceUsageRecord extends Figures<typeof usage> {
  device_name: string
  /** Building, floor and room with a separator between them; empty for a device without a place. */
  device_area: string
}

interface DeviceUsageQuery extends PlaceIds {
  device_type: number
  device_id: string
  start: string
  end: string
  /** Of one order, in yuan. */
  consume_money_gt: string
  consume_money_lt: string
  consume_temp_gt: string
  consume_temp_lt: string
  total_consume_time_gt: string
  total_consume_time_lt: string
  total_consume_count_gt: string
  total_consume_count_lt: string
  order_by_column_asc: string
  order_by_column_desc: string
}

export const GetDeviceConsume = call<
  DeviceUsageQuery & Paging & { device_name: string; search_text: string },
  {
    rows: DeviceUsageRecord[]
    total_count: number
    /** Servers tell the litres under one name or the other. */
    external_fields: Partial<
      Record<`total_consume_${'money' | 'count' | 'water' | 'value'}` | 'total_count', number>
    >
  }
>('deviceconsume', {
  numbers: { ...usage, total_consume_count: Number, total_consume_value: Number, total_count: Number },
})

const states = {
  total_count: Number,
  online_count: Number,
  offline_count: Number,
  run_count: Number,
  free_count: Number,
  maintain_count: Number,
  repair_count: Number,
  early_warning_count: Number,
}
/** How many devices there are, by their state. */
export type DeviceStatusCounts = Figures<typeof states>

const typeStates = {
  device_type: Number,
  device_total_count: Number,
  device_online_count: Number,
  device_offline_count: Number,
  device_consume_count: Number,
  device_maintain_count: Number,
  device_repair_count: Number,
  device_early_warning_count: Number,
}
/** The same for one type of devices. */
export type DeviceTypeCounts = Figures<typeof typeStates>

export const GetDeviceStatistics = (devices: PlaceIds & KindFilter) =>
  call<typeof devices & { status: -1 }, DeviceStatusCounts>('getDeviceStatistics', { numbers: states })(
    ofAll({ ...devices, status: -1 }),
  )
export const everyDevice = { building_id: '', floor_id: '', room_id: '', consume_type: -1 }

/** By type; without a filter, of the whole project. */
export const GetDeviceOverviewStatistics = call<
  object | (PlaceIds & { device_type: number }),
  DeviceTypeCounts[]
>('getDeviceOverviewStatistics', { numbers: typeStates })

export const deviceConsumption = {
  total_consume_count: Number,
  total_consume_money: Number,
  /** Of one order. */
  avg_consume_money: Number,
  total_consume_energy: Number,
  total_consume_timing: Number,
  total_water_volume: Number,
}
/** Since a device is here: orders, yuan, joules, seconds and litres. */
export type DeviceConsumeFigures = Figures<typeof deviceConsumption>

/** For numbers with commas between them, in their order. */
export const GetDeviceListStatisticsConsume = call<{ device_id: string }, DeviceConsumeFigures[]>(
  'getDeviceListStatisticsConsume',
  { numbers: deviceConsumption },
)

const running = {
  total_consume_money: Number,
  total_consume_count: Number,
  /** Of one order. */
  avg_consume_money: Number,
  repair_total_count: Number,
  maintain_count: Number,
  total_consume_energy: Number,
  total_consume_energy_money: Number,
  total_refill_water_volume: Number,
  total_refill_water_volume_money: Number,
  total_consume_water_volume: Number,
  total_waste_water_volume: Number,
  /** In per cent of the water that was refilled. */
  total_waste_water_volume_rate: Number,
  total_cost_money: Number,
  total_profit_money: Number,
}
/** What became of a device since it went online: yuan, joules and litres. Only purifiers know what they took. */
export type DeviceRunningOverview = Figures<typeof running> & { device_create_at: string }

export const GetDeviceRunningOverview = call<{ device_id: number | string }, DeviceRunningOverview>(
  'deviceRunningOverview',
  { numbers: running },
)
