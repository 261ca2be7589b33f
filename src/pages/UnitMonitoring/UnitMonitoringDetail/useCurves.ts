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
  getSettings: () => SensorSetting[] | undefined,
) {
  const begin = trackLatest()
  type LoadedCurve = CurveCard & { periodText: string }
  const state = shallowReactive({
    current: [] as LoadedCurve[],
    /** Curves of the previous load that haven't been reloaded yet, or couldn't be. */
    previous: [] as LoadedCurve[],
    loading: false,
    failure: '',
    get outdated() {
      return !!this.failure && this.previous.length > 0
    },
    reload,
  })

  async function reload() {
    const isNewest = begin()
    const settings = getSettings()
    if (!settings) return
    Object.assign(state, {
      previous: [...state.current, ...state.previous].filter(({ id }) =>
        settings.some(each => each.id === id),
      ),
      current: [],
      loading: true,
      failure: '',
    })
    const { start: start_time, end: end_time } = period
    const periodText = start_time + end_time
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
      state.previous = state.previous.filter(({ id }) => id !== setting.id)
      if (curve) state.current = [...state.current, { ...curve, periodText }]
    }
    // Drop the curves of another period. They would look like the result for this one.
    const previous = failure ? state.previous.filter(curve => curve.periodText === periodText) : []
    Object.assign(state, { previous, failure, loading: false })
  }

  watch([getSettings, () => period.start, () => period.end], reload, { immediate: true })
  // Stops a running load when the page is closed: it is no longer the newest one then.
  onScopeDispose(begin)
  return state
}
