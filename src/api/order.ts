import { call, type Numbers, type Paging } from './call'
import type { Period } from './home'

type PerPort = { [port in `consume_timing_${1 | 2 | 3 | 4}`]?: number | null }

/** One use of a device by a resident. Money in yuan, times in seconds. */
export interface ConsumeRecord extends PerPort {
  id: string
  order_id: string
  /** "bath", "laundry", "retail" … */
  consume_type: string
  /** "finished", "refund" … */
  status: string
  create_at: string
  device_id: number
  device_type: number
  consume_money: number
  /** The resident's, with as many decimals as there are. */
  balance: number
  keep_time: number
  /** 0: the price counts litres or kilowatt hours, 1: time, 2: uses. */
  charge_option: number
  consume_value: number
  unit_value: number
  consume_timing: number
  /** In °C; 0: not measured. */
  water_temp?: number
}

const consumeRecord: Numbers<ConsumeRecord> = {
  device_id: Number,
  device_type: Number,
  consume_money: Number,
  balance: Number,
  keep_time: Number,
  charge_option: Number,
  consume_value: Number,
  unit_value: Number,
  consume_timing: Number,
  consume_timing_1: Number,
  consume_timing_2: Number,
  consume_timing_3: Number,
  consume_timing_4: Number,
  water_temp: Number,
}

/** What one resident has used. */
export const GetStaffConsumeRecord = call<
  Period & Paging & { staff_id: string },
  { rows: ConsumeRecord[]; count: number }
>('getstaffconsumerecord', { numbers: { ...consumeRecord, count: Number } })

/** Orders of washers, dryers and shoe washers that went wrong; money in yuan. */
export interface UnusualOrders {
  rows: unknown
  total_money: number
  count: number
}

/** Page -1 holds all that nobody has handled yet. */
export const ListConsumeUnusualOrder = call<{ page_index: number; page_size: number }, UnusualOrders>(
  'listconsumeunusualorder',
  { numbers: { total_money: Number, count: Number } },
)
