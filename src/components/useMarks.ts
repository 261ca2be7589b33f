// Marks rows of a list, to do something with all of them at once.
import { computed, reactive, ref, shallowRef, watch } from 'vue'

/**
 * A row that disappears from the list loses its mark, so that nobody changes what they can't see. A page that sets
 * `keeps` must show how many rows are marked.
 */
export function useMarks<Row, Key extends string | number>(
  list: { rows: Row[]; page: number; reloading: boolean },
  keyOf: (row: Row) => Key,
  {
    grows = true,
    keeps,
  }: {
    /** Once all rows are marked, the rows of further pages are marked automatically. True by default. */
    grows?: boolean
    /**
     * Rows stay marked when the operator searches for others. A listed row for which this returns false loses its mark.
     */
    keeps?: (row: Row) => boolean
  } = {},
) {
  const keys = shallowRef(new Set<Key>())
  const shown = computed(() => list.rows.map(keyOf))
  const areAll = (rows: Key[]) => rows.length > 0 && rows.every(key => keys.value.has(key))

  /** The last page of the list before its rows changed. */
  let page = list.page
  /** Whether rows can be marked at the moment. */
  const on = ref(false)
  const set = (marked: Key[]) => void (keys.value = new Set(marked))

  watch(
    shown,
    (now, before) => {
      const isNext = list.page > page
      page = list.page
      if (keeps) {
        const lost = new Set(list.rows.filter(row => !keeps(row)).map(keyOf))
        return set([...keys.value].filter(key => !lost.has(key)))
      }
      // If all rows were marked, mark those of the next page, too, but not the results of a search or a reload.
      set(grows && isNext && areAll(before) ? now : now.filter(key => keys.value.has(key)))
    },
    { flush: 'sync' },
  )

  return reactive({
    on: computed({
      get: () => on.value,
      set(starts) {
        on.value = starts
        set([])
      },
    }),
    /** The list is reloading, and some marked rows may disappear. Wait before doing anything with them. */
    unsure: computed(() => list.reloading),
    /** In the order in which they were marked, including rows that aren't visible any more. */
    keys: computed(() => [...keys.value]),
    /** In the order of the list. */
    rows: computed(() => list.rows.filter(row => keys.value.has(keyOf(row)))),
    all: computed({ get: () => areAll(shown.value), set: marked => set(marked ? shown.value : []) }),
    has: (row: Row) => keys.value.has(keyOf(row)),
    toggle(row: Row) {
      const key = keyOf(row)
      const others = [...keys.value].filter(each => each !== key)
      set(keys.value.has(key) ? others : [...others, key])
    },
  })
}
export type Marks<Row> = Omit<ReturnType<typeof useMarks<Row, string>>, 'rows' | 'keys'>
