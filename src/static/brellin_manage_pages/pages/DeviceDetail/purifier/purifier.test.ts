/*
 * Checks how purifier data becomes text and chart points: totals over days, rows merged by time of
 * day, durations and event descriptions. Partial records stand in for full ones, so most cases
 * also cover missing fields.
 */
import { expect, test } from 'vitest'
import type { PurifierDayReport, PurifierEvent } from '@/api/purifier'
import { byTime, dayRows, formatDuration, purifierTotals, textOf } from './purifier'

const day = (fields: Partial<PurifierDayReport>) => fields as PurifierDayReport
const figures = (days: PurifierDayReport[]) =>
  purifierTotals(days).map(({ value, unit }) => `${value}${unit}`)

test('the figures of several days are added up, even if some are missing', () => {
  const days = [
    day({
      TotalRawwaterReplenishment: 16.1,
      ConsumeWater: 10.2,
      TotalWastewaterVolume: 4,
      WastewaterRatio: 20,
      TotalHeatingPowerConsumption: 0.1,
      TotalInsulationPowerConsumption: 0.2,
      ConsumeMoney: 0.1,
      ConsumeCount: 3,
    }),
    day({ TotalRawwaterReplenishment: 4, WastewaterRatio: 25, ConsumeMoney: 0.2, ConsumeCount: 1 }),
  ]
  // The waste ratio is the plain mean of the daily ratios, (20 + 25) / 2 = 22.5, not weighted by
  // volume. The second day has no electricity fields, which count as 0.
  expect(figures(days)).toEqual(['20.10L', '10.20L', '4.00L(22.50%)', '0.30度', '0.30元', '4笔'])
  const nothing = ['0.00L', '0.00L', '0.00L(0.00%)', '0.00度', '0.00元', '0笔']
  // With no days, the raw water total of 0 ends the ratio's `&&` early, which avoids 0 / 0.
  expect(figures([])).toEqual(nothing)
  // Without raw water, there is no waste water ratio either.
  expect(figures([day({ WastewaterRatio: 25 })])).toEqual(nothing)
  expect(dayRows(day({ ConsumeWater: 3 }))[2].value).toBe('3.00L(订单量:0)')
})

test('the same times of several days are combined into one point, starting at midnight', () => {
  const rowAt = (CreateAt: string, count: number) => ({ CreateAt, count })
  const evening = [rowAt('2027-03-01 23:00:00', 1), rowAt('2027-03-02 00:30:00', 2)]
  const rows = [...evening, rowAt('2027-03-02 09:05:00', 4), rowAt('2027-03-02 23:00:00', 8)]
  // Both 23:00 rows merge into 1 + 8 = 9. Sorting uses the zero-padded times, so 09:05 precedes
  // 23:00 although its label drops the zero. NaN figures add 0.
  expect(byTime(rows, true, [({ count }) => count, () => NaN])).toEqual({
    xAxis: ['0:30', '9:05', '23:00'],
    sums: [
      [2, 4, 9],
      [0, 0, 0],
    ],
  })
  // A single night keeps its order across midnight. A row without a time doesn't prevent the chart.
  const nightRows = [...evening, {} as (typeof evening)[0]]
  // A missing `CreateAt` becomes the text "undefined", too short for the slice, hence the empty
  // label.
  expect(byTime(nightRows, false, []).xAxis).toEqual(['23:00', '0:30', ''])
})

// 93,784 = 86,400 + 2 × 3600 + 3 × 60 + 4. Units with a count of 0 are left out.
test.each([
  [0, '0秒'],
  [61, '1分钟 1秒'],
  [3600, '1小时'],
  [93_784, '1天 2小时 3分钟 4秒'],
  [NaN, '0秒'],
])('a duration of %d seconds is shown as "%s"', (seconds, text) => expect(formatDuration(seconds)).toBe(text))

// An event's ratio is a fraction, so 0.25 becomes 25%, unlike the daily reports, whose ratios are
// already per cent.
test.each<[Partial<PurifierEvent>, string]>([
  [
    { EventType: 1, RawWaterVolume: 8, PureWaterVolume: 6, WasteWaterVolume: 2, WastewaterRatio: 0.25 },
    '完成补水，原水补水量：8.00L；纯水量：6.00L，废水量：2.00L，废水比：25.00%',
  ],
  [
    { EventType: 16, PreservationTime: 0, PreservationPowerConsumption: 0.126 },
    '解除保温，保温时间：0秒，保温耗电：0.13度',
  ],
  [{ EventType: 3 }, '未知事件'],
])('the event log describes an event of type $EventType', (event, text) =>
  expect(textOf(event as PurifierEvent)).toBe(text),
)
