import { call, SOON } from './call'

/** The signed-in operator as the project's server knows them. The record is kept whole. */
export interface Operator {
  id: number | string
  true_name: string
  phone: string
  group_id: number | string
  group_name: string
  role: number
  /** Ids of settings, with commas between them. */
  app_settings: string
  /** Left out where a request doesn't ask for them. */
  permissions?: { code: number }[]
  /** 1: sees which orders were paid by a branch card. */
  is_show_zcard_label?: number
}

export interface OperatorRow {
  id: number | string
  true_name: string
  phone?: string
  group_name?: string
  merchant_name?: string
}

/** An operator with the money that they may give to residents by hand. Times and money are shown as they come. */
export interface OperatorRecord extends OperatorRow {
  id: string
  /** The login name. */
  user_name: string
  phone: string
  /** Empty for the default merchant. */
  merchant_id: string
  merchant_name: string
  /** In yuan, as is what was used of it since the last reset. */
  max_recharge: number
  recharged_amount: number
  /** Who added them: a name and an id, both empty for those who have registered themselves. */
  create_name?: string
  createby?: string
  createat: string
  last_operating_time: string
}

export const GetUserInfo = call<{ permissions: 'True' }, Operator>('userinfo', {
  numbers: { role: Number, code: Number, is_show_zcard_label: Number },
  patience: SOON,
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
  /** Of their role. */
  groupid: string
  group_name: string
  max_recharge: string | 0
}
export const AddSystemUser = call<NewOperator>('addSystemUser')
export const UpdateOperatorName = call<{ id: string; true_name: string }>('updateOperatorName')
export const UpdateOperatorRole = call<{ id: string; groupid: string }>('updateOperatorRole')
export const UpdateOperatorRecharge = call<{ id: string; max_recharge: number }>('updateOperatorRecharge')
/** Without a merchant they belong to the default one. */
export const UpdateOperatorMerchant = call<{ id: string; merchant_id?: string }>('updateOperatorMerchant')
export const ResetOperatorRecharge = call<{ id: string }>('resetOperatorRecharge')
export const DeleteOperator = call<{ id: string }>('deleteOperator')
