// The cards on the details page of the financial report.
import type { ReportLine } from '@/components/charts/report'
import { toCents, yuan } from '@/utils/money'
import type { Report } from '../statement'

/**
 * Describes one card as plain data. No figure is read until a report is passed to the `amountOf`
 * of a line, so the same sections work for every report.
 */
interface Section {
  title: string
  /**
   * `amountOf` may return undefined, because the groups of figures in a report are read with `?.`
   * and can be missing.
   */
  lines: ReportLine<Report>[]
  /** Formats an amount, which is shown after the name of its line. */
  format: (amount: number) => string
  /** Shows the sum of the lines. */
  showsTotal?: true
  bars?: true
  /**
   * Where a section sets colours, it has at least as many as lines.
   */
  colors?: string[]
}

/**
 * Counts a missing figure as 0, since adding undefined would turn the whole total into NaN. For
 * example, 500 and undefined give 500, and no figures at all give 0.
 */
const sum = (...figures: (number | undefined)[]) =>
  figures.reduce<number>((total, figure) => total + (figure || 0), 0)

/**
 * These four have names because several sections share them. Colours that occur only once are
 * written in place.
 */
const RED = '#f77d61'
const VIOLET = '#7f88ca'
const BLUE = '#61a3f2'
const GREEN = '#00b7a9'

/** `withReduction` adds the random discounts, which are only shown to the manufacturer's own staff. */
export const sections = (withReduction: boolean): Section[] => [
  {
    title: '充值',
    showsTotal: true,
    // The text follows the name of the line, so the leading space keeps the two apart.
    format: amount => ` ￥${yuan(amount)}`,
    lines: [
      { name: '支付宝', amountOf: ({ RechargeAmount }) => RechargeAmount?.alipay },
      { name: '微信', amountOf: ({ RechargeAmount }) => RechargeAmount?.wechat },
      { name: '农行', amountOf: ({ RechargeAmount }) => RechargeAmount?.abc },
      { name: '人工', amountOf: ({ RechargeAmount }) => RechargeAmount?.artificial },
    ],
  },
  {
    title: '购买优惠券',
    showsTotal: true,
    format: amount => ` ￥${yuan(amount)}`,
    lines: [
      {
        name: '支付宝',
        // Two figures of the report make up this one line. If `cash_coupon` is missing, both are
        // undefined and the line gets 0, unlike the lines below that read a single field and
        // return undefined.
        amountOf: ({ cash_coupon }) =>
          sum(cash_coupon?.alipay_pay_money, cash_coupon?.alipay_applet_pay_money),
      },
      {
        name: '微信',
        amountOf: ({ cash_coupon }) =>
          sum(cash_coupon?.wechat_pay_money, cash_coupon?.wechat_applet_pay_money),
      },
      { name: '农行', amountOf: ({ cash_coupon }) => cash_coupon?.bank_card_pay_money },
      { name: '人工', amountOf: ({ cash_coupon }) => cash_coupon?.artificial_pay_money },
    ],
  },
  {
    title: '消费',
    showsTotal: true,
    bars: true,
    // Five colours cover the four fixed lines and the random discount. Without `withReduction`
    // there are only four lines, and one colour is left over.
    format: amount => `￥${yuan(amount)}`,
    colors: [RED, VIOLET, BLUE, GREEN, '#761bb7'],
    lines: [
      { name: '余额支付', amountOf: ({ consume_record }) => consume_record?.total_from_balance },
      { name: '优惠券支付', amountOf: ({ consume_record }) => consume_record?.total_from_coupon },
      { name: '即时支付', amountOf: ({ consume_record }) => consume_record?.total_from_pay },
      { name: '免密支付', amountOf: ({ consume_record }) => consume_record?.total_from_withhold },
      ...(withReduction
        ? [{ name: '随机立减', amountOf: ({ random_reduction_money }: Report) => random_reduction_money }]
        : []),
    ],
  },
  {
    title: '消费类型(按金额)',
    bars: true,
    // Seven colours for seven lines, so a new type of consumption needs a colour too. This splits
    // the consumption by type of use, while the section before splits it by means of payment.
    format: amount => `￥${yuan(amount)}`,
    colors: [RED, BLUE, GREEN, VIOLET, '#c9c902', BLUE, '#ff7761'],
    lines: [
      { name: '洗浴', amountOf: ({ consume_record }) => consume_record?.total_money_by_bathing },
      { name: '饮水', amountOf: ({ consume_record }) => consume_record?.total_money_by_drinking },
      { name: '吹风', amountOf: ({ consume_record }) => consume_record?.total_money_by_blowing },
      { name: '洗衣', amountOf: ({ consume_record }) => consume_record?.total_money_by_washing },
      { name: '洗鞋', amountOf: ({ consume_record }) => consume_record?.total_money_by_shoe },
      { name: '烘衣', amountOf: ({ consume_record }) => consume_record?.total_money_by_dryer },
      { name: '零售', amountOf: ({ consume_record }) => consume_record?.total_money_by_retail },
    ],
  },
  {
    title: '消费次数',
    // These figures are numbers of orders, so they get neither a currency sign nor a conversion by
    // `yuan`.
    format: count => ` ${count}`,
    colors: [BLUE, GREEN],
    lines: [
      { name: '已结算', amountOf: ({ consume_record }) => consume_record?.total_finished_count },
      { name: '已退款', amountOf: ({ consume_record }) => consume_record?.total_refund_count },
    ],
  },
  {
    title: '其它',
    format: amount => `￥${toCents(amount)}`,
    colors: [BLUE, GREEN],
    lines: [
      { name: '已提现', amountOf: report => report.TotalCashRefund },
      { name: '待提现', amountOf: report => report.TotalWaitCashRefund },
    ],
  },
]

/** The number of unpaid orders. */
export const unpaidCount = ({ consume_record }: Report) =>
  sum(consume_record?.total_waiting_pay_count, consume_record?.total_prepare_pay_count)
