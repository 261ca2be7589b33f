// Top-ups of the residents' balances. Money is in yuan.
import { call, type Paging } from './call'
import type { Period } from './home'

/** A top-up, or below 0 a deduction. */
export interface RechargeOrder {
  id: string
  out_trade_no: string
  /** The payment's own number. */
  trade_no?: string
  staff_name: string
  phone?: string
  building_name?: string
  floor_name?: string
  room_name?: string
  balance: number
  recharge_value: number
  refund_value?: number
  /** The channel it came by. */
  recharge_type: number
  status: number
  create_at: string
  create_by_name?: string
  /** When it was paid; told with the order's own number only. */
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
  /** The channel; -1: all. */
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

interface ByHand {
  staff_id: string
  /** The operator. */
  systemuserid: string
  money: number
}

/** `cloud_card_id` is null for who has none. */
export const ArtificialRecharge = call<ByHand & { cloud_card_id: string | null }>('artificialrecharge')
export const DeductionBalance = call<ByHand>('deductionBalance')

/** An amount that residents can choose. */
export interface RechargeDenomination {
  quota: number
  gift_value: number
}

export const GetRechargeList = call<object, RechargeDenomination[]>('getRechargeList', {
  numbers: { quota: Number, gift_value: Number },
})
/** Up to so much an amount may be. It comes as a number or as its text. */
export const GetRechargeQuotaMax = call<object, unknown>('getrechargequotamax')
export const SetRechargeQuotaMax = call<{ quota: number }>('setrechargequotamax')
export const AddRechargeQuota = call<RechargeDenomination>('addrechargequota')
export const DeleteRechargeQuota = call<{ quota: number }>('deleterechargequota')

/** How many top-ups there were of which size. `money` bounds it, and is that of the one before for the last. */
export const GetRechargeDistribution = call<Period, { money: number; total_count: number }[]>(
  'getrechargedistribution',
  { numbers: { money: Number, total_count: Number } },
)
/** How many there were by channel. */
export const GetRechargeType = call<Period, { recharge_type: number; count: number }[]>('getrechargeType', {
  numbers: { recharge_type: Number, count: Number },
})
/** Day by day. */
export const GetRechargeTrend = call<Period, { date_time: string; money: number; count: number }[]>(
  'getrechargetrend',
  { numbers: { money: Number, count: Number } },
)
