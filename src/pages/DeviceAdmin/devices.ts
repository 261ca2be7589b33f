// What the list of devices asks for.
import { ref } from 'vue'
import { load } from '@/api/act'
import type { Paging } from '@/api/call'
import { GetDeviceList, GetDeviceStatistics, type DeviceStatusCounts, type StateFilter } from '@/api/device'
import { countsIn } from '@/components/figures'
import { deviceKinds } from '@/utils/devices'
import type { Option } from '@/utils/options'
import { newest } from '@/utils/timing'
import { toRecord } from '@/utils/values'

/** The tabs above the list. */
export const states: Option<StateFilter>[] = [
  { name: '全部', value: {} },
  { name: '运行', value: { consume_status: 2 } },
  { name: '空闲', value: { consume_status: 1 } },
  { name: '离线', value: { status: 3 } },
  { name: '维护', value: { status: 6 } },
  { name: '报修', value: { repair_status: 1 } },
  { name: '预警', value: { alert_status: 1 } },
]

/** Whether a device still belongs into a tab after its maintenance has begun or ended. */
export const staysIn = (state: number) => !['运行', '空闲', '维护'].includes(states[state].name)

export const startQuery = () => ({
  building_id: '',
  floor_id: '',
  room_id: '',
  /** The positions of the chosen chip and tab. */
  kind: 0,
  state: 0,
  device_addr: '',
})
type Query = ReturnType<typeof startQuery>

/** The list, and the counts of all devices of its kind at its place: they don't follow its tab and its search. */
export function useDevices() {
  const counts = ref<Partial<DeviceStatusCounts>>()
  const failed = ref(false)
  let counted: Parameters<typeof GetDeviceStatistics>[0]
  let listed = ''
  const begin = newest()

  async function count() {
    const isNewest = begin()
    failed.value = false
    const { ok, value } = await load(() => GetDeviceStatistics(counted))
    if (!isNewest()) return
    if (ok) counts.value = toRecord(value)
    failed.value = !ok
  }

  function ask({ kind, state, ...fields }: Query & Paging) {
    const { building_id, floor_id, room_id, page_index } = fields
    const devices = { building_id, floor_id, room_id, ...deviceKinds[kind].value }
    if (page_index === 1) {
      const list = JSON.stringify([kind, state, fields])
      const isOther = JSON.stringify(counted) !== JSON.stringify(devices)
      if (isOther) counts.value = undefined
      counted = devices
      // The same list again: it is to be brought up to date.
      if (isOther || list === listed) count()
      listed = list
    }
    return GetDeviceList({ ...fields, ...devices, ...states[state].value })
  }

  return { ask, count, countOf: countsIn(counts, () => failed.value) }
}
