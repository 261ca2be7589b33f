// Cards with a QR code for paying. Money is in yuan.
import { call, SHORT_TIMEOUT, type Paging } from './call'

/** A card and its holder, as shown in the list. */
export interface CloudCardRecord {
  /** Empty or missing if the resident has no card. */
  cloud_card_id?: string
  cloud_card_status: number
  staff_name: string
  balance: number
  /** Only for holders who have registered. */
  registration_channels?: number
}

export interface CardFilters {
  /** 0: normal, 1: lost, 2: replaced. */
  status: number
  /** -1: all, 1: bound in an app, 2: issued by an operator and not bound. */
  source: number
  staff_phone: string
  staff_name: string
  cloud_card_id: string
}

interface CardListReply {
  rows: CloudCardRecord[]
  /** The number of all cards that match the filters. */
  count: number
  total_balance?: number
  total_deposit?: number
}

export const GetCloudCardList = call<CardFilters & Paging, CardListReply>('cloudcardlist', {
  numbers: {
    cloud_card_status: Number,
    balance: Number,
    registration_channels: Number,
    count: Number,
    total_balance: Number,
    total_deposit: Number,
  },
})

export interface CloudCardDetails {
  cloud_card_id: string
  cloud_card_status: number
  card_deposit: number
  balance: number
  /** The card holder. */
  staff_id: string
}

export const GetCloudCardDetails = call<{ cloud_card_id: string }, CloudCardDetails>('cloudcarddetails', {
  numbers: { cloud_card_status: Number, card_deposit: Number, balance: Number },
  timeout: SHORT_TIMEOUT,
})

/** A new resident, with or without a card. Amounts are sent as they were typed. */
export interface NewStaff {
  staff: {
    name: string
    phone?: string
    sex?: number
    group_id: string
    description?: string
    building_id?: string
    floor_id?: string
    room_id?: string
  }
  cloud_card_id: string
  /** The first top-up. */
  money: string | 0
  deposit: string | 0
  /** A picture as Base64, or empty. */
  head_img?: string
}

/**
 * Adds a resident, issues their card and tops it up, all at once. The timeout is just long enough for uploading a
 * photo, because the resident is waiting for the card.
 */
export const AddUserByArtificial = call<NewStaff>('adduserbyartificial', { timeout: 60_000 })

interface HeldCard {
  cloud_card_id: string
  staff_id: string
}

export const ReportLossCloudCard = call<HeldCard>('reportlosscloudcard')
export const UnReportLossCloudCard = call<HeldCard>('unreportlosscloudcard')

/** Issues a replacement for a lost card. */
export const ReallocCloudCard = call<{
  new_card_id: string
  old_card_id: string
  staff_id: string
  /** The operator's id. */
  system_user_id: string
  /** The deposit for the new card, as it was typed. */
  deposit: string
}>('realloccloudcard')

/** Takes a card back, and pays back its balance. */
export const RefundCloudCard = call<HeldCard & { refund_balance: number; refund_deposit: number }>(
  'refundcloudcard',
)

export const BindCloudCard = call<HeldCard>('bindcloudcard')
export const UnbindCloudCard = call<{ staff_id: string }>('unbindcloudcard')
