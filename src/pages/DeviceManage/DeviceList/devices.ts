// What the list of one type asks for: its devices or their buildings, each with what it was used for.
import { load } from '@/api/act'
import {
  GetBuildingListStatisticsConsume,
  GetBuildingStatistics,
  type BuildingConsumeFigures,
  type BuildingStatRow,
} from '@/api/building'
import type { Paging } from '@/api/call'
import {
  GetDeviceList,
  GetDeviceListStatisticsConsume,
  GetDeviceOverviewStatistics,
  type DeviceRow,
  type DeviceTypeCounts,
  type StateFilter,
} from '@/api/device'
import { presetPeriod } from '@/utils/periods'
import { toList, toRecord } from '@/utils/values'

/** The states that are counted above the list, and narrow it down. */
export const states: { label: string; count: keyof DeviceTypeCounts; color: string; filter: StateFilter }[] =
  [
    { label: '维护', count: 'device_maintain_count', color: '#fa8e29', filter: { status: 6 } },
    { label: '报修', count: 'device_repair_count', color: 'var(--red)', filter: { repair_status: 1 } },
    { label: '预警', count: 'device_early_warning_count', color: 'var(--red)', filter: { alert_status: 1 } },
    { label: '在线', count: 'device_online_count', color: '#5d7cda', filter: { status: 0 } },
    { label: '离线', count: 'device_offline_count', color: '#1c9ccc', filter: { status: 3 } },
    { label: '消费中', count: 'device_consume_count', color: 'var(--green)', filter: { consume_status: 2 } },
  ]

/** Whether a changed device still belongs to those of a state. */
export const staysIn = (state: number, device: DeviceRow) =>
  Object.entries(states[state]?.filter ?? {}).every(
    ([name, value]) => device[name as keyof DeviceRow] === value,
  )

export function startQuery(device_type: number, device_addr: string, preset: number) {
  const { start, end } = presetPeriod(preset)
  return {
    /** What is counted, whatever its state. */
    all: { device_type, building_id: '', floor_id: '', room_id: '' },
    device_addr,
    /** The position of the chosen state; -1: any. */
    state: -1,
    /** 0: the devices. 1: their buildings, with what was used there in a period. */
    view: 0,
    start: start.slice(0, 10),
    end: end.slice(0, 10),
  }
}
type Query = ReturnType<typeof startQuery>

type Consumed<Row> = Row & { consume_data: Partial<BuildingConsumeFigures> }
export type Device = Consumed<DeviceRow>
export type Building = Consumed<BuildingStatRow>

/** Figures come in the order of the rows. Without an answer they are all 0, and the operator hears why. */
async function withFigures<Row>(rows: Row[], ask: () => Promise<unknown>): Promise<Consumed<Row>[]> {
  const { value } = rows.length ? await load(ask) : {}
  const figures = Array.isArray(value) ? value : []
  return rows.map((row, at) => ({ ...row, consume_data: toRecord(figures[at]) }))
}

async function listDevices({ all, device_addr, state }: Query, paging: Paging) {
  const reply = await GetDeviceList({ ...all, device_addr, ...states[state]?.filter, ...paging })
  const rows = toList<DeviceRow>(reply)
  const device_id = rows.map(row => row.device_id).join()
  return { ...reply, rows: await withFigures(rows, () => GetDeviceListStatisticsConsume({ device_id })) }
}

async function listBuildings({ all, start, end }: Query, paging: Paging) {
  const period = { start, end }
  const reply = await GetBuildingStatistics({ ...all, ...period, ...paging })
  const rows = toList<BuildingStatRow>(reply)
  const building_id = rows.map(({ id }) => id).join()
  const ask = () => GetBuildingListStatisticsConsume({ ...period, building_id })
  return { ...reply, rows: await withFigures(rows, ask) }
}

export const ask = async ({ page_index, page_size, ...query }: Query & Paging) => {
  const paging = { page_index, page_size }
  const page = await (query.view ? listBuildings(query, paging) : listDevices(query, paging))
  return { ...page, rows: page.rows as (Device | Building)[] }
}

/** How many of them there are, in all and in each state. */
export async function count(all: Query['all']): Promise<Partial<DeviceTypeCounts>> {
  return toList<DeviceTypeCounts>(await GetDeviceOverviewStatistics(all))[0] ?? {}
}
