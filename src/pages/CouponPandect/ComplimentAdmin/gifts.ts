// A gift as its dialog holds it.
import { GetGiftGoodsList, type GiftForm, type GiftGoods } from '@/api/coupon'
import type { Part } from '@/api/rebase'
import type { Picture } from '@/platform/pictures'
import { need } from '@/store/permission'
import type { Table } from '@/utils/options'
import { EnumPermissionNames } from '@/utils/permissions'
import { scopesOf } from '@/utils/scopes'
import { toList } from '@/utils/values'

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

/** Of a locked one, only the number is seen. */
export const giftParts = ({ locking }: GiftDraft): Part<GiftDraft>[] =>
  locking
    ? [['赠品数量', 'total_count']]
    : [
        ['锁定状态', 'locking'],
        ['赠品数量', 'total_count'],
        ['赠品照片', 'pictures'],
        ['赠品名称', 'name'],
        ['赠品类型', 'type'],
        ['使用范围', 'scopes'],
        ['备注', 'description'],
      ]

/** As it is sent; `image` is its picture as a text, where that is a new one. */
export const toGift = (draft: GiftDraft, image = ''): GiftForm => {
  const { name, type, description, pictures } = draft
  const [picture] = pictures
  return {
    name,
    give_images: picture && 'url' in picture ? picture.url : image,
    type,
    use_limit: draft.scopes.join(','),
    total_count: Math.trunc(Number(draft.total_count)),
    description,
  }
}

/** No number is 0. */
export const asStored = (draft: GiftDraft): GiftDraft => ({
  ...draft,
  total_count: String(toGift(draft).total_count),
})

export const findGift = async (id: number) =>
  toList<GiftGoods>(await GetGiftGoodsList()).find(gift => gift.id === id)

/** The ids of all gifts of a name and type for the same services. */
export async function findGifts({ name, type, use_limit }: Pick<GiftForm, 'name' | 'type' | 'use_limit'>) {
  need(EnumPermissionNames.赠品查询)
  const reply = await GetGiftGoodsList({ name, type, page_index: 1, page_size: 50 })
  return toList<GiftGoods>(reply)
    .filter(gift => gift.name === name && gift.type === type && gift.use_limit === use_limit)
    .map(({ id }) => id)
}
