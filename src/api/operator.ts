// Operators: the signed-in one, and the project's list of them with their roles and limits.
import { call, SHORT_TIMEOUT } from './call'

/** The signed-in operator's record on the project's server. It is stored with all its fields. */
export interface Operator {
  id: number | string
  true_name: string
  phone: string
  group_id: number | string
  group_name: string
  role: number
  /** Ids of settings, separated by commas. */
  app_settings: string
  /** Missing unless the request asks for them. */
  permissions?: { code: number }[]
  /** 1: the operator can see which orders were paid with a branch card. */
  is_show_zcard_label?: number
}

export interface OperatorRow {
  id: number | string
  true_name: string
  phone?: string
  group_name?: string
  merchant_name?: string
}

/** An operator with their quota for topping up residents' accounts. Times and amounts are displayed as they are. */
export interface OperatorRecord extends OperatorRow {
  id: string
  /** The login name. */
  user_name: string
  phone: string
  /** Empty for the default merchant. */
  merchant_id: string
  merchant_name: string
  /** The quota, and how much of it was used since it was last reset. Both in yuan. */
  max_recharge: number
  recharged_amount: number
  /** Name and id of the operator who added this one. Both are empty for operators who registered themselves. */
  create_name?: string
  createby?: string
  createat: string
  last_operating_time: string
}

export const GetUserInfo = call<{ permissions: 'True' }, Operator>('userinfo', {
  numbers: { role: Number, code: Number, is_show_zcard_label: Number },
  timeout: SHORT_TIMEOUT,
})
export const GetAdminList = call<{ is_all: boolean; is_permissions: string; name?: string }, OperatorRow[]>(
  'getAdminList',
)
export const GetOperatorDetail = call<{ id: number | string }, OperatorRecord>('getOperatorDetail', {
  numbers: { max_recharge: Number, recharged_amount: Number },
})

export interface NewOperator {
  phone: string
  true_name: string
  /** The id of the operator's role. */
  groupid: string
  group_name: string
  max_recharge: string | 0
}
export const AddSystemUser = call<NewOperator>('addSystemUser')
export const UpdateOperatorName = call<{ id: string; true_name: string }>('updateOperatorName')
export const UpdateOperatorRole = call<{ id: string; groupid: string }>('updateOperatorRole')
export const UpdateOperatorRecharge = call<{ id: string; max_recharge: number }>('updateOperatorRecharge')
/** Without a `merchant_id`, the operator belongs to the default merchant. */
export const UpdateOperatorMerchant = call<{ id: string; merchant_id?: string }>('updateOperatorMerchant')
export const ResetOperatorRecharge = call<{ id: string }>('resetOperatorRecharge')
export const DeleteOperator = call<{ id: string }>('deleteOperator')
