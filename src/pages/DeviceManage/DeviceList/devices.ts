// The queries of the device list. They load devices or buildings, and add the consumption to each row.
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
import { load } from '@/api/run-call'
import { presetPeriod } from '@/utils/periods'
import { toList, toRecord } from '@/utils/values'

/** The states that are counted above the list. A tap on one filters the list. */
export const states: { label: string; count: keyof DeviceTypeCounts; color: string; filter: StateFilter }[] =
  [
    { label: '维护', count: 'device_maintain_count', color: '#fa8e29', filter: { status: 6 } },
    { label: '报修', count: 'device_repair_count', color: 'var(--red)', filter: { repair_status: 1 } },
    { label: '预警', count: 'device_early_warning_count', color: 'var(--red)', filter: { alert_status: 1 } },
    { label: '在线', count: 'device_online_count', color: '#5d7cda', filter: { status: 0 } },
    { label: '离线', count: 'device_offline_count', color: '#1c9ccc', filter: { status: 3 } },
    { label: '消费中', count: 'device_consume_count', color: 'var(--green)', filter: { consume_status: 2 } },
  ]

/** Whether a changed device still matches the filter of a state. */
export const matchesState = (state: number, device: DeviceRow) =>
  Object.entries(states[state]?.filter ?? {}).every(
    ([name, value]) => device[name as keyof DeviceRow] === value,
  )

export function initialQuery(device_type: number, device_addr: string, preset: number) {
  const { start, end } = presetPeriod(preset)
  return {
    /** The filters that also apply to the counts above the list. */
    all: { device_type, building_id: '', floor_id: '', room_id: '' },
    device_addr,
    /** The index of the chosen state. -1: any state. */
    state: -1,
    /** 0: a list of devices. 1: a list of buildings with their consumption during a period. */
    view: 0,
    start: start.slice(0, 10),
    end: end.slice(0, 10),
  }
}
type Query = ReturnType<typeof initialQuery>

type WithConsumption<Row> = Row & { consume_data: Partial<BuildingConsumeFigures> }
export type Device = WithConsumption<DeviceRow>
export type Building = WithConsumption<BuildingStatRow>

/**
 * Adds the consumption to each row. The server returns it in the order of the rows. If it can't be loaded, a toast says
 * why, and all figures are 0.
 */
async function withFigures<Row>(
  rows: Row[],
  loadFigures: () => Promise<unknown>,
): Promise<WithConsumption<Row>[]> {
  const { value } = rows.length ? await load(loadFigures) : {}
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
  const loadFigures = () => GetBuildingListStatisticsConsume({ ...period, building_id })
  return { ...reply, rows: await withFigures(rows, loadFigures) }
}

export const loadDevices = async ({ page_index, page_size, ...query }: Query & Paging) => {
  const paging = { page_index, page_size }
  const page = await (query.view ? listBuildings(query, paging) : listDevices(query, paging))
  return { ...page, rows: page.rows as (Device | Building)[] }
}

/** Returns the number of devices, in total and in each state. */
export async function loadCounts(all: Query['all']): Promise<Partial<DeviceTypeCounts>> {
  return toList<DeviceTypeCounts>(await GetDeviceOverviewStatistics(all))[0] ?? {}
}
