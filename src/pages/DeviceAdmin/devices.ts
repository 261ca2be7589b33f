// What the list of devices asks for.
import type { Paging } from '@/api/call'
import { GetDeviceList, GetDeviceStatistics, type DeviceRow, type StateFilter } from '@/api/device'
import { deviceTags } from '@/utils/device-looks'
import { deviceKinds } from '@/utils/devices'
import type { Option } from '@/utils/options'

/** The tabs above the list, called after the states that devices show. */
export const states: Option<StateFilter>[] = [
  { name: '全部', value: {} },
  { name: '运行', value: { consume_status: 2 } },
  { name: '空闲', value: { consume_status: 1 } },
  { name: '离线', value: { status: 3 } },
  { name: '维护', value: { status: 6 } },
  { name: '报修', value: { repair_status: 1 } },
  { name: '预警', value: { alert_status: 1 } },
]

/** Whether a changed device still belongs into a tab. One that was offline is still looked for there. */
export function staysIn(state: number, device: DeviceRow) {
  const { name } = states[state]
  return ['全部', '离线'].includes(name) || deviceTags(device, false).some(({ text }) => text === name)
}

export const startQuery = () => ({
  /** What is counted, whatever its state. `kind` is the position of the chosen chip. */
  all: { building_id: '', floor_id: '', room_id: '', kind: 0 },
  /** The position of the chosen tab. */
  state: 0,
  device_addr: '',
})
type Query = ReturnType<typeof startQuery>

const devicesOf = ({ kind, ...place }: Query['all']) => ({ ...place, ...deviceKinds[kind].value })

export const count = (all: Query['all']) => GetDeviceStatistics(devicesOf(all))

export const ask = ({ all, state, ...fields }: Query & Paging) =>
  GetDeviceList({ ...fields, ...devicesOf(all), ...states[state].value })
