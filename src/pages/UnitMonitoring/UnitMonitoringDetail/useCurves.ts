import { onScopeDispose, shallowReactive, watch } from 'vue'
import { load } from '@/api/run-call'
import { GetPandectChartInfoByInterface, type SensorSetting } from '@/api/unit'
import { trackLatest } from '@/utils/timing'
import { curveCard, sensorType, smoothing, type CurveCard } from './curves'

/**
 * Loads the curves of the selected sensors for a period. They are loaded one after the other, and each is shown as soon
 * as it is there.
 */
export function useCurves(
  device_id: string,
  period: { start: string; end: string },
  chosen: () => SensorSetting[] | undefined,
) {
  const begin = trackLatest()
  type Shown = CurveCard & { span: string }
  const state = shallowReactive({
    fresh: [] as Shown[],
    /** Curves of the previous load that haven't been reloaded yet, or couldn't be. */
    former: [] as Shown[],
    loading: false,
    failure: '',
    get outdated() {
      return !!this.failure && this.former.length > 0
    },
    reload,
  })

  async function reload() {
    const isNewest = begin()
    const settings = chosen()
    if (!settings) return
    Object.assign(state, {
      former: [...state.fresh, ...state.former].filter(({ id }) => settings.some(each => each.id === id)),
      fresh: [],
      loading: true,
      failure: '',
    })
    const { start: start_time, end: end_time } = period
    const span = start_time + end_time
    const smooth = smoothing()
    let failure = ''
    for (const setting of settings) {
      const { interface_index } = setting
      const query = { device_id, start_time, end_time, interface_index, sensor_type: sensorType(setting) }
      const { ok, value, text, kind } = await load(() => GetPandectChartInfoByInterface(query), {
        silent: true,
      })
      if (!isNewest()) return
      if (!ok) {
        failure = text || '加载失败'
        // If the server rejects the request for one sensor, the others can still load. If there is no response, they
        // would only time out, too.
        if (kind !== 'refused') break
        continue
      }
      const curve = curveCard(value, setting, smooth)
      state.former = state.former.filter(({ id }) => id !== setting.id)
      if (curve) state.fresh = [...state.fresh, { ...curve, span }]
    }
    // Curves of another period would look like the result for this one.
    const former = failure ? state.former.filter(curve => curve.span === span) : []
    Object.assign(state, { former, failure, loading: false })
  }

  watch([chosen, () => period.start, () => period.end], reload, { immediate: true })
  // When the page is closed, don't load the remaining curves.
  onScopeDispose(begin)
  return state
}
