// Cards with a QR code that residents pay with. Money is in yuan.
import { call, SOON, type Paging } from './call'

/** A card and its holder, as the list tells of them. */
export interface CloudCardRecord {
  /** Empty or missing: they have none. */
  cloud_card_id?: string
  cloud_card_status: number
  staff_name: string
  balance: number
  /** Of holders who registered. */
  registration_channels?: number
}

export interface CardFilters {
  /** 0: as usual, 1: lost, 2: replaced. */
  status: number
  /** -1: all, 1: bound in an app, 2: handed out by an operator and not bound. */
  source: number
  staff_phone: string
  staff_name: string
  cloud_card_id: string
}

interface CardListReply {
  rows: CloudCardRecord[]
  /** Of all that the filters let through. */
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
  /** The holder. */
  staff_id: string
}

export const GetCloudCardDetails = call<{ cloud_card_id: string }, CloudCardDetails>('cloudcarddetails', {
  numbers: { cloud_card_status: Number, card_deposit: Number, balance: Number },
  patience: SOON,
})

/** A new resident, with a card or without. Money is sent as it was typed. */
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
  /** A picture as Base64 text, or an empty text. */
  head_img?: string
}

/**
 * Adds the resident, hands out the card and tops up, all at once. On a connection that hangs, whoever waits for their
 * card does so no longer than a photo may take.
 */
export const AddUserByArtificial = call<NewStaff>('adduserbyartificial', { patience: 60_000 })

interface HeldCard {
  cloud_card_id: string
  staff_id: string
}

export const ReportLossCloudCard = call<HeldCard>('reportlosscloudcard')
export const UnReportLossCloudCard = call<HeldCard>('unreportlosscloudcard')

/** Hands out a new card in place of a lost one. */
export const ReallocCloudCard = call<{
  new_card_id: string
  old_card_id: string
  staff_id: string
  /** The operator. */
  system_user_id: string
  /** Of the new card, as it was typed. */
  deposit: string
}>('realloccloudcard')

/** Takes the card back, and gives back what is left on it. */
export const RefundCloudCard = call<HeldCard & { refund_balance: number; refund_deposit: number }>(
  'refundcloudcard',
)

export const BindCloudCard = call<HeldCard>('bindcloudcard')
export const UnbindCloudCard = call<{ staff_id: string }>('unbindcloudcard')
