/*
 * Checks the amount and the last row of an order's card, which depend on both the order and the
 * operator who looks at it. Each case puts the operator's data into the root store first, then
 * builds the card, because `orderCard` reads the store rather than taking the viewer as a
 * parameter.
 */
import { expect, test } from 'vitest'
import type { ConsumeRecord } from '@/api/order'
import { pinia, useRootStore } from '@/store'
import { orderCard } from './cards'

const order = {
  device_id: 10123001,
  device_name: '淋浴101',
  device_type: 0,
  mobile_phone: '16100000001',
  status: 'finished',
  consume_money: 1.236,
} as ConsumeRecord
const coupon = { use_coupon: 1, deduct_from_coupon: 0.5 }
const onlinePayment = { pay_channel: 3, deduct_from_pay: 1, pay_trade_status: 'TRADE_SUCCESS' }
/**
 * No deducted amount is set, so `paidBy` finds no channel. Where 支付宝 appears for this payment, it
 * comes from the fallback in `waysOf`.
 */
const withheldPayment = { pay_trade_type: 'BranchCard', use_withhold: 1 }
const [seesBranchCard, managesPayments] = [{ is_show_zcard_label: 1 }, { is_pay_manage: 1 }]

test.each<[string, string, viewer: string, Partial<ConsumeRecord>, object?, object?]>([
  ['￥1.236', '已结算', 'every operator', {}],
  ['￥1.236', '微信 · 劵 · 已结算', 'every operator', { ...coupon, ...onlinePayment }],
  ['待结算', '消费中', 'every operator', { ...coupon, status: 'consuming' }],
  [
    '￥1.236',
    '等待支付',
    'every operator',
    { ...onlinePayment, pay_trade_status: 'WAIT_BUYER_PAY', status: 'waiting_pay' },
  ],
  ['￥1.236', '已结算', 'a payment manager', withheldPayment, {}, managesPayments],
  ['￥1.236', '支付宝 · 已结算', 'an operator who can see 支卡通', withheldPayment, seesBranchCard],
  [
    '￥1.236',
    '支付宝 · 免密 · 已结算',
    'a payment manager who can see 支卡通',
    withheldPayment,
    seesBranchCard,
    managesPayments,
  ],
  [
    '￥1.236',
    '记账 · 已结算',
    'a payment manager who can see 支卡通',
    { ...withheldPayment, use_withhold: 0 },
    seesBranchCard,
    managesPayments,
  ],
])(
  'shows "%s, %s" to %s, for an order with %j',
  (amount, state, _, changes, userInfo = {}, userSystemInfo = {}) => {
    // The defaults of {} overwrite what the previous case left in the shared store. Without them,
    // its rights would carry over.
    Object.assign(useRootStore(pinia), { userInfo, userSystemInfo })
    const { status, rows } = orderCard({ ...order, ...changes })
    // `toMatchObject` ignores the `kind` of the row.
    expect([status?.text, rows?.at(-1)]).toMatchObject([amount, { value: state }])
  },
)
