// The residents of a project, whom its server calls staff, and the groups that decide what they pay. Money is in yuan.
import { call, SOON, type Numbers, type Paging } from './call'

export interface StaffRecord {
  id: string
  name: string
  /** 0: unknown, 1: male, 2: female. */
  sex: number
  phone: string
  /** The number of an identity document. */
  code?: string
  class_department?: string
  /** 0: as usual, 1: frozen, 2: signed out, 3: card returned, -1: not registered. */
  status: number
  /** 1: active, 2: asleep, 3: has consumed. */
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
  /** Empty or missing: no card. */
  cloud_card_id?: string
  /** How the card came to them. 1: bound in an app. */
  cloud_card_source?: number
  /** That of the card. */
  card_status?: number
  /** 3: added by an operator. */
  registration_channels: number
  create_at: string
  create_by_name?: string
  last_login_time?: string
  last_use_time?: string
  description?: string
  /** What the project wants to know of its residents. */
  extends?: { name: string; value: string }[] | null
  alipay_account?: string
  alipay_account_real_name?: string
  /** JSON text: further accounts that refunds go to, `PayAccount`s. */
  pay_account?: string
  /** 1: may withdraw money. */
  refundcash_whitelist?: number
  /** Above 0: on the list. 1: entered by hand, 2: by the system. */
  zcard_agreement_whitelist?: number
  withhold_info?: {
    /** While there is one, `branch_card` counts for nothing. */
    alipay?: unknown
    branch_card?: {
      user_id?: string
      zcard_status?: number
      zcard_agreement_time?: string
      /** Of the agreement to pay without a password. */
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

/** "abc" is an account at the Agricultural Bank. */
export interface PayAccount {
  platform: string
  account: string
  name: string
}

/** What a list can be filtered by. Empty fields stand for all. */
export interface StaffFilters {
  name: string
  phone: string
  status: number | ''
  /** As "all", 3. */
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
  /** When they were registered. */
  start_time: string
  end_time: string
}

interface StaffListReply {
  rows: StaffRecord[]
  count: number
  total_balance: number
  deposit: number
  /** Counts, despite the name. */
  cash_coupon_balance?: { ActiveCount: number; InactiveCount: number; ConsumeCount: number }
}

export const GetUserWhiteList = call<
  Partial<StaffFilters> & {
    /** Those who may withdraw money. */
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

/** What a resident is looked for by: parts of a name, a whole phone number or card. Empty texts stand for all. */
export interface StaffQuestion {
  name: string
  phone: string
  cloud_card_id: string
}

/** Finds those that something is to be done for; all of them come at once. */
export const QueryUserInfoByPhoneOrName = call<
  Partial<StaffQuestion> & {
    /** All channels. */
    channels?: -1
    page_index?: -1
    page_size?: -1
    /** Those as well whose card was returned. */
    is_all_card?: 1
  },
  { rows: StaffRecord[]; count: number }
>('queryuserinfobyphoneorname', { numbers: { ...staff, count: Number } })

/** Whoever holds the card, or held it last. Some servers name their group differently here. */
export const QueryUserInfoByCardId = call<{ cloud_card_id: string }, StaffRecord & { GroupName?: string }>(
  'queryuserinfobycardid',
  { numbers: staff, patience: SOON },
)

/** Whether they may withdraw money. */
export const UpdateUserWhiteList = call<{ phone: string; refundcash_whitelist: 0 | 1 }>('updateUserWhiteList')

/** Changed or not, all of it is sent. */
export const ModifyStaff = call<
  Pick<
    StaffRecord,
    'id' | 'name' | 'sex' | 'phone' | 'building_id' | 'floor_id' | 'room_id' | 'group_id' | 'status'
  > & {
    /** The operator. */
    system_user_id: string
    group_name: string
    alipay_account: string
    alipay_account_real_name: string
    description: string
    pay_account: string
    zcard_agreement_whitelist: number
  }
>('staffmodif')

/** The same from the desk, where less of it is at hand. Their payee accounts go as a list. */
export const UpdateUserInfo = call<
  Omit<Parameters<typeof ModifyStaff>[0], 'group_name' | 'zcard_agreement_whitelist' | 'pay_account'> & {
    pay_account: unknown
  }
>('updateUserInfo')

/** A resident before or after a change. */
export interface StaffSnapshot {
  name: string
  MobilePhone?: string
  Sex?: number
  class_department?: string
}

export interface StaffChangeRow {
  id: string
  change_time: string
  /** The operator who made it. */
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
  /** 1: residents without a choice of their own belong here. */
  isdefault: number
  charge_rule_id?: string
  charge_rule_name?: string
}

/** Page -1 holds all groups. */
export const GetUserGroupList = call<Paging, StaffGroup[]>('listgroup', { numbers: { isdefault: Number } })

/** A group as it is saved: some of its fields go by other names. A new one comes with its id. */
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
