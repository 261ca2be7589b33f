// The filters for top-up orders, and how lists and details show them.
import type { RechargeFilters, RechargeOrder } from '@/api/recharge'
import type { Filter } from '@/components/filters'
import { withUnit, type InfoRow, type InfoRows, type RecordCard } from '@/components/record'
import { recordPlace } from '@/utils/buildings'
import { isPlainText } from '@/utils/checks'
import { EnumRechargeChannel, EnumRechargeStatus, yuan } from '@/utils/money'
import { options } from '@/utils/options'
import { untilToday } from '@/utils/periods'

// ---- Lists

export const initialQuery = (): RechargeFilters => ({
  ...untilToday(30),
  staff_name: '',
  phone: '',
  status: 4,
  type: -1,
  createby: '',
})

/**
 * `topUpFilters` spreads this list, so both contain the same two objects and a change here affects
 * both.
 */
export const periodFilters: Filter<RechargeFilters>[] = [
  { title: '开始时间', kind: 'time', field: 'start' },
  { title: '结束时间', kind: 'time', field: 'end' },
]

/**
 * The `all` codes match `initialQuery`, -1 for the type and 4 for the status, so a new query
 * starts with everything selected. The `codes` set an order that the objects can't: JavaScript
 * lists integer keys in ascending order, which would put 5 before 6. Filters of the kind `text`
 * are also checked by `checkTexts`, in the order of this list.
 */
export const topUpFilters: Filter<RechargeFilters>[] = [
  { title: '用户姓名', kind: 'text', field: 'staff_name', wide: true },
  ...periodFilters,
  {
    title: '充值渠道',
    kind: 'tag',
    field: 'type',
    options: options(
      { 1: '人工', 2: '支付宝', 3: '微信', 5: '第三方API充值', 6: '农行' },
      { all: -1, codes: [1, 2, 3, 6, 5] },
    ),
  },
  { title: '类型', kind: 'tag', field: 'way', options: options({ 0: '充值', 1: '扣款' }, { all: -1 }) },
  {
    title: '订单状态',
    kind: 'tag',
    field: 'status',
    options: options(
      { 0: '正常', 2: '已冲账', 7: '等待支付', 11: '已退款', 12: '支付超时' },
      { all: 4, codes: [0, 7, 11, 2, 12] },
    ),
  },
  { title: '经办人', kind: 'operator', field: 'createby', exclude: ['自助充值机'] },
  { title: '商户订单号', kind: 'text', field: 'out_trade_no', code: true },
  { title: '支付流水号', kind: 'text', field: 'trade_no', code: true },
]

/** Checks the text filters. Returns a message if one of them is invalid. */
export function checkTexts(draft: RechargeFilters) {
  // Stops at the first invalid text, so just one message is shown at a time. `String` also turns
  // an unset field into text, since `initialQuery` doesn't set the order numbers.
  const invalidFilter = topUpFilters.find(
    ({ kind, field }) => kind === 'text' && !isPlainText(String(draft[field as keyof RechargeFilters])),
  )
  // If all texts are valid, `find` has returned undefined, and so does this function.
  return invalidFilter && `请输入正确的${invalidFilter.title}`
}

/**
 * The status slot holds the price. The status of the order itself is in the last row.
 */
export const topUpCard = (order: RechargeOrder): RecordCard => ({
  title: order.staff_name,
  icon: 'user',
  status: { text: priceOf(order.recharge_value) },
  rows: [
    { value: EnumRechargeChannel[order.recharge_type], kind: 'channel' },
    { value: order.phone, kind: 'phone' },
    { value: order.create_at },
    { value: EnumRechargeStatus[order.status] },
  ],
})

/**
 * Puts the minus before the currency sign: -5 is formatted as 5 and then prefixed with "-¥".
 */
const priceOf = (money: number) => (money < 0 ? `-¥${yuan(-money)}` : withUnit(money, '￥'))

// ---- One order

/** The properties of the `DetailShowBoard` at the top of the details. */
export const topUpHeader = (order: RechargeOrder) => ({
  status: { 0: 0, 12: 1 }[order.status] ?? 2,
  statusText: EnumRechargeStatus[order.status],
  money: order.recharge_value,
  rows: [
    { label: '订单号：', value: order.out_trade_no, kind: 'copy', copied: '复制成功~' },
    { label: '充值时间：', value: order.pay_time || order.create_at },
    { label: '充值方式：', value: EnumRechargeChannel[order.recharge_type] },
  ] satisfies InfoRow[],
})

/**
 * `topUpRows` starts with these rows for each status that has details.
 */
export const residentRows = (order: RechargeOrder): InfoRow[] => [
  { label: '姓名', value: order.staff_name },
  { label: '手机号', value: order.phone, kind: 'phone' },
  { label: '楼栋信息', value: recordPlace(order), icon: 'address' },
]

/**
 * Among the details, `topUpRows` shows this for status 0 only, not for refunded orders.
 */
export const balanceRow = ({ balance }: RechargeOrder): InfoRow => ({
  label: '账户余额',
  value: withUnit(balance, '￥'),
})

/** The details of the resident and the payment. How many there are depends on the status of the order. */
export function topUpRows(order: RechargeOrder): InfoRows {
  const [isDone, isRefunded] = [order.status === 0, order.status === 11]
  // Orders that wait for payment (7) or timed out (12) keep the resident's rows. Others, such as
  // 2, get no rows at all.
  if (!isDone && !isRefunded && ![7, 12].includes(order.status)) return []
  // A condition that isn't met leaves `false` in the list instead of shortening it, so whoever
  // reads the rows must skip such entries. An order with status 12 yields three rows and three
  // times `false`.
  const isPaid = isDone || isRefunded
  return [
    ...residentRows(order),
    isDone && balanceRow(order),
    isPaid && { label: '交易号', value: order.trade_no, kind: 'copy' },
    isPaid && { label: '退款金额', value: withUnit(order.refund_value, '￥') },
  ]
}
