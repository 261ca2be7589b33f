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

interface Asked {
  start_time: string
  end_time: string
  /** In minutes. */
  interval: number
}

type Ask<Row> = (id: string, asked: Asked) => Promise<Report<Row>>

export const gatewayReport = (gateway_id: string, asked: Asked) =>
  GetGatewayHeartbeatReport({ gateway_id, ...asked })
export const gatewayLoadReport = (gateway_id: string, asked: Asked) =>
  GetGatewayLoadReport({ gateway_id, ...asked })
export async function deviceReport(device_id: string, { start_time, end_time }: Asked) {
  const reply = await GetDeviceHeartbeatReport({ device_id, start_time, end_time })
  return { ...reply, data: toList<{ data: DeviceHeartbeat[] }>(reply.data)[0]?.data }
}

/** A tab about the gateway or device with this number. `none` is the text if there is no data. */
export const reportTab = <Row>(
  name: string,
  id: string,
  ask: Ask<Row>,
  charts: ReportChart<Row>[],
  none = '该时间段暂无设备数据',
) => ({
  name,
  /** The number is missing or invalid, so there is nothing to load. */
  disabled: !isDigits(id) || !Number(id),
  async load(asked: Asked) {
    const reply = await ask(id, asked)
    const report = {
      data: toList<Row>(reply.data),
      // The server may return 0 or nothing for the period. Counted from 1970 (0), there would be so many intervals that
      // the phone hangs. So use the requested period then.
      starttime: dayjs(reply.starttime || asked.start_time).valueOf(),
      endtime: dayjs(reply.endtime || asked.end_time).valueOf(),
    }
    return charts.map(({ title, draw }) => ({
      title: id + title,
      chartData: report.data.length ? draw(report, asked.interval) : undefined,
      none,
    }))
  },
})

export type ReportTab = ReturnType<typeof reportTab>
