// The data cards of devices on a mobile network: they end, and are paid for in orders that the server makes.
import { call, SOON, type Figures, type Paging } from './call'
import type { PlaceIds } from './device'

const orderNumbers = {
  status: Number,
  pay_status: Number,
  /** Its devices, and those of them that were abandoned or renewed. */
  detail_count: Number,
  scrap_count: Number,
  renew_count: Number,
  /** In yuan. */
  total_money: Number,
}
/** `EnumRenewalStatus` and `EnumRenewalPayStatus` name its states. */
export interface RenewOrder extends Figures<typeof orderNumbers> {
  order_id: string
  expiration_time: string
}

const deviceNumbers = { type: Number, status: Number }
/** One device of an order. */
export interface RenewDevice extends Figures<typeof deviceNumbers> {
  /** Tells it apart within an order, and is what it is abandoned by. */
  _id: string
  /** Tells it apart on lists of many orders. */
  id: string
  device_id: number | string
  device_type_name: string
  building_name: string
  floor_name: string
  room_name: string
  expenses_expiry_time: string
  heartbeat_time: string
  /** When it was renewed. */
  exec_time?: string
  /** When it was abandoned, and why. */
  scrap_time?: string
  scrap_desc?: string
}

const typeNumbers = { device_type: Number, total_count: Number, total_money: Number }
/** The devices of one type, with what they cost in yuan. */
export type RenewTypeStatistics = Figures<typeof typeNumbers>

interface Filters {
  order_id: string
  start_time: string
  end_time: string
}

/** What lists of devices and their counts are asked for with; empty texts stand for all. */
export interface RenewDeviceQuery extends PlaceIds {
  order_id: string
  /** States of devices: "4", or "0,1,2,3,4". */
  status: string
  /** -2: all. One list has always sent an empty text once its filters were reset. */
  device_type: number | string
  search: string
  start_time?: ''
  end_time?: ''
}

/** All that is in an order but what was abandoned. */
export const NOT_ABANDONED = '0,1,2,3,4'

const listed = { ...orderNumbers, total_count: Number }

export const GetRenewOrderList = call<
  { order_id: string; status: typeof NOT_ABANDONED } & Paging,
  { rows: RenewOrder[]; total_decimal: number }
>('renewOrderList', { numbers: { ...orderNumbers, total_decimal: Number }, patience: SOON })

/** The open ones. `total_count` and `total_decimal` tell how many devices wait, and what they cost. */
export const GetRenewOrderListActive = call<
  Filters & Paging,
  { rows: RenewOrder[]; total_count: number; total_decimal: number }
>('renewOrderListActive', { numbers: { ...listed, total_decimal: Number }, patience: SOON })

export const GetRenewOrderListHistory = call<Filters & Paging, { rows: RenewOrder[]; total_count: number }>(
  'renewOrderListHistory',
  { numbers: listed },
)

/** How many devices are in each state: 4 renewed, 9 abandoned. */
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
>('detailDeviceTypeStatistics', { numbers: typeNumbers, patience: SOON })

/** The devices go twice: as a JSON list, and with commas between them. */
export const AbandonRenew = call<{
  status: 9
  order_id: string
  ids: string
  detail_ids: string
  desc: string
}>('abandonRenew')

/** Begins a payment. `OrderInfo` is for the provider alone; `OutTradeNo` asks for what came of it. */
export const PostEndOrder = call<
  { order_id: string; pay_type: 'alipay' },
  { OrderInfo?: string; OutTradeNo?: string }
>('endOrder', { patience: SOON })

/** `trade_status` is "paid" once the money has come. */
export const QueryOrderPayResult = call<
  { order_id: string; out_trade_no: string },
  { trade_status: string; pay_time: string; trade_no: string }
>('queryOrderPayResult', { patience: SOON })

/** The address of a file with the devices of an order. */
export const DownOrderDetail = call<{ order_id: string }, string>('downOrderDetail')

/** Devices whose data cards expire, and the last day to renew them. */
export const GetExpiredStatistics = call<object, { total_count: number; expiration_time: string }>(
  'expiredStatistics',
  { numbers: { total_count: Number } },
)
