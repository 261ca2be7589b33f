// Finds manual payments to a resident on the server, so that none is made twice.
import { Failure } from '@/api/failure'
import type { Period } from '@/api/home'
import { GetRechargeRecord, type RechargeOrder } from '@/api/recharge'
import { GetUserWhiteList, GetUserWhiteListDetail, type StaffRecord } from '@/api/resident'
import { requirePermission } from '@/store/permission'
import { toCents } from '@/utils/money'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList } from '@/utils/values'

const { 用户信息查询, 充值订单查询 } = EnumPermissionNames

interface Payment {
  staff_id: string
  /** In yuan. Negative for a deduction. */
  money: number
  /** The id of the operator. */
  createby: string
}

/**
 * Whether only one resident without a phone number has this name. Names can occur twice: if cards are issued in a
 * batch, the residents are called "学生_0", "学生_1" and so on, and the next batch starts at 0 again.
 */
async function hasUniqueName(name: string) {
  const page_size = 50
  const residents = toList<StaffRecord>(await GetUserWhiteList({ name, status: 0, page_index: 1, page_size }))
  return (
    residents.length < page_size && residents.filter(each => each.name === name && !each.phone).length < 2
  )
}

/**
 * For `once`: returns the ids of all manual payments of this amount that the operator has made for the resident, newest
 * first. Orders contain the resident's current name, which may have been corrected since the payment, so it is loaded
 * first.
 */
export async function findPayments({ staff_id, money, createby }: Payment, period: Period) {
  requirePermission([用户信息查询, 充值订单查询])
  const { name, phone } = await GetUserWhiteListDetail({ id: staff_id })
  const query = {
    ...period,
    staff_name: name,
    phone: phone ?? '',
    status: 4,
    type: 1,
    way: money < 0 ? 1 : 0,
    createby,
    page_index: 1,
    page_size: 20,
  }
  const [orders, isUnique] = await Promise.all([GetRechargeRecord(query), phone || hasUniqueName(name)])
  if (!isUnique) throw new Failure('无法区分同名用户', 'refused')
  const matches = (order: RechargeOrder) =>
    order.staff_name === name &&
    (order.phone ?? '') === (phone ?? '') &&
    toCents(order.recharge_value) === toCents(money)
  return toList<RechargeOrder>(orders)
    .filter(matches)
    .map(({ id }) => id)
}
