// Lines over a row of categories, as they are drawn, and as they travel to their landscape view.
import { lineOption, type LineProps, type Series } from '@/components/charts/chart-options'
import { toWebViewPage } from '@/components/toWebViewPage'
import { toList, toRecord } from '@/utils/values'

export interface Lines {
  /** Their names end with the unit of their values: "平均水温(℃)". */
  series: Pick<Series, 'name' | 'data' | 'color'>[]
  xAxis: string[]
  filled?: LineProps['filled']
}

/** With its unit behind each value that is touched. Where there are few, they are written at their points. */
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

const COLOR = /^(#[\da-f]{3,8}|rgba?\([\d\s.,%]+\))$/i

/**
 * Reads the option record of such a chart. It comes with an address, which anybody can write: only names, figures and
 * colours count.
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
