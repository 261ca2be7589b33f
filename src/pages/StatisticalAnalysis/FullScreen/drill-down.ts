// Goes from the bars of buildings to those of their floors, of the rooms there, and of the devices in them.
import { ref, shallowRef } from 'vue'
import { Failure } from '@/api/failure'
import { load } from '@/api/run-call'
import {
  GetFloorConsumeStatistics,
  GetRoomConsumeStatistics,
  GetRoomDeviceConsumeStatistics,
} from '@/api/statistics'
import type { FullScreenChart } from '@/components/charts/full-screen'
import { toast } from '@/platform/feedback'
import { checkPermission } from '@/store/permission'
import { EnumPermissionNames } from '@/utils/permissions'
import { throttle, trackLatest } from '@/utils/timing'
import { placeBars } from '../charts'

type Params = FullScreenChart['requestParams'] & object

/** These load the floors of a building, the rooms of a floor and the devices in a room. */
const levelLoaders = [
  async (params: Params, building_id: string) =>
    placeBars(await GetFloorConsumeStatistics({ ...params, building_id })),
  async (params: Params, floor_id: string) =>
    placeBars(await GetRoomConsumeStatistics({ ...params, floor_id }), { suffix: '号' }),
  async (params: Params, room_id: string) =>
    placeBars(await GetRoomDeviceConsumeStatistics({ ...params, room_id })),
]

export function useDrillDown({ title, chartData, requestParams }: FullScreenChart & { title: string }) {
  /** The bars of all open levels, so that going back needs no request. The last one is visible. */
  const levels = shallowRef([{ title, chartData }])
  const loading = ref(false)
  const begin = trackLatest()

  /** Opens the level below a bar. The current one stays visible until there is data. */
  async function openBar(index: number, name: string) {
    const openLevels = levels.value
    const depth = openLevels.length - 1
    const id = openLevels[depth].chartData.ids?.[index]
    if (!requestParams || !levelLoaders[depth] || !id) return
    const isNewest = begin()
    loading.value = true
    // Only send the id of the bar. `requestParams` may also contain the place that was chosen on the page.
    const params = { ...requestParams, building_id: undefined, floor_id: undefined, room_id: undefined }
    const outcome = await load(
      async () => {
        if (!(await checkPermission(EnumPermissionNames.数据分析))) throw new Failure('', 'cancelled')
        const bars = await levelLoaders[depth](params, id)
        if (!bars) throw new Failure('该时间段暂无数据', 'refused')
        return bars
      },
      { silent: true },
    )
    if (!isNewest()) return
    loading.value = false
    if (outcome.ok) levels.value = [...openLevels, { title: name, chartData: outcome.value }]
    else if (outcome.text) toast(outcome.text)
  }

  /** Goes up one level. If another level is still loading, it isn't opened any more. */
  function back() {
    begin()
    loading.value = false
    levels.value = levels.value.slice(0, -1)
  }

  // Throttled, so that the second tap of a double tap doesn't hit a bar of the new level.
  return { levels, loading, open: throttle(300, openBar), back }
}
