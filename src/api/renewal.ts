// Renewing the data cards of devices on the mobile network. Before the cards expire, the server creates orders, which
// operators pay.
import { call, SHORT_TIMEOUT, type NumberFields, type Paging } from './call'
import type { PlaceIds } from './device'

const orderNumbers = {
  status: Number,
  pay_status: Number,
  /** The number of devices in the order, and how many of them were abandoned or renewed. */
  detail_count: Number,
  scrap_count: Number,
  renew_count: Number,
  /** In yuan. */
  total_money: Number,
}
/** An order for renewing data cards. For its states, see `EnumRenewalStatus` and `EnumRenewalPayStatus`. */
export interface RenewOrder extends NumberFields<typeof orderNumbers> {
  order_id: string
  expiration_time: string
}

const deviceNumbers = { type: Number, status: Number }
/** A device in an order. */
export interface RenewDevice extends NumberFields<typeof deviceNumbers> {
  /** Only unique within an order. Needed to abandon the device. */
  _id: string
  /** Unique in lists that contain the devices of several orders. */
  id: string
  device_id: number | string
  device_type_name: string
  building_name: string
  floor_name: string
  room_name: string
  expenses_expiry_time: string
  heartbeat_time: string
  /** When the data card was renewed. */
  exec_time?: string
  /** When the device was abandoned, and why. */
  scrap_time?: string
  scrap_desc?: string
}

const typeNumbers = { device_type: Number, total_count: Number, total_money: Number }
/** The number of devices of one type, and the price for renewing them, in yuan. */
export type RenewTypeStatistics = NumberFields<typeof typeNumbers>

interface Filters {
  order_id: string
  start_time: string
  end_time: string
}

/** Filters for lists of devices, and for counting them. Empty texts mean no limit. */
export interface RenewDeviceQuery extends PlaceIds {
  order_id: string
  /** One or more states, separated by commas: "4" or "0,1,2,3,4". */
  status: string
  /** -2: all. One list sends an empty text instead after its filters were reset. */
  device_type: number | string
  search: string
  start_time?: ''
  end_time?: ''
}

/** All states of a device except for "abandoned". */
export const NOT_ABANDONED = '0,1,2,3,4'

const listNumbers = { ...orderNumbers, total_count: Number }

export const GetRenewOrderList = call<
  { order_id: string; status: typeof NOT_ABANDONED } & Paging,
  { rows: RenewOrder[]; total_decimal: number }
>('renewOrderList', { numbers: { ...orderNumbers, total_decimal: Number }, timeout: SHORT_TIMEOUT })

/** The orders that are still open. `total_count` is the number of devices to renew, `total_decimal` the price. */
export const GetRenewOrderListActive = call<
  Filters & Paging,
  { rows: RenewOrder[]; total_count: number; total_decimal: number }
>('renewOrderListActive', { numbers: { ...listNumbers, total_decimal: Number }, timeout: SHORT_TIMEOUT })

export const GetRenewOrderListHistory = call<Filters & Paging, { rows: RenewOrder[]; total_count: number }>(
  'renewOrderListHistory',
  { numbers: listNumbers },
)

/** The number of devices in each state. 4: renewed, 9: abandoned. */
export const GetRenewOrderStatus = call<Partial<Filters & Paging>, { status: number; total_count: number }[]>(
  'renewStatus',
  { numbers: { status: Number, total_count: Number } },
)

export const GetRenewListDetail = call<
  RenewDeviceQuery & Paging,
  { rows: RenewDevice[]; total_count: number }
>('renewListDetail', { numbers: { ...deviceNumbers, total_count: Number } })

export const GetRenewTypeStatistics = call<
  (RenewDeviceQuery & Paging) | { order_id: string; status: typeof NOT_ABANDONED },
  RenewTypeStatistics[]
>('detailDeviceTypeStatistics', { numbers: typeNumbers, timeout: SHORT_TIMEOUT })

/** Removes devices from an order. The same ids are sent twice: as a JSON list, and separated by commas. */
export const AbandonRenew = call<{
  status: 9
  order_id: string
  ids: string
  detail_ids: string
  desc: string
}>('abandonRenew')

/** Starts a payment. Pass `OrderInfo` to the payment provider, and use `OutTradeNo` to ask for the result. */
export const PostEndOrder = call<
  { order_id: string; pay_type: 'alipay' },
  { OrderInfo?: string; OutTradeNo?: string }
>('endOrder', { timeout: SHORT_TIMEOUT })

/** `trade_status` is "paid" once the payment has succeeded. */
export const QueryOrderPayResult = call<
  { order_id: string; out_trade_no: string },
  { trade_status: string; pay_time: string; trade_no: string }
>('queryOrderPayResult', { timeout: SHORT_TIMEOUT })

/** The URL of a file that lists the devices of an order. */
export const DownOrderDetail = call<{ order_id: string }, string>('downOrderDetail')

/** The number of devices whose data cards are about to expire, and the last day for renewing them. */
export const GetExpiredStatistics = call<object, { total_count: number; expiration_time: string }>(
  'expiredStatistics',
  { numbers: { total_count: Number } },
)
