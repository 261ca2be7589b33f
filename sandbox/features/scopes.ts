// The permissions for managing coupons and gifts. Each service has three codes in a row, of which the first is listed
// here.
import type { Operator } from '../data'
import { refuse } from '../protocol'

export const couponScopes = {
  bath: 71,
  laundry: 79,
  drinking: 86,
  blower: 93,
  shoe: 138,
  dryer: 145,
  retail: 159,
}
export const giftScopes = {
  bath: 67,
  laundry: 76,
  drinking: 83,
  blower: 90,
  shoe: 135,
  dryer: 142,
  retail: 162,
}

/** Rejects operators who lack the permission to add (0), edit (1) or delete (2) for one of these services. */
export function checkScopes(
  { permissions }: Operator,
  use_limit: string,
  codes: Record<string, number>,
  action: 0 | 1 | 2,
) {
  const requiredCodes = use_limit.split(',').map(name => codes[name] + action)
  if (!requiredCodes.every(code => permissions.includes(code))) refuse('error_permission_denied')
}
