// The precision of prices in rate profiles.
import { readAmount } from './money'
import { options } from './options'

/** Whether a price has no more than this many decimals. Also true if it is still empty. */
export function isExactTo(decimals: number, input: number | string) {
  const price = input === '' ? 0 : readAmount(String(input))
  return Number(price.toFixed(decimals)) === price
}

export const precisions = options({ 0: '厘', 1: '分', 2: '角', 3: '元' })
const decimalsMessages = ['最多只能有三位小数', '最多只能有两位小数', '最多只能有一位小数', '只能为整数']

/** Checks a price. The precision of its profile determines how many decimals it can have, and how high it can be. */
export function checkPrecision(
  price: number | string,
  precision: number,
): [isValid: boolean, message: string] {
  const maxPrice = 60 * 10 ** precision
  return [
    Number(price) <= maxPrice && isExactTo(3 - precision, price),
    `精度为${precisions[precision].name}时单价${decimalsMessages[precision]}，且不大于${maxPrice}！`,
  ]
}
