// The coupons that a project offers. Their sales are in the books.
import dayjs from 'dayjs'
import type {
  AddCouponPandect,
  ChangeCouponInfo,
  ChangeCouponPandect,
  DeleteCouponPandect,
  GetCouponDetail,
  GetCouponList,
  UpdateCouponStatus,
} from '../../src/api/coupon'
import { answer, needs } from '../answer'
import { isEmpty, type Project } from '../data'
import {
  bit,
  dateTime,
  flag,
  integer,
  listOf,
  matching,
  number,
  oneOf,
  optional,
  orEmpty,
  record,
  text,
} from '../fields'
import { paginate, refuse } from '../protocol'
import { daysAgo, exactYuan, guid, perProject, sum, update } from '../seed'
import { entriesOf, versionOf } from './books'
import { giftOf } from './gift-goods'
import { residentOf } from './residents'
import { couponScopes, checkScopes } from './scopes'
import { userGroupsOf } from './user-groups'

/**
 * Holds the coupons of each project and answers the calls that list, show, add, change, open,
 * close and delete them. Sales aren't stored with a coupon: `salesAt` counts them in the books by
 * price and keeps the result until the books or the day change, and `couponFields` adds them to
 * what was given for free. Most changes depend on the scopes of the coupon itself, so handlers
 * find the coupon first and then check the operator. Editing and deleting also need a coupon that
 * is closed and has neither been sold nor given away.
 */
const defaults = {
  condition: 5,
  price: 0,
  total_count: 200,
  limit_count: 1,
  use_limit: 'bath',
  validated_days: 90,
  use_order: 0,
  /** The id of the gift. 0: none. */
  gift: 0,
  groups: 4,
  status: 1,
  description: '',
  // For coupons with a random value.
  min_price: 0,
  max_price: 0,
  total_price_limit: 0,
  sell_price: 0,
}
/**
 * Values of `condition`. The samples with BUY are those with a price. RANDOM may be added without
 * `money` and needs a permission of its own for deletion.
 */
const [BUY, RANDOM] = [0, 11]
/**
 * `days` is how long ago a sample was created and became valid. Whatever a sample leaves out comes
 * from `defaults`.
 */
const sampleCoupons: (Partial<typeof defaults> & { name: string; money: number; days: number })[] = [
  {
    name: '洗浴畅享券',
    money: 12,
    condition: BUY,
    price: 9.9,
    days: 80,
    limit_count: 0,
    gift: 1,
  },
  { name: '洗衣月卡', money: 25, condition: BUY, price: 19.9, days: 75, use_limit: 'laundry,dryer,shoe' },
  {
    name: '新生入学洗浴、洗衣、饮水三合一优惠券（含国际交流中心）',
    money: 39.9,
    condition: BUY,
    price: 29.9,
    days: 70,
    use_limit: 'bath,laundry,drinking,blower,shoe,dryer,retail',
    total_count: 1_200_000,
    description: '每学期初由后勤处统一投放；请勿修改，如需调整先联系国际交流中心与学生公寓管理科',
  },
  { name: '停水补偿', money: 5, days: 30, description: '热水中断超过两小时的楼栋' },
  { name: '研究生迎新', money: 8.5, days: 20, groups: 2, use_limit: 'drinking,retail', limit_count: 2 },
  { name: '只剩一张', money: 3, days: 10, total_count: 1 },
  { name: '充值返券', money: 2, condition: 1, days: 60, total_count: 0, limit_count: 0 },
  { name: '注册礼', money: 5, condition: 2, days: 60, use_limit: 'bath,drinking' },
  { name: '签约支卡通', money: 3, condition: 8, days: 50, status: 0 },
  { name: '下学期用', money: 10, condition: BUY, price: 6, days: 3, status: 0, use_limit: 'laundry' },
  {
    name: '随机立减',
    money: 0,
    condition: RANDOM,
    days: 40,
    total_count: 0,
    limit_count: 0,
    status: 0,
    min_price: 0.5,
    max_price: 3,
    total_price_limit: 500,
    sell_price: 0,
  },
  { name: '早鸟洗鞋', money: 4, condition: 7, days: 5, use_limit: 'shoe', status: 0 },
]

export const couponsOf = perProject('coupons', (_, project) => {
  // Copies just the id and name, so renaming a user group later doesn't change the coupons that
  // name it.
  const groups = userGroupsOf(project).map(({ id, name }) => ({ id, name }))
  return (isEmpty(project) ? [] : sampleCoupons).map(coupon => {
    // Takes out what must not end up in the coupon under these names: `days` becomes two times,
    // `gift` becomes `gift_goods_id`, and `groups` is a number that picks the last user groups.
    // With `groups: 2` a coupon is for the last two; a project with fewer groups than asked for
    // gives all it has.
    const { days, gift, groups: groupCount, ...fields } = { ...defaults, ...coupon }
    return {
      ...fields,
      id: guid('coupon', project.projectappid, fields.name),
      /** How many were given to residents for free. */
      givenCount: 0,
      /**
       * The price by which its sales are found in the books. 0 if the coupon was added later, because nobody buys
       * those.
       */
      priceInBooks: fields.price,
      start_at: daysAgo(days),
      expire_at: '2099-01-01 00:00:00',
      gift_goods_id: gift,
      staff_group: groups.slice(-groupCount),
      createat: daysAgo(days),
      createby: guid('creator', project.projectappid),
      createby_name: '陈晓岚',
    }
  })
})
export type Coupon = ReturnType<typeof couponsOf>[number]

/**
 * Returns the stored coupon itself, not a copy. The handlers below rely on this when they assign
 * to it.
 */
export const couponOf = (project: Project, id: string) =>
  couponsOf(project).find(coupon => coupon.id === id) ?? refuse('error_cash_coupon_not_exists')

/**
 * The empty day equals no real date, so the first call of `salesAt` is sure to count.
 */
const salesOf = perProject('coupon sales', () => ({
  version: -1,
  day: '',
  sold: new Map<number, number[]>(),
}))

/** How many coupons were sold at each price, in total and this month. */
function salesAt(project: Project) {
  // The day belongs to the key because both the period of 80 days and the current month move on
  // even if the books stay the same.
  const [sales, day] = [salesOf(project), dayjs().format('YYYY-MM-DD')]
  if (sales.version === versionOf(project) && sales.day === day) return sales.sold
  const sold = new Map<number, number[]>()
  // 80 days reach back to the creation of the oldest sample. A sample that is older would need a
  // longer period here, or its first sales would be missed.
  for (const { money, create_at } of entriesOf(project, 'coupon', { start: daysAgo(80), end: daysAgo(0) })) {
    // Entries without a positive amount are no sales. Therefore 0 is never a key of the map, and a
    // coupon with `priceInBooks` 0 finds nothing.
    if (money <= 0) continue
    // The pair is the total and this month's part of it. From [4, 2], a sale of last month leads
    // to [5, 2] and one of this month to [5, 3].
    const [all, month] = sold.get(money) ?? [0, 0]
    sold.set(money, [all + 1, month + Number(create_at.startsWith(day.slice(0, 7)))])
  }
  update(sales, { version: versionOf(project), day, sold })
  return sold
}

const NO_GIFT = '无赠品'
export const giftNameOf = (project: Project, id: number) => giftOf(project, id)?.name ?? NO_GIFT

/**
 * `givenCount` and `priceInBooks` are taken out so that they don't get into answers. The price is
 * the only link to the sales, so two coupons with the same `priceInBooks` would both show the
 * sales of both; the prices of the samples must differ. With 30 sold and 2 given, `sell_count` is
 * 32.
 */
export function couponFields(project: Project, { givenCount, priceInBooks, ...coupon }: Coupon) {
  const [sold] = salesAt(project).get(priceInBooks) ?? [0]
  const gift_goods_name = giftNameOf(project, coupon.gift_goods_id)
  return { ...coupon, gift_goods_name, sell_count: sold + givenCount }
}

const code = orEmpty(integer)
answer<typeof GetCouponList>()(
  'cashcouponlist',
  {
    page_index: integer,
    page_size: integer,
    name: text,
    condition: integer,
    status: code,
    expire_at: orEmpty(dateTime),
    uselimit: orEmpty(oneOf(...(Object.keys(couponScopes) as (keyof typeof couponScopes)[]))),
    staff_id: optional(text),
    is_expire: optional(flag),
  },
  needs([70, 108], ({ fields, project }) => {
    const { name, condition, status, uselimit, staff_id, is_expire } = fields
    // Without a `staff_id` this stays empty and the filter by user group is skipped.
    const group = staff_id && residentOf(project, staff_id).group_id
    // Each filter has a value that turns it off: an empty name, -1 for the condition, empty or -1
    // for the status, and empty for the scope. The scopes are split so that whole words are
    // compared. With `is_expire`, those coupons remain whose `expire_at` is still ahead.
    const found = couponsOf(project).filter(
      coupon =>
        coupon.name.includes(name) &&
        (condition === -1 || coupon.condition === condition) &&
        (status === '' || status === -1 || coupon.status === status) &&
        (!uselimit || coupon.use_limit.split(',').includes(uselimit)) &&
        (!group || coupon.staff_group.some(({ id }) => id === group)) &&
        (!is_expire || coupon.expire_at > daysAgo(0)),
    )
    // These sums cover all coupon sales of the project, whatever the filters and the page are.
    const all = [...salesAt(project)]
    // Index 0 stands for the total, 1 for this month. Two sales at 9.9 and one at 19.9 make 39.7.
    const money = (at: 0 | 1) => exactYuan(sum(all, ([price, counts]) => price * counts[at]))
    return {
      ...paginate(found, fields, coupon => couponFields(project, coupon)),
      external_fields: {
        total_count: sum(all, ([, counts]) => counts[0]),
        total_money: money(0),
        month_count: sum(all, ([, counts]) => counts[1]),
        month_money: money(1),
      },
    }
  }),
)

answer<typeof GetCouponDetail>()(
  'getCouponDetail',
  { id: text },
  needs(70, ({ fields, project }) => couponFields(project, couponOf(project, fields.id))),
)

answer<typeof UpdateCouponStatus>()(
  'updateCouponStatus',
  { id: text, status: bit },
  ({ fields, project, operator }) => {
    const coupon = couponOf(project, fields.id)
    // The last argument is 0 where coupons are added, 1 where they are changed and 2 where they
    // are deleted.
    checkScopes(operator, coupon.use_limit, couponScopes, 1)
    coupon.status = fields.status
  },
)

answer<typeof ChangeCouponPandect>()(
  'changeCouponPandect',
  { id: text, total_count: integer },
  ({ fields, project, operator }) => {
    const coupon = couponOf(project, fields.id)
    checkScopes(operator, coupon.use_limit, couponScopes, 1)
    // 0 is allowed. Unlike the other fields, the number can be changed while the coupon is open or
    // after it was sold.
    if (fields.total_count < 0) refuse('error_args', 'total_count is below 0')
    coupon.total_count = fields.total_count
  },
)

answer<typeof DeleteCouponPandect>()('deleteCouponPandect', { id: text }, ({ fields, project, operator }) => {
  const coupon = couponOf(project, fields.id)
  if (coupon.condition === RANDOM) {
    if (!operator.permissions.includes(161)) refuse('error_permission_denied')
  } else checkScopes(operator, coupon.use_limit, couponScopes, 2)
  // `sell_count` includes coupons given for free, so one of those is enough to prevent deletion.
  if (coupon.status || couponFields(project, coupon).sell_count) refuse('优惠券已开放或已售出，无法删除')
  couponsOf(project).splice(couponsOf(project).indexOf(coupon), 1)
})

/**
 * Shared by adding and changing. The name has 1 to 100 characters, counted by code point because
 * of the `u` flag. `use_limit` can't be empty or have stray commas, so splitting it gives no empty
 * scopes. The limits for random values aren't here, since they can be set only when a coupon is
 * added.
 */
const form = {
  name: matching(/^.{1,100}$/su),
  limit_count: integer,
  money: number,
  price: number,
  use_limit: matching(/^[a-z]+(,[a-z]+)*$/),
  total_count: integer,
  start_at: dateTime,
  expire_at: dateTime,
  gift_goods_id: integer,
  condition: integer,
  description: text,
  staff_group: listOf(record({ name: text, id: text })),
  validated_days: integer,
  use_order: bit,
}

answer<typeof AddCouponPandect>()(
  'addCouponPandect',
  { cash_coupon: record({ ...form, total_price_limit: number, min_price: number, max_price: number }) },
  ({ fields: { cash_coupon }, project, operator }) => {
    checkScopes(operator, cash_coupon.use_limit, couponScopes, 0)
    if (!cash_coupon.money && cash_coupon.condition !== RANDOM) refuse('error_cash_coupon_money')
    // New coupons come first in the list. They start closed, so they can still be edited or
    // deleted until `updateCouponStatus` opens them.
    couponsOf(project).unshift({
      ...cash_coupon,
      id: guid('coupon', project.projectappid, cash_coupon.name, daysAgo(0)),
      givenCount: 0,
      priceInBooks: 0,
      status: 0,
      sell_price: 0,
      createat: daysAgo(0),
      createby: guid('creator', project.projectappid),
      createby_name: operator.name,
    })
  },
)

answer<typeof ChangeCouponInfo>()(
  'changeCouponInfo',
  { cash_coupon: record({ createby: text, id: text, ...form }) },
  ({ fields: { cash_coupon }, project, operator }) => {
    const coupon = couponOf(project, cash_coupon.id)
    // Checks the old and the new scopes together. Moving a coupon from `bath` to `laundry` thus
    // needs the right for both, not just for the one it ends up with.
    checkScopes(operator, `${coupon.use_limit},${cash_coupon.use_limit}`, couponScopes, 1)
    if (coupon.status || couponFields(project, coupon).sell_count) refuse('优惠券已开放或已售出，无法编辑')
    // `priceInBooks` isn't part of the form and stays as it was, even if `price` changes.
    update(coupon, cash_coupon)
  },
)
