// The residents of a project, and their groups, which determine their prices. In the servers' fields, residents are
// called "staff". Money is in yuan.
import { call, SHORT_TIMEOUT, type Numbers, type Paging } from './call'

export interface StaffRecord {
  id: string
  name: string
  /** 0: unknown, 1: male, 2: female. */
  sex: number
  phone: string
  /** The number of an identity document. */
  code?: string
  class_department?: string
  /** 0: normal, 1: frozen, 2: account closed, 3: card returned, -1: not registered. */
  status: number
  /** 1: active, 2: inactive, 3: has consumed. */
  active_status: number
  group_id: string
  group_name?: string
  building_id: string
  floor_id: string
  room_id: string
  building_name?: string
  floor_name?: string
  room_name?: string
  balance: number
  frozen_balance?: number
  cash_coupon_balance?: number
  card_deposit?: number
  /** Empty or missing if the resident has no card. */
  cloud_card_id?: string
  /** How the resident got the card. 1: bound it in an app. */
  cloud_card_source?: number
  /** The status of the card. */
  card_status?: number
  /** How the resident was registered. 3: by an operator. */
  registration_channels: number
  create_at: string
  create_by_name?: string
  last_login_time?: string
  last_use_time?: string
  description?: string
  /** Additional fields that the project has defined. */
  extends?: { name: string; value: string }[] | null
  alipay_account?: string
  alipay_account_real_name?: string
  /** A list of `PayAccount` as JSON text: further accounts for refunds. */
  pay_account?: string
  /** 1: the resident may withdraw money. */
  refundcash_whitelist?: number
  /** If it is above 0, the resident is on the allowlist. 1: added by hand, 2: by the system. */
  zcard_agreement_whitelist?: number
  withhold_info?: {
    /** If this is set, `branch_card` is ignored. */
    alipay?: unknown
    branch_card?: {
      user_id?: string
      zcard_status?: number
      zcard_agreement_time?: string
      /** The number of the agreement for paying without a password. */
      agreement_no?: string
      withhold_agreement_time?: string
    }
  } | null
}

const staff: Numbers<StaffRecord> = {
  sex: Number,
  status: Number,
  active_status: Number,
  balance: Number,
  frozen_balance: Number,
  cash_coupon_balance: Number,
  card_deposit: Number,
  cloud_card_source: Number,
  card_status: Number,
  registration_channels: Number,
  refundcash_whitelist: Number,
  zcard_agreement_whitelist: Number,
  zcard_status: Number,
}

/** An account for refunds. The type "abc" stands for the Agricultural Bank of China. */
export interface PayAccount {
  platform: string
  account: string
  name: string
}

/** Filters for a list of residents. Empty fields mean no limit. */
export interface StaffFilters {
  name: string
  phone: string
  status: number | ''
  /** 3 also means all. */
  sex: number | ''
  group_id: string
  building_id: string
  floor_id: string
  room_id: string
  cloud_card_id: string
  cloud_card_source: number | ''
  channels: number | ''
  staff_active_status: number | ''
  zcard_status: number | ''
  zcard_withhold_agreement_no: number | ''
  zcard_agreement_whitelist: number | ''
  /** The period in which the residents were registered. */
  start_time: string
  end_time: string
}

interface StaffListReply {
  rows: StaffRecord[]
  count: number
  total_balance: number
  deposit: number
  /** The number of coupons, in spite of the name. */
  cash_coupon_balance?: { ActiveCount: number; InactiveCount: number; ConsumeCount: number }
}

export const GetUserWhiteList = call<
  Partial<StaffFilters> & {
    /** Set it to find only residents who may withdraw money. */
    refundcash_whitelist?: 1
  } & Paging,
  StaffListReply
>('getUserWhiteList', {
  numbers: {
    ...staff,
    count: Number,
    total_balance: Number,
    deposit: Number,
    ActiveCount: Number,
    InactiveCount: Number,
    ConsumeCount: Number,
  },
})
export const GetUserWhiteListDetail = call<{ id: string }, StaffRecord>('getUserWhiteListDetail', {
  numbers: staff,
})

/** A search for a resident by a part of the name, a complete phone number or a card. Empty texts are ignored. */
export interface StaffQuery {
  name: string
  phone: string
  cloud_card_id: string
}

/** Finds residents in order to do something for them. Returns all at once. */
export const QueryUserInfoByPhoneOrName = call<
  Partial<StaffQuery> & {
    /** All registration channels. */
    channels?: -1
    page_index?: -1
    page_size?: -1
    /** Also finds residents who have returned their card. */
    is_all_card?: 1
  },
  { rows: StaffRecord[]; count: number }
>('queryuserinfobyphoneorname', { numbers: { ...staff, count: Number } })

/** Finds the current or last holder of a card. Some servers use a different field for the resident's group. */
export const QueryUserInfoByCardId = call<{ cloud_card_id: string }, StaffRecord & { GroupName?: string }>(
  'queryuserinfobycardid',
  { numbers: staff, timeout: SHORT_TIMEOUT },
)

/** Sets whether the resident may withdraw money. */
export const UpdateUserWhiteList = call<{ phone: string; refundcash_whitelist: 0 | 1 }>('updateUserWhiteList')

/** Send all fields, including unchanged ones. */
export const ModifyStaff = call<
  Pick<
    StaffRecord,
    'id' | 'name' | 'sex' | 'phone' | 'building_id' | 'floor_id' | 'room_id' | 'group_id' | 'status'
  > & {
    /** The operator's id. */
    system_user_id: string
    group_name: string
    alipay_account: string
    alipay_account_real_name: string
    description: string
    pay_account: string
    zcard_agreement_whitelist: number
  }
>('staffmodif')

/** Edits a resident with fewer fields, as needed at a service desk. Their accounts for refunds are sent as a list. */
export const UpdateUserInfo = call<
  Omit<Parameters<typeof ModifyStaff>[0], 'group_name' | 'zcard_agreement_whitelist' | 'pay_account'> & {
    pay_account: unknown
  }
>('updateUserInfo')

/** A resident's record before or after a change. */
export interface StaffSnapshot {
  name: string
  MobilePhone?: string
  Sex?: number
  class_department?: string
}

export interface StaffChangeRow {
  id: string
  change_time: string
  /** The operator who made the change. */
  username: string
}

export interface StaffChangeRecord extends Omit<StaffChangeRow, 'id'> {
  before_change_record: StaffSnapshot
  after_change_record: StaffSnapshot
}

export const GetStaffChangeRecord = call<{ staff_id: string }, StaffChangeRow[]>('staffchangerecord')
export const GetStaffChangeRecordDetails = call<{ id: string }, StaffChangeRecord>(
  'staffchangerecorddetails',
  { numbers: { Sex: Number } },
)

export interface StaffRefund {
  id: string
  trade_type: string
  trade_name?: string
  amount: number
  create_at: string
}

/** `start` and `end` are times. */
export const GetStaffRefundRecord = call<
  { staff_id: string; start: string; end: string } & Paging,
  { rows: StaffRefund[]; count: number }
>('staffrefundrecord', { numbers: { amount: Number, count: Number } })

export interface StaffGroup {
  id: string
  name: string
  desc?: string
  /** 1: the default group for new residents. */
  isdefault: number
  charge_rule_id?: string
  charge_rule_name?: string
}

/** With page -1, returns all groups. */
export const GetUserGroupList = call<Paging, StaffGroup[]>('listgroup', { numbers: { isdefault: Number } })

/** The fields for saving a group. Some have other names than in `StaffGroup`. The app creates the id of a new group. */
export interface StaffGroupForm {
  id: string
  name: string
  description: string
  chargerule_id: string
  chargerule_name: string
  isdefault: number
  hintText: '新增' | '编辑'
}

export const EditGroup = call<StaffGroupForm, { id: string }>('editGroup')
export const EditStaffDefaultGroup = call<{ id: string }>('editStaffDefaultGroup')
export const DeleteStaffGroup = call<{ id: string }>('deleteStaffGroup')
