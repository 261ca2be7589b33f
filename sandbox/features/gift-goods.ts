// The gifts that some coupons include. Residents collect them from an operator.
import type { AddGiftGoods, DeleteGiftGoods, GetGiftGoodsList, UpdateGiftGoods } from '../../src/api/coupon'
import { answer, needs } from '../answer'
import { isEmpty, type Project } from '../data'
import { integer, matching, oneOf, optional, orEmpty, record, text } from '../fields'
import { perProject, update } from '../seed'
import { pathOf, storePicture } from '../pictures'
import { paginate, refuse } from '../protocol'
import { giftScopes, checkScopes } from './scopes'

/**
 * Fields that are left out get the defaults in `giftsOf`. The ids follow the order here, starting
 * at 1, and the sample coupons in held-coupons.ts refer to gifts 1 and 4. New samples therefore
 * belong at the end.
 */
const initialGifts = [
  {
    name: '沐浴露250ml',
    use_limit: 'bath',
    total_count: 320,
    give_out_count: 80,
    locking: 1,
    picture: '沐浴露',
  },
  { name: '洗衣凝珠', use_limit: 'laundry,dryer', total_count: 0, give_out_count: 150, picture: '凝珠' },
  { name: '视频会员月卡', use_limit: 'drinking', type: 2, description: '兑换码由系统短信发送' },
  {
    name: '国际交流中心开学季纪念版保温杯（限量发放、每人一只、售完即止）',
    use_limit: 'bath,laundry,drinking,blower,shoe,dryer,retail',
    total_count: 5,
    picture: '杯',
  },
]

/**
 * The defaults precede the sample's own fields so that those win. The handlers below change this
 * list and its gifts in place, and handing over a gift lowers `total_count` on the same object.
 */
const giftsOf = perProject('gifts', (_, project) =>
  (isEmpty(project) ? [] : initialGifts).map(({ picture, ...gift }, at) => ({
    id: at + 1,
    type: 1,
    total_count: 100,
    give_out_count: 0,
    locking: 0,
    description: '',
    ...gift,
    /** The path of the picture, or empty. */
    image: picture ? pathOf(picture) : '',
  })),
)
type Gift = ReturnType<typeof giftsOf>[number]

/**
 * Returns the stored gift itself, not a copy, or undefined for an unknown id. The callers here
 * turn that into a refusal.
 */
export const giftOf = (project: Project, id: number) => giftsOf(project).find(gift => gift.id === id)

/**
 * A gift without a picture keeps an empty string instead of getting the bare origin as its URL.
 */
const toResponse = (origin: string, { image, ...gift }: Gift) => ({
  ...gift,
  give_images: image && origin + image,
})

answer<typeof GetGiftGoodsList>()(
  'getGiftGoodsList',
  {
    page_index: optional(integer),
    page_size: optional(integer),
    id: optional(text),
    name: optional(text),
    type: optional(orEmpty(oneOf('-1', '1', '2'))),
    use_limit: optional(text),
  },
  needs([66, 70], ({ fields, project, origin }) => {
    const { name = '', type, page_index = -1, page_size = -1 } = fields
    // A missing or empty type and "-1" mean any type. The request has the type as text, the gift
    // as a number.
    const found = giftsOf(project).filter(
      gift => gift.name.includes(name) && (!type || type === '-1' || gift.type === Number(type)),
    )
    return paginate(found, { page_index, page_size }, gift => toResponse(origin, gift))
  }),
)

const form = {
  name: matching(/^\S+$/),
  give_images: text,
  type: integer,
  use_limit: matching(/^[a-z]+(,[a-z]+)*$/),
  total_count: integer,
  description: text,
}

/** Returns the path of the picture. The app sends either a new picture, or the URL of the current one. */
function imageOf(origin: string, give_images: string, currentPath = '') {
  // Empty text removes the picture, and the URL of the current one keeps its path. This must come
  // first, because such a URL isn't a data URL and would be refused below.
  if (!give_images || give_images === origin + currentPath) return give_images && currentPath
  return give_images.startsWith('data:')
    ? storePicture(give_images)
    : refuse('error_args', 'give_images is no picture')
}

answer<typeof AddGiftGoods>()(
  'addGiftGoods',
  { gift_goods: record(form) },
  ({ fields, project, operator, origin }) => {
    const { give_images, ...gift } = fields.gift_goods
    checkScopes(operator, gift.use_limit, giftScopes, 0)
    // The 0 covers an empty list, where the first id becomes 1. With gifts 1 to 4, the next is 5.
    const id = Math.max(0, ...giftsOf(project).map(each => each.id)) + 1
    // New gifts go to the front of the list. A refused picture stops the request before the
    // insertion.
    giftsOf(project).unshift({
      ...gift,
      id,
      image: imageOf(origin, give_images),
      give_out_count: 0,
      locking: 0,
    })
  },
)

answer<typeof UpdateGiftGoods>()(
  'updateGiftGoods',
  { gift_goods: record({ ...form, id: integer }) },
  ({ fields, project, operator, origin }) => {
    const { give_images, ...gift } = fields.gift_goods
    const storedGift = giftOf(project, gift.id) ?? refuse('info_not_exist')
    // Passes the old and the new services together. Changing "bath" to "laundry" checks
    // "bath,laundry", so a gift can't be moved between services on the strength of one of them.
    checkScopes(operator, `${storedGift.use_limit},${gift.use_limit}`, giftScopes, 1)
    update(storedGift, { ...gift, image: imageOf(origin, give_images, storedGift.image) })
    return toResponse(origin, storedGift)
  },
)

answer<typeof DeleteGiftGoods>()('deleteGiftGoods', { id: integer }, ({ fields, project, operator }) => {
  const gift = giftOf(project, fields.id) ?? refuse('info_not_exist')
  checkScopes(operator, gift.use_limit, giftScopes, 2)
  if (gift.locking) refuse('赠品已锁定，无法删除')
  // `indexOf` finds the gift because `giftOf` returned the very object in this list.
  giftsOf(project).splice(giftsOf(project).indexOf(gift), 1)
})
