import { Failure } from '@/api/failure'
import type { Period } from '@/api/home'
import { GetRechargeRecord, type RechargeOrder } from '@/api/recharge'
import { GetUserWhiteList, GetUserWhiteListDetail, type StaffRecord } from '@/api/resident'
import { need } from '@/store/permission'
import { toCents } from '@/utils/money'
import { EnumPermissionNames } from '@/utils/permissions'
import { toList } from '@/utils/values'

const { 用户信息查询, 充值订单查询 } = EnumPermissionNames

interface Payment {
  staff_id: string
  /** Below 0: it was taken off the balance. */
  money: number
  /** The operator. */
  createby: string
}

/** Whether nobody else without a phone is called so: each batch of cards numbers its residents anew. */
async function isAlone(name: string) {
  const page_size = 50
  const found = toList<StaffRecord>(await GetUserWhiteList({ name, status: 0, page_index: 1, page_size }))
  return found.length < page_size && found.filter(each => each.name === name && !each.phone).length < 2
}

/**
 * The ids of all payments of an amount that an operator has made by hand for a resident, the newest first. Orders name the
 * resident as they are called now: that can have been corrected since.
 */
export async function findPayments({ staff_id, money, createby }: Payment, period: Period) {
  need([用户信息查询, 充值订单查询])
  const { name, phone } = await GetUserWhiteListDetail({ id: staff_id })
  const question = {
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
  const [orders, isTheirs] = await Promise.all([GetRechargeRecord(question), phone || isAlone(name)])
  if (!isTheirs) throw new Failure('无法区分同名用户', 'refused')
  const isIt = (order: RechargeOrder) =>
    order.staff_name === name &&
    (order.phone ?? '') === (phone ?? '') &&
    toCents(order.recharge_value) === toCents(money)
  return toList<RechargeOrder>(orders)
    .filter(isIt)
    .map(({ id }) => id)
}
