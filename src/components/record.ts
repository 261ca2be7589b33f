import { openPage } from '@/platform/pages'

/** One field of a record, as pages show it. */
export interface InfoRow {
  label: string
  value?: unknown
  /** What the value is: a tap copies it, calls it, or opens the consumption order with this number. */
  kind?: 'copy' | 'phone' | 'order'
  color?: string
  /** What a tap on any other value does. */
  tap?: () => void
}

/** Rows are written as they stand, with `condition && row` for those that are not always there. */
export type InfoRows = (InfoRow | false | undefined)[]

/** Servers say "nothing" in many ways; people read one word. */
export const isNone = (value: unknown) =>
  value === undefined || value === null || value === '' || value === '无'

export const openOrder = (id: string) =>
  openPage('/pages/ConsumPandect/ConsumPandectDetail/ConsumPandectDetail', { id })
