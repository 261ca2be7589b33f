// Defines which fields of a capital flow entry are shown, for each type of entry.
import type { CashFlowEntryDetail } from '@/api/cash-flow'
import { withUnit, type InfoRow } from '@/components/record'
import { toRecord } from '@/utils/values'

/**
 * The names of the fields to show. `head` is the top of the page. Each other key is a card, and also the name of the
 * object in the entry that contains the card's fields. Fields that the object lacks are taken from the entry itself.
 */
interface Layout {
  head: string[]
  [card: string]: string[]
}

const coupon = ['姓名', '手机号', '获取途径', '使用范围', '使用期限']
const withdrawal = {
  head: ['提现姓名', '提现账户', '提现时间', '提现类型'],
  ext_user: ['姓名', '手机号', '用户状态', '账户余额'],
  ext_mgr: ['处理时间', '提现方式', '处理人', '处理备注'],
}
const consumption = {
  head: ['订单号', '消费类型', '支付方式', '创建时间', '结算时间'],
  ext_user: ['姓名', '手机号', '冻结金额', '消费时长', '消费渠道'],
  ext_money: ['计费方式', '余额扣费', '优惠券扣费', '账户余额'],
  ext_device: ['设备名称', '设备编号', '设备类型', '设备地址'],
}

const layouts: Record<string, Layout> = {
  充值: {
    head: ['订单号', '充值时间', '充值方式'],
    ext_user: ['姓名', '手机号', '楼栋信息', '账户余额'],
    ext_mgr: ['交易号', '经办人'],
  },
  优惠券购买: {
    head: ['券编号', '券名称', '支付方式', '支付时间', '券面额'],
    ext_user: coupon,
    ext_info: ['赠品', '赠品领取状态', '赠品领取时间'],
  },
  优惠券退款: {
    head: ['券编号', '券名称', '退款方式', '退款时间', '券面额'],
    ext_user: coupon,
    ext_mgr: ['处理人', '处理备注'],
  },
  提现退款: { ...withdrawal, ext_info: ['原充值订单号', '原支付宝交易号', '充值金额', '退款金额'] },
  提现转账: { ...withdrawal, ext_info: ['商户订单号', '支付宝交易号', '退款金额'] },
  消费转账: consumption,
  消费退款: consumption,
  押金: { head: ['云卡编号', '支付时间', '支付方式'], ext_user: ['姓名', '手机号', '经办人'] },
  退押: { head: ['云卡编号', '退押时间'], ext_user: ['姓名', '手机号', '经办人'] },
  退卡: { head: ['云卡编号', '退卡时间'], ext_user: ['姓名', '手机号', '退卡前余额', '经办人'] },
  分账支出: {
    head: ['trade_no', 'order_type', 'create_at', 'channel'],
    payout: ['account', 'order_amount', 'amount'],
  },
}

/** How to show a field. The default is plain text, with the field's name as its label. */
interface Field extends Pick<InfoRow, 'label' | 'kind' | 'icon'> {
  unit?: string
  /** Shown if the field is empty. Without it, a card leaves an empty field out. */
  emptyText?: string
}

const copy = { kind: 'copy' } as const
const copyOrNone = { ...copy, emptyText: '无' }
const money = { unit: '￥' }
const channel = { kind: 'channel' } as const

const fieldsOf = (entry: Partial<CashFlowEntryDetail>): Record<string, Field> => ({
  手机号: { kind: 'phone' },
  订单号: copy,
  券编号: copy,
  云卡编号: copy,
  提现账户: copy,
  交易号: { ...copy, label: `${entry.充值方式 ?? ''}订单号` },
  商户订单号: copyOrNone,
  支付宝交易号: copyOrNone,
  原充值订单号: copyOrNone,
  // The server uses this name for all channels, so replace it with the right one.
  原支付宝交易号: {
    ...copyOrNone,
    label: `原${{ 3: '微信', 6: '农行' }[Number(entry.channel)] ?? '支付宝'}交易号`,
  },
  支付方式: channel,
  充值方式: channel,
  退款方式: channel,
  提现类型: channel,
  券面额: money,
  账户余额: money,
  冻结金额: money,
  余额扣费: money,
  优惠券扣费: money,
  退卡前余额: money,
  充值金额: { ...money, emptyText: '0' },
  退款金额: { ...money, emptyText: '0' },
  消费时长: { label: '订单时长', emptyText: '0秒' },
  处理时间: { icon: 'time' },
  赠品领取时间: { icon: 'time' },
  设备地址: { icon: 'address' },
  处理备注: { emptyText: '无' },
  trade_no: { ...copy, label: '流水号' },
  order_type: { label: '订单类型' },
  create_at: { label: '分账时间' },
  channel: { ...channel, label: '分账渠道' },
  account: { label: '分账账户' },
  order_amount: { label: '订单总金额' },
  amount: { label: '分账金额' },
})

interface EntryDetailLayout {
  title: string
  rightTitle: string
  /** The fields at the top of the page. */
  rows: InfoRow[]
  /** The cards below, each with its rows. */
  content: InfoRow[][]
}

/** Returns what the page shows for an entry. Null if there is no layout for its type. */
export function entryLayout(reply: unknown): EntryDetailLayout | null {
  const entry = toRecord<CashFlowEntryDetail>(reply)
  const layout = layouts[entry.trade_type ?? '']
  if (!layout) return null

  const fields = fieldsOf(entry)
  const rowsOf = (keys: string[], block: Record<string, unknown> = {}) =>
    keys.map(key => {
      const { label = key, unit = '', emptyText = '', ...rowProps } = fields[key] ?? {}
      const text = String(block[key] ?? entry[key] ?? '') || emptyText
      return { label: label + '：', value: text && unit + text, ...rowProps }
    })

  const { head, ...cards } = layout
  const content = Object.entries(cards).map(([name, keys]) => {
    const block = toRecord<Record<string, unknown>>(entry[name])
    // If there is no gift, the fields about collecting it make no sense.
    const visibleKeys = block.赠品 === '无赠品' ? ['赠品'] : keys
    return rowsOf(visibleKeys, block).filter(row => row.value)
  })
  return {
    title: entry.trade_type === '分账支出' ? '成功' : (entry.title ?? ''),
    rightTitle: withUnit(entry.amount, '￥', String),
    rows: rowsOf(head),
    content: content.filter(rows => rows.length),
  }
}
