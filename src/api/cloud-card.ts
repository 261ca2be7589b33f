// Cards with a QR code that residents pay with.
import { call } from './call'

/** A new resident, with a card or without. Money is sent as it was typed, in yuan. */
export interface NewStaff {
  staff: {
    name: string
    phone: string
    sex: number
    group_id: string
    description: string
    building_id?: string
    floor_id?: string
    room_id?: string
  }
  cloud_card_id: string
  /** The first top-up. */
  money: string
  deposit: string | 0
  head_img: ''
}

/** Adds the resident, hands out the card and tops up, all at once. */
export const AddUserByArtificial = call<NewStaff>('adduserbyartificial')
/** The holder among others. */
export const GetCloudCardDetails = call<{ cloud_card_id: string }, { staff_id: string }>('cloudcarddetails')
export const UnbindCloudCard = call<{ staff_id: string }>('unbindcloudcard')
