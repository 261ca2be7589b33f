// The coupons that residents hold. Those that they bought are in the books, those that they were given are stored here.
import type { GetUserCouponDetail, GetUserCouponPandect, GetUserCouponRecord } from '../../src/api/coupon'
import { answer, needs } from '../answer'
import { isEmpty, type Project } from '../data'
import { dateTime, integer, matching, orEmpty, text } from '../fields'
import { paginate, refuse } from '../protocol'
import { addSeconds, daysAgo, exactYuan, guid, noise, perProject, sumMoney } from '../seed'
import { entriesOf, findEntry, newestFirst, type Entry, type Query } from './books'
import { placeFields } from './buildings'
import { couponsOf, giftNameOf, type Coupon } from './coupons'
import { uses } from './orders'
import { residentsOf, type Resident } from './residents'

/**
 * For a bought coupon, this is derived from the books again on each request, while a given one is
 * a stored object. That is why later changes are kept apart, by id, and not written to these
 * fields.
 */
interface HeldCoupon {
  id: string
  resident: Resident
  cash_coupon_name: string
  /**
   * The value that orders use up. What the resident paid is in `pay_money`, which is 0 for given
   * coupons.
   */
  total_money: number
  pay_money: number
  condition: number
  use_order: number
  pay_type: number
  trade_no: string
  create_at: string
  /**
   * 0 if the coupon includes no gift.
   */
  gift_goods_id: number
  /**
   * The services it can pay for, separated by commas, such as "bath,laundry".
   */
  use_limit: string
  start_at: string
  expire_at: string
  /** The entry in the books, if the resident bought the coupon. */
  sale?: Entry<'coupon'>
  /** The project's coupon that the resident got. Undefined if it was deleted later. */
  coupon?: Coupon
}

/** The changes to a coupon after the resident got it. */
interface CouponChanges {
  frozen?: boolean
  /**
   * Being defined marks the coupon as refunded; even an empty text would count.
   */
  refund_desc?: string
  gift_goods_get_time?: string
}

/**
 * The `condition` of coupons that operators may give out.
 */
export const BY_HAND = 5
/**
 * The `pay_type` of coupons that weren't bought. No channel below maps to it.
 */
const GIVEN = 2
/** The `pay_type` for each channel in the books. */
const payTypes: Record<number, number | undefined> = { 1: 3, 2: 0, 3: 1, 6: 6 }

const daysToSeconds = (count: number) => count * 24 * 3600

/**
 * Copies the terms of the project's coupon. A given coupon stores this copy, so it keeps its terms
 * if the project's coupon is edited later. The validity counts from the moment of receipt if
 * `validated_days` is set; 0 selects the fixed expiry date of the project's coupon.
 */
const heldFrom = (coupon: Coupon, resident: Resident, create_at: string) => ({
  resident,
  create_at,
  coupon,
  cash_coupon_name: coupon.name,
  total_money: coupon.money,
  condition: coupon.condition,
  use_order: coupon.use_order,
  gift_goods_id: coupon.gift_goods_id,
  use_limit: coupon.use_limit,
  start_at: create_at,
  expire_at: coupon.validated_days
    ? addSeconds(create_at, daysToSeconds(coupon.validated_days))
    : coupon.expire_at,
})

function heldFromSale(project: Project, sale: Entry<'coupon'>): HeldCoupon {
  // The books record only the amount, so the price identifies the coupon. This relies on each sale
  // matching the `priceInBooks` of a current coupon; if two had the same price, the first would be
  // taken.
  const coupon = couponsOf(project).find(({ priceInBooks }) => priceInBooks === sale.money)!
  // The prefix tells bought coupons from given ones. `heldById` cuts off these three characters to
  // find the entry, so both places must change together.
  return {
    ...heldFrom(coupon, sale.resident, sale.create_at),
    id: `YHQ${sale.id}`,
    pay_money: sale.money,
    pay_type: payTypes[sale.channel]!,
    trade_no: `42000${sale.id}`,
    sale,
  }
}

/** Sample coupons that the project no longer offers. */
const sampleCoupons: (Partial<HeldCoupon & CouponChanges> & {
  /**
   * How many days ago the resident got the coupon.
   */
  days: number
  /**
   * Counts from the start of validity, not from receipt. 90 if left out.
   */
  validDays?: number
  startsInDays?: number
  isCollected?: true
})[] = [
  { days: 0, cash_coupon_name: '热水器漏水补偿', condition: 10, total_money: 6.5 },
  { days: 0, cash_coupon_name: '累计消费满 100 元', condition: 13, total_money: 10, gift_goods_id: 1 },
  {
    days: 0,
    cash_coupon_name: '国际交流中心开学季洗浴、洗衣、饮水、吹风、洗鞋、烘衣、零售七合一券',
    condition: 7,
    total_money: 39.9,
    use_limit: 'bath,laundry,drinking,blower,shoe,dryer,retail',
    gift_goods_id: 4,
    isCollected: true,
    use_order: 1,
  },
  { days: 1, cash_coupon_name: '寒假留校慰问', total_money: 20, frozen: true },
  {
    days: 2,
    cash_coupon_name: '每日一杯水',
    condition: 3,
    total_money: 0.5,
    use_limit: 'drinking',
    validDays: 1,
  },
  { days: 3, cash_coupon_name: '下学期洗衣', total_money: 12, use_limit: 'laundry', startsInDays: 30 },
  { days: 5, cash_coupon_name: '误发停水补偿', total_money: 5, refund_desc: '发错楼栋，已与本人说明' },
]

/**
 * Holds both the given coupons and the changes to any coupon, including bought ones. `giveCoupon`
 * appends to the list and `updateHeld` writes to the map. An empty project starts without samples.
 */
const givenCouponsOf = perProject('given coupons', (_, project) => {
  const changes = new Map<string, CouponChanges>()
  const residents = residentsOf(project)
  const givenCoupons = (isEmpty(project) ? [] : sampleCoupons).map(
    (
      { days: ago, validDays = 90, startsInDays = 0, frozen, refund_desc, isCollected, ...fields },
      at,
    ): HeldCoupon => {
      const create_at = daysAgo(ago)
      // The laundry coupon from 3 days ago starts 30 days after receipt, so it is still waiting
      // for another 27 days. It expires 120 days after receipt, 30 + 90.
      const start_at = addSeconds(create_at, daysToSeconds(startsInDays))
      const id = guid('held', project.projectappid, String(at))
      // These three fields are taken out of the sample above so that they end up in the changes
      // and not on the coupon. A gift counts as collected at the moment of receipt.
      changes.set(id, { frozen, refund_desc, gift_goods_get_time: isCollected && create_at })
      // The sample's own fields come last and override these defaults. The step of 7 spreads the
      // coupons over the residents: with ten of them, the indexes are 0, 7, 4, 1, 8, 5, 2.
      return {
        id,
        resident: residents[(at * 7) % residents.length],
        cash_coupon_name: '',
        total_money: 0,
        pay_money: 0,
        condition: BY_HAND,
        use_order: 0,
        pay_type: GIVEN,
        trade_no: '',
        create_at,
        gift_goods_id: 0,
        use_limit: 'bath',
        start_at,
        expire_at: addSeconds(start_at, daysToSeconds(validDays)),
        ...fields,
      }
    },
  )
  return { givenCoupons, changes }
})

/** How often a resident was given this coupon. */
export const givenCount = (project: Project, coupon: Coupon, resident: Resident) =>
  givenCouponsOf(project).givenCoupons.filter(
    heldCoupon => heldCoupon.coupon === coupon && heldCoupon.resident === resident,
  ).length

/**
 * Checks neither stock nor limits; the caller has to do so first.
 */
export function giveCoupon(project: Project, coupon: Coupon, resident: Resident) {
  const { givenCoupons } = givenCouponsOf(project)
  // The position in the list makes the id unique, continuing the numbering of the samples. This
  // holds as long as coupons are never removed from the list. The coupon and the resident are
  // stored as the same objects, because `givenCount` compares them by identity.
  givenCoupons.push({
    ...heldFrom(coupon, resident, daysAgo(0)),
    id: guid('held', project.projectappid, String(givenCoupons.length)),
    pay_money: 0,
    pay_type: GIVEN,
    trade_no: '',
  })
  // Changes the project's coupon itself, so the next check of its stock sees the lower number.
  coupon.total_count--
  coupon.givenCount++
}

/** The coupons that residents got in a period. With a `resident`, only theirs. */
export function heldOf(project: Project, query: Query): HeldCoupon[] {
  // Refunds are entries with a negative amount. Dropping them leaves the purchases.
  const sold = [...entriesOf(project, 'coupon', query)].filter(({ money }) => money > 0)
  // Both ends of the period are inclusive. The times are compared as text.
  const givenCoupons = givenCouponsOf(project).givenCoupons.filter(
    ({ create_at, resident }) =>
      create_at >= query.start && create_at <= query.end && (!query.resident || resident === query.resident),
  )
  return newestFirst([...sold.map(sale => heldFromSale(project, sale)), ...givenCoupons])
}

export function heldById(project: Project, id: string) {
  // Ids without the prefix are looked up among the given coupons. So is the id of a refund entry,
  // which isn't found there and is refused.
  const sale = id.startsWith('YHQ') ? findEntry(project, 'coupon', id.slice(3)) : undefined
  if (sale && sale.money > 0) return heldFromSale(project, sale)
  return (
    givenCouponsOf(project).givenCoupons.find(heldCoupon => heldCoupon.id === id) ??
    refuse('error_staff_cash_coupon_not_exists')
  )
}

/**
 * Bought coupons get sample changes derived from their sale. Anything stored for the id comes last
 * and wins.
 */
export function changesOf(project: Project, { id, sale, create_at }: HeldCoupon): CouponChanges {
  // About half of the coupons bought more than a day ago count as collected. Seeding with the end
  // of the sale's id gives the same answer on each call, without storing it.
  const isCollected = !!sale && create_at < daysAgo(1) && noise(Number(sale.id.slice(-5)), 1) < 0.5
  return {
    refund_desc: sale?.isReturned ? '未使用，本人申请退款' : undefined,
    gift_goods_get_time: isCollected ? addSeconds(create_at, 3600) : undefined,
    ...givenCouponsOf(project).changes.get(id),
  }
}

/**
 * Stores the merged result, so a single new change keeps the others. Freezing a coupon whose gift
 * was collected preserves the time of collection.
 */
export const updateHeld = (project: Project, heldCoupon: HeldCoupon, newChanges: CouponChanges) =>
  givenCouponsOf(project).changes.set(heldCoupon.id, { ...changesOf(project, heldCoupon), ...newChanges })

/**
 * The numbers are those that the app receives as `status`.
 */
export const [WAITING, VALID, EXPIRED, REFUNDED, FROZEN] = [0, 1, 2, 3, 4]
/**
 * A refund outranks freezing, and freezing outranks the dates: a frozen coupon stays frozen even
 * after its expiry. Exactly at its start or expiry, a coupon is still valid.
 */
export function statusOf(project: Project, heldCoupon: HeldCoupon) {
  const { refund_desc, frozen } = changesOf(project, heldCoupon)
  if (refund_desc !== undefined) return REFUNDED
  if (frozen) return FROZEN
  return daysAgo(0) < heldCoupon.start_at ? WAITING : daysAgo(0) > heldCoupon.expire_at ? EXPIRED : VALID
}

/**
 * Returns the orders that the coupon has paid for, newest first. The books don't tell which coupon paid for an order,
 * only that one did. So this takes all such orders for the coupon's services, until its value is used up.
 */
export function ordersPaidWith(project: Project, heldCoupon: HeldCoupon) {
  let balance = heldCoupon.total_money
  // Nothing counts as paid with a refunded coupon, so `toResponse` shows its full value as the
  // balance.
  if (statusOf(project, heldCoupon) === REFUNDED) return []
  const { start_at: start, expire_at: end, resident, use_limit } = heldCoupon
  // Oldest first, because the balance has to go down in the order of payment. The result is
  // reversed again at the end.
  const orders = newestFirst(entriesOf(project, 'order', { start, end, resident })).reverse()
  return orders
    .flatMap(order => {
      const { coupon = 0, device } = order
      // An order that needs more than the remaining balance is skipped, but later, smaller ones
      // can still fit. With a value of 12 and coupon amounts of 5, 8 and 4, the first leaves 7,
      // the second is skipped, and the third leaves 3.
      if (
        !coupon ||
        coupon > balance ||
        !use_limit.split(',').includes(uses[device.device_type].consume_type)
      )
        return []
      // Plain subtraction of decimals drifts in floating point: 0.3 - 0.1 gives
      // 0.19999999999999998. An error like that could make the comparison above reject an order
      // that just fits.
      balance = exactYuan(balance - coupon)
      // Keeps the balance as it was right after this order, for the list of records.
      return { order, coupon, balance }
    })
    .reverse()
}

function toResponse(project: Project, heldCoupon: HeldCoupon) {
  // Takes out the internal objects and renames the time. Whatever remains in `rest` goes to the
  // app, so a new internal field of `HeldCoupon` must be removed here, too.
  const { sale: _, coupon: __, resident, create_at: pay_time, ...rest } = heldCoupon
  const { refund_desc = '', gift_goods_get_time = '' } = changesOf(project, heldCoupon)
  // The newest order comes first, so its balance is what is left now. Without orders, that is the
  // full value. The gift's status is 1 only if the coupon includes a gift and has a time of
  // collection, since `changesOf` can derive such a time for a coupon without one.
  return {
    ...rest,
    staff_id: resident.id,
    staff_phone: resident.phone,
    pay_time,
    balance: ordersPaidWith(project, heldCoupon)[0]?.balance ?? heldCoupon.total_money,
    gift_goods_name: giftNameOf(project, heldCoupon.gift_goods_id),
    gift_goods_get_status: gift_goods_get_time && heldCoupon.gift_goods_id ? 1 : 0,
    gift_goods_get_time,
    status: statusOf(project, heldCoupon),
    refund_desc,
  }
}

/** The permissions for seeing residents' coupons. One of them is enough. */
export const heldCouponReaders = [70, 74]

answer<typeof GetUserCouponPandect>()(
  'getUserCouponPandect',
  {
    page_index: integer,
    page_size: integer,
    status: integer,
    pay_type: orEmpty(integer),
    condition: integer,
    start_time: dateTime,
    end_time: dateTime,
    uselimit: text,
    name: text,
    phone: matching(/^\d*$/),
    staff_name: text,
  },
  needs(heldCouponReaders, ({ fields, project }) => {
    const { status, pay_type, condition, uselimit, name, phone, staff_name } = fields
    // The period applies to when the resident got the coupon. An empty or -1 `pay_type`, a
    // `condition` of -1, a `status` of 0 and empty texts each switch off their filter. The status
    // comes last, as it has to be worked out for each coupon.
    const found = heldOf(project, { start: fields.start_time, end: fields.end_time }).filter(
      heldCoupon =>
        heldCoupon.cash_coupon_name.includes(name) &&
        heldCoupon.resident.phone.includes(phone) &&
        heldCoupon.resident.name.includes(staff_name) &&
        (pay_type === '' || pay_type === -1 || heldCoupon.pay_type === pay_type) &&
        (condition === -1 || heldCoupon.condition === condition) &&
        (!uselimit || heldCoupon.use_limit.split(',').includes(uselimit)) &&
        (!status || statusOf(project, heldCoupon) === status),
    )
    // The total covers all coupons that were found, not just those on the page.
    return {
      ...paginate(found, fields, heldCoupon => toResponse(project, heldCoupon)),
      total_decimal: sumMoney(found, ({ pay_money }) => pay_money),
    }
  }),
)

answer<typeof GetUserCouponDetail>()(
  'getUserCouponDetail',
  { staff_cash_coupon_id: text },
  // Operators who only hand over gifts need this, too.
  needs([66, ...heldCouponReaders], ({ fields, project }) =>
    toResponse(project, heldById(project, fields.staff_cash_coupon_id)),
  ),
)

/** Some services have a numeric code. The records for these have the place in `device_info`. */
const actions: Record<string, number | undefined> = { drinking: 0, bath: 1, laundry: 2, blower: 3 }

answer<typeof GetUserCouponRecord>()(
  'getUserCouponRecord',
  { id: text, date: matching(/^\d{4}-(0[1-9]|1[0-2])$/), page_index: integer, page_size: integer },
  needs(heldCouponReaders, ({ fields, project }) => {
    // The month is filtered after the balances are worked out. Filtering earlier would ignore what
    // previous months had used up.
    const ofMonth = ordersPaidWith(project, heldById(project, fields.id)).filter(({ order }) =>
      order.create_at.startsWith(fields.date),
    )
    const { rows } = paginate(ofMonth, fields, ({ order, coupon, balance }) => {
      const { consume_type } = uses[order.device.device_type]
      const place = placeFields(order.device.place)
      const action_type = actions[consume_type]
      // Compares with undefined because 0 is a real code, that of drinking. Shoe washing, for
      // example, has no code and is described by `consume_type` and separate names for building,
      // floor and room.
      const hasNumber = action_type !== undefined
      return {
        consume_record_id: order.id,
        create_at: order.create_at,
        value: -coupon,
        coupon_balance: balance,
        action_type,
        consume_type: hasNumber ? undefined : consume_type,
        device_info: hasNumber ? place : undefined,
        building_name: hasNumber ? undefined : place.building_name,
        floor_name: hasNumber ? undefined : place.floor_name,
        room_name: hasNumber ? undefined : place.room_name,
      }
    })
    return { rows }
  }),
)
