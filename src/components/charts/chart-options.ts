// The design of the app's charts: functions that turn the figures of a page into ECharts options. A page that needs
// another kind of chart can pass its own option to `Chart`.
import type { EChartsOption } from 'echarts'
import { wholeDays } from '@/utils/periods'

type Value = number | string | null

export interface Series {
  name: string
  /** One value for each category. */
  data: Value[]
  color?: string
  /**
   * The value axis of a line. 0: left, 1: right. Without it, the first line uses the left one, and the others the right
   * one, if there is one.
   */
  index?: number
  /** The format of the values. */
  format?: 'barSeries' | 'percent' | 'reading'
  /** Follows the value in the tooltip. */
  unit?: string
  /** If false, the series isn't drawn. */
  show?: boolean
}

export interface LineProps {
  data?: Series[]
  /** The categories, left to right. */
  xAxis?: string[]
  colors?: string[]
  /** The titles of the value axes. The first one is on the left; if there is a second one, it is on the right. */
  yAxisName?: string[]
  /** The unit of each value axis. It follows the numbers there. */
  yAxisNameUnit?: string[]
  /** Without it, there is no legend. */
  legendPosition?: 'top'
  legendFloat?: 'left' | 'center' | 'right'
  xAxisFormat?: 'GatewayXAxisFormat'
  /** In px. */
  paddingRight?: number
  /** Draws curves instead of straight lines. */
  smooth?: boolean
  /**
   * Shades the area below the lines. If true, the value axis begins near the lowest value: use that for readings that
   * change little, such as temperatures. For money and counts, use "from 0".
   */
  filled?: boolean | 'from 0'
  /** Shows the values at the points. If there are more than 16, only at some of them. */
  showDataLabel?: boolean
}

export interface BarProps {
  data?: Series[]
  /** The categories, top to bottom. */
  yData?: string[]
  colors?: string[]
  /** Without it, there is no legend. */
  legendPosition?: 'top'
  /** If empty, long categories wrap instead of being cut off. */
  yDataFormat?: 'yAxisFormat' | ''
  /** The width for the categories, in px. */
  yDataWidth?: number
}

export interface RingProps {
  data?: Value[]
  /** The names of the values. */
  legend?: string[]
  colors?: string[]
  /** Shows the values beside the ring. */
  lineShow?: boolean
  /**
   * The total, shown in the middle of the ring. The texts beside the ring are then the names instead of the values.
   * They can contain line breaks.
   */
  total?: string
  tooltipFormat?: 'RingTooltip' | 'MoneyRingTooltip' | 'ShareTooltip'
  /** Starts the first segment at the top. */
  offsetAngleShow?: boolean
  /** The position of the legend: on the right by default. Below the ring, it leaves more space for the values. */
  legendPosition?: 'right' | 'bottom'
}

// ---- Formats, by the names with which pages select them

/** Formats a number with the decimals that it has, but two at most. "1.50" as text keeps its last zero. */
function formatNumber(value: unknown, decimals = Math.min(String(value).split('.')[1]?.length ?? 0, 2)) {
  const digits = { minimumFractionDigits: decimals, maximumFractionDigits: decimals }
  return Number(value).toLocaleString('zh-CN', digits)
}

const valueFormats = {
  RingTooltip: (value: unknown) => formatNumber(value),
  MoneyRingTooltip: (value: unknown) => formatNumber(value, 2) + '元',
  /** The name already contains the value, so the tooltip only adds the percentage. */
  ShareTooltip: () => '',
  barSeries: (value: unknown) => formatNumber(value, 2),
  percent: (value: unknown) => formatNumber(value, 1) + '%',
  /** Has up to three decimals, e.g. for a pressure of 0.415. */
  reading: (value: unknown) => Number(value).toLocaleString('zh-CN'),
}

const formatterFor =
  (format: keyof typeof valueFormats = 'RingTooltip') =>
  (value: unknown) =>
    value === null || Number.isNaN(Number(value)) ? '-' : valueFormats[format](value)

const labelFormats = {
  /** Shortens times to hour and minute. If they span a day or more, month and day stand above. Other texts stay. */
  GatewayXAxisFormat(times: string[]) {
    const isLong = wholeDays(times[0], times.at(-1)!) > 0
    return (time: string) => {
      const [, date, clock] = /^\d{4}-(\d\d-\d\d) (\d\d:\d\d)/.exec(time) ?? []
      if (!clock) return time
      return isLong ? `${date}\n${clock}` : clock
    }
  },
}

/** Shortens the values beside a ring, because there is little space: "1.23万". A tap shows the full value. */
const compactNumber = new Intl.NumberFormat('zh-CN', {
  notation: 'compact',
  maximumSignificantDigits: 5,
  maximumFractionDigits: 2,
  roundingPriority: 'lessPrecision',
})

// ---- What the charts share

const darkText = { fontSize: 12, color: '#333333' }
const greyText = { fontSize: 12, color: '#656b7d' }

const base = { animationDuration: 300, animationDurationUpdate: 300 }

/** Keeps the tooltip inside the chart, even if names are long. */
const tooltip = {
  confine: true,
  padding: [6, 10],
  textStyle: { ...darkText, lineHeight: 18 },
  extraCssText: 'max-width: 80%; white-space: normal; overflow-wrap: anywhere',
}

const legendAt = (position?: 'top', float = 'center') => ({
  type: 'scroll' as const,
  show: !!position,
  top: 0,
  left: float,
  itemWidth: 12,
  itemHeight: 8,
  itemGap: 12,
  textStyle: darkText,
})

/** The distances of the chart from the edges in px. The labels of the axes count as part of the chart. */
const padding = (top: number, right: number, bottom: number, left: number) =>
  ({ top, right, bottom, left, outerBoundsMode: 'same' }) as const

/** Replaces missing names with empty texts. Some servers also send an empty object instead of a name. */
const labels = (categories: string[]) =>
  categories.map(name => (typeof name === 'object' ? '' : (name ?? '')))

const visibleSeries = (data: Series[]) => data.filter(({ show }) => show !== false)

/** The approximate width of a text in px. Chinese characters are as wide as high, others half as wide. */
const widthOf = (text: string) => (darkText.fontSize / 2) * text.replace(/[^ -~]/g, '**').length

const seriesOf = ({ name, color, format, unit = '' }: Series, label?: object) => ({
  name,
  color,
  label: {
    fontSize: 11,
    color: darkText.color,
    formatter: ({ value }: { value: unknown }) => formatterFor(format)(value),
    ...label,
  },
  tooltip: { valueFormatter: (value: unknown) => formatterFor(format)(value) + unit },
})

// ---- The charts

export function lineOption({
  data = [],
  xAxis = [],
  colors = ['#ff5500', '#33befe', '#91cc75'],
  yAxisName = [],
  yAxisNameUnit = [],
  legendPosition,
  legendFloat,
  xAxisFormat,
  paddingRight,
  smooth,
  filled,
  showDataLabel,
}: LineProps) {
  const axes = yAxisName.length === 1 || yAxisName.length === 2 ? yAxisName : ['']
  // Four labels fit on a phone. Numbers of orders (订单量) are shown by range, with labels such as "38 ℃ ~ 39 ℃". They are
  // longer, so let ECharts find out how many fit.
  const interval = yAxisName[0] === '订单量' ? 'auto' : Math.ceil(xAxis.length / 4) - 1
  const labelStep = Math.ceil(xAxis.length / 16)
  const areCounts = visibleSeries(data).every(({ data }) =>
    data.every(value => Number.isInteger(Number(value))),
  )
  /**
   * A long line has no symbols at its points, because they would hide it. But a value without neighbours always needs
   * one: without a line, it would be invisible.
   */
  function point(value: Value, at: number, values: Value[]) {
    const label = { show: !!showDataLabel && at % labelStep === 0 }
    const hasNoNeighbours = (values[at - 1] ?? values[at + 1] ?? null) === null
    const hasSymbol = label.show || hasNoNeighbours || xAxis.length <= 16
    return { value, label, symbol: hasSymbol ? undefined : 'none' }
  }
  return {
    ...base,
    // Don't animate changes: on the way to the values of another period, a line would look tangled.
    animationDurationUpdate: 0,
    color: colors,
    tooltip: { ...tooltip, trigger: 'axis' },
    legend: legendAt(legendPosition, legendFloat),
    // Leave space for the value of the highest point below the legend.
    grid: legendPosition
      ? padding(showDataLabel ? 44 : 30, paddingRight || 25, 15, 25)
      : padding(15, paddingRight || 20, 15, 15),
    xAxis: {
      data: labels(xAxis),
      axisLine: { show: !!smooth, lineStyle: { color: greyText.color } },
      axisTick: { show: !!smooth, interval },
      axisLabel: {
        ...greyText,
        interval,
        hideOverlap: true,
        formatter: xAxisFormat && labelFormats[xAxisFormat](xAxis),
      },
    },
    yAxis: axes.map((name, axisIndex) => ({
      name,
      nameGap: 12,
      nameTextStyle: { ...greyText, align: axisIndex ? 'right' : 'left' },
      scale: filled === true,
      alignTicks: !!axisIndex,
      minInterval: areCounts ? 1 : undefined,
      axisLabel: {
        ...greyText,
        formatter: (value: number) => valueFormats.reading(value) + (yAxisNameUnit[axisIndex] ?? ''),
      },
      splitLine: { show: !axisIndex, lineStyle: { type: [2, 2] } },
    })),
    series: visibleSeries(data).map((series, at) => ({
      ...seriesOf(series),
      type: 'line',
      data: series.data.map(point),
      yAxisIndex: Math.min(series.index ?? at, axes.length - 1),
      smooth,
      smoothMonotone: 'x',
      labelLayout: { hideOverlap: true },
      symbol: smooth ? 'emptyCircle' : 'circle',
      showAllSymbol: true,
      lineStyle: { width: 2 },
      areaStyle: filled ? { opacity: 0.12 } : undefined,
      // Fill the point under the finger.
      emphasis: { itemStyle: { color: series.color ?? colors[at % colors.length] } },
    })),
  } satisfies EChartsOption
}

/** The daily consumption: the amount and the number of orders as lines on one axis. */
export function consumeOption(labels: string[], [money, orders]: [money: Value[], orders: Value[]]) {
  const { xAxis, series, ...option } = lineOption({
    data: [
      { name: '消费金额', data: money, color: '#33BEFE' },
      { name: '订单数量', data: orders, color: '#ff5500' },
    ],
    xAxis: labels,
    yAxisName: ['金额'],
  })
  return {
    ...option,
    xAxis: {
      ...xAxis,
      boundaryGap: false,
      axisLine: { lineStyle: { color: greyText.color } },
      axisPointer: { triggerEmphasis: false },
    },
    // A tap on a line fades the other one.
    series: series.map(line => ({
      ...line,
      symbolSize: 1,
      triggerEvent: true,
      emphasis: { focus: 'series' as const },
    })),
  } satisfies EChartsOption
}

export function barOption({
  data = [],
  yData = [],
  colors = ['#5780fe', '#fac858', '#91cc75'],
  legendPosition,
  yDataFormat = 'yAxisFormat',
  yDataWidth = 100,
}: BarProps): EChartsOption {
  const values = visibleSeries(data).flatMap(({ data, format }) => data.map(formatterFor(format)))
  const maxLength = values.reduce((before, { length }) => Math.max(before, length), 0)
  const isWrapped = !yDataFormat && yData.some(name => widthOf(name) > yDataWidth)
  return {
    ...base,
    color: colors,
    tooltip: { ...tooltip, trigger: 'axis', axisPointer: { type: 'shadow' } },
    legend: legendAt(legendPosition),
    // Leave space for the values, which are on the right of the bars.
    grid: padding(legendPosition ? 30 : 15, 15 + 6.5 * maxLength, 10, 10),
    xAxis: { type: 'value', show: false },
    yAxis: {
      type: 'category',
      data: labels(yData),
      inverse: true,
      axisLine: { onZero: false, lineStyle: { color: '#d5d9e3' } },
      axisTick: { show: true },
      axisLabel: {
        ...darkText,
        width: yDataWidth,
        // Only set if a category wraps. With a line height, ECharts always reserves the full width for the categories.
        lineHeight: isWrapped ? 15 : undefined,
        overflow: yDataFormat ? 'truncate' : 'break',
        ellipsis: '…',
      },
      // If a category is cut off, a tap shows all of it.
      tooltip: { show: true },
    },
    series: visibleSeries(data).map(series => ({
      ...seriesOf(series, { show: true, position: 'right' }),
      type: 'bar',
      data: series.data,
      barMaxWidth: 13,
      barGap: '23%',
      barCategoryGap: 2,
    })),
  }
}

export const RING_COLORS = '#FAC858 #5470C6 #73C0DE #F49351 #FF8080 #0DB9A7 #b68cf8 #6fb591 #00D8E6'.split(
  ' ',
)

/**
 * Leaves out the values with the `hiddenIndexes`. The others keep their colours. With `hiddenIndexes`, there is no
 * animation.
 */
export function ringOption(
  {
    data = [],
    legend = [],
    colors = RING_COLORS,
    lineShow,
    total,
    tooltipFormat,
    offsetAngleShow,
    legendPosition,
  }: RingProps,
  hiddenIndexes?: number[],
): EChartsOption {
  const parts = data
    .map((value, at) => ({
      value: Number(value),
      name: legend[at],
      itemStyle: { color: colors[at % colors.length] },
    }))
    .filter(({ value }, at) => value > 0 && !hiddenIndexes?.includes(at))
  const sum = parts.reduce((before, { value }) => before + value, 0)
  const share = (value: unknown) => ` (${((100 * Number(value)) / sum).toFixed(1)}%)`
  const showsNames = total !== undefined
  const hasManyParts = parts.length > 30
  return {
    ...base,
    animation: !hiddenIndexes,
    tooltip: {
      ...tooltip,
      trigger: 'item',
      valueFormatter: value => formatterFor(tooltipFormat)(value) + share(value),
    },
    title: {
      show: showsNames,
      text: '总额',
      subtext: total,
      left: 'center',
      top: 'center',
      itemGap: 4,
      textStyle: { ...greyText, fontWeight: 'normal' },
      subtextStyle: darkText,
    },
    series: {
      type: 'pie',
      data: parts,
      // Beside a legend, the ring is smaller, to leave room for amounts such as 12.34万.
      radius: !lineShow ? ['70%', '92%'] : legendPosition === 'bottom' ? ['52%', '74%'] : ['35%', '48%'],
      startAngle: offsetAngleShow ? 90 : 15,
      // Make the smallest value large enough to be seen and tapped.
      minAngle: hasManyParts ? 0 : 6,
      minShowLabelAngle: 5,
      itemStyle: { borderColor: '#FFFFFF', borderWidth: hasManyParts ? 0 : 3 },
      emphasis: {
        scaleSize: 5,
        itemStyle: { opacity: 0.5 },
        // If there are no values beside the ring, its middle shows the name of the tapped segment.
        label: lineShow ? {} : { show: true, fontWeight: 'bold', formatter: '{b}' },
      },
      label: {
        ...darkText,
        show: !!lineShow,
        position: lineShow ? 'outer' : 'center',
        ...(showsNames
          ? { fontSize: 11, lineHeight: 15, overflow: 'break', bleedMargin: 0 }
          : { overflow: 'none' }),
        formatter: ({ name, value }) => (showsNames ? name : compactNumber.format(Number(value))),
      },
      labelLine: { show: !!lineShow, length: showsNames ? 12 : 5, length2: 2 },
    },
  }
}
