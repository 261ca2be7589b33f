// Top-ups, withdrawals, the flow of money, and large sums.
import type { Option, Table } from './options'

/** The channel that an order came by. */
export const EnumRechargeChannel: Table = {
  0: '客户端',
  1: '人工',
  2: '支付宝',
  3: '微信',
  4: '自助充值机',
  5: 'API',
  6: '农行',
}

/** The type of a top-up: its codes are not those of the channels. */
export const EnumRechargeType: Table = {
  0: '客户端软件(人工)',
  1: '人工',
  2: '支付宝',
  3: '微信',
  4: 'API',
  [-1]: '全部',
}

export const EnumRechargeStatus: Table = {
  0: '充值成功',
  1: '排队中',
  2: '已冲账',
  3: '准备写卡超时',
  4: '全部',
  5: '写卡失败',
  6: '写卡超时',
  7: '等待支付',
  8: '出卡失败',
  9: '等待写卡',
  11: '已退款',
  12: '支付超时',
  100: '已关闭',
}

export const EnumCashRefundStatus: Table = { 0: '未知', 1: '待处理', 2: '已提现', 3: '已拒绝', 4: '已取消' }

// The servers know these by their names.
const named = (...names: string[]): Option<string>[] => [
  { name: '全部', value: '' },
  ...names.map(name => ({ name, value: name })),
]

export const CAPITAL_FLOW_TYPE = named(
  '充值',
  '优惠券购买',
  '提现退款',
  '提现转账',
  '优惠券退款',
  '消费转账',
  '消费退款',
  '分账支出',
)
export const CAPITAL_DIRECTION = named('入账', '出账')
export const CAPITAL_CHANNEL = named('微信', '支付宝', '农行', '人工', '第三方API')

/** An amount in yuan, to the cent. What is no number counts as 0, as does a sum that is a hair below it. */
export const yuan = (money: unknown) => (toCents(Number(money)) || 0).toFixed(2)

/** An amount as it is typed, in yuan: digits and one point. Anything else is not a number. */
export const readAmount = (text: string) => (/^(\d+\.?\d*|\.\d+)$/.test(text) ? Number(text) : NaN)

/** To the cent, as it is written: 1.005 becomes 1.01, which as a fraction would be a hair too small. */
export const toCents = (amount: number) =>
  Math.sign(amount) * Number(`${Math.round(Number(`${Math.abs(amount)}e2`))}e-2`)

/** What residents can choose to top up is in whole yuan, from 1 to 9999. */
export const isWholeAmount = (text: string) => /^0*[1-9]\d{0,3}$/.test(text)

/** What can be given back of a balance: from nothing to all of it. */
export const isPartOf = (balance: number, text: string) => readAmount(text) <= balance

const units = [
  { unit: '亿', size: 100_000_000 },
  { unit: '千万', size: 10_000_000 },
  { unit: '百万', size: 1_000_000 },
  { unit: '万', size: 10_000 },
  { unit: '', size: 1 },
]

/** 123456 as 12.35 and "万". What is no number counts as 0. */
export function formatValue(value: unknown) {
  const number = parseFloat(String(value)) || 0
  const { unit, size } = units.find(({ size }) => Math.abs(number) >= size) ?? units.at(-1)!
  const scaled = number / size
  return { count: Number.isInteger(scaled) ? String(scaled) : scaled.toFixed(2), unit }
}
