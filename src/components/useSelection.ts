// Selects rows of a list, to do something with all of them at once.
import { computed, reactive, ref, shallowRef, watch } from 'vue'

/**
 * A row that disappears from the list is deselected, so that nobody changes what they can't see. A page that sets
 * `keepIf` must show how many rows are selected.
 */
export function useSelection<Row, Key extends string | number>(
  list: { rows: Row[]; page: number; reloading: boolean },
  keyOf: (row: Row) => Key,
  {
    selectNewPages = true,
    keepIf,
  }: {
    /** Once all rows are selected, the rows of further pages are selected automatically. True by default. */
    selectNewPages?: boolean
    /**
     * Rows stay selected when the operator searches for others. A listed row for which this returns false is
     * deselected.
     */
    keepIf?: (row: Row) => boolean
  } = {},
) {
  const keys = shallowRef(new Set<Key>())
  const shown = computed(() => list.rows.map(keyOf))
  const areAll = (rows: Key[]) => rows.length > 0 && rows.every(key => keys.value.has(key))

  /** The last page of the list before its rows changed. */
  let page = list.page
  /** Whether rows can be selected at the moment. */
  const on = ref(false)
  const set = (selected: Key[]) => void (keys.value = new Set(selected))

  watch(
    shown,
    (now, before) => {
      const isNext = list.page > page
      page = list.page
      if (keepIf) {
        const lost = new Set(list.rows.filter(row => !keepIf(row)).map(keyOf))
        return set([...keys.value].filter(key => !lost.has(key)))
      }
      // If all rows were selected, select those of the next page, too, but not the results of a search or a reload.
      set(selectNewPages && isNext && areAll(before) ? now : now.filter(key => keys.value.has(key)))
    },
    { flush: 'sync' },
  )

  return reactive({
    active: computed({
      get: () => on.value,
      set(starts) {
        on.value = starts
        set([])
      },
    }),
    /** The list is reloading, and some selected rows may disappear. Wait before doing anything with them. */
    reloading: computed(() => list.reloading),
    /** In the order in which they were selected, including rows that aren't visible any more. */
    keys: computed(() => [...keys.value]),
    /** In the order of the list. */
    rows: computed(() => list.rows.filter(row => keys.value.has(keyOf(row)))),
    all: computed({ get: () => areAll(shown.value), set: selected => set(selected ? shown.value : []) }),
    has: (row: Row) => keys.value.has(keyOf(row)),
    toggle(row: Row) {
      const key = keyOf(row)
      const others = [...keys.value].filter(each => each !== key)
      set(keys.value.has(key) ? others : [...others, key])
    },
  })
}
export type RowSelection<Row> = Omit<ReturnType<typeof useSelection<Row, string>>, 'rows' | 'keys'>
