// The kinds of filters, for the table that a page gives its ScreenList.
import type { PlaceIds } from '@/api/device'
import type { Option } from '@/utils/options'

type Field<Query> = keyof Query & string

interface Kinds<Query> {
  /**
   * A day and a time. Of two, the first is the start. `usual` is where its wheels begin, and what it becomes once the other
   * is chosen, unless that may stand `alone`.
   */
  time: { field: Field<Query>; usual?: () => string; alone?: boolean }
  text: { field: Field<Query>; unit?: string; inputmode?: 'numeric' | 'decimal' | 'tel' }
  /**
   * One of a list, which `before` can load; `tag` shows the whole list as chips. Where it `follows` another field, the
   * choice goes back to the first row whenever that changes. `narrows`: there is no "全部", the list never shows all.
   */
  select: {
    field: Field<Query>
    options: Option[] | ((draft: Query) => Option[])
    narrows?: true
    before?: (draft: Query) => unknown
    follows?: Field<Query>
  }
  tag: { field: Field<Query>; options: Option[] }
  checkbox: { field: Field<Query>; options: Option<string>[] }
  /** `omits` names those who are not offered: usually those who stand for a way to pay. */
  operator: { field: Field<Query>; omits?: string[] }
  /** Queries name the three ids alike. */
  building: { field: (Field<Query> & keyof PlaceIds)[]; unplaced?: boolean }
}

/** What a list can be filtered by, described by the field of its query that it fills. */
export type Filter<Query> = {
  [Kind in keyof Kinds<Query>]: { title: string; kind: Kind; wide?: boolean } & Kinds<Query>[Kind]
}[keyof Kinds<Query>]

/** The lowest or highest figure that a list shows. */
export const bound = <Field extends string>(title: string, field: Field, unit: string) =>
  ({ title, kind: 'text', field, unit, inputmode: 'decimal' }) as const
