// The types, states and channels of consumption orders, and texts about their consumption.
import { options, type Table } from './options'
import { durationText } from './times'

export const EnumConsumeOrderType: Table<string> = {
  drinking: '饮水',
  bath: '洗浴',
  laundry: '洗衣',
  pay: '付费',
  blower: '吹风',
  shoe: '洗鞋',
  dryer: '烘干',
  retail: '零售',
}

export const EnumConsumeOrderStatus: Table<string> = {
  created: '已生成',
  consuming: '消费中',
  finished: '已结算',
  cancled: '已取消',
  refund: '已退款',
  prepare_pay: '准备支付',
  waiting_pay: '等待支付',
  waiting_start: '等待启动',
  barrel_clean: '桶自洁',
  // For the field `use_withhold`
  0: '记账',
  1: '免密',
  // For the field `pay_trade_type`
  BranchCard: '是',
  '': '否',
}

/** How an order is paid. */
export const EnumConsumeDeductChannel: Table = {
  0: '余额',
  1: '优惠券',
  2: '即时支付',
  3: '免密支付',
  10: '一卡通',
}

/** How an order was started. */
export const EnumActionSource: Table = {
  0: '未知渠道',
  1: 'APP消费',
  2: '云卡消费',
  3: '按键设备消费',
  4: '微信消费',
  5: '支付宝消费',
  6: '第三方接口消费',
  7: '刷脸消费',
  8: '云卡脱机消费',
  9: '按键设备脱机消费',
  11: '扫码消费',
  12: '脱机刷脸消费',
  13: '反扫消费',
  14: '控制器消费',
}

/** The same codes with shorter names, for filtering orders. */
export const CONSUME_CHANNEL = options(
  {
    0: '未知',
    1: 'App',
    2: '云卡',
    3: '按键设备',
    4: '微信小程序',
    5: '支付宝小程序',
    6: 'OpenApi',
    7: '人脸',
    8: '云卡脱机',
    9: '按键脱机',
    12: '人脸脱机',
    13: '反扫消费',
  },
  { all: -1 },
)

/** Why a device settled an order. */
export const EnumDeviceSettleType: Table = {
  0: '未知原因',
  1: '按键结算',
  2: 'APP结算',
  3: '最大消费值用完结算',
  4: '检测到磁铁结算',
  5: '无流量超时结算',
  6: '暂停中超时结算',
  7: '螺母拆卸结算',
  8: '云卡移除结算',
  9: '电流异常结算',
  10: '未选择端口结算',
  240: '交易取消',
  241: '支付超时',
  242: '消费下发失败',
  243: '预约下发失败',
  244: '预约超时',
  245: '预约取消',
  246: '用户强制结束',
  247: '系统结算',
  248: '系统取消',
  249: '故障终止',
}

export const SETTLE_TYPE = options(EnumDeviceSettleType, {
  all: -1,
  codes: [0, 1, 2, 3, 4, 5, 6, 7, 8, 240, 241, 242, 243, 248, 244, 245, 246, 247, 9, 10, 249],
})

/** The unit to which a price refers. */
export const EnumChargeType: Table = { 0: '升', 1: '秒', 2: '次' }
export const BILLING_METHOD = options({ 0: '计量', 1: '计时', 2: '计次' }, { all: -1 })

/** The temperatures of a dryer. */
export const EnumTempLevel: Table = { 0: '无', 1: '冷风', 2: '低温', 3: '中温', 4: '高温' }

export const CONSUMPTION_TYPE = options(
  { 0: '洗浴', 1: '洗衣', 2: '饮水', 3: '吹风', 4: '洗鞋', 5: '烘干' },
  { all: -1 },
)

/** The ways to start an order. The values are bits, so several ways are sent as their sum. */
export const CONSUME_SCENE_ALL = options({
  1: 'APP扫码消费',
  2: '支付宝扫码消费',
  4: '微信扫码消费',
  8: '按键消费',
  16: '云卡消费',
  32: '预约消费',
  64: '排队消费',
})

interface Usage {
  consume_value: number
  /** Pulses per litre or kilowatt hour. */
  unit_value: number
  consume_timing: number
}

/** The consumption per minute, in litres, or in kilowatt hours for hair dryers. */
export function flowSpeedText({ consume_value, unit_value, consume_timing }: Usage) {
  const speed = (consume_value / unit_value / consume_timing) * 60
  return Number.isFinite(speed) ? speed.toFixed(3) : '无'
}

type Port = 1 | 2 | 3 | 4

/** The duration of an order, and that of each port that was used: "1小时2分5秒(端口1: 5秒；端口3: 7秒)". */
export function usageTimeText(
  order: Pick<Usage, 'consume_timing'> & { [port in `consume_timing_${Port}`]?: number | null },
) {
  const ports = ([1, 2, 3, 4] as const)
    .filter(port => order[`consume_timing_${port}`])
    .map(port => `端口${port}: ${order[`consume_timing_${port}`]}秒`)
  return durationText(order.consume_timing) + (ports.length ? `(${ports.join('；')})` : '')
}
