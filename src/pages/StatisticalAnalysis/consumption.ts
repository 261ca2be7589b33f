// Prepares the data for the cards about consumption.
import type { ConsumeDay } from '@/api/home'
import type { DeviceTypeCount, OrderStatusCount, PayChannelCount, SourceCount } from '@/api/statistics'
import { EnumDeviceType } from '@/utils/devices'
import { toCents } from '@/utils/money'
import { EnumActionSource, EnumConsumeOrderStatus } from '@/utils/orders'
import { monthAndDay } from '@/utils/times'
import { ringOf } from './charts'

/** The consumption by day, for a line chart and the rows of a table. */
export const trendLines = (days: ConsumeDay[]) =>
  days.length
    ? {
        xAxis: days.map(dayOf),
        chartData: [
          { name: '订单数量', data: days.map(({ count }) => count) },
          { name: '消费金额', data: days.map(({ money }) => money) },
        ],
        days,
      }
    : undefined
export const dayOf = ({ date_time }: ConsumeDay) => monthAndDay(date_time)

export interface ChannelShareRow {
  name: string
  value: number
  color: string
  /** From 0 to 1. */
  share: number
}

/**
 * The colours of the channels by their codes. No channel has the code 10, so it is used for all that the app doesn't
 * know.
 */
const channelColors = (
  '#73C0DE #FAC858 #91CC75 #FF8080 #5C7BD9 #F77D61 #4e5e92 #2a8f6f ' +
  '#502979 #918328 #FFB6C1 #FFD700 #7FFFD4 #FF4500 #8A2BE2'
).split(' ')
const OTHER_CHANNEL = 10

/** The share of each channel in the number of orders, or in the money that was paid. Undefined if that is 0. */
export function channelShares(
  rows: SourceCount[],
  field: 'count' | 'total_money',
): ChannelShareRow[] | undefined {
  const values = channelColors.map(() => 0)
  for (const row of rows) {
    const code = EnumActionSource[row.source] && row.source in values ? row.source : OTHER_CHANNEL
    values[code] = toCents(values[code] + (Number(row[field]) || 0))
  }
  const sum = values.reduce((before, value) => before + value, 0)
  const shares = values.map((value, code) => ({
    name: EnumActionSource[code] ?? '其他渠道',
    value,
    color: channelColors[code],
    share: value / sum,
  }))
  return sum ? shares.filter(({ value }) => value) : undefined
}

export const deviceTypeRing = (rows: DeviceTypeCount[], field: 'count' | 'total_money') =>
  rows.length
    ? {
        chartData: rows.map(row => row[field]),
        legendData: rows.map(({ device_type }) => EnumDeviceType[device_type] ?? '未知类型'),
      }
    : undefined

const states = ['created', 'consuming', 'finished', 'cancled', 'refund', 'prepare_pay', 'waiting_pay']
export const orderStatusRing = (rows: OrderStatusCount[]) =>
  ringOf(
    states.map(state => ({
      name: EnumConsumeOrderStatus[state]!,
      count: rows.find(({ status }) => status === state)?.count,
    })),
  )

export const payChannelRing = (rows: PayChannelCount[]) =>
  ringOf(
    ['储值支付', '即时支付'].map((name, channel) => ({
      name,
      count: rows.find(({ pay_channel }) => pay_channel === channel)?.count,
    })),
  )
