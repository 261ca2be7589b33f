// How withdrawals are shown on the pages.
import type { RefundEntry, WithdrawApply, WithdrawData } from '@/api/withdrawal'
import { withUnit, type InfoRows, type RecordCard } from '@/components/record'
import { EnumCashRefundStatus, yuan } from '@/utils/money'
import type { Table } from '@/utils/options'
import { sumOf, toList, toRecord } from '@/utils/values'

/** The status of an application that waits for an answer. */
export const WAITS = 1

/** How an application was answered. */
const EnumWithdrawType: Table = {
  0: '待处理',
  1: '人工处理',
  2: '支付宝',
  3: '微信',
  4: '拒绝提现',
  5: '农行',
  6: '用户取消',
}
/**
 * The refund method wins over the type: method 2 with type 3 gives 充值退款, not 微信.
 */
const wayOf = ({ refund_method, type }: WithdrawApply) =>
  refund_method === 2 ? '充值退款' : EnumWithdrawType[type]

/**
 * Cancelled applications, with status 4, have no entry, so their colour is undefined.
 */
const colors: Table = { 1: 'var(--orange)', 2: 'var(--green)', 3: 'var(--red)' }

/**
 * Rows that don't apply become `false` and stay in the list. A waiting application shows its way
 * only if the refund method is 2.
 */
export const withdrawalCard = (apply: WithdrawApply): RecordCard => ({
  title: apply.staff_name ?? '',
  icon: 'user',
  status: { text: EnumCashRefundStatus[apply.status], color: colors[apply.status] },
  rows: [
    { value: withUnit(apply.refund_money, '¥'), color: 'var(--red)' },
    { value: apply.create_at },
    !!apply.phone && { value: apply.phone, kind: 'phone' },
    // While an application is waiting, its status says so already.
    (apply.status !== WAITS || apply.refund_method === 2) && { value: wayOf(apply), kind: 'channel' },
  ],
})

/** The totals of a period. The response has separate totals for each status, so they are added up. */
export function figuresOf(reply: WithdrawData) {
  const data = toRecord<WithdrawData>(reply)
  // Goes through whatever statuses the reply contains, so an additional one would be counted in
  // the totals without a change here. Members without data are tolerated.
  const sum = (field: 'total_money' | 'total_count') => sumOf(Object.values(data), member => member?.[field])
  return [
    { label: '总提现金额 (元)', value: yuan(sum('total_money')) },
    { label: '总提现笔数 (笔)', value: sum('total_count') },
    { label: '待处理金额 (元)', value: yuan(data.pend?.total_money) },
    { label: '待处理笔数 (笔)', value: data.pend?.total_count ?? 0 },
  ]
}

/** The content of the `DetailShowBoard` on the page of a withdrawal. */
export function boardOf(apply: WithdrawApply) {
  // The wording depends on four fields together, so change the conditions below only along with
  // the table of cases in the tests.
  const { status, type, refund_method, alipay_account, refund_money } = apply
  const isPaid = status === 2
  const isAnswered = isPaid || status === 3
  const way = wayOf(apply)
  const wasTransferred = refund_method === 1
  // With an account, an answered application is a refund if its type isn't 2 and its method is 1
  // or 2. Without an account, only method 1 makes it one. For example, type 3 with method 2 is a
  // refund with an account, but a withdrawal without one.
  const isRefund =
    isAnswered && (alipay_account ? type !== 2 && (wasTransferred || refund_method === 2) : wasTransferred)
  const typeName = isRefund ? '退款' : '提现'
  // Not the same as `isRefund`. A paid application with method 2, type 2 and an account keeps the
  // 提现 labels, yet its status is 已退款. With method 1, type 2 and no account it is the reverse: the
  // labels say 退款 and the status says 已提现.
  const wasRefunded = isPaid && (refund_method === 2 || (isRefund && way !== '支付宝'))
  const rows: InfoRows = [
    { label: typeName + '姓名：', value: apply.alipay_account_real_name },
    {
      label: typeName + '账户：',
      value: alipay_account,
      kind: alipay_account ? 'copy' : undefined,
      copied: '复制成功~',
    },
    isAnswered && { label: '提现类型：', value: way },
    { label: '发起时间：', value: apply.create_at },
    isAnswered && { label: '处理时间：', value: apply.finish_at },
  ]
  // These are numbers of the board, not the servers' codes: paid 2 becomes 0, rejected 3 becomes
  // 1, and the rest, such as waiting or cancelled, becomes 2.
  return {
    status: isPaid ? 0 : status === 3 ? 1 : 2,
    statusText: wasRefunded ? '已退款' : EnumCashRefundStatus[status],
    money: refund_money,
    rows,
  }
}

/** Returns a block of rows for each top-up that was refunded, or for each transfer. */
export function refundsOf({
  refund_info,
  refund_method,
}: WithdrawApply): { title?: string; rows: InfoRows }[] {
  const isTransfer = refund_method === 1
  // Other methods, including null, have no records to show, so the details aren't even parsed.
  if (!isTransfer && refund_method !== 2) return []
  // Missing or malformed details give an empty list, so the page shows no blocks instead of
  // failing.
  const entries = toList<RefundEntry>(refund_info)
  const number = (label: string, value?: string) =>
    ({ label, value, kind: 'copy', copied: '复制成功~' }) as const

  return entries
    .filter(({ order_id }) => order_id)
    .map(entry => {
      const { refund_channel, order_id, out_trade_no, out_merchant_id } = entry
      // Channels other than 2 and 3 are labelled 农行, including a missing one.
      const trade = `原${{ 2: '支付宝', 3: '微信' }[refund_channel] ?? '农行'}交易号`
      // `String` keeps the amount as it was sent, so 50 is shown as ￥50 without decimals.
      const money = { label: '退款金额', value: withUnit(entry.refund_money, '￥', String) }
      // `order_id` has two meanings: for a transfer it is the channel's transaction number, for a
      // refund the order number of the top-up. `out_trade_no` changes its label accordingly, so
      // the two must not be swapped.
      return {
        title: entry === entries[0] ? (isTransfer ? '转款记录' : '退款记录') : undefined,
        rows: isTransfer
          ? [number(trade, order_id), number('商户订单号', out_trade_no), money]
          : [
              refund_channel === 2 && { label: '支付宝账号', value: entry.buyer_logon_id },
              number('原充值订单号', order_id),
              number(trade, out_trade_no),
              !!out_merchant_id && { label: '交易商户号', value: out_merchant_id },
              { label: '充值金额', value: withUnit(entry.recharge_value, '￥', String) },
              money,
            ],
      }
    })
}
