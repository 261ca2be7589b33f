// The heartbeats of gateways and devices: about one per minute, with gaps.
import dayjs from 'dayjs'
import type {
  GetDeviceHeartbeatReport,
  GetGatewayHeartbeatReport,
  GetGatewayLoadReport,
} from '../../src/api/platform'
import { answer } from '../answer'
import { moment, whole } from '../fields'
import { refuse } from '../protocol'
import { noise } from '../seed'
import { deviceOf } from './devices'

const MINUTE = 60_000
const period = { start_time: moment, end_time: moment }
const ofGateway = { ...period, gateway_id: whole, interval: whole }
type Period = { start_time: string; end_time: string }

/** A random condition that is true for a `share` of the time, and only changes every `length` minutes. */
const holds = (id: number, minute: number, length: number, share: number) =>
  noise(id + length, Math.floor(minute / length)) < share

const isSilent = (id: number, minute: number) => holds(id, minute, 9, 0.12) || holds(id, minute, 1, 0.04)

/** Returns a row for each heartbeat in a period, up to the current time. */
function report<Row>(
  id: number,
  { start_time, end_time }: Period,
  row: (time: string, minute: number) => Row,
) {
  const [starttime, endtime] = [start_time, end_time].map(time => dayjs(time).valueOf())
  if (starttime > endtime) refuse('error_args', 'the end comes before the start')
  const data: Row[] = []
  for (let minute = Math.ceil(starttime / MINUTE); ; minute++) {
    const time = minute * MINUTE + Math.floor(noise(id, minute) * 20_000)
    if (time > Math.min(endtime, Date.now())) return { data, starttime, endtime }
    if (!isSilent(id, minute)) data.push(row(dayjs(time).format('YYYY-MM-DD HH:mm:ss'), minute))
  }
}

const between = (least: number, most: number, share: number) => Math.round(least + (most - least) * share)

answer<typeof GetGatewayHeartbeatReport>()(
  'getGatewayHeartbeatReport',
  ofGateway,
  ({ fields: { gateway_id: id, ...asked } }) =>
    report(id, asked, (time, minute) => {
      const powerfail = holds(id, minute, 25, 0.1)
      const second = holds(id, minute, 40, 0.2)
      return {
        time,
        lastheartbeattime: time,
        signalnum: between(second ? 9 : 18, second ? 15 : 29, noise(id + 1, minute)),
        sinr: between(4, 19, noise(id + 2, minute)),
        voltage: between(powerfail ? 365 : 410, powerfail ? 375 : 418, noise(id + 3, minute)) / 100,
        sim_index: second ? 1 : 0,
        charging: !powerfail,
        powerfail,
        gms: second ? 2 : 4,
        // After a long gap, the gateway has just been restarted.
        restartflag: holds(id, minute - 1, 9, 0.12),
      }
    }),
)

answer<typeof GetGatewayLoadReport>()(
  'getGatewayLoadReport',
  ofGateway,
  ({ fields: { gateway_id: id, ...asked } }) => report(id + 4, asked, time => ({ time })),
)

answer<typeof GetDeviceHeartbeatReport>()(
  'getDeviceHeartBeat',
  { ...period, device_id: whole },
  ({ fields, project }) => {
    const { device_id: id, ...asked } = fields
    const { data, ...bounds } = report(id, asked, (lastheartbeattime, minute) => ({
      lastheartbeattime,
      signal_number: between(12, 31, noise(id + 1, minute)),
      sinr: between(3, 21, noise(id + 2, minute)),
      repeat_rate: between(0, 30, noise(id + 3, minute) ** 3),
    }))
    const isHeard = deviceOf(project, id).status !== 3 && data.length
    return { data: isHeard ? [{ device_id: id, data }] : [], ...bounds }
  },
)
