// The curves of a plant's sensors: what they measure, how they are smoothed, and how they are drawn.
import type { EChartsOption } from 'echarts'
import type { SensorCurve, SensorSetting } from '@/api/unit'
import { lineOption } from '@/components/charts/chart-options'
import { toText } from '@/components/record'
import { toRecord } from '@/utils/values'

const meters = ['物理电表', '物理水表', '软件电表', '软件水表']
const sensorTypes: Partial<Record<string, string>> = Object.fromEntries([
  ...[1, 3, 4, 6, 11].map(use => [use, '温度传感器']),
  ...[0, 2, 5, 10].map(use => [use, '水位传感器']),
  ...[7, 8, 9].map(use => [use, '压力传感器']),
])

/** What a sensor measures. For a meter, that is its `type`. For most others, it follows from `use_scope`. */
export const sensorType = ({ type, use_scope }: SensorSetting) =>
  meters.includes(type) ? type : (sensorTypes[use_scope] ?? type)

/** The units of the sensors. Those that are missing here measure temperatures. */
const unitTexts: Partial<Record<string, string>> = {
  压力传感器: 'MPa',
  未知: '',
  继电器: '',
  水位传感器: 'M',
  电流传感器: 'A',
  物理电表: 'kW.h',
  软件电表: 'kW.h',
  物理水表: '吨',
  软件水表: '吨',
}

/**
 * Returns a Kalman filter that smooths one curve after the other. Each curve starts with its own first sample, but with
 * the variance `P` at which the previous curve ended. If a sensor has no valid parameters, its curve isn't smoothed,
 * and the next curve starts with the same `P`.
 */
export function smoothing() {
  let variance = 1
  return (
    samples: SensorCurve['data']['data_list'],
    { error_value, response_speed }: Partial<SensorSetting>,
  ) => {
    const Q = 100 * parseFloat(String(error_value))
    const R = parseFloat(String(response_speed))
    let P = variance
    let x: number | undefined
    const smooth = samples.map(sample => {
      const z = parseFloat(String(sample))
      if (Number.isNaN(z)) return null
      x ??= z
      // Update twice per sample. With a single update, the curve would follow the samples too slowly.
      for (let update = 0; update < 2; update++) {
        P += Q
        const K = P / (P + R)
        x += K * (z - x)
        P *= 1 - K
      }
      return x
    })
    if (!Number.isFinite(x)) return
    variance = P
    return smooth.map(value => value?.toFixed(3) ?? null)
  }
}

/** Unlike `toList`, keeps missing samples. Otherwise, all later samples would get the wrong time. */
const toFullList = <T>(list?: T[]) => (Array.isArray(list) ? list : [])

/** The data for the card of a curve. Undefined if there are no samples. */
export function curveCard(curve: SensorCurve, setting: SensorSetting, smooth: ReturnType<typeof smoothing>) {
  const data = toRecord<SensorCurve['data']>(toRecord<SensorCurve>(curve).data)
  const samples = toFullList(data.data_list)
  if (!samples.length) return
  const kind = sensorType(setting)
  const unit = unitTexts[kind]
  const smoothed = smooth(samples, setting)
  return {
    id: setting.id,
    title: toText(setting.name),
    type: unit ?? '℃',
    info:
      unit === undefined
        ? [
            `最高温度：${data.max_tmp || 0}℃`,
            `最低温度：${data.min_tmp || 0}℃`,
            `平均温度：${Math.round(data.avg_temp || 0)}℃`,
          ]
        : [],
    times: toFullList(data.time_list),
    samples,
    /** Undefined for meters and relays. Their values change in steps, which smoothing would distort. */
    smoothed: meters.includes(kind) || kind === '继电器' ? undefined : smoothed,
  }
}
export type CurveCard = NonNullable<ReturnType<typeof curveCard>>

export const chartOptions = ({ type, times, samples, smoothed }: CurveCard): EChartsOption =>
  lineOption({
    xAxis: times,
    xAxisFormat: 'GatewayXAxisFormat',
    yAxisName: [type],
    legendPosition: 'top',
    filled: true,
    data: [
      { name: '原数据', data: samples, color: '#7697FE', format: 'reading' },
      { name: '校准后', data: smoothed ?? [], color: '#7ac70c', format: 'reading', show: !!smoothed },
    ],
  })
