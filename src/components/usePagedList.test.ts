/*
 * Checks paging, refreshing and default periods of `usePagedList` against fake servers held in
 * arrays. Where the timing of responses matters, `listOf` holds each one back until the test
 * releases it. The other tests use loaders that answer at once, and wait for the first page with
 * `vi.waitFor`, because a list starts loading by itself. Requests are checked by number and order,
 * so an additional one shifts the indexes that later steps use. Visibility and touch are module
 * variables shared by the tests, so each test depends on how the previous ones left them.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { nextTick, reactive, ref } from 'vue'
import { Failure } from '@/api/failure'
import { notifyChanged } from '@/platform/events'
import { lastDays } from '@/utils/periods'
import { pause } from '@/utils/timing'
import { usePagedList } from './usePagedList'

const isVisible = ref(true)
let touched = false
// Vitest moves this call above the imports, before the two variables exist. That works because
// they are read inside functions, which run later, when a list is created or refreshed.
vi.mock('@/platform/page', () => ({ usePage: () => ({ isVisible }), isTouched: () => touched }))

// Undoes `vi.setSystemTime`, even if the test that set the date has failed halfway.
afterEach(() => void vi.useRealTimers())

/** A list for which the test decides when each response comes: `replies[0]()` sends the first one. */
function listOf(total: number, query: { room: string }, removedRows = new Set<string>()) {
  // Has the same order as `replies`: `replies[n]` answers the request in `queries[n]`.
  const queries: { room: string; page_index: number }[] = []
  const replies: ((failure?: string) => Promise<void>)[] = []
  const list = usePagedList(
    (fields: { room: string; page_index: number; page_size: number }) => {
      queries.push({ room: fields.room, page_index: fields.page_index })
      return new Promise<{ rows: string[]; total_count: number }>((resolve, reject) =>
        replies.push(async failure => {
          // Built when the response is sent, not when it is requested. So a row that is added to
          // `removedRows` in between is missing from the response, and the rows after it move up.
          const serverRows = Array.from({ length: total }, (_, i) => fields.room + i).filter(
            row => !removedRows.has(row),
          )
          // Pages count from 1: with a size of 2, page 2 starts at index 2.
          const first = (fields.page_index - 1) * fields.page_size
          const rows = serverRows.slice(first, first + fields.page_size)
          if (failure) reject(new Failure(failure, 'unanswered'))
          else resolve({ rows, total_count: serverRows.length })
          // Gives the list time to process the response, so that a test can check it right after
          // awaiting the reply.
          await pause(0)
        }),
      )
    },
    query,
    { size: 2, topic: 'room', key: row => row },
  )
  return { list, queries, replies }
}

test('loads page by page, retries a page that has failed, and starts over when the query changes', async () => {
  const query = reactive({ room: 'A' })
  const { list, queries, replies } = listOf(3, query)
  await replies[0]()
  void list.loadMore()
  await replies[1]('请求失败')
  expect(list).toMatchObject({ rows: ['A0', 'A1'], loading: false, failure: '加载失败', finished: false })
  // The failed page still counts as not loaded, so this requests page 2 again rather than page 3.
  void list.loadMore()
  await replies[2]()
  expect(list).toMatchObject({ rows: ['A0', 'A1', 'A2'], failure: '', finished: true })
  query.room = 'B'
  // The list notices the new query only when Vue runs its watchers. Before that, `replies[3]`
  // doesn't exist.
  await nextTick()
  await replies[3]()
  expect(list.rows).toEqual(['B0', 'B1'])
  expect(queries.map(({ room, page_index }) => room + page_index)).toEqual(['A1', 'A2', 'A2', 'B1'])
})

test('ignores the late response to an earlier query', async () => {
  const query = reactive({ room: 'A' })
  const { list, replies } = listOf(2, query)
  query.room = 'B'
  await nextTick()
  await replies[1]()
  // The response for room A comes last, but it must neither replace the rows of B nor change
  // `loading`.
  await replies[0]()
  expect(list).toMatchObject({ rows: ['B0', 'B1'], loading: false })
})

test('if a new query fails to load, the rows of the previous one are removed, and `more` tries again', async () => {
  const query = reactive({ room: 'A' })
  const { list, replies } = listOf(3, query)
  await replies[0]()
  query.room = 'B'
  await nextTick()
  await replies[1]('请求失败')
  // A0 and A1 would be wrong under the new query, so they go, unlike after a failed reload of the
  // same query.
  expect(list.rows).toEqual([])
  void list.loadMore()
  await replies[2]()
  expect(list.rows).toEqual(['B0', 'B1'])
})

test('if reloading fails, the rows stay, and the next page is loaded after them', async () => {
  const { list, queries, replies } = listOf(5, { room: 'A' })
  await replies[0]()
  void list.loadMore()
  await replies[1]()
  void list.reload()
  await replies[2]('请求失败')
  expect(list.outdated).toBe(true)
  // The failed reload asked for page 1, but must not reset the position: the next request is for
  // page 3, not page 2.
  void list.loadMore()
  await replies[3]()
  expect(queries.map(({ page_index }) => page_index)).toEqual([1, 2, 1, 3])
  // Page 3 has succeeded, but the first four rows are still those from before the failed reload.
  // So `outdated` stays until a reload succeeds.
  expect(list).toMatchObject({ rows: ['A0', 'A1', 'A2', 'A3', 'A4'], outdated: true })
  void list.reload()
  await replies[4]()
  expect(list.outdated).toBe(false)
})

test('after a row was removed, the next page also brings the row that has moved up on the server', async () => {
  const removedRows = new Set<string>()
  const { list, replies } = listOf(4, { room: 'A' }, removedRows)
  await replies[0]()
  removedRows.add('A0')
  list.removeRow('A0')
  // The total drops from 4 to 3 immediately, without a response from the server.
  expect(list.reply.total_count).toBe(3)
  // The server's pages are now A1, A2 and A3. Requesting only page 2 would skip A2, so it takes
  // two requests to get both missing rows.
  for (const at of [1, 2]) {
    void list.loadMore()
    await replies[at]()
  }
  expect(list).toMatchObject({ rows: ['A1', 'A2', 'A3'], finished: true })
})

test('a page that is being loaded while a row is removed is requested again', async () => {
  const removedRows = new Set<string>()
  const { list, replies } = listOf(5, { room: 'A' }, removedRows)
  await replies[0]()
  void list.loadMore()
  removedRows.add('A0')
  list.removeRow('A0')
  // The server's page 2 is now A3 and A4. Appending it to A1 would leave out A2, so the list must
  // discard it.
  await replies[1]()
  // The list repeats the request by itself: `replies[2]` is used before the loop first calls
  // `loadMore`.
  for (const at of [2, 3, 4]) {
    await replies[at]()
    void list.loadMore()
  }
  expect(list.rows).toEqual(['A1', 'A2', 'A3', 'A4'])
})

// With a page size of 2, the single row C ends a list without a total, but the single row A
// doesn't end one whose total is 3. The empty page ends the last list at two rows, although its
// total is 9.
test.each([
  ['without a total, with a short page', null!, [['A', 'B'], ['C']]],
  ['with its total, whatever its pages hold', 3, [['A'], ['B', 'C']]],
  ['with an empty page, whatever its total says', 9, [['A', 'B'], []]],
])('a list ends %s', async (_, count, pages) => {
  // Some servers return the string "[]" instead of an empty page. It has no total, so the previous one must stay.
  const loadPage = async ({ page_index }: { page_index: number }) =>
    pages[page_index - 1].length ? { rows: pages[page_index - 1], count } : '[]'
  const list = usePagedList(loadPage, {}, { size: 2 })
  await vi.waitFor(() => expect(list).toMatchObject({ rows: pages[0], finished: false }))
  await list.loadMore()
  expect(list).toMatchObject({ rows: pages.flat(), finished: true, reply: { count } })
})

test('a list ends when the server keeps repeating its last page', async () => {
  // The second page repeats the first because rows have moved down. From the fourth page on, the server only repeats
  // the third.
  const pages = ['AB', 'AB', 'CD', 'CD', 'CD', 'CD'].map(page => [...page])
  const loadPage = vi.fn(async ({ page_index }) => ({ rows: pages[page_index - 1] }))
  const list = usePagedList(loadPage, {}, { size: 2, key: row => row })
  await vi.waitFor(() => expect(list.rows).toEqual(['A', 'B']))
  while (!list.finished) await list.loadMore()
  expect(list.rows).toEqual(['A', 'B', 'C', 'D'])
  // Page 2 brings nothing new, yet the list goes on. It ends after CD has come three times, on
  // pages 3, 4 and 5, so page 6 isn't requested.
  expect(loadPage).toHaveBeenCalledTimes(5)
})

test.each([
  [
    'were taken out',
    (serverRows: number[], removeRow: (row: number) => void) => serverRows.splice(0, 4).forEach(removeRow),
    2,
  ],
  [
    'have come before it',
    (serverRows: number[]) => serverRows.unshift(-1, -2, -3, -4, -5, -6, -7, -8, -9, -10, -11, -12),
    5,
  ],
])('a list can be loaded to its end, even if rows %s', async (_, change, requestCount) => {
  // Five pages of four are loaded before the change, rows 0 to 19. With 0 to 3 taken out, page 5
  // brings 20 to 23, and the empty page 6 ends the list: 2 requests. With 12 rows added in front,
  // pages 6 to 8 only repeat rows 8 to 19, page 9 brings 20 to 23, and page 10 is empty: 5
  // requests.
  const serverRows = Array.from({ length: 24 }, (_, at) => at)
  const loadPage = vi.fn(async ({ page_index: page }: { page_index: number }) => ({
    rows: serverRows.slice(4 * page - 4, 4 * page),
  }))
  const list = usePagedList(loadPage, {}, { size: 4, key: row => row })
  await vi.waitFor(() => expect(list.rows).toHaveLength(4))
  while (list.page < 5) await list.loadMore()
  // `removeRow` is passed on without its list, so it must work without `this`.
  change(serverRows, list.removeRow)
  loadPage.mockClear()
  while (!list.finished) await list.loadMore()
  expect(list.rows.at(-1)).toBe(23)
  expect(loadPage).toHaveBeenCalledTimes(requestCount)
})

test('unsearched text in a search bar is applied when the operator reloads the list, but not otherwise', async () => {
  const { list, queries, replies } = listOf(9, { room: 'A' })
  // Plays the search bar: it writes its text to the query and returns true.
  list.unsearched.add(() => !!(list.query.room = 'B'))
  await replies[0]()
  void notifyChanged('room')
  await replies[1]()
  void list.reload()
  await replies[2]()
  // The reload itself changes the query to B, which must not cause a second request for B.
  expect(queries.map(({ room }) => room)).toEqual(['A', 'A', 'B'])
})

test('a background refresh shows no loading state, and gives way to what the operator does meanwhile', async () => {
  const removedRows = new Set<string>()
  const { list, queries, replies } = listOf(5, { room: 'A' }, removedRows)
  const settle = vi.fn(() => true)
  list.unsearched.add(settle)
  // The first load is still running, so this sends nothing, as the list of requests at the end
  // shows.
  void list.refresh()
  await replies[0]()
  removedRows.add('A1')
  void list.refresh()
  expect(list).toMatchObject({ rows: ['A0', 'A1'], reloading: false, loading: false })
  await replies[1]()
  expect(list.rows).toEqual(['A0', 'A2'])
  // The response to this refresh would bring back the row that is removed meanwhile, so it must be ignored.
  void list.refresh()
  list.removeRow('A0')
  await replies[2]()
  expect(list.rows).toEqual(['A2'])
  // Only now does the server lose A0, too. The request that replaces the ignored one then finds A2
  // and A3 on page 1.
  removedRows.add('A0')
  await replies[3]()
  expect(list.rows).toEqual(['A2', 'A3'])
  void list.loadMore()
  await replies[4]()
  // The refresh covers both pages. While it is running, another one does nothing: on a slow network, restarting it each
  // time would mean that no response ever counts.
  removedRows.add('A2')
  void list.refresh()
  void list.refresh()
  // Both pages are requested at once: `replies[6]` must exist before `replies[5]` has been
  // processed.
  await Promise.all([replies[5](), replies[6]()])
  expect(list).toMatchObject({ rows: ['A3', 'A4'], finished: true })
  expect(queries.map(({ page_index }) => page_index)).toEqual([1, 1, 1, 1, 2, 1, 2])
  expect(settle).not.toHaveBeenCalled()
})

test("a background refresh doesn't move rows while the screen is touched, and keeps them if it fails", async () => {
  const removedRows = new Set<string>()
  const { list, replies } = listOf(9, { room: 'A' }, removedRows)
  await replies[0]()
  removedRows.add('A0')
  touched = true
  void list.refresh()
  await replies[1]()
  // The response held A1 and A2, but showing them would have moved A1 under the operator's finger.
  expect(list.rows).toEqual(['A0', 'A1'])
  touched = false
  void list.refresh()
  await replies[2]('请求失败')
  expect(list).toMatchObject({ rows: ['A0', 'A1'], outdated: true, failure: '' })
  void list.refresh()
  await replies[3]()
  expect(list).toMatchObject({ rows: ['A1', 'A2'], outdated: false })
  // After more than two pages, there is no background refresh: the operator has scrolled down.
  for (const at of [4, 5]) {
    void list.loadMore()
    await replies[at]()
  }
  void list.refresh()
  // Four requests for page 1 and two for further pages, so the last refresh has sent none.
  expect(replies).toHaveLength(6)
})

test('after a change, only the rows on the screen are loaded again, and others when they are scrolled to', async () => {
  // `changes` tells an outdated copy of a row from the current one with the same id.
  const serverRows = Array.from({ length: 200 }, (_, id) => ({ id, changes: 0 }))
  const requestedPages: number[] = []
  const list = usePagedList(
    async ({ page_index: page, page_size: size }) => {
      // Some servers reject longer pages, and others shorten them.
      expect(size).toBe(10)
      requestedPages.push(page)
      // The rows are copied, as if they came over a network. If the list held the server's own
      // objects, `change` would update them as well, and no row could ever be outdated here.
      return {
        rows: serverRows.slice(10 * page - 10, 10 * page).map(row => ({ ...row })),
        count: serverRows.length,
      }
    },
    {},
    // A rejected change has no record for `patch`.
    { topic: 'gift', key: ({ id }) => id, patch: () => true },
  )
  const loadUntil = async (isDone: () => boolean) => {
    while (!isDone()) await list.loadMore()
  }
  /** Returns the pages that are loaded when something changes, or when the operator scrolls to a row. */
  const pagesAfter = async (action: () => unknown) => {
    // Emptied in place, because the loader adds to this very array. The returned array is the same
    // one, so compare it before the next action.
    requestedPages.length = 0
    await action()
    await pause(0)
    return requestedPages
  }
  const change = () => {
    for (const row of serverRows) row.changes++
    return notifyChanged('gift')
  }
  const scrollTo = (row: number) => pagesAfter(() => list.setFirstVisible(row))

  await vi.waitFor(() => expect(list.rows).toHaveLength(10))
  await loadUntil(() => list.page === 3)
  expect(await pagesAfter(change)).toEqual([1, 2, 3])
  expect(list).toMatchObject({ rows: serverRows.slice(0, 30), inPlace: true })

  await loadUntil(() => list.page === 15)
  expect(await scrollTo(80)).toEqual([])
  // New rows at the top don't move those on the screen, however often that happens.
  for (const id of [-1, -2, -3, -4]) {
    // Nine rows, with ids such as -10 to -2, are one less than a page, so the old rows end up at
    // other positions within the server's pages.
    serverRows.unshift(...Array.from({ length: 9 }, (_, at) => ({ id: 10 * id + at, changes: 0 })))
    await change()
    // The list keeps its indexes while those of the server shift: after the first round, rows 80
    // to 89 of the list are the server's 89 to 98, and after the fourth, 116 to 125.
    expect(list.rows.slice(80, 90)).toEqual(serverRows.slice(80 - 9 * id, 90 - 9 * id))
    await loadUntil(() => list.rows.length > 100)
  }
  // Outdated rows are loaded when the operator scrolls up, and those below at the end of the list.
  for (const row of [60, 40, 20, 0]) {
    await scrollTo(row)
    // Looks for the row anywhere, because its index may differ from the server's. An outdated copy
    // isn't found, as its `changes` is too low.
    expect(serverRows).toContainEqual(list.rows[row])
  }
  expect(await scrollTo(0)).toEqual([])
  await loadUntil(() => list.finished)
  // All 236 rows, 200 and four times 9, are there once, in order and up to date.
  expect(list.rows).toEqual(serverRows)

  // If the list has become so short that the rows on the screen don't exist any more, it begins at its top.
  await scrollTo(200)
  serverRows.length = 15
  await change()
  expect(list).toMatchObject({ rows: serverRows.slice(0, 10), inPlace: false })
})

test('the default period follows the date whenever the list reloads, until the operator chooses another', async () => {
  vi.setSystemTime('2024-03-31T23:59:00')
  const requestedPeriods: string[] = []
  const list = usePagedList(
    async ({ start_time, end_time }) => {
      requestedPeriods.push(`${start_time.slice(5, 10)} ${end_time.slice(5, 10)}`)
      return { rows: ['A', 'B'], count: 99 }
    },
    () => ({ room: 'A', ...lastDays(7) }),
  )
  await vi.waitFor(() => expect(list.rows).toHaveLength(2))
  vi.setSystemTime('2024-04-01T00:01:00')
  // It is past midnight, but the next page must belong to the same period as the first, so the
  // dates stay until the reload.
  await list.loadMore()
  await list.reload()
  await nextTick()
  // If the operator changes one end of the period, the other one stays as it was shown.
  list.query.start_time = '2024-03-30 00:00:00'
  await nextTick()
  vi.setSystemTime('2024-04-02T08:00:00')
  await list.reload()
  // The reload on April 2 leaves the end at April 1, because the operator has changed the period.
  expect(list.periodText()).toBe('2024-03-30 00:00:00 ~ 2024-04-01 23:59:59')
  // The button "重置" does the same.
  Object.assign(list.query, list.defaultPeriod())
  await nextTick()
  vi.setSystemTime('2024-04-03T08:00:00')
  await list.reload()
  expect(requestedPeriods).toEqual([
    '03-25 03-31',
    '03-25 03-31',
    '03-26 04-01',
    '03-30 04-01',
    '03-30 04-01',
    '03-27 04-02',
    '03-28 04-03',
  ])
})

test('a hidden list reloads when it is next shown after a change, and once more if that has failed', async () => {
  const { list, queries, replies } = listOf(0, { room: 'A' })
  await replies[0]()
  expect(list).toMatchObject({ rows: [], finished: true })
  isVisible.value = false
  notifyChanged('room')
  await nextTick()
  expect(queries).toHaveLength(1)
  for (const requestCount of [2, 3, 3]) {
    isVisible.value = true
    await nextTick()
    expect(queries).toHaveLength(requestCount)
    // The first time, the reload fails, so the list tries again when it is next shown. The third
    // time, nothing is requested, and answering the settled `replies[2]` again has no effect.
    await replies[requestCount - 1](requestCount === 2 ? '请求失败' : undefined)
    isVisible.value = false
    await nextTick()
  }
})
