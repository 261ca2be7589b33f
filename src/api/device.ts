// Devices: lists, details, statistics, and the actions that operators can run on them.
import { call, DEVICE_TIMEOUT, type NumberFields, type Numbers, type Paging } from './call'
import { rateNumbers, type RateInfo } from './rate'

/** A device in the project. */
export interface DeviceRow {
  device_id: number
  device_name: string
  device_type: number
  /** Some models have an extra function, such as measuring electricity. */
  device_mode: number
  group_id: number
  group_name: string
  /** The code of the device model. */
  group_device_model: string
  net_type: number
  /** The network over which orders reach the device. 0: the device decides. */
  primary_consume_net_type: number
  /** The device's Bluetooth address. */
  ble_mac: string
  ble_name: string
  /** The gateway over which the device communicates. */
  gateway_addr: string
  /** 0: working, 3: offline, 6: under maintenance. */
  status: number
  /** Only if the device is working. 1: free, 2: in use. */
  consume_status: number
  /** 1: the device has an active alarm. */
  alert_status: number
  /** 1: somebody has reported a fault. */
  repair_status: number
  /** The device's status at the payment service. 1: signed (加签), or registered (进件). */
  is_consume_sign: number
  alipay_entry_status: number
  building_id: string
  floor_id: string
  room_id: string
  building_name: string
  floor_name: string
  room_name: string
  /** If it is 0 or missing, only the first port is known. */
  port_count?: number
  mult_port_mode?: 0 | 1
  /** 1: one person at a time, 2: several. */
  consume_mode: number
  /**
   * Pulses per litre. `unit_value` contains those of all ports, separated by commas; each of the other fields belongs
   * to one port. 0: the port was never calibrated.
   */
  unit_value: string
  unit_value_1?: number
  unit_value_2?: number
  unit_value_3?: number
  unit_value_4?: number
  /** Only for devices that measure by pulses. */
  pulse?: number
  /** The controller to which a washing machine, dryer or shoe washer is bound. */
  control_device_id?: number
  /** The same in the device's own record. There may be several, separated by commas. */
  src_device_ids?: string
  description: string
  last_update_time: string
  createat: string
  /** The number of fault reports and complaints. */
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

/** The ids of a place. An empty id means all places. */
export interface PlaceIds {
  building_id: string
  floor_id: string
  room_id: string
}

/** Filters devices either by service or by type. */
type KindFilter = { consume_type: number } | { device_type: number }

/** Filters for the state of a device. Only one can be set at a time. */
export type StateFilter =
  { status?: number } | { consume_status: number } | { repair_status: 1 } | { alert_status: 1 }

interface ListQuery extends Paging {
  device_addr: string
  net_type?: number
  /** 1: under maintenance, 3: not under maintenance. */
  maintain_status?: 1 | 3
}
/** Asks either for a page of the list, or for all devices that can be tested. */
type DeviceQuery = PlaceIds & KindFilter & StateFilter & (ListQuery | { type: 'test' })

/** Adds the default filters for groups and networks, because the servers require them. */
const withDefaultFilters = <Query>(query: Query) => ({ group_id: -1, net_type: 0, ...query })

export const GetDeviceList = (query: DeviceQuery) =>
  call<DeviceQuery, { rows: DeviceRow[]; count: number }>('getdevicelist', {
    numbers: { ...device, count: Number },
  })(withDefaultFilters(query))

/** Returns an empty record if the device doesn't exist. */
export const GetDeviceDetailById = call<{ id: number | string }, DeviceRow>('getdevicebyid', {
  numbers: device,
})

/** The settings of a device. */
export interface DeviceSettings {
  device_id: number | string
  device_name?: string
  group_id: number
  device_type: number
  port_count: number
  /** 1: one person at a time, 2: several. */
  consume_mode: number
  /** Only when adding a device. */
  net_type?: number
  imei?: string
  /** The network over which orders reach the device. 0: the device decides. */
  primary_consume_net_type: number
  building_id: string
  floor_id: string
  room_id: string
  description: string
  mult_port_mode: 0 | 1
  /** The controller to which a washing machine, dryer or shoe washer is bound. */
  control_device_id?: number | string
}

/** Adds a device (0) or edits one (1). */
export const AddDevice = call<{ tag: 0 | 1; dev: DeviceSettings }>('adddevice')

export const JoinProject = call<{ device_id: number | string; app_id: string; force: 0 | 1 }>('joinproject')

/** The platform's record of a device, which may belong to any project. */
export const GetDeviceInfoFromPm = call<
  { device_id: string },
  { device_id: number; net_type: number; imei: string }
>('getDeviceInfoFromPm', { numbers: { device_id: Number, net_type: Number } })

/**
 * One device, several separated by commas, or all devices of a type at a place. If neither a device nor a building were
 * given, this would affect the whole project.
 */
export type MaintainedDevices =
  { device_ids: `${number}${string}` } | ({ device_ids: ''; device_type: number } & PlaceIds)

export type MaintainParams = MaintainedDevices & {
  /** The planned end. Required when maintenance starts. */
  normal_time?: string
  /** Set it to end the maintenance. */
  act?: 'cancel'
  /** The operator who ends the maintenance. */
  system_id?: string
}
export const SetDeviceMaintain = call<MaintainParams>('deviceMaintain')
/** The planned end to send if none is planned. */
export const OPEN_END = '2099-01-01 00:00:00'

// Actions on a single device.
/** Deletes a device. Only used with the status 5: deleted. */
export const EditDeviceStatus = call<{ device_id: number; status: 5 }>('editdevicestatus')
export const SetDeviceReset = call<{ device_id: number; order_id?: string }>('devicereset', {
  timeout: DEVICE_TIMEOUT,
})
export const UnbindController = call<{ device_id: number }>('unbindController')
/** `use_fixed_unitvalue`: use the pulses per litre that were found by calibration. */
export const SendToDeviceRateById = call<{ device_id: number; use_fixed_unitvalue?: 0 | 1 }>(
  'sendToDeviceRateById',
)
export const QueryDeviceRateById = call<{ device_id: number }, RateInfo>('queryDeviceRateById', {
  numbers: rateNumbers,
})
export const EndDeviceAlert = call<{ device_id: number }>('systemNotifyClose')
/** `text` is the content of the device's QR code as URL-safe Base64. */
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
/** The consumption on one device during a period. */
export interface DeviceUsageRecord extends NumberFields<typeof usage> {
  device_name: string
  /** Building, floor and room with a separator. Empty if the device has no place. */
  device_area: string
}

interface DeviceUsageQuery extends PlaceIds {
  device_type: number
  device_id: string
  start: string
  end: string
  /** The lowest amount of an order, in yuan. */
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
    /** The number of litres. Servers use one of these two names. */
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
/** The number of devices in each state. */
export type DeviceStatusCounts = NumberFields<typeof states>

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
/** The number of devices of one type in each state. */
export type DeviceTypeCounts = NumberFields<typeof typeStates>

export const GetDeviceStatistics = (devices: PlaceIds & KindFilter) =>
  call<typeof devices & { status: -1 }, DeviceStatusCounts>('getDeviceStatistics', { numbers: states })(
    withDefaultFilters({ ...devices, status: -1 }),
  )
export const allDevicesQuery = { building_id: '', floor_id: '', room_id: '', consume_type: -1 }

/** The numbers by device type. Without a filter, for the whole project. */
export const GetDeviceOverviewStatistics = call<
  object | (PlaceIds & { device_type: number }),
  DeviceTypeCounts[]
>('getDeviceOverviewStatistics', { numbers: typeStates })

export const deviceConsumption = {
  total_consume_count: Number,
  total_consume_money: Number,
  /** Per order. */
  avg_consume_money: Number,
  total_consume_energy: Number,
  total_consume_timing: Number,
  total_water_volume: Number,
}
/** The total consumption on a device since it was installed, in yuan, joules, seconds and litres. */
export type DeviceConsumeFigures = NumberFields<typeof deviceConsumption>

/** Takes several device numbers, separated by commas, and returns the figures in the same order. */
export const GetDeviceListStatisticsConsume = call<{ device_id: string }, DeviceConsumeFigures[]>(
  'getDeviceListStatisticsConsume',
  { numbers: deviceConsumption },
)

const runningOverview = {
  total_consume_money: Number,
  total_consume_count: Number,
  /** Per order. */
  avg_consume_money: Number,
  repair_total_count: Number,
  maintain_count: Number,
  total_consume_energy: Number,
  total_consume_energy_money: Number,
  total_refill_water_volume: Number,
  total_refill_water_volume_money: Number,
  total_consume_water_volume: Number,
  total_waste_water_volume: Number,
  /** The percentage of the refilled water that was wasted. */
  total_waste_water_volume_rate: Number,
  total_cost_money: Number,
  total_profit_money: Number,
}
/**
 * The totals of a device since it went online, in yuan, joules and litres. Only water purifiers measure their own
 * consumption.
 */
export type DeviceRunningOverview = NumberFields<typeof runningOverview> & { device_create_at: string }

export const GetDeviceRunningOverview = call<{ device_id: number | string }, DeviceRunningOverview>(
  'deviceRunningOverview',
  { numbers: runningOverview },
)
