// A chart of a gateway's heartbeats, which the operator can zoom with two fingers.
import type { EChartsOption } from 'echarts'
import type { GatewayHeartbeat } from '@/api/platform'
import { toText } from '@/components/record'
import { gatewayNetworks } from '@/utils/gateways'
import { dateText } from '@/utils/times'

const colors = ['#5470C6', '#91CC75', '#EE6666']

/** The text for the heartbeat that the operator touches. */
const tooltipLines = (row: GatewayHeartbeat) => [
  `时间: ${toText(dateText(row.time, true))}`,
  `SIM卡: ${row.sim_index === 0 ? 'SIM卡1' : 'SIM卡2'}`,
  `信号值: ${toText(row.signalnum)}`,
  `信噪比: ${toText(row.sinr)}`,
  `网络制式: ${gatewayNetworks[row.gms] ?? '未知'}`,
  `充电状态: ${row.charging ? '充电中' : '未充电'}`,
  `主电源供电: ${row.powerfail ? '掉电' : '供电中'}`,
  `电压: ${toText(row.voltage)}`,
]

/** Whether to draw a dot for each heartbeat. Too many dots would hide the lines and slow down the phone. */
const hasDots = (rows: unknown[]) => rows.length <= 120

/** A point on the signal line. Restarts get a large green dot. */
function signalPoint({ signalnum, restartflag }: GatewayHeartbeat, _: number, rows: unknown[]) {
  if (!signalnum) return signalnum
  return restartflag
    ? { value: signalnum, symbolSize: 15, itemStyle: { color: 'green' } }
    : {
        value: signalnum,
        symbolSize: 4,
        itemStyle: { color: 'blue' },
        symbol: hasDots(rows) ? 'circle' : 'none',
      }
}

export function statusChart(rows: GatewayHeartbeat[]): EChartsOption {
  const axis = (name: string, color: string, align: 'left' | 'right') => ({
    name,
    nameTextStyle: { align, color: '#333' },
    alignTicks: true,
    axisLine: { show: true, lineStyle: { color } },
  })
  const line = {
    type: 'line',
    symbol: 'circle',
    symbolSize: 3,
    showAllSymbol: true,
    showSymbol: hasDots(rows),
  } as const
  return {
    color: colors,
    animationDuration: 300,
    legend: { top: 0 },
    grid: { top: 48, right: 15, bottom: 15, left: 15, outerBoundsMode: 'same' },
    dataZoom: { type: 'inside' },
    tooltip: {
      trigger: 'axis',
      confine: true,
      // Not HTML, because the text contains data from the gateway.
      renderMode: 'richText',
      axisPointer: { type: 'cross', label: { backgroundColor: '#01ABB6' } },
      formatter: points => tooltipLines(rows[[points].flat()[0].dataIndex]).join('\n'),
    },
    xAxis: {
      type: 'category',
      boundaryGap: false,
      data: rows.map(({ time }) => dateText(time, true)),
      axisLabel: { formatter: (time: string) => time.slice(11) },
    },
    yAxis: [
      axis('信号/信噪比', colors[0], 'left'),
      { ...axis('电压', colors[2], 'right'), axisLabel: { formatter: '{value} V' } },
    ],
    series: [
      { ...line, name: '信号', data: rows.map(signalPoint), showSymbol: true },
      { ...line, name: '信噪比', data: rows.map(({ sinr }) => sinr) },
      { ...line, name: '电压', data: rows.map(({ voltage }) => voltage), yAxisIndex: 1 },
    ],
  }
}
