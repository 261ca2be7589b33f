// Converts the data of water purifiers to the texts, tables and charts that pages show.
import type { PurifierDayReport, PurifierElectricity, PurifierEvent, PurifierLiveData } from '@/api/purifier'
import type { Figure } from '@/components/figures'
import type { InfoRow } from '@/components/record'
import { yuan } from '@/utils/money'
import { dayOf } from '@/utils/times'
import { fixed, sumOf } from '@/utils/values'

// ---- Current sensor values

interface Reading {
  label: string
  value: string
  /** A small text below the value. */
  note?: string
}

/** The sensor values in groups: the raw water, the purified water, the tank, and the electricity. */
export function purifierReadings(live: Partial<PurifierLiveData>): Reading[][] {
  const read = (name: keyof PurifierLiveData, unit = '', scale?: number) => {
    const value = live[name]
    if (typeof value !== 'number') return '-'
    return (scale ? (value * scale).toFixed(2) : value) + unit
  }
  return [
    [
      { label: '原水温度', value: read('WaterTemperature2', '℃', 0.01) },
      { label: '原水压力', value: read('WaterPress1', 'kpa') },
      { label: '原水TDS值', value: read('WaterTds1') },
    ],
    [
      { label: '纯水压力', value: read('WaterPress2', 'kpa') },
      { label: '纯水TDS值', value: read('WaterTds2') },
    ],
    [
      { label: '水箱水温', value: read('WaterTemperature1', '℃', 0.01) },
      { label: '水箱水位', value: `${live.WaterPercentage ?? 0}%`, note: read('SurplusWater', 'L', 1) },
    ],
    [
      { label: '供电电压', value: '交流 ' + read('ElectricityVoltage', 'V', 0.001) },
      { label: '当前功率', value: read('ElectricityPower1', 'W', 0.001) },
      { label: '主板供电电压', value: '直流 ' + read('PowerVoltage', 'V', 0.1) },
      { label: '当前电流', value: read('ElectricityCurrent1', 'A', 0.001) },
    ],
  ]
}

// ---- Daily reports

export const electricityOf = (row: Omit<PurifierElectricity, 'CreateAt'>) =>
  (row.TotalHeatingPowerConsumption || 0) + (row.TotalInsulationPowerConsumption || 0)

export function purifierTotals(days: PurifierDayReport[]): Figure[] {
  const total = (figure: (day: PurifierDayReport) => number) => sumOf(days, figure)
  const rawWater = total(day => day.TotalRawwaterReplenishment)
  const wasteRatio = rawWater && total(day => day.WastewaterRatio) / days.length
  return [
    { label: '补水量', value: fixed(rawWater), unit: 'L' },
    { label: '消费水量', value: fixed(total(day => day.ConsumeWater)), unit: 'L' },
    {
      label: '废水量',
      value: fixed(total(day => day.TotalWastewaterVolume)),
      unit: `L(${fixed(wasteRatio)}%)`,
    },
    { label: '耗电量', value: fixed(total(electricityOf)), unit: '度' },
    { label: '消费金额', value: yuan(total(day => day.ConsumeMoney)), unit: '元' },
    { label: '订单笔数', value: total(day => day.ConsumeCount), unit: '笔' },
  ]
}

/** The rows on the card of a day. */
export const dayRows = (day: PurifierDayReport): InfoRow[] =>
  [
    [
      '补水量：',
      `${fixed(day.TotalRawwaterReplenishment)}L(补水次数:${day.TotalRawwaterReplenishmentCount ?? 0}次)`,
    ],
    ['纯水TDS平均值：', fixed(day.AverageTdsPurewater)],
    ['消费水量：', `${fixed(day.ConsumeWater)}L(订单量:${day.ConsumeCount ?? 0})`],
    ['废水量：', `${fixed(day.TotalWastewaterVolume)}L(废水比:${fixed(day.WastewaterRatio)}%)`],
    [
      '耗电量：',
      `${fixed(electricityOf(day))}度(加热耗电:${fixed(day.TotalHeatingPowerConsumption)}度，` +
        `保温耗电:${fixed(day.TotalInsulationPowerConsumption)}度)`,
    ],
  ].map(([label, value]) => ({ label, value, wide: true }))

type Column = { name: string; cell: (day: PurifierDayReport) => unknown }

const date: Column = { name: '日期', cell: day => dayOf(day.CreateAt) || '-' }

/** The columns of the table on the device's page. */
export const columns: Column[] = [
  date,
  { name: '消费额\n(元)', cell: day => day.ConsumeMoney },
  { name: '订单笔数\n(笔)', cell: day => day.ConsumeCount },
  { name: '耗电量\n(度)', cell: day => fixed(electricityOf(day)) },
  { name: '原水补充\n(L)', cell: day => day.TotalRawwaterReplenishment },
  { name: '消费水量\n(L)', cell: day => day.ConsumeWater },
]

/** The columns of the full-screen table, which has room for more. */
export const allColumns: Column[] = [
  date,
  { name: '消费额(元)', cell: day => day.ConsumeMoney },
  { name: '订单数(笔)', cell: day => day.ConsumeCount },
  { name: '耗电量(度)', cell: day => fixed(electricityOf(day)) },
  { name: '原水补充(L)', cell: day => day.TotalRawwaterReplenishment },
  { name: '消费水量(L)', cell: day => day.ConsumeWater },
  { name: '废水量(L)', cell: day => day.TotalWastewaterVolume },
  { name: '废水比', cell: day => `${day.WastewaterRatio ?? 0}%` },
  { name: '毛利(元)', cell: day => day.Profit },
]

// ---- By time of day

/** "9:05" */
export const timeOf = (date: unknown) => String(date).slice(11, 16).replace(/^0/, '')

/**
 * Combines the rows with the same time of day into one point of a chart, with the sum of each figure. If the period is
 * longer than a day, the points are sorted from midnight on. Otherwise they keep their order, so that a night isn't cut
 * in two.
 */
export function byTime<Row extends { CreateAt: string }>(
  rows: Row[],
  isLong: boolean,
  figures: ((row: Row) => number)[],
) {
  const points = new Map<string, { xAxis: string; sums: number[] }>()
  for (const row of rows) {
    const time = String(row.CreateAt).slice(11)
    const point = points.get(time) ?? { xAxis: timeOf(row.CreateAt), sums: figures.map(() => 0) }
    figures.forEach((figure, index) => (point.sums[index] += figure(row) || 0))
    points.set(time, point)
  }
  const times = [...points.keys()]
  const sorted = (isLong ? times.sort() : times).map(time => points.get(time)!)
  return {
    xAxis: sorted.map(({ xAxis }) => xAxis),
    sums: figures.map((_, index) => sorted.map(({ sums }) => sums[index])),
  }
}

// ---- Events

const spans = Object.entries({
  年: 365 * 86_400,
  个月: (365 / 12) * 86_400,
  天: 86_400,
  小时: 3600,
  分钟: 60,
  秒: 1,
})

/** "1天 2小时 3分钟 4秒" */
export function formatDuration(seconds = 0) {
  let remainingSeconds = Math.max(0, Math.floor(seconds) || 0)
  const parts = spans.flatMap(([unit, length]) => {
    const count = Math.floor(remainingSeconds / length)
    remainingSeconds -= count * length
    return count ? count + unit : []
  })
  return parts.join(' ') || '0秒'
}

const events: Record<number, ((event: PurifierEvent) => string) | undefined> = {
  0: () => '触发补水事件，系统检测水箱水位达到低水位，开始自动补水；',
  1: event =>
    `完成补水，原水补水量：${fixed(event.RawWaterVolume)}L；纯水量：${fixed(event.PureWaterVolume)}L，` +
    `废水量：${fixed(event.WasteWaterVolume)}L，废水比：${fixed(100 * (event.WastewaterRatio ?? 0))}%`,
  2: () => '触发加热事件',
  4: event => `完成加热，加热耗电：${fixed(event.HeatingPowerConsumption)}度`,
  8: () => '触发保温事件',
  16: event =>
    `解除保温，保温时间：${formatDuration(event.PreservationTime)}，` +
    `保温耗电：${fixed(event.PreservationPowerConsumption)}度`,
}

export const textOf = (event: PurifierEvent) => events[event.EventType]?.(event) ?? '未知事件'
