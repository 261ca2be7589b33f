// Draws line charts, and passes their data to the page that shows them in landscape format.
import { lineOption, type LineProps, type Series } from '@/components/charts/chart-options'
import { toWebViewPage } from '@/components/toWebViewPage'
import { fixed, toList, toRecord } from '@/utils/values'

export interface Lines {
  /** A name can end with the unit of the values: "平均水温(℃)". */
  series: Pick<Series, 'name' | 'data' | 'color'>[]
  xAxis: string[]
  filled?: LineProps['filled']
}

/**
 * The unit is shown after a value when the operator touches it. If there are only a few points, their values are always
 * shown.
 */
export const drawLines = ({ series, xAxis, filled }: Lines) =>
  lineOption({
    data: series.map(line => ({ ...line, index: 0, unit: line.name.match(/\((.*?)\)/)?.[1] })),
    xAxis,
    filled,
    showDataLabel: xAxis.length <= 7,
    smooth: true,
    legendPosition: 'top',
  })

export const openLines = ({ series, xAxis, filled }: Lines, title: string) =>
  toWebViewPage('', '/horizontalScreen', {
    title,
    option: { xAxis: { data: xAxis }, yAxis: { scale: filled }, series },
  })

/**
 * A point for the average of a day. If nothing was measured, it is missing or 0, depending on the server. The line then
 * has a gap.
 */
export const averagePoint = (average: number | null | undefined, decimals?: number) =>
  average ? fixed(average, decimals) : null

const COLOR = /^(#[\da-f]{3,8}|rgba?\([\d\s.,%]+\))$/i

/**
 * Reads the data of a chart from the address of the page. Anybody can write such an address, so only names, numbers and
 * colours are accepted.
 */
export function linesOf(option: unknown): Lines {
  const { xAxis, yAxis, series } = toRecord<Record<'xAxis' | 'yAxis' | 'series', unknown>>(option)
  const { scale } = toRecord<{ scale: unknown }>(yAxis)
  return {
    xAxis: toList(toRecord<{ data: unknown }>(xAxis).data).map(String),
    filled: scale === true || scale === 'from 0' ? scale : undefined,
    series: toList<object>(series).map(line => {
      const { name = '', data, color = '' } = toRecord<{ name: unknown; data: unknown; color: unknown }>(line)
      const values = (Array.isArray(data) ? data : []).map(value => (value === null ? null : Number(value)))
      return {
        name: String(name),
        data: values,
        color: COLOR.test(String(color)) ? String(color) : undefined,
      }
    }),
  }
}
