// The kinds of filters that a page can pass to `FilterButton`.
import type { PlaceIds } from '@/api/device'
import type { Option } from '@/utils/options'

type Field<Query> = keyof Query & string

interface Kinds<Query> {
  /**
   * Date and time. Two of them select a period; the start comes first.
   * - `defaultTime`: where the picker starts. If the operator only chooses the other time, this one is set to it.
   * - `optional`: it may stay empty.
   */
  time: { field: Field<Query>; defaultTime?: () => string; optional?: boolean }
  /** `code`: an id that can contain letters, such as that of a card. Spaces are removed from it. */
  text: { field: Field<Query>; unit?: string; inputmode?: 'numeric' | 'decimal' | 'tel'; code?: true }
  /**
   * One of several options. `tag` is the same, with all options visible as chips.
   * - `beforeOpen` can load the options.
   * - `dependsOn`: when that field changes, the first option is selected again.
   * - `alwaysFilters`: there is no "全部", so the list is always filtered.
   */
  select: {
    field: Field<Query>
    options: Option[] | ((draft: Query) => Option[])
    alwaysFilters?: true
    beforeOpen?: (draft: Query) => unknown
    dependsOn?: Field<Query>
  }
  tag: { field: Field<Query>; options: Option[] }
  checkbox: { field: Field<Query>; options: Option<string>[] }
  /** `exclude`: names that are not offered. By default, these are the accounts that stand for a payment method. */
  operator: { field: Field<Query>; exclude?: string[] }
  /** The fields for building, floor and room have the same names in all queries. */
  building: { field: (Field<Query> & keyof PlaceIds)[]; unplaced?: boolean }
}

/** A filter for a list. `field` is the field of the query that it sets. */
export type Filter<Query> = {
  [Kind in keyof Kinds<Query>]: { title: string; kind: Kind; wide?: boolean } & Kinds<Query>[Kind]
}[keyof Kinds<Query>]

/** A filter for the minimum or the maximum of a number. */
export const limitFilter = <Field extends string>(title: string, field: Field, unit: string) =>
  ({ title, kind: 'text', field, unit, inputmode: 'decimal' }) as const
