// The way to the landscape view of a chart.
import type { EChartsOption } from 'echarts'
import type { GetBuildingConsumeStatistics } from '@/api/statistics'
import { openPage } from '@/platform/pages'
import type { BarProps, LineProps, Series } from './chart-options'

/** A chart of a card, as the landscape view draws it. */
export interface FullScreenChart
  extends
    Pick<LineProps, 'yAxisName' | 'xAxisFormat' | 'showDataLabel' | 'filled'>,
    Pick<BarProps, 'colors' | 'legendPosition'> {
  type: 'line' | 'smoothLine' | 'bar'
  /** The series with their categories: `xAxis` of lines, `yData` of bars, there with the `ids` of buildings. */
  chartData: { chartData: Series[]; xAxis?: string[]; yData?: string[]; ids?: string[] }
  /** What the bars of buildings were asked for with: a tap on one leads down to its floors. */
  requestParams?: Parameters<typeof GetBuildingConsumeStatistics>[0]
}

export type FullScreenChartData =
  (FullScreenChart & { title: string }) | [option: EChartsOption, title: string]

export const openChart = (chart: FullScreenChartData) =>
  Array.isArray(chart)
    ? openPage('/pages/StatisticalAnalysis/FullScreen/FullScreen', { chart })
    : openPage('/pages/StatisticalAnalysis/FullScreen/FullScreenChart', { chart })
