import { onScopeDispose, shallowReactive, watch } from 'vue'
import { load } from '@/api/act'
import { GetPandectChartInfoByInterface, type SensorSetting } from '@/api/unit'
import { newest } from '@/utils/timing'
import { curveCard, sensorType, smoothing, type CurveCard } from './curves'

/** The curves of the chosen sensors over a period. They come one after the other, and each is shown as it comes. */
export function useCurves(
  device_id: string,
  period: { start: string; end: string },
  chosen: () => SensorSetting[] | undefined,
) {
  const begin = newest()
  type Shown = CurveCard & { span: string }
  const state = shallowReactive({
    fresh: [] as Shown[],
    /** Those of the load before that are not yet answered anew, or could not be. */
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
      const asked = { device_id, start_time, end_time, interface_index, sensor_type: sensorType(setting) }
      const { ok, value, text, lost } = await load(() => GetPandectChartInfoByInterface(asked), {
        silent: true,
      })
      if (!isNewest()) return
      if (!ok) {
        failure = text || '加载失败'
        // What the server refuses for one sensor costs the others nothing.
        if (lost) break
        continue
      }
      const curve = curveCard(value, setting, smooth)
      state.former = state.former.filter(({ id }) => id !== setting.id)
      if (curve) state.fresh = [...state.fresh, { ...curve, span }]
    }
    // Those of another period would pass for an answer.
    const former = failure ? state.former.filter(curve => curve.span === span) : []
    Object.assign(state, { former, failure, loading: false })
  }

  watch([chosen, () => period.start, () => period.end], reload, { immediate: true })
  // Nobody waits for the rest.
  onScopeDispose(begin)
  return state
}
