// The tabs of the device list, and its queries.
import type { Paging } from '@/api/call'
import { GetDeviceList, GetDeviceStatistics, type DeviceRow, type StateFilter } from '@/api/device'
import { deviceTags } from '@/utils/device-looks'
import { deviceKinds } from '@/utils/devices'
import type { Option } from '@/utils/options'

/** The tabs above the list. Their names match the tags that devices show: `matchesState` compares them. */
export const states: Option<StateFilter>[] = [
  { name: '全部', value: {} },
  { name: '运行', value: { consume_status: 2 } },
  { name: '空闲', value: { consume_status: 1 } },
  { name: '离线', value: { status: 3 } },
  { name: '维护', value: { status: 6 } },
  { name: '报修', value: { repair_status: 1 } },
  { name: '预警', value: { alert_status: 1 } },
]

/**
 * Whether a changed device still belongs in a tab. The offline tab keeps all of its devices, because the operator may
 * still look for them there.
 */
export function matchesState(state: number, device: DeviceRow) {
  const { name } = states[state]
  return ['全部', '离线'].includes(name) || deviceTags(device, false).some(({ text }) => text === name)
}

export const initialQuery = () => ({
  /** The filters that also apply to the counts above the list. `kind` is the index of the chosen device kind. */
  all: { building_id: '', floor_id: '', room_id: '', kind: 0 },
  /** The index of the chosen tab. */
  state: 0,
  device_addr: '',
})
type Query = ReturnType<typeof initialQuery>

const filtersOf = ({ kind, ...place }: Query['all']) => ({ ...place, ...deviceKinds[kind].value })

export const loadCounts = (all: Query['all']) => GetDeviceStatistics(filtersOf(all))

export const loadDevices = ({ all, state, ...fields }: Query & Paging) =>
  GetDeviceList({ ...fields, ...filtersOf(all), ...states[state].value })
