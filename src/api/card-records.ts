// What was done with cards: when, by whom, and for whom. Money is in yuan.
import { call, type Paging } from './call'

export interface CardRecordFilters {
  start_time: string
  end_time: string
  staff_name: string
  phone: ''
  /** The operator: by name where cards are handed out, by id in all other lists. Empty: all. */
  createby_name: string
  /** 1: residents are also found by a card that they have given back. */
  is_all_card: 0 | 1
}

/** Of all that the filters let through. */
export interface CardRecordTotals {
  count: number
  /** Taken for new cards, or given back. */
  total_deposit?: number
  /** Given back of balances. */
  total_refund_money?: number
}

type Reply<Row> = CardRecordTotals & { rows: Row[] }
const totals = { count: Number, total_deposit: Number, total_refund_money: Number }

/** A card was handed out: a first one, or one in place of a lost one. */
export interface CardIssueRecord {
  id: string
  cloud_card_id: string
  staff_name: string
  /** Of the resident, at that time. */
  balance?: number
  deposit?: number
  createby_name?: string
  createat: string
}

const issue = { ...totals, balance: Number, deposit: Number }

export const GetCloudCardIssueRecord = call<CardRecordFilters & Paging, Reply<CardIssueRecord>>(
  'alloccloudcardrecord',
  { numbers: issue },
)
export const GetReallocCloudCardRecord = call<CardRecordFilters & Paging, Reply<CardIssueRecord>>(
  'realloccloudcardrecord',
  { numbers: issue },
)

/** A card was reported lost, or found again. */
export interface CardLossRecord {
  ID: string
  CloudCardId: string
  StaffName: string
  Sex: number
  Phone?: string
  CreateByName?: string
  CreateAt: string
}

/** `type` 0: lost, 1: found again. */
export const ListReportLossCardDetail = call<
  CardRecordFilters & Paging & { type: 0 | 1 },
  Reply<CardLossRecord>
>('listreportlosscarddetail', { numbers: { ...totals, Sex: Number } })

/** A card was given back, with what was left on it. */
export interface CardReturnRecord {
  ID: string
  CloudCardId: string
  StaffName: string
  StaffSex: number
  RefundMoney?: number
  Deposit?: number
  CreateByName?: string
  CreateAt: string
}

export const ListRefundCardReport = call<CardRecordFilters & Paging, Reply<CardReturnRecord>>(
  'listrefundcardreport',
  { numbers: { ...totals, StaffSex: Number, RefundMoney: Number, Deposit: Number } },
)

/** A card was bound to a resident, or taken off them. */
export interface CardBindRecord {
  /** 1: bound, 2: taken off. */
  type: number
  create_at: string
  /** The operator's id; one of zeros: the resident did it. */
  create_by: string
  create_by_name?: string
  /** "NULL": none. */
  staff_name?: string
  staff_phone?: string
  staff_sex?: number
  cloud_card_id?: string
}

export const GetCloudCardBindRecord = call<
  {
    type: number
    start: string
    end: string
    /** Empty: those of all cards. */
    cloud_card_id: string
    staff_name?: string
    staff_phone?: string
  } & Paging,
  { rows: CardBindRecord[]; count: number }
>('cloudcardbindrecord', { numbers: { type: Number, staff_sex: Number, count: Number } })
