// A gift as its dialog holds it.
import type { GiftForm, GiftGoods } from '@/api/coupon'
import type { Picture } from '@/platform/pictures'
import type { Table } from '@/utils/options'
import { scopesOf } from '@/utils/scopes'

export const giftTypes: Table = { 1: '实物', 2: '虚拟' }

/** A new one has no id yet. */
export interface GiftDraft extends Omit<GiftForm, 'use_limit' | 'total_count' | 'give_images'> {
  id?: number
  /** Only its number can be changed. */
  locking: boolean
  pictures: Picture[]
  scopes: string[]
  total_count: string
  /** The services that it was for before. */
  former: string
}

export const newGift = (): GiftDraft => ({
  name: '',
  type: 1,
  pictures: [],
  scopes: [],
  total_count: '',
  description: '',
  locking: false,
  former: '',
})

export const toGiftForm = ({ id, name, type, description, ...gift }: GiftGoods): GiftDraft => ({
  id,
  name,
  type,
  description: description ?? '',
  pictures: gift.give_images ? [{ url: gift.give_images }] : [],
  scopes: scopesOf(gift.use_limit).map(scope => scope.name),
  total_count: String(gift.total_count),
  locking: !!gift.locking,
  former: gift.use_limit,
})
