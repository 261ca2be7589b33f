// The form of a gift, and its conversion from and to the server's record.
import { GetGiftGoodsList, type GiftForm, type GiftGoods } from '@/api/coupon'
import type { FormPart } from '@/api/merge-with-stored'
import type { Picture } from '@/platform/pictures'
import { requirePermission } from '@/store/permission'
import type { Table } from '@/utils/options'
import { EnumPermissionNames } from '@/utils/permissions'
import { scopesOf } from '@/utils/scopes'
import { toList } from '@/utils/values'

export const giftTypes: Table = { 1: '实物', 2: '虚拟' }

/** The form's data. A new gift has no id. */
export interface GiftDraft extends Omit<GiftForm, 'use_limit' | 'total_count' | 'give_images'> {
  id?: number
  /** Only the number can be changed. */
  locking: boolean
  pictures: Picture[]
  scopes: string[]
  total_count: string
  /** The services that are stored, separated by commas. Replacing them needs their permissions as well. */
  storedScopes: string
}

export const newGift = (): GiftDraft => ({
  name: '',
  type: 1,
  pictures: [],
  scopes: [],
  total_count: '',
  description: '',
  locking: false,
  storedScopes: '',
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
  storedScopes: gift.use_limit,
})

/**
 * For `mergeWithStored`: the parts of the form that the operator sees. If the gift is locked, that is only the number.
 */
export const giftParts = ({ locking }: GiftDraft): FormPart<GiftDraft>[] =>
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

/** Converts the form for sending. `image` is a new picture as a data URL. */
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

/** The form as the server will store it. An empty number becomes 0. */
export const asStored = (draft: GiftDraft): GiftDraft => ({
  ...draft,
  total_count: String(toGift(draft).total_count),
})

export const findGift = async (id: number) =>
  toList<GiftGoods>(await GetGiftGoodsList()).find(gift => gift.id === id)

/** For `once`: returns the ids of all gifts with this name and type for the same services. */
export async function findGifts({ name, type, use_limit }: Pick<GiftForm, 'name' | 'type' | 'use_limit'>) {
  requirePermission(EnumPermissionNames.赠品查询)
  const reply = await GetGiftGoodsList({ name, type, page_index: 1, page_size: 50 })
  return toList<GiftGoods>(reply)
    .filter(gift => gift.name === name && gift.type === type && gift.use_limit === use_limit)
    .map(({ id }) => id)
}
