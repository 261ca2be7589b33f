// The coupons that residents hold. Those that they bought are in the books, those that they were given are stored here.
import type { GetUserCouponDetail, GetUserCouponPandect, GetUserCouponRecord } from '../../src/api/coupon'
import { answer, needs } from '../answer'
import { isEmpty, type Project } from '../data'
import { matching, moment, orEmpty, text, whole } from '../fields'
import { paginate, refuse } from '../protocol'
import { addSeconds, daysAgo, exactYuan, guid, noise, perProject, sumMoney } from '../seed'
import { entriesOf, findEntry, newestFirst, type Entry, type Query } from './books'
import { placeFields } from './buildings'
import { couponsOf, giftNameOf, type Coupon } from './coupons'
import { uses } from './orders'
import { residentsOf, type Resident } from './residents'

interface Held {
  id: string
  resident: Resident
  cash_coupon_name: string
  total_money: number
  pay_money: number
  condition: number
  use_order: number
  pay_type: number
  trade_no: string
  create_at: string
  gift_goods_id: number
  use_limit: string
  start_at: string
  expire_at: string
  /** The entry in the books, if the resident bought the coupon. */
  sale?: Entry<'coupon'>
  /** The project's coupon that the resident got. Undefined if it was deleted later. */
  coupon?: Coupon
}

/** The changes to a coupon after the resident got it. */
interface Fate {
  frozen?: boolean
  refund_desc?: string
  gift_goods_get_time?: string
}

export const BY_HAND = 5
const GIVEN = 2
/** The `pay_type` for each channel in the books. */
const payTypes: Record<number, number | undefined> = { 1: 3, 2: 0, 3: 1, 6: 6 }

const days = (count: number) => count * 24 * 3600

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
  expire_at: coupon.validated_days ? addSeconds(create_at, days(coupon.validated_days)) : coupon.expire_at,
})

function soldHeld(project: Project, sale: Entry<'coupon'>): Held {
  const coupon = couponsOf(project).find(({ soldAt }) => soldAt === sale.money)!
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
const first: (Partial<Held & Fate> & { days: number; lasts?: number; begins?: number; collected?: true })[] =
  [
    { days: 0, cash_coupon_name: '热水器漏水补偿', condition: 10, total_money: 6.5 },
    { days: 0, cash_coupon_name: '累计消费满 100 元', condition: 13, total_money: 10, gift_goods_id: 1 },
    {
      days: 0,
      cash_coupon_name: '国际交流中心开学季洗浴、洗衣、饮水、吹风、洗鞋、烘衣、零售七合一券',
      condition: 7,
      total_money: 39.9,
      use_limit: 'bath,laundry,drinking,blower,shoe,dryer,retail',
      gift_goods_id: 4,
      collected: true,
      use_order: 1,
    },
    { days: 1, cash_coupon_name: '寒假留校慰问', total_money: 20, frozen: true },
    {
      days: 2,
      cash_coupon_name: '每日一杯水',
      condition: 3,
      total_money: 0.5,
      use_limit: 'drinking',
      lasts: 1,
    },
    { days: 3, cash_coupon_name: '下学期洗衣', total_money: 12, use_limit: 'laundry', begins: 30 },
    { days: 5, cash_coupon_name: '误发停水补偿', total_money: 5, refund_desc: '发错楼栋，已与本人说明' },
  ]

const givenOf = perProject('given coupons', (_, project) => {
  const fates = new Map<string, Fate>()
  const residents = residentsOf(project)
  const given = (isEmpty(project) ? [] : first).map(
    ({ days: ago, lasts = 90, begins = 0, frozen, refund_desc, collected, ...told }, at): Held => {
      const create_at = daysAgo(ago)
      const start_at = addSeconds(create_at, days(begins))
      const id = guid('held', project.projectappid, String(at))
      fates.set(id, { frozen, refund_desc, gift_goods_get_time: collected && create_at })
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
        expire_at: addSeconds(start_at, days(lasts)),
        ...told,
      }
    },
  )
  return { given, fates }
})

/** How often a resident was given this coupon. */
export const countOf = (project: Project, coupon: Coupon, resident: Resident) =>
  givenOf(project).given.filter(held => held.coupon === coupon && held.resident === resident).length

export function give(project: Project, coupon: Coupon, resident: Resident) {
  const { given } = givenOf(project)
  given.push({
    ...heldFrom(coupon, resident, daysAgo(0)),
    id: guid('held', project.projectappid, String(given.length)),
    pay_money: 0,
    pay_type: GIVEN,
    trade_no: '',
  })
  coupon.total_count--
  coupon.given++
}

/** The coupons that residents got in a period. With a `resident`, only theirs. */
export function heldOf(project: Project, query: Query): Held[] {
  const sold = [...entriesOf(project, 'coupon', query)].filter(({ money }) => money > 0)
  const given = givenOf(project).given.filter(
    ({ create_at, resident }) =>
      create_at >= query.start && create_at <= query.end && (!query.resident || resident === query.resident),
  )
  return newestFirst([...sold.map(sale => soldHeld(project, sale)), ...given])
}

export function heldById(project: Project, id: string) {
  const sale = id.startsWith('YHQ') ? findEntry(project, 'coupon', id.slice(3)) : undefined
  if (sale && sale.money > 0) return soldHeld(project, sale)
  return givenOf(project).given.find(held => held.id === id) ?? refuse('error_staff_cash_coupon_not_exists')
}

export function fateOf(project: Project, { id, sale, create_at }: Held): Fate {
  const collected = !!sale && create_at < daysAgo(1) && noise(Number(sale.id.slice(-5)), 1) < 0.5
  return {
    refund_desc: sale?.returned ? '未使用，本人申请退款' : undefined,
    gift_goods_get_time: collected ? addSeconds(create_at, 3600) : undefined,
    ...givenOf(project).fates.get(id),
  }
}

export const updateHeld = (project: Project, held: Held, fate: Fate) =>
  givenOf(project).fates.set(held.id, { ...fateOf(project, held), ...fate })

export const [WAITS, VALID, EXPIRED, REFUNDED, FROZEN] = [0, 1, 2, 3, 4]
export function statusOf(project: Project, held: Held) {
  const { refund_desc, frozen } = fateOf(project, held)
  if (refund_desc !== undefined) return REFUNDED
  if (frozen) return FROZEN
  return daysAgo(0) < held.start_at ? WAITS : daysAgo(0) > held.expire_at ? EXPIRED : VALID
}

/**
 * Returns the orders that the coupon has paid for, newest first. The books don't tell which coupon paid for an order,
 * only that one did. So this takes all such orders for the coupon's services, until its value is used up.
 */
export function usesOf(project: Project, held: Held) {
  let balance = held.total_money
  if (statusOf(project, held) === REFUNDED) return []
  const { start_at: start, expire_at: end, resident, use_limit } = held
  const orders = newestFirst(entriesOf(project, 'order', { start, end, resident })).reverse()
  return orders
    .flatMap(order => {
      const { coupon = 0, device } = order
      if (!coupon || coupon > balance || !use_limit.split(',').includes(uses[device.device_type][0]))
        return []
      balance = exactYuan(balance - coupon)
      return { order, coupon, balance }
    })
    .reverse()
}

function toResponse(project: Project, held: Held) {
  const { sale: _, coupon: __, resident, create_at: pay_time, ...rest } = held
  const { refund_desc = '', gift_goods_get_time = '' } = fateOf(project, held)
  return {
    ...rest,
    staff_id: resident.id,
    staff_phone: resident.phone,
    pay_time,
    balance: usesOf(project, held)[0]?.balance ?? held.total_money,
    gift_goods_name: giftNameOf(project, held.gift_goods_id),
    gift_goods_get_status: gift_goods_get_time && held.gift_goods_id ? 1 : 0,
    gift_goods_get_time,
    status: statusOf(project, held),
    refund_desc,
  }
}

/** The permissions for seeing residents' coupons. One of them is enough. */
export const holders = [70, 74]

answer<typeof GetUserCouponPandect>()(
  'getUserCouponPandect',
  {
    page_index: whole,
    page_size: whole,
    status: whole,
    pay_type: orEmpty(whole),
    condition: whole,
    start_time: moment,
    end_time: moment,
    uselimit: text,
    name: text,
    phone: matching(/^\d*$/),
    staff_name: text,
  },
  needs(holders, ({ fields, project }) => {
    const { status, pay_type, condition, uselimit, name, phone, staff_name } = fields
    const found = heldOf(project, { start: fields.start_time, end: fields.end_time }).filter(
      held =>
        held.cash_coupon_name.includes(name) &&
        held.resident.phone.includes(phone) &&
        held.resident.name.includes(staff_name) &&
        (pay_type === '' || pay_type === -1 || held.pay_type === pay_type) &&
        (condition === -1 || held.condition === condition) &&
        (!uselimit || held.use_limit.split(',').includes(uselimit)) &&
        (!status || statusOf(project, held) === status),
    )
    return {
      ...paginate(found, fields, held => toResponse(project, held)),
      total_decimal: sumMoney(found, ({ pay_money }) => pay_money),
    }
  }),
)

answer<typeof GetUserCouponDetail>()(
  'getUserCouponDetail',
  { staff_cash_coupon_id: text },
  // Operators who only hand over gifts need this, too.
  needs([66, ...holders], ({ fields, project }) =>
    toResponse(project, heldById(project, fields.staff_cash_coupon_id)),
  ),
)

/** Some services have a numeric code. The records for these have the place in `device_info`. */
const actions: Record<string, number | undefined> = { drinking: 0, bath: 1, laundry: 2, blower: 3 }

answer<typeof GetUserCouponRecord>()(
  'getUserCouponRecord',
  { id: text, date: matching(/^\d{4}-(0[1-9]|1[0-2])$/), page_index: whole, page_size: whole },
  needs(holders, ({ fields, project }) => {
    const ofMonth = usesOf(project, heldById(project, fields.id)).filter(({ order }) =>
      order.create_at.startsWith(fields.date),
    )
    const { rows } = paginate(ofMonth, fields, ({ order, coupon, balance }) => {
      const [consume_type] = uses[order.device.device_type]
      const place = placeFields(order.device.place)
      const action_type = actions[consume_type]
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
