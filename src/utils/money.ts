// The states and types of top-ups, withdrawals and cash flow, and functions for amounts.
import type { Option, Table } from './options'

/** The payment channel of a top-up. */
export const EnumRechargeChannel: Table = {
  0: '客户端',
  1: '人工',
  2: '支付宝',
  3: '微信',
  4: '自助充值机',
  5: 'API',
  6: '农行',
}

/** The type of a top-up. Its codes differ from those of the channels. */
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

// For these, the servers use names instead of codes.
const namedOptions = (...names: string[]): Option<string>[] => [
  { name: '全部', value: '' },
  ...names.map(name => ({ name, value: name })),
]

export const CAPITAL_FLOW_TYPE = namedOptions(
  '充值',
  '优惠券购买',
  '提现退款',
  '提现转账',
  '优惠券退款',
  '消费转账',
  '消费退款',
  '分账支出',
)
export const CAPITAL_DIRECTION = namedOptions('入账', '出账')
export const CAPITAL_CHANNEL = namedOptions('微信', '支付宝', '农行', '人工', '第三方API')

/**
 * Formats an amount in yuan with two decimals. Anything that isn't a number becomes "0.00". So does a tiny negative
 * rounding error, instead of "-0.00".
 */
export const yuan = (money: unknown) => (toCents(Number(money)) || 0).toFixed(2)

/**
 * Reads an amount that was typed. Returns NaN if there is anything but digits and one point, or if it is too large for
 * an amount.
 */
export const readAmount = (text: string) => (/^(\d{1,19}(\.\d*)?|\.\d+)$/.test(text) ? Number(text) : NaN)

/** Moves the decimal point. Works with the decimal notation of the number, so there are no rounding errors. */
function movePoint(number: number, places: number) {
  // Very large and very small numbers have an exponent already, such as 5.55e-17.
  const [digits, exponent = 0] = String(number).split('e')
  return Number(`${digits}e${Number(exponent) + places}`)
}

/** Rounds an amount to cents. 1.005 becomes 1.01, although `1.005 * 100` is slightly less than 100.5. */
export const toCents = (amount: number) =>
  Math.sign(amount) * movePoint(Math.round(movePoint(Math.abs(amount), 2)), -2)

/** Whether a text is valid as an amount that residents can choose for a top-up: above 0, and without decimals. */
export const isWholeAmount = (text: string) => /^0*[1-9]\d*$/.test(text)

/** Whether a typed amount can be refunded from a balance. */
export const isPartOf = (balance: number, text: string) => readAmount(text) <= balance

const units = [
  { unit: '亿', size: 100_000_000 },
  { unit: '千万', size: 10_000_000 },
  { unit: '百万', size: 1_000_000 },
  { unit: '万', size: 10_000 },
  { unit: '', size: 1 },
]

/** Shortens a large number: 123456 becomes "12.35" and "万". Anything that isn't a number counts as 0. */
export function formatValue(value: unknown) {
  const number = parseFloat(String(value)) || 0
  const { unit, size } = units.find(({ size }) => Math.abs(number) >= size) ?? units.at(-1)!
  const scaled = number / size
  return { count: Number.isInteger(scaled) ? String(scaled) : scaled.toFixed(2), unit }
}
