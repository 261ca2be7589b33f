// Prepares the data for the charts about top-ups.
import type { FullScreenChart } from '@/components/charts/full-screen'
import { isMissing, withUnit } from '@/components/record'
import { monthAndDay } from '@/utils/times'

/** The data for a horizontal bar chart, on a card and in landscape. */
export interface Bars extends Pick<FullScreenChart, 'colors' | 'legendPosition'> {
  chartData: Required<Pick<FullScreenChart['chartData'], 'chartData' | 'yData'>>
}

/**
 * The number of top-ups by amount. `money` is the upper limit of a range. The last range has none: it starts at the
 * limit of the previous one.
 */
export function byAmount(rows: { money: number; total_count: number }[]): Bars {
  const names = rows.map(({ money }, at) => {
    const lowerLimit = rows[at - 1]?.money
    if (!at) return withUnit(money, '元以下')
    if (at === rows.length - 1) return withUnit(lowerLimit, '元以上')
    return [lowerLimit, money].some(isMissing) ? '无' : `${lowerLimit}~${money}元`
  })
  const counts = rows.map(({ total_count }) => total_count)
  return { colors: ['#32b1fe'], chartData: { yData: names, chartData: [{ name: '充值笔数', data: counts }] } }
}

/** The top-ups by day. The amount is negative if more was deducted from residents' balances than was added. */
export const byDay = (rows: { date_time: string; money: number; count: number }[]): Bars => ({
  colors: ['#32b1fe', '#778ccc'],
  legendPosition: 'top',
  chartData: {
    yData: rows.map(({ date_time }) => monthAndDay(date_time)),
    chartData: [
      { name: '充值金额', data: rows.map(({ money }) => money), format: 'barSeries' },
      { name: '充值笔数', data: rows.map(({ count }) => count) },
    ],
  },
})

const channels = [
  { name: '人工充值', code: 1, color: '#00b7a9' },
  { name: '支付宝充值', code: 2, color: '#61a3f2' },
  { name: '微信充值', code: 3, color: '#c9c902' },
  { name: '第三方API充值', code: 5, color: '#f77d61' },
  { name: '农行充值', code: 6, color: '#af79ff' },
]

export const byChannel = (rows: { recharge_type: number; count: number }[]) => ({
  data: channels.map(({ code }) => rows.findLast(row => row.recharge_type === code)?.count ?? 0),
  legend: channels.map(({ name }) => name),
  colors: channels.map(({ color }) => color),
})
