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
  const listedKeys = computed(() => list.rows.map(keyOf))
  const areAll = (rows: Key[]) => rows.length > 0 && rows.every(key => keys.value.has(key))

  /** The last page of the list before its rows changed. */
  let previousPage = list.page
  /** Whether rows can be selected at the moment. */
  const isActive = ref(false)
  const selectKeys = (selected: Key[]) => void (keys.value = new Set(selected))

  watch(
    listedKeys,
    (now, before) => {
      const isNext = list.page > previousPage
      previousPage = list.page
      if (keepIf) {
        const keysToDeselect = new Set(list.rows.filter(row => !keepIf(row)).map(keyOf))
        return selectKeys([...keys.value].filter(key => !keysToDeselect.has(key)))
      }
      // If all rows were selected, select those of the next page, too, but not the results of a search or a reload.
      selectKeys(selectNewPages && isNext && areAll(before) ? now : now.filter(key => keys.value.has(key)))
    },
    { flush: 'sync' },
  )

  return reactive({
    active: computed({
      get: () => isActive.value,
      set(isOn) {
        isActive.value = isOn
        selectKeys([])
      },
    }),
    /** The list is reloading, and some selected rows may disappear. Wait before doing anything with them. */
    reloading: computed(() => list.reloading),
    /** In the order in which they were selected, including rows that aren't visible any more. */
    keys: computed(() => [...keys.value]),
    /** In the order of the list. */
    rows: computed(() => list.rows.filter(row => keys.value.has(keyOf(row)))),
    all: computed({
      get: () => areAll(listedKeys.value),
      set: selected => selectKeys(selected ? listedKeys.value : []),
    }),
    has: (row: Row) => keys.value.has(keyOf(row)),
    toggle(row: Row) {
      const key = keyOf(row)
      const others = [...keys.value].filter(each => each !== key)
      selectKeys(keys.value.has(key) ? others : [...others, key])
    },
  })
}
export type RowSelection<Row> = Omit<ReturnType<typeof useSelection<Row, string>>, 'rows' | 'keys'>
