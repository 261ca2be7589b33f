// Sample data for the pages about rebates, because no server provides any yet.
import type { InfoRow } from '@/components/record'

/**
 * Shared by several of the samples below, so that they show the same resident and order. The phone
 * number begins with 161, like those in the samples for `RoleAdminAll`. The order number contains
 * letters and has to stay a text.
 */
const [person, phone, order_no] = ['示例用户', '16100000000', 'FL20211220100000000ABC']
const [time, laterTime] = ['2021-12-20 10:00:00', '2022-08-09 12:12:00']

/**
 * Amounts and counts are finished texts, including their unit, so nothing has to be calculated or
 * formatted from them.
 */
export const ruleInfo: InfoRow[] = [
  { label: '充值类型', value: '人工' },
  { label: '创建人', value: 'admin' },
  { label: '最低充值金额', value: '1元' },
  { label: '最高充值金额', value: '2元' },
  { label: '优惠券金额', value: '1元' },
  { label: '已返次数', value: '2' },
  { label: '优惠券名称', value: '充值就送洗衣券', wide: true },
  { label: '备注', value: '莫返多了啊啊，扛不住了', wide: true },
]

/**
 * The order number is kept beside the rows, not among them. The assertion gives the rows the type
 * `InfoRow`, as the object itself has no declared type.
 */
export const recordInfo = {
  order_no,
  order_info: [
    { label: '用户名', value: phone },
    { label: '手机号', value: phone },
    { label: '返利规则', value: '消费送优惠券' },
    { label: '充值金额', value: '¥10.00' },
    { label: '优惠券名称', value: '充值送洗衣券' },
    { label: '返券张数', value: '2' },
    { label: '返券总额', value: '¥20.00' },
    { label: '返利时间', value: time, wide: true },
  ] as InfoRow[],
}

/**
 * These labels contain their colon, as in `orderInfo`. The other lists have labels without one.
 */
export const consumeOrderDetails: InfoRow[] = [
  { label: '用户名：', value: person },
  { label: '手机号：', value: phone, kind: 'phone' },
  { label: '消费单号：', value: order_no, kind: 'copy' },
]

export const consumeRecordInfo: InfoRow[] = [
  { label: '返利类型', value: '余额' },
  { label: '返利余额', value: '￥10.00' },
  { label: '账户余额', value: '￥1.00' },
  { label: '返利时间', value: time, icon: 'time' },
]

/**
 * The only sample that uses `laterTime`.
 */
export const orderInfo: InfoRow[] = [
  { label: '用户名：', value: phone },
  { label: '手机号：', value: phone, kind: 'phone' },
  { label: '充值单号：', value: order_no, kind: 'copy' },
  { label: '返利类型：', value: '优惠卷' },
  { label: '优惠卷名称：', value: '洗澡优惠卷' },
  { label: '返利张数：', value: '3' },
  { label: '返利时间：', value: laterTime },
]

/**
 * The coupon number has 32 digits, more than a JavaScript number can hold exactly, so it must
 * remain a text. The services are codes joined by commas without spaces.
 */
export const rechargeRecordDetail: InfoRow[] = [
  { label: '劵编号', value: '20211220100000000000000000000001', kind: 'copy' },
  { label: '劵名称', value: '优惠券啊' },
  { label: '面额', value: '¥10.00' },
  { label: '获取途径', value: '返利充值' },
  { label: '状态', value: '已过期' },
  { label: '支付方式', value: '赠送' },
  { label: '支付金额', value: '¥0.00' },
  { label: '生效时间', value: time, icon: 'time' },
  { label: '过期时间', value: time, icon: 'time' },
  { label: '使用范围', value: 'bath,laundry,drinking,blower,shoe,dryer', kind: 'services' },
]

export const rechargeCouponInfo: InfoRow[] = [
  { label: '赠品', value: '玩具' },
  { label: '赠品领取状态', value: '已领取' },
  { label: '赠品领取时间', value: time },
]
