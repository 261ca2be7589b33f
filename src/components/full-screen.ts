// The way to the landscape view of a chart. What it shows travels in memory, never in the address.
import type { EChartsOption } from 'echarts'
import { openPage } from '@/platform/pages'
import type { BarProps, LineProps, Series } from './chart-options'

/** A chart of a card, as the landscape view draws it. */
export interface FullScreenChart
  extends
    Pick<LineProps, 'yAxisName' | 'xAxisFormat' | 'showDataLabel'>,
    Pick<BarProps, 'colors' | 'legendPosition' | 'yDataFormat'> {
  type: 'line' | 'smoothLine' | 'bar'
  /** The series with their categories: `xAxis` of lines, `yData` of bars. */
  chartData: { chartData: Series[]; xAxis?: string[]; yData?: string[] }
  /** Of bars, in rpx. */
  chartHeight?: number
}

export type FullScreenChartData =
  (FullScreenChart & { title: string }) | [option: EChartsOption, title: string]

let handed: FullScreenChartData | undefined

export function openChart(chart: FullScreenChartData) {
  handed = chart
  const page = Array.isArray(chart) ? 'FullScreen' : 'FullScreenChart'
  return openPage('/pages/StatisticalAnalysis/FullScreen/' + page)
}

/** The chart that the page was opened for; none when only its address was. */
export function takeChart() {
  const chart = handed
  handed = undefined
  return chart
}
