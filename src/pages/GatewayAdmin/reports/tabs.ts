// The tabs of a report page. Each one loads a report and draws its charts.
import dayjs from 'dayjs'
import {
  GetDeviceHeartbeatReport,
  GetGatewayHeartbeatReport,
  GetGatewayLoadReport,
  type DeviceHeartbeat,
  type Report,
} from '@/api/platform'
import { isDigits } from '@/utils/checks'
import { toList } from '@/utils/values'
import type { ReportChart } from './charts'

interface ReportQuery {
  start_time: string
  end_time: string
  /** In minutes. */
  interval: number
}

type LoadReport<Row> = (id: string, query: ReportQuery) => Promise<Report<Row>>

export const gatewayReport = (gateway_id: string, query: ReportQuery) =>
  GetGatewayHeartbeatReport({ gateway_id, ...query })
export const gatewayLoadReport = (gateway_id: string, query: ReportQuery) =>
  GetGatewayLoadReport({ gateway_id, ...query })
export async function deviceReport(device_id: string, { start_time, end_time }: ReportQuery) {
  const reply = await GetDeviceHeartbeatReport({ device_id, start_time, end_time })
  return { ...reply, data: toList<{ data: DeviceHeartbeat[] }>(reply.data)[0]?.data }
}

/** A tab about the gateway or device with this number. `emptyText` is the text if there is no data. */
export const reportTab = <Row>(
  name: string,
  id: string,
  loadReport: LoadReport<Row>,
  charts: ReportChart<Row>[],
  emptyText = '该时间段暂无设备数据',
) => ({
  name,
  /** The number is missing or invalid, so there is nothing to load. */
  disabled: !isDigits(id) || !Number(id),
  async load(query: ReportQuery) {
    const reply = await loadReport(id, query)
    const report = {
      data: toList<Row>(reply.data),
      // The server may return 0 or nothing for the period. Counted from 1970 (0), there would be so many intervals that
      // the phone hangs. So use the requested period then.
      starttime: dayjs(reply.starttime || query.start_time).valueOf(),
      endtime: dayjs(reply.endtime || query.end_time).valueOf(),
    }
    return charts.map(({ title, draw }) => ({
      title: id + title,
      chartData: report.data.length ? draw(report, query.interval) : undefined,
      emptyText,
    }))
  },
})

export type ReportTab = ReturnType<typeof reportTab>
