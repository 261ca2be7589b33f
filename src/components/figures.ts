// Prepares numbers for the `Figures` component: counts, the totals of a list, and the change since another period.
import type { Component } from 'vue'

/** A number with its label. */
export interface Figure {
  label: string
  value?: string | number
  unit?: string
  /** Stands before the value. */
  lead?: string
  icon?: Component
  color?: string
  /** The value belongs to the previous query, and the new one is still loading. */
  isPrevious?: boolean
  /** Shown below the value: the difference from another one. */
  change?: Change
  open?: () => void
  /** For figures that can be selected: whether this one is. */
  selected?: boolean
}

interface Change {
  text: string
  isDecrease: boolean
  than: string
}

/** The difference between two numbers. Undefined if one of them is unknown. */
export function changeOf(
  now: number | null | undefined,
  before: number | null | undefined,
  { than = '较之前', write = String }: { than?: string; write?: (change: number) => string } = {},
): Change | undefined {
  if (typeof now !== 'number' || typeof before !== 'number') return
  const change = now - before
  return { text: (change < 0 ? '' : '+') + write(change), isDecrease: change < 0, than }
}

export const UNKNOWN = '暂无数据'

/** Returns a function that gets a count by its name: undefined while it is loading, "-" if that failed. */
export const countGetter =
  <Counts extends Partial<Record<string, number>>>(counts: { value?: Counts; failure: string }) =>
  (name: keyof Counts) =>
    counts.value ? (counts.value[name] ?? 0) : counts.failure ? '-' : undefined

/** Returns a function that makes a `Figure` from a total in the response of a list. A missing total counts as 0. */
export const totalFigure =
  (list: { rows: unknown[]; finished: boolean; reloading: boolean; failure: string }) =>
  (label: string, value?: string | number | null, color?: string): Figure => ({
    label,
    color,
    value: list.rows.length || list.finished ? (value ?? 0) : list.failure ? '-' : undefined,
    isPrevious: list.reloading,
  })
