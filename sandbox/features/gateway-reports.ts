// The heartbeats of gateways and devices: about one per minute, with gaps.
import dayjs from 'dayjs'
import type {
  GetDeviceHeartbeatReport,
  GetGatewayHeartbeatReport,
  GetGatewayLoadReport,
} from '../../src/api/platform'
import { answer } from '../answer'
import { dateTime, integer } from '../fields'
import { refuse } from '../protocol'
import { noise } from '../seed'
import { deviceOf } from './devices'

const MINUTE = 60_000
const period = { start_time: dateTime, end_time: dateTime }
const gatewayQuery = { ...period, gateway_id: integer, interval: integer }
type Period = { start_time: string; end_time: string }

/** A random condition that is true for a `share` of the time, and only changes every `length` minutes. */
const isTrueAt = (id: number, minute: number, length: number, share: number) =>
  noise(id + length, Math.floor(minute / length)) < share

/**
 * Silence has two sources. Whole blocks of nine minutes go missing with a share of 0.12, and
 * single minutes with a share of 0.04. Minute 100 lies in block 11, so it shares its first answer
 * with minutes 99 to 107.
 */
const isSilent = (id: number, minute: number) =>
  isTrueAt(id, minute, 9, 0.12) || isTrueAt(id, minute, 1, 0.04)

/** Returns a row for each heartbeat in a period, up to the current time. */
function report<Row>(
  id: number,
  { start_time, end_time }: Period,
  row: (time: string, minute: number) => Row,
) {
  const [starttime, endtime] = [start_time, end_time].map(time => dayjs(time).valueOf())
  if (starttime > endtime) refuse('error_args', 'the end comes before the start')
  const data: Row[] = []
  // Minutes are counted from the Unix epoch, so a given minute has the same values whatever period
  // is requested. Rounding up keeps the first heartbeat from preceding the start. The loop has no
  // condition because the return inside ends it.
  for (let minute = Math.ceil(starttime / MINUTE); ; minute++) {
    const time = minute * MINUTE + Math.floor(noise(id, minute) * 20_000)
    // The end is inclusive. A period that lies in the future gives no rows, but the bounds are
    // still returned as requested.
    if (time > Math.min(endtime, Date.now())) return { data, starttime, endtime }
    if (!isSilent(id, minute)) data.push(row(dayjs(time).format('YYYY-MM-DD HH:mm:ss'), minute))
  }
}

/**
 * Maps a share from 0 to 1 onto a range and rounds it: between(4, 19, 0.5) is 11.5, so 12.
 */
const between = (min: number, max: number, share: number) => Math.round(min + (max - min) * share)

answer<typeof GetGatewayHeartbeatReport>()(
  'getGatewayHeartbeatReport',
  gatewayQuery,
  ({ fields: { gateway_id: id, ...query } }) =>
    report(id, query, (time, minute) => {
      // Holds for blocks of 25 minutes. The voltage then drops from 4.10–4.18 to 3.65–3.75, and
      // charging is false.
      const powerfail = isTrueAt(id, minute, 25, 0.1)
      const usesSecondSim = isTrueAt(id, minute, 40, 0.2)
      return {
        time,
        lastheartbeattime: time,
        signalnum: between(usesSecondSim ? 9 : 18, usesSecondSim ? 15 : 29, noise(id + 1, minute)),
        sinr: between(4, 19, noise(id + 2, minute)),
        voltage: between(powerfail ? 365 : 410, powerfail ? 375 : 418, noise(id + 3, minute)) / 100,
        sim_index: usesSecondSim ? 1 : 0,
        charging: !powerfail,
        powerfail,
        gms: usesSecondSim ? 2 : 4,
        // After a long gap, the gateway has just been restarted.
        restartflag: isTrueAt(id, minute - 1, 9, 0.12),
      }
    }),
)

// Shifting the id gives the load rows other gaps and seconds than the heartbeats of the same
// gateway.
answer<typeof GetGatewayLoadReport>()(
  'getGatewayLoadReport',
  gatewayQuery,
  ({ fields: { gateway_id: id, ...query } }) => report(id + 4, query, time => ({ time })),
)

answer<typeof GetDeviceHeartbeatReport>()(
  'getDeviceHeartBeat',
  { ...period, device_id: integer },
  ({ fields, project }) => {
    const { device_id: id, ...query } = fields
    // Cubing the noise keeps most repeat rates low: 0.5 becomes 0.125, which gives 4 rather than
    // 15.
    const { data, ...bounds } = report(id, query, (lastheartbeattime, minute) => ({
      lastheartbeattime,
      signal_number: between(12, 31, noise(id + 1, minute)),
      sinr: between(3, 21, noise(id + 2, minute)),
      repeat_rate: between(0, 30, noise(id + 3, minute) ** 3),
    }))
    const isOnline = deviceOf(project, id).status !== 3 && data.length
    return { data: isOnline ? [{ device_id: id, data }] : [], ...bounds }
  },
)
