import { call } from './call'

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
  permissions: { code: number }[]
}

export interface OperatorRow {
  id: number | string
  true_name: string
  group_name?: string
}

/** An operator with the money that they may give to residents by hand. Times and money are shown as they come. */
export interface OperatorRecord extends OperatorRow {
  /** The login name. */
  user_name: string
  phone: string
  /** Empty for the default merchant. */
  merchant_id: string
  merchant_name: string
  /** In yuan, as is what was used of it since the last reset. */
  max_recharge: number
  recharged_amount: number
  createat: string
  last_operating_time: string
}

export interface RateProfile {
  rate_name: string
}

export const GetUserInfo = call<{ permissions: 'True' }, Operator>('userinfo')
export const GetAdminList = call<{ is_all: boolean; is_permissions: string; name?: string }>('getAdminList')
export const GetOperatorDetail = call<{ id: number | string }, OperatorRecord>('getOperatorDetail')
export const GetDeviceRateList = call<{ rate_name: string; load_gateways: 1 }>('deviceratelist')
