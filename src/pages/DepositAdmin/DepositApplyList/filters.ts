// The filters for the list of withdrawals.
import type { Times, WithdrawFilters } from '@/api/withdrawal'
import type { Filter } from '@/components/filters'
import { options } from '@/utils/options'
import { lastDays } from '@/utils/periods'

/**
 * One object shared by all importers. Copy it before changing a time, or the change shows up
 * everywhere.
 */
export const anyTime: Times = { start_time: '', end_time: '' }

/** The last 30 days, including today. */
export const lastMonth = (): Times => lastDays(30)

/**
 * Compares the texts, since two objects with equal times are still different objects for `===`.
 */
export const isSamePeriod = (one: Times, other: Times) =>
  one.start_time === other.start_time && one.end_time === other.end_time

/**
 * `codes` sets the order. Without it, the number keys would be listed ascending, with 4 before 5.
 */
const types = options(
  { 1: '人工', 2: '支付宝', 3: '微信', 4: '拒绝提现', 5: '农行', 6: '用户取消' },
  { all: -1, codes: [1, 2, 3, 5, 4, 6] },
)
const methods = options({ 0: '未定义', 1: '转账', 2: '充值退款' }, { all: -1 })

/**
 * The default times are functions, so the period is worked out when they are called and doesn't go
 * stale while the app stays open.
 */
export const filters: Filter<WithdrawFilters>[] = [
  { title: '开始时间', kind: 'time', field: 'start_time', defaultTime: () => lastMonth().start_time },
  { title: '结束时间', kind: 'time', field: 'end_time', defaultTime: () => lastMonth().end_time },
  { title: '提现类型', kind: 'tag', field: 'type', options: types },
  { title: '退款方式', kind: 'tag', field: 'refund_method', options: methods },
]
