// The way to the landscape view of a chart.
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

export const openChart = (chart: FullScreenChartData) =>
  openPage(
    `/pages/StatisticalAnalysis/FullScreen/${Array.isArray(chart) ? 'FullScreen' : 'FullScreenChart'}`,
    {
      chart,
    },
  )
