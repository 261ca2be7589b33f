/*
 * Draws line, bar and ring charts without a browser and checks what a user would see, not the
 * option objects. Each case hands its props to one of the option functions, `draw` renders the
 * result to SVG text, and the texts and fill colours found there are compared. Importing `init`
 * from `chart-library` also registers the chart types and the SVG renderer, without which nothing
 * could be drawn.
 */
import type { EChartsOption } from 'echarts'
import { expect, test } from 'vitest'
import { init } from './chart-library'
import {
  barOption,
  lineOption,
  RING_COLORS,
  ringOption,
  type BarProps,
  type LineProps,
  type RingProps,
} from './chart-options'

/** Draws a chart at the size of a card. Returns its visible texts, and the colours of its bars, segments or markers. */
function draw(option: EChartsOption) {
  // There is no element to measure, so the size must be given. It matters to the results: it
  // decides how many labels fit.
  const chart = init(null, null, { renderer: 'svg', ssr: true, width: 350, height: 300 })
  // The spread comes first, so this also overrides the `animation` that `ringOption` sets. The SVG
  // then holds the final state.
  chart.setOption({ ...option, animation: false })
  const svg = chart.renderToSVGString()
  // ECharts keeps a reference to each instance until it is disposed of.
  chart.dispose()
  return {
    texts: [...svg.matchAll(/>([^<>\n]+)<\/text>/g)].map(([, text]) => text),
    colors: [...svg.matchAll(/fill="([^"]+)"[^>]*ecmeta_ssr_type="chart"/g)].map(([, color]) => color),
  }
}

const days = (count: number) => Array.from({ length: count }, (_, at) => `第${at + 1}天`)
/**
 * The two series differ widely in size, so the numbers on an axis reveal which series it belongs
 * to. Cases share these objects and change copies only.
 */
const money = { name: '消费金额', data: [1000, 2500] }
const orders = { name: '订单数量', data: [1, 3] }

// With 30 days, the label interval is ceil(30 / 4) - 1 = 7 skipped labels, which gives days 1, 9,
// 17 and 25. The period from 23:05:00 to 23:04:59 is one second short of 24 hours, so it needs no
// date.
test.for<[what: string, props: LineProps, visibleTexts: string[], absentTexts?: string[]]>([
  [
    'every eighth day of a month',
    { xAxis: days(30) },
    ['第1天', '第9天', '第17天', '第25天'],
    ['第2天', '第30天'],
  ],
  [
    'as many labels as fit if they are ranges',
    { xAxis: days(12).map(day => `${day} ℃ ~ 39 ℃`), yAxisName: ['订单量'] },
    ['第1天 ℃ ~ 39 ℃', '第7天 ℃ ~ 39 ℃'],
  ],
  [
    'two lines with separate axes',
    { data: [money, orders], xAxis: days(2), yAxisName: ['金额', '数量'], yAxisNameUnit: ['', '笔'] },
    ['金额', '数量', '2,500', '3笔'],
    ['消费金额', '2,500笔'],
  ],
  [
    'two lines with the same axis if the data says so',
    { data: [money, { ...orders, index: 0 }], xAxis: days(2), yAxisName: ['金额', '数量'] },
    ['2,500'],
    ['3'],
  ],
  [
    'no axis titles if there are more than two',
    { data: [money], yAxisName: ['甲', '乙', '丙'] },
    ['2,500'],
    ['甲'],
  ],
  [
    'a legend without the hidden lines',
    { data: [money, { ...orders, show: false }], legendPosition: 'top' },
    ['消费金额'],
    ['订单数量'],
  ],
  [
    'enough decimals on the axis if the values are close together',
    { data: [{ name: '供水压力', data: ['0.411', '0.429'] }], xAxis: days(2), filled: true },
    ['0.414', '0.417'],
  ],
  [
    'an axis that starts at 0 if its area is filled from 0',
    { data: [{ name: '消费金额', data: ['0.24', '1'] }], xAxis: days(2), filled: 'from 0' },
    ['0', '1'],
  ],
  [
    'times without the date if they are within 24 hours',
    { xAxis: ['2024-05-01 23:05:00', '2024-05-02 23:04:59'], xAxisFormat: 'GatewayXAxisFormat' },
    ['23:05', '23:04'],
    ['05-01'],
  ],
  [
    'times with the date if they cover 24 hours or more',
    { xAxis: ['2024-05-01 08:05:00', '2024-05-02 08:05:00'], xAxisFormat: 'GatewayXAxisFormat' },
    ['05-01', '05-02', '08:05'],
  ],
  [
    'times that come without a date',
    { xAxis: ['08:05', '09:05'], xAxisFormat: 'GatewayXAxisFormat' },
    ['08:05', '09:05'],
  ],
  [
    'the values next to their points if that is switched on',
    { data: [{ name: '', data: [1234.5, null] }], xAxis: days(2), showDataLabel: true },
    ['1,234.5'],
  ],
])('a line chart shows %s', ([, props, visibleTexts, absentTexts = []]) => {
  const { texts } = draw(lineOption(props))
  // Order and further texts don't matter here, as the axes add numbers of their own.
  expect(texts).toEqual(expect.arrayContaining(visibleTexts))
  // Compares whole texts, so "3笔" wouldn't count as "3".
  expect(texts.filter(text => absentTexts.includes(text))).toEqual([])
})

test('a long line has markers only for values without neighbours', () => {
  // These are 60 points, far above the 16 up to which each gets a marker. Only the 5 stands
  // between two nulls. The 0 after them has the 1 as its neighbour.
  const data = [null, 5, null, ...Array.from({ length: 57 }, (_, at) => at)]
  expect(draw(lineOption({ data: [{ name: '', data }], xAxis: days(60) })).colors).toEqual(['#ff5500'])
})

// The long name has 13 Chinese characters, estimated at 13 * 12 = 156 px. That exceeds the default
// width of 100 px, so it is cut off or wrapped.
test.for<[what: string, props: BarProps, texts: string[]]>([
  [
    'its rows from top to bottom, with long names shortened',
    { data: [money], yData: ['南山职业技术学院第二教学区', '2号楼'] },
    ['南山职业技术学…', '2号楼', '1,000', '2,500'],
  ],
  [
    'long names in two lines if they must not be shortened',
    { data: [money], yData: ['南山职业技术学院第二教学区', '2号楼'], yDataFormat: '' },
    ['南山职业技术学院', '第二教学区', '2号楼', '1,000', '2,500'],
  ],
  [
    'values that are texts or negative, but no missing ones',
    { data: [{ name: '', data: ['1200.50', null, -3] }], yData: ['a', 'b', 'c'] },
    ['a', 'b', 'c', '1,200.50', '-3'],
  ],
  [
    'amounts of money with two decimals, and no hidden series',
    {
      data: [
        { ...money, format: 'barSeries' },
        { ...orders, show: false },
      ],
      yData: ['a', 'b'],
    },
    ['a', 'b', '1,000.00', '2,500.00'],
  ],
  [
    'shares in percent, also for rows with the same name',
    { data: [{ name: '', data: [100 / 3, 50], format: 'percent' }], yData: ['同号', '同号'] },
    ['同号', '同号', '33.3%', '50.0%'],
  ],
])('a bar chart shows %s', ([, props, texts]) => {
  // Unlike for lines, the match is exact, including the order: categories first, then values.
  expect(draw(barOption(props)).texts).toEqual(texts)
})

/**
 * Skips the second colour, because a segment that is left out still uses up its own.
 */
const [first, , third] = RING_COLORS
// There are nine colours, so the tenth segment gets number 9 % 9 = 0 again. The tiny 0.01 keeps
// its label because segments are at least 6 degrees wide, and labels need 5.
test.for<[what: string, props: RingProps, hiddenIndexes: number[], texts: string[], colors: string[]]>([
  [
    'no segment for a value of 0',
    { data: [0.01, 0, 12345], lineShow: true },
    [],
    ['0.01', '1.23万'],
    [first, third],
  ],
  [
    'the same colours for the other segments if one is hidden',
    { data: [3, 4, 5], lineShow: true },
    [1],
    ['3', '5'],
    [first, third],
  ],
  ['the first colour again after the last one', { data: Array(10).fill(1) }, [], [], [...RING_COLORS, first]],
  [
    'the names of its segments, and the total in the middle',
    { data: [3, 5], legend: ['收入\n3.00', '支出\n5.00'], lineShow: true, total: '8.000' },
    [],
    ['收入', '3.00', '支出', '5.00', '总额', '8.000'],
    RING_COLORS.slice(0, 2),
  ],
  ['nothing if no value is above 0', { data: [0, null, -2], lineShow: true }, [], [], []],
])('a ring chart shows %s', ([, props, hiddenIndexes, texts, colors]) => {
  expect(draw(ringOption(props, hiddenIndexes))).toEqual({ texts, colors })
})
