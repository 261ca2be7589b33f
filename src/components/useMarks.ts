// The marked rows of a list, for something to be done to all of them at once.
import { computed, reactive, ref, shallowRef, watch } from 'vue'

/**
 * Nobody acts on what they don't see: a row that has left the list has lost its mark, unless the page `keeps` it and
 * says how many there are.
 */
export function useMarks<Row, Key extends string | number>(
  list: { rows: Row[]; page: number; reloading: boolean },
  keyOf: (row: Row) => Key,
  {
    grows = true,
    keeps,
  }: {
    /** False: rows of further pages come unmarked, also where all were marked. */
    grows?: boolean
    /** Marks outlast a search for other rows. A row that comes again keeps its own while this holds. */
    keeps?: (row: Row) => boolean
  } = {},
) {
  const keys = shallowRef(new Set<Key>())
  const shown = computed(() => list.rows.map(keyOf))
  const areAll = (rows: Key[]) => rows.length > 0 && rows.every(key => keys.value.has(key))

  /** The page that the rows ended with. */
  let page = list.page
  /** Whether rows can be marked at present. */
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
      // Where all were marked, the next page is meant as well; but not what a search or a refresh has brought.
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
    /** Other rows are on their way: nothing can be done to these until it is known which of them stay. */
    unsure: computed(() => list.reloading),
    /** In the order in which they were marked, those out of sight too. */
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
