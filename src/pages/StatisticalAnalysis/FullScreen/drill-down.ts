// From the bars of buildings down to their floors, the rooms there and the machines in them.
import { ref, shallowRef } from 'vue'
import { load } from '@/api/act'
import { Failure } from '@/api/failure'
import {
  GetFloorConsumeStatistics,
  GetRoomConsumeStatistics,
  GetRoomDeviceConsumeStatistics,
} from '@/api/statistics'
import type { FullScreenChart } from '@/components/charts/full-screen'
import { toast } from '@/platform/feedback'
import { permitted } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { newest, throttle } from '@/utils/timing'
import { placeBars } from '../charts'

type Asked = FullScreenChart['requestParams'] & object

/** What stands below a building, below a floor and below a room. */
const below = [
  async (asked: Asked, building_id: string) =>
    placeBars(await GetFloorConsumeStatistics({ ...asked, building_id })),
  async (asked: Asked, floor_id: string) =>
    placeBars(await GetRoomConsumeStatistics({ ...asked, floor_id }), { suffix: '号' }),
  async (asked: Asked, room_id: string) =>
    placeBars(await GetRoomDeviceConsumeStatistics({ ...asked, room_id })),
]

export function useDrillDown({ title, chartData, requestParams }: FullScreenChart & { title: string }) {
  /** The levels above stay: going back needs no network. */
  const levels = shallowRef([{ title, chartData }])
  const loading = ref(false)
  const begin = newest()

  /** Leads down from a bar. What is seen stays until there is something to show in its place. */
  async function openBar(index: number, name: string) {
    const above = levels.value
    const depth = above.length - 1
    const id = above[depth].chartData.ids?.[index]
    if (!requestParams || !below[depth] || !id) return
    const isNewest = begin()
    loading.value = true
    // The id alone says where: the buildings may have been asked for with a place that the page had chosen.
    const asked = { ...requestParams, building_id: undefined, floor_id: undefined, room_id: undefined }
    const outcome = await load(
      async () => {
        if (!(await permitted(EnumPermissionNames.数据分析))) throw new Failure('', 'cancelled')
        const bars = await below[depth](asked, id)
        if (!bars) throw new Failure('该时间段暂无数据', 'refused')
        return bars
      },
      { silent: true },
    )
    if (!isNewest()) return
    loading.value = false
    if (outcome.ok) levels.value = [...above, { title: name, chartData: outcome.value }]
    else if (outcome.text) toast(outcome.text)
  }

  /** Up one level. What was on its way is wanted no longer. */
  function back() {
    begin()
    loading.value = false
    levels.value = levels.value.slice(0, -1)
  }

  // The second tap of a double tap was not meant for what the first one opened.
  return { levels, loading, open: throttle(300, openBar), back }
}
