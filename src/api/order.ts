import { call } from './call'

/** Orders of washers, dryers and shoe washers that went wrong; money in yuan. */
export interface UnusualOrders {
  rows: unknown
  total_money: number
  count: number
}

/** Page -1 holds all that nobody has handled yet. */
export const ListConsumeUnusualOrder = call<{ page_index: number; page_size: number }, UnusualOrders>(
  'listconsumeunusualorder',
)
