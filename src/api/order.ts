// Consumption orders, refunds, and orders that went wrong.
import { toRecord } from '@/utils/values'
import { call, type Numbers, type Paging } from './call'
import type { Period } from './home'

type PerPort = {
  [field in `${'consume_value' | 'consume_timing' | 'water_volume' | 'water_velocity'}_${1 | 2 | 3 | 4}`]?:
    number | null
}

export interface OrderRemark {
  created_time: string
  content: string
}

/** An amount that was paid from one source. */
export interface Deduction {
  channel: number
  desc: string
  money: number
}

/** A resident's use of a device. Money is in yuan, times are in seconds. */
export interface ConsumeRecord extends PerPort {
  id: string
  order_id: string
  /** "bath", "laundry", "retail" … */
  consume_type: string
  /** "finished", "refund" … */
  status: string
  create_at: string
  /** When the order was settled, and when the device reported its end. */
  end_at?: string
  receive_at?: string
  trade_name?: string
  /** 1 or 2: an operator has checked the order. */
  is_checked?: number
  remarks?: OrderRemark[] | null
  /** The steps of a washing machine or dryer, as one text. */
  process_log?: string | null

  device_id: number
  device_name?: string
  device_type: number
  device_model?: string
  device_group_name?: string
  net_type?: number
  /** The number of ports that have their own meters. 0: the device has a single meter. */
  device_port_count?: number
  /** The port that was used. */
  port_name?: number
  building_name?: string
  floor_name?: string
  room_name?: string
  device_settle_type?: number
  source?: number

  staff_id?: string
  staff_name?: string
  mobile_phone?: string
  staff_group_name?: string
  cloud_card_id?: string
  /** The resident's balance. It isn't rounded. */
  balance: number

  keep_time: number
  /** 0: charged by litres or kilowatt hours, 1: by time, 2: per use. */
  charge_option: number
  /** The mode of a washing machine, or the minutes of a dryer. */
  consume_value: number
  unit_value: number
  consume_timing: number
  /** In °C. 0: not measured. */
  water_temp?: number
  temp_level?: number
  /** In joules. */
  energy_consumption?: number
  /**
   * The current of the valve in mA, and the supply voltage in V. If the maximum is 0, the device doesn't measure it.
   */
  min_current?: number
  max_current?: number
  min_voltage?: number
  max_voltage?: number

  consume_money: number
  /** The amount that was reserved at the start, and released at the end. */
  charge_money?: number
  refund_money?: number
  rebate_money?: number
  /** How the order was paid. */
  deduct_from_balance?: number
  deduct_from_coupon?: number
  deduct_from_pay?: number
  deduct_from_withhold?: number
  use_coupon?: number
  use_pay?: number
  /** 1: paid without a password. An empty text for some orders. */
  use_withhold?: unknown
  pay_channel?: number
  pay_trade_status?: string
  pay_trade_type?: string
  deduct_record?: Deduction[] | null
}

const consumeRecord: Numbers<ConsumeRecord> = {
  is_checked: Number,
  device_id: Number,
  device_type: Number,
  net_type: Number,
  device_port_count: Number,
  port_name: Number,
  device_settle_type: Number,
  source: Number,
  balance: Number,
  keep_time: Number,
  charge_option: Number,
  consume_value: Number,
  consume_value_1: Number,
  consume_value_2: Number,
  consume_value_3: Number,
  consume_value_4: Number,
  unit_value: Number,
  consume_timing: Number,
  consume_timing_1: Number,
  consume_timing_2: Number,
  consume_timing_3: Number,
  consume_timing_4: Number,
  water_volume_1: Number,
  water_volume_2: Number,
  water_volume_3: Number,
  water_volume_4: Number,
  water_velocity_1: Number,
  water_velocity_2: Number,
  water_velocity_3: Number,
  water_velocity_4: Number,
  water_temp: Number,
  temp_level: Number,
  energy_consumption: Number,
  min_current: Number,
  max_current: Number,
  min_voltage: Number,
  max_voltage: Number,
  consume_money: Number,
  charge_money: Number,
  refund_money: Number,
  rebate_money: Number,
  deduct_from_balance: Number,
  deduct_from_coupon: Number,
  deduct_from_pay: Number,
  deduct_from_withhold: Number,
  use_coupon: Number,
  use_pay: Number,
  pay_channel: Number,
  channel: Number,
  money: Number,
}

/** The totals of all orders that match a query. Money is in yuan. */
export interface ConsumeTotals {
  count: number
  totaldeclmal?: number
  refund_money?: number
  refund_count?: number
}

/** Filters for orders. A missing field, an empty text and -1 all mean no limit. */
interface ConsumeFilters {
  isCount: true
  order_id: string
  consume_type: string
  status: number
  source: number
  charge_option: number
  trade_name: string
  staff_id: string
  staff_name: string
  phone: string
  staff_group_id: string
  cloud_card_id: string
  device_id: string
  device_name: string
  device_type: number
  device_group_id: number
  device_settle_type: number | ''
  net_type: number | ''
  building_id: string
  floor_id: string
  room_id: string
  /** One or more of "balance", "coupon", "pay" and "withhold", separated by commas. */
  payment_methods: string
  zcard_methods: -1
  min_consume_time: string
  max_consume_time: string
  min_temperature: string
  max_temperature: string
  min_consume_money: string
  max_consume_money: string
  min_consume_value: ''
  max_consume_value: ''
}

export const GetStaffConsumeRecord = call<
  Period & Paging & Partial<ConsumeFilters>,
  { rows: ConsumeRecord[] } & ConsumeTotals
>('getstaffconsumerecord', {
  numbers: {
    ...consumeRecord,
    count: Number,
    totaldeclmal: Number,
    refund_count: Number,
  },
})

export const GetConsumeRecordById = call<{ orderid: string }, ConsumeRecord>('getconsumerecordbyid', {
  numbers: consumeRecord,
})

// ---- Refunds

/** A refunded order. Money is in yuan. */
export interface ConsumeRefundRecord {
  id: string
  order_id: string
  staff_name: string
  mobile_phone: string
  refund_value: number
  /** The resident's balance. */
  balance: number
  create_at: string
  create_by_name: string
  /** The note to the refund. */
  Description: string
  /** "balance": refunded the way it was paid, "coupon": refunded with a coupon. */
  refund_type: string
}

const refundRecord: Numbers<ConsumeRefundRecord> = { refund_value: Number, balance: Number }

export const ListConsumeRefundDetail = call<
  Period &
    Paging & { phone: string; status: 'refund'; create_by: string; user_name: string; refund_type: string },
  { rows: ConsumeRefundRecord[]; count: number; total_decimal: number }
>('listconsumerefunddetail', { numbers: { ...refundRecord, count: Number, total_decimal: Number } })

/** The refund of one order. If there is one, `rows` is an object instead of a list. */
export const ConsumeRefundDetail = call<{ order_id: string }, { rows?: ConsumeRefundRecord }>(
  'consumerefunddetail',
  { numbers: refundRecord },
)

export interface RefundRequest {
  order_id: string
  device_Id: number
  create_at: string
  /** The operator's id. */
  create_by: string
  user_name: string
  refund_money: string
  refund_desc: string
  refund_type: 'balance' | 'coupon'
  device_type?: number
}

/** Returns the order as it is after the refund. */
export const ConsumeRefund = call<RefundRequest, Partial<ConsumeRecord>>('returncash', {
  numbers: consumeRecord,
})

// ---- Ending and starting orders, and orders that went wrong

export const FinishConsume = call<{ orderId: string }>('finishedconsume')

export const ConsumeForceStart = call<{ order_id: string }>('consumeforcestart')

/** An order of a washing machine or dryer that went wrong. */
export interface UnusualOrder {
  order_id: string
  device_id: number
  device_type: number
  staff_phone: string
  building_name: string
  floor_name: string
  room_name: string
  /** When the order went wrong, and why. */
  finished_time: string
  remarks: string
}

/** The orders that nobody has dealt with yet. Money is in yuan. */
export interface UnusualOrders {
  rows: UnusualOrder[]
  total_money: number
  count: number
}

/** Missing or empty fields mean no limit, as does -1 for the types. */
export interface UnusualFilters {
  order_id: string
  staff_name: string
  staff_phone: string
  device_id: string
  device_type: number | ''
  consume_type: string
}

export const ListConsumeUnusualOrder = call<Paging & Partial<UnusualFilters>, UnusualOrders>(
  'listconsumeunusualorder',
  {
    numbers: { device_id: Number, device_type: Number, total_money: Number, count: Number },
  },
)

/** Every page contains the total, so a single row is enough. */
export const countUnusualOrders = async () =>
  Number(toRecord<UnusualOrders>(await ListConsumeUnusualOrder({ page_index: 1, page_size: 1 })).count) || 0

export const IgnoreConsumeUnusualOrder = call<{ order_id: string; remarks: '' }>('ignoreconsumeunusualorder')
