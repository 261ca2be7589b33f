// Makes what Figures shows: of counts, of a list's totals, and with the change since another period.
import type { Component } from 'vue'

/** A number with what it says. */
export interface Figure {
  label: string
  value?: string | number
  unit?: string
  /** Before the value. */
  lead?: string
  icon?: Component
  color?: string
  /** That of another period, while the new one is on its way. */
  former?: boolean
  /** Below the value: how it stands to another one. */
  change?: Change
  open?: () => void
  /** Of figures that are also a choice: whether it is this one. */
  chosen?: boolean
}

interface Change {
  text: string
  falls: boolean
  than: string
}

/** Nothing where one of the two is not known. */
export function changeOf(
  now: number | null | undefined,
  before: number | null | undefined,
  { than = '较之前', write = String }: { than?: string; write?: (change: number) => string } = {},
): Change | undefined {
  if (typeof now !== 'number' || typeof before !== 'number') return
  const change = now - before
  return { text: (change < 0 ? '' : '+') + write(change), falls: change < 0, than }
}

export const UNKNOWN = '暂无数据'

/** Counts by their names: nothing while they are on their way, "-" where they could not be had. */
export const countsIn =
  <Counts extends Partial<Record<string, number>>>(counts: { value?: Counts; failure: string }) =>
  (name: keyof Counts) =>
    counts.value ? (counts.value[name] ?? 0) : counts.failure ? '-' : undefined

/** The same for what the reply of a list tells beside its rows. */
export const totalsOf =
  (list: { rows: unknown[]; finished: boolean; reloading: boolean; failure: string }) =>
  (label: string, value: string | number = 0, color?: string): Figure => ({
    label,
    color,
    value: list.rows.length || list.finished ? value : list.failure ? '-' : undefined,
    former: list.reloading,
  })
