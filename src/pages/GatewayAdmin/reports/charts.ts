// The charts of the reports. They show how many heartbeats of a gateway or a device arrived, and the signal quality.
import dayjs from 'dayjs'
import type { EChartsOption } from 'echarts'
import type { DeviceHeartbeat, GatewayHeartbeat, Report } from '@/api/platform'
import { lineOption } from '@/components/charts/chart-options'
import { dateText } from '@/utils/times'
import { statusChart } from './status-chart'

export interface ReportChart<Row> {
  /** Shown after the number of the gateway or device. */
  title: string
  draw(report: Report<Row>, minutes: number): EChartsOption
}

/**
 * Counts how many of the times are in each interval of a period. If the last interval is incomplete, it is left out.
 */
export function countPerInterval(times: string[], start: number, end: number, minutes: number) {
  const width = minutes * 60_000
  // 0 if the server returns no valid period.
  const intervalCount = Math.max(0, Math.floor((end - start) / width)) || 0
  const counts = Array<number>(intervalCount).fill(0)
  for (const time of times) {
    const index = Math.floor((dayjs(time || null).valueOf() - start) / width)
    if (index in counts) counts[index]++
  }
  return { counts, starts: counts.map((_, index) => dateText(start + index * width, true)) }
}

const countChart = <Row>(title: string, timeOf: (row: Row) => string, name = ''): ReportChart<Row> => ({
  title,
  draw({ data, starttime, endtime }, minutes) {
    const { counts, starts } = countPerInterval(data.map(timeOf), starttime, endtime, minutes)
    return lineOption({
      data: [{ name, data: counts }],
      xAxis: starts,
      xAxisFormat: 'GatewayXAxisFormat',
      yAxisName: [name],
    })
  },
})

/**
 * A chart with a point for each heartbeat. The signal and the noise use the left axis, the third figure uses the right
 * one, which is labelled with `name` and `unit`.
 */
const signalChart = <Row extends { lastheartbeattime: string }>(
  title: string,
  name: string,
  unit: string,
  figuresOf: (row: Row) => [signal: number, noise: number, third: number],
): ReportChart<Row> => ({
  title,
  draw: ({ data }) =>
    lineOption({
      data: ['信号', '信噪比', name].map((name, index) => ({
        name,
        data: data.map(row => figuresOf(row)[index]),
        index: index < 2 ? 0 : 1,
      })),
      xAxis: data.map(({ lastheartbeattime }) => dateText(lastheartbeattime, true)),
      xAxisFormat: 'GatewayXAxisFormat',
      yAxisName: ['信号/信噪比', name],
      yAxisNameUnit: ['', unit],
      legendPosition: 'top',
    }),
})

export const deviceHeartbeats = countChart<DeviceHeartbeat>(
  '设备心跳图',
  row => row.lastheartbeattime,
  '次数',
)
export const deviceStatus = signalChart<DeviceHeartbeat>('设备状态图', '丢包率', '%', row => [
  row.signal_number,
  row.sinr,
  row.repeat_rate,
])
export const gatewayHeartbeats = countChart<GatewayHeartbeat>('网关心跳图', row => row.time, '次数')
export const gatewayStatus = signalChart<GatewayHeartbeat>('网关状态图', '电压', 'V', row => [
  row.signalnum,
  row.sinr,
  row.voltage,
])
/** Like `gatewayStatus`, but with marks for restarts. A touch shows all data of a heartbeat. */
export const gatewayStatusWithRestarts: ReportChart<GatewayHeartbeat> = {
  title: '网关状态图',
  draw: ({ data }) => statusChart(data),
}
export const gatewayLoad = countChart<{ time: string }>('网关负载图', row => row.time)
