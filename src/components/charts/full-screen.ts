// Opens a chart full-screen in landscape.
import type { EChartsOption } from 'echarts'
import type { GetBuildingConsumeStatistics } from '@/api/statistics'
import { openPage } from '@/platform/pages'
import type { BarProps, LineProps, Series } from './chart-options'

/** A chart for the landscape view. */
export interface FullScreenChart
  extends
    Pick<LineProps, 'yAxisName' | 'xAxisFormat' | 'showDataLabel' | 'filled'>,
    Pick<BarProps, 'colors' | 'legendPosition'> {
  type: 'line' | 'smoothLine' | 'bar'
  /** The series and their categories: `xAxis` for lines, `yData` for bars. `ids` are those of buildings. */
  chartData: { chartData: Series[]; xAxis?: string[]; yData?: string[]; ids?: string[] }
  /** The query with which the buildings were loaded. If it is set, a tap on a building opens its floors. */
  requestParams?: Parameters<typeof GetBuildingConsumeStatistics>[0]
}

export type FullScreenChartData =
  (FullScreenChart & { title: string }) | [option: EChartsOption, title: string]

export const openChart = (chart: FullScreenChartData) =>
  Array.isArray(chart)
    ? openPage('/pages/StatisticalAnalysis/FullScreen/FullScreen', { chart })
    : openPage('/pages/StatisticalAnalysis/FullScreen/FullScreenChart', { chart })
