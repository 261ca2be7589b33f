// The history of cards: what was done, when, by whom and for whom. Money is in yuan.
import { call, type Paging } from './call'

export interface CardRecordFilters {
  start_time: string
  end_time: string
  staff_name: string
  /** Required by the servers, but the app doesn't filter by it. */
  phone: ''
  /**
   * Filters by operator. The lists of issued and of replaced cards take a name, all others an id. Empty: all operators.
   */
  createby_name: string
  /** 1: also find residents by a card that they have returned. */
  is_all_card: 0 | 1
}

/** Totals of all records that match the filters. */
export interface CardRecordTotals {
  count: number
  /** The deposits for new cards, or the deposits paid back. */
  total_deposit?: number
  /** The balances paid back. */
  total_refund_money?: number
}

type Reply<Row> = CardRecordTotals & { rows: Row[] }
const totals = { count: Number, total_deposit: Number, total_refund_money: Number }

/** A card was issued, either a first one or a replacement. */
export interface CardIssueRecord {
  id: string
  cloud_card_id: string
  staff_name: string
  /** The resident's balance at that time. */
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

/** A card was returned, and its balance paid back. */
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

/** A card was bound to a resident, or unbound. */
export interface CardBindRecord {
  /** 1: bound, 2: unbound. */
  type: number
  create_at: string
  /** The operator's id. If it consists of zeros, the resident did it themselves. */
  create_by: string
  create_by_name?: string
  /** "NULL" if there is none. */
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
    /** Empty: the records of all cards. */
    cloud_card_id: string
    staff_name?: string
    staff_phone?: string
  } & Paging,
  { rows: CardBindRecord[]; count: number }
>('cloudcardbindrecord', { numbers: { type: Number, staff_sex: Number, count: Number } })
