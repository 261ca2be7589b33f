// Top-ups of the residents' accounts. Money is in yuan.
import { call, type Paging } from './call'
import type { Period } from './home'

/** A top-up, or a deduction if the amount is negative. */
export interface RechargeOrder {
  id: string
  out_trade_no: string
  /** The id of the payment. */
  trade_no?: string
  staff_name: string
  phone?: string
  building_name?: string
  floor_name?: string
  room_name?: string
  balance: number
  recharge_value: number
  refund_value?: number
  /** The payment channel. */
  recharge_type: number
  status: number
  create_at: string
  create_by_name?: string
  /** When it was paid. Only included when a single order is loaded by its number. */
  pay_time?: string
}

const order = {
  balance: Number,
  recharge_value: Number,
  refund_value: Number,
  recharge_type: Number,
  status: Number,
}

export interface RechargeFilters extends Period {
  staff_name: string
  phone: string
  /** 4: all. */
  status: number
  /** The payment channel. -1: all. */
  type: number
  /** -1: both, 0: top-ups, 1: deductions. */
  way?: number
  /** The operator's id. */
  createby: string
  trade_no?: string
  out_trade_no?: string
}

export const GetRechargeRecord = call<
  RechargeFilters & Paging,
  { rows: RechargeOrder[]; count: number; total_balance?: number }
>('getRechargeRecord', { numbers: { ...order, count: Number, total_balance: Number } })

export const GetRechargeDetail = call<{ id: string }, RechargeOrder>('getRechargeDetail', { numbers: order })
export const GetRecordDetail = call<{ out_trade_no: string }, RechargeOrder>('getRecordDetail', {
  numbers: order,
})

interface ManualChange {
  staff_id: string
  /** The operator's id. */
  systemuserid: string
  money: number
}

/** `cloud_card_id` is null if the resident has no card. */
export const ArtificialRecharge = call<ManualChange & { cloud_card_id: string | null }>('artificialrecharge')
export const DeductionBalance = call<ManualChange>('deductionBalance')

/** An amount that residents can choose for a top-up. */
export interface RechargeDenomination {
  quota: number
  gift_value: number
}

export const GetRechargeList = call<object, RechargeDenomination[]>('getRechargeList', {
  numbers: { quota: Number, gift_value: Number },
})
/** The maximum amount of a top-up. Returned as a number or as text. */
export const GetRechargeQuotaMax = call<object, unknown>('getrechargequotamax')
export const SetRechargeQuotaMax = call<{ quota: number }>('setrechargequotamax')
export const AddRechargeQuota = call<RechargeDenomination>('addrechargequota')
export const DeleteRechargeQuota = call<{ quota: number }>('deleterechargequota')

/**
 * The number of top-ups by amount. `money` is the upper limit of a row. The last row has no limit, whatever its `money`
 * says: it begins where the previous one ends.
 */
export const GetRechargeDistribution = call<Period, { money: number; total_count: number }[]>(
  'getrechargedistribution',
  { numbers: { money: Number, total_count: Number } },
)
/** The number of top-ups by payment channel. */
export const GetRechargeType = call<Period, { recharge_type: number; count: number }[]>('getrechargeType', {
  numbers: { recharge_type: Number, count: Number },
})
/** The top-ups of each day. */
export const GetRechargeTrend = call<Period, { date_time: string; money: number; count: number }[]>(
  'getrechargetrend',
  { numbers: { money: Number, count: Number } },
)
