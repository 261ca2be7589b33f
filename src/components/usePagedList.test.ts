import { afterEach, expect, test, vi } from 'vitest'
import { nextTick, reactive, ref } from 'vue'
import { Failure } from '@/api/failure'
import { changed } from '@/platform/events'
import { lastDays } from '@/utils/periods'
import { pause } from '@/utils/timing'
import { usePagedList } from './usePagedList'

const seen = ref(true)
let touched = false
vi.mock('@/platform/page', () => ({ usePage: () => ({ seen }), isTouched: () => touched }))

afterEach(() => void vi.useRealTimers())

/** A list whose replies come when the test says so, in the order that it likes. */
function listOf(total: number, query: { room: string }, gone = new Set<string>()) {
  const asked: { room: string; page_index: number }[] = []
  const replies: ((failure?: string) => Promise<void>)[] = []
  const list = usePagedList(
    (fields: { room: string; page_index: number; page_size: number }) => {
      asked.push({ room: fields.room, page_index: fields.page_index })
      return new Promise<{ rows: string[]; total_count: number }>((resolve, reject) =>
        replies.push(async failure => {
          const all = Array.from({ length: total }, (_, i) => fields.room + i).filter(row => !gone.has(row))
          const first = (fields.page_index - 1) * fields.page_size
          const rows = all.slice(first, first + fields.page_size)
          if (failure) reject(new Failure(failure, 'unanswered'))
          else resolve({ rows, total_count: all.length })
          await pause(0)
        }),
      )
    },
    query,
    { size: 2, topic: 'room', key: row => row },
  )
  return { list, asked, replies }
}

test('grows page by page with the query of its first page, and starts anew with another one', async () => {
  const query = reactive({ room: 'A' })
  const { list, asked, replies } = listOf(3, query)
  await replies[0]()
  void list.more()
  await replies[1]('请求失败')
  expect(list).toMatchObject({ rows: ['A0', 'A1'], loading: false, failure: '加载失败', finished: false })
  void list.more()
  await replies[2]()
  expect(list).toMatchObject({ rows: ['A0', 'A1', 'A2'], failure: '', finished: true })
  query.room = 'B'
  await nextTick()
  await replies[3]()
  expect(list.rows).toEqual(['B0', 'B1'])
  expect(asked.map(({ room, page_index }) => room + page_index)).toEqual(['A1', 'A2', 'A2', 'B1'])
})

test('only the newest request may write', async () => {
  const query = reactive({ room: 'A' })
  const { list, replies } = listOf(2, query)
  query.room = 'B'
  await nextTick()
  await replies[1]()
  await replies[0]()
  expect(list).toMatchObject({ rows: ['B0', 'B1'], loading: false })
})

test('a failed first page of another query leaves no rows of the former one, and is asked for again', async () => {
  const query = reactive({ room: 'A' })
  const { list, replies } = listOf(3, query)
  await replies[0]()
  query.room = 'B'
  await nextTick()
  await replies[1]('请求失败')
  expect(list.rows).toEqual([])
  void list.more()
  await replies[2]()
  expect(list.rows).toEqual(['B0', 'B1'])
})

test('after a reload that failed, the same rows go on where they ended', async () => {
  const { list, asked, replies } = listOf(5, { room: 'A' })
  await replies[0]()
  void list.more()
  await replies[1]()
  void list.reload()
  await replies[2]('请求失败')
  expect(list.outdated).toBe(true)
  void list.more()
  await replies[3]()
  expect(asked.map(({ page_index }) => page_index)).toEqual([1, 2, 1, 3])
  expect(list).toMatchObject({ rows: ['A0', 'A1', 'A2', 'A3', 'A4'], outdated: true })
  void list.reload()
  await replies[4]()
  expect(list.outdated).toBe(false)
})

test('what is taken out leaves no gap: the row that moved up in its place comes with the next page', async () => {
  const gone = new Set<string>()
  const { list, replies } = listOf(4, { room: 'A' }, gone)
  await replies[0]()
  gone.add('A0')
  list.drop('A0')
  expect(list.reply.total_count).toBe(3)
  for (const at of [1, 2]) {
    void list.more()
    await replies[at]()
  }
  expect(list).toMatchObject({ rows: ['A1', 'A2', 'A3'], finished: true })
})

test('a page that is on its way while a row is taken out is asked for again', async () => {
  const gone = new Set<string>()
  const { list, replies } = listOf(5, { room: 'A' }, gone)
  await replies[0]()
  void list.more()
  gone.add('A0')
  list.drop('A0')
  await replies[1]()
  for (const at of [2, 3, 4]) {
    await replies[at]()
    void list.more()
  }
  expect(list.rows).toEqual(['A1', 'A2', 'A3', 'A4'])
})

test.each([
  ['without a total, with a short page', null!, [['A', 'B'], ['C']]],
  ['with its total, whatever its pages hold', 3, [['A'], ['B', 'C']]],
  ['with an empty page, whatever its total says', 9, [['A', 'B'], []]],
])('a list ends %s', async (_, count, pages) => {
  // Some servers write an empty page as a text, which leaves the total alone.
  const ask = async ({ page_index }: { page_index: number }) =>
    pages[page_index - 1].length ? { rows: pages[page_index - 1], count } : '[]'
  const list = usePagedList(ask, {}, { size: 2 })
  await vi.waitFor(() => expect(list).toMatchObject({ rows: pages[0], finished: false }))
  await list.more()
  expect(list).toMatchObject({ rows: pages.flat(), finished: true, reply: { count } })
})

test('a list ends once the server repeats its last page', async () => {
  // The second page repeats the first, since rows have moved on. From the fourth on, the server repeats the third.
  const pages = ['AB', 'AB', 'CD', 'CD', 'CD', 'CD'].map(page => [...page])
  const ask = vi.fn(async ({ page_index }) => ({ rows: pages[page_index - 1] }))
  const list = usePagedList(ask, {}, { size: 2, key: row => row })
  await vi.waitFor(() => expect(list.rows).toEqual(['A', 'B']))
  while (!list.finished) await list.more()
  expect(list.rows).toEqual(['A', 'B', 'C', 'D'])
  expect(ask).toHaveBeenCalledTimes(5)
})

test.each([
  ['were taken out', (all: number[], drop: (row: number) => void) => all.splice(0, 4).forEach(drop), 2],
  [
    'have come before it',
    (all: number[]) => all.unshift(-1, -2, -3, -4, -5, -6, -7, -8, -9, -10, -11, -12),
    5,
  ],
])('a list goes on to its end, however many rows %s', async (_, change, times) => {
  const all = Array.from({ length: 24 }, (_, at) => at)
  const ask = vi.fn(async ({ page_index: page }: { page_index: number }) => ({
    rows: all.slice(4 * page - 4, 4 * page),
  }))
  const list = usePagedList(ask, {}, { size: 4, key: row => row })
  await vi.waitFor(() => expect(list.rows).toHaveLength(4))
  while (list.page < 5) await list.more()
  change(all, list.drop)
  ask.mockClear()
  while (!list.finished) await list.more()
  expect(list.rows.at(-1)).toBe(23)
  expect(ask).toHaveBeenCalledTimes(times)
})

test('what stands in a search bar is settled before the operator’s next load, not before any other', async () => {
  const { list, asked, replies } = listOf(9, { room: 'A' })
  list.unsearched.add(() => !!(list.query.room = 'B'))
  await replies[0]()
  void changed('room')
  await replies[1]()
  void list.reload()
  await replies[2]()
  expect(asked.map(({ room }) => room)).toEqual(['A', 'A', 'B'])
})

test('what nobody has asked for keeps everything in its place, and gives way to whatever is done', async () => {
  const gone = new Set<string>()
  const { list, asked, replies } = listOf(5, { room: 'A' }, gone)
  const settle = vi.fn(() => true)
  list.unsearched.add(settle)
  void list.refresh()
  await replies[0]()
  gone.add('A1')
  void list.refresh()
  expect(list).toMatchObject({ rows: ['A0', 'A1'], reloading: false, loading: false })
  await replies[1]()
  expect(list.rows).toEqual(['A0', 'A2'])
  // Its answer would bring back what is taken out meanwhile.
  void list.refresh()
  list.drop('A0')
  await replies[2]()
  expect(list.rows).toEqual(['A2'])
  gone.add('A0')
  await replies[3]()
  expect(list.rows).toEqual(['A2', 'A3'])
  void list.more()
  await replies[4]()
  // The second page may have come by itself. A slow answer isn't asked for again, or none would ever count.
  gone.add('A2')
  void list.refresh()
  void list.refresh()
  await Promise.all([replies[5](), replies[6]()])
  expect(list).toMatchObject({ rows: ['A3', 'A4'], page: 2, finished: true })
  expect(asked.map(({ page_index }) => page_index)).toEqual([1, 1, 1, 1, 2, 1, 2])
  expect(settle).not.toHaveBeenCalled()
})

test('what nobody has asked for moves nothing under a finger, and takes nothing away where it fails', async () => {
  const gone = new Set<string>()
  const { list, replies } = listOf(9, { room: 'A' }, gone)
  await replies[0]()
  gone.add('A0')
  touched = true
  void list.refresh()
  await replies[1]()
  expect(list.rows).toEqual(['A0', 'A1'])
  touched = false
  void list.refresh()
  await replies[2]('请求失败')
  expect(list).toMatchObject({ rows: ['A0', 'A1'], outdated: true, failure: '' })
  void list.refresh()
  await replies[3]()
  expect(list).toMatchObject({ rows: ['A1', 'A2'], outdated: false })
  // Whoever has scrolled on stays there.
  for (const at of [4, 5]) {
    void list.more()
    await replies[at]()
  }
  void list.refresh()
  expect(replies).toHaveLength(6)
})

test('a list that takes over what was changed keeps its place where that was refused', async () => {
  const all = [...'ABCDEF']
  const list = usePagedList(
    async ({ page_index }) => ({ rows: all.slice(2 * page_index - 2, 2 * page_index), count: all.length }),
    {},
    { size: 2, topic: 'gift', key: row => row, patch: () => true },
  )
  await vi.waitFor(() => expect(list.rows).toHaveLength(2))
  await list.more()
  await list.more()
  all[4] = 'X'
  await changed('gift')
  expect(list).toMatchObject({ rows: [...'ABCDXF'], stays: true })
  await list.reload()
  expect(list).toMatchObject({ rows: ['A', 'B'], stays: false })
})

test('a long list keeps its place: after a change, only what is looked at is asked for anew', async () => {
  const all = Array.from({ length: 40 }, (_, at) => at)
  const asked: number[] = []
  const list = usePagedList(
    async ({ page_index: page }) => {
      asked.push(page)
      return { rows: all.slice(2 * page - 2, 2 * page), count: all.length }
    },
    {},
    { size: 2, topic: 'gift', key: row => row },
  )
  const lookAt = async (row: number) => {
    asked.length = 0
    list.lookAt(row)
    await pause(0)
    return asked
  }
  await vi.waitFor(() => expect(list.rows).toHaveLength(2))
  while (list.page < 15) await list.more()
  await lookAt(22)
  // One that is seen, and one far above it.
  all.splice(23, 1)
  all.splice(3, 1)
  asked.length = 0
  await changed('gift')
  expect(asked).toEqual([11, 12, 13])
  expect(list).toMatchObject({ stays: true, finished: false })
  expect(list.rows.slice(20)).toEqual(all.slice(20, 26))
  // Whoever scrolls back sees nothing that is gone, and keeps what is below.
  expect(await lookAt(22)).toEqual([])
  expect(await lookAt(21)).toEqual([8, 9, 10])
  list.drop(all.splice(15, 1)[0])
  for (const row of [14, 8, 2, 0]) await lookAt(row)
  expect(list.rows).toEqual(all.slice(0, 25))
  expect(await lookAt(0)).toEqual([])
  while (!list.finished) await list.more()
  expect(list.rows).toEqual(all)
  // What has come above moves nothing that is seen, and is all there for whoever scrolls back.
  await lookAt(30)
  const before = list.rows[30]
  all.unshift(-1, -2, -3)
  await changed('gift')
  expect(list.rows[30]).toBe(before)
  for (const row of [27, 21, 15, 9, 3, 0]) await lookAt(row)
  expect(list.rows).toEqual(all.slice(0, list.rows.length))
  while (!list.finished) await list.more()
  // Whoever goes far back has no need of all between.
  await lookAt(30)
  await changed('gift')
  expect(await lookAt(0)).toEqual([1, 2, 3])
  expect(list.rows).toEqual(all.slice(0, 6))
  // Where nothing is left at a place, it begins at its top.
  while (!list.finished) await list.more()
  await lookAt(30)
  all.length = 5
  await changed('gift')
  expect(list).toMatchObject({ rows: all.slice(0, 2), stays: false, page: 1 })
})

test('a period that nobody has chosen goes on with the days, from first page to first page', async () => {
  vi.setSystemTime('2024-03-31T23:59:00')
  const asked: string[] = []
  const list = usePagedList(
    async ({ start_time, end_time }) => {
      asked.push(`${start_time.slice(5, 10)} ${end_time.slice(5, 10)}`)
      return { rows: ['A', 'B'], count: 99 }
    },
    () => ({ room: 'A', ...lastDays(7) }),
  )
  await vi.waitFor(() => expect(list.rows).toHaveLength(2))
  vi.setSystemTime('2024-04-01T00:01:00')
  await list.more()
  await list.reload()
  await nextTick()
  // Whoever chooses one of its ends has seen the other.
  list.query.start_time = '2024-03-30 00:00:00'
  await nextTick()
  vi.setSystemTime('2024-04-02T08:00:00')
  await list.reload()
  // As "重置" does.
  Object.assign(list.query, list.usual())
  await nextTick()
  vi.setSystemTime('2024-04-03T08:00:00')
  await list.reload()
  expect(asked).toEqual([
    '03-25 03-31',
    '03-25 03-31',
    '03-26 04-01',
    '03-30 04-01',
    '03-30 04-01',
    '03-27 04-02',
    '03-28 04-03',
  ])
})

test('loads anew when it is next seen after a change, and once more where that failed', async () => {
  const { list, asked, replies } = listOf(0, { room: 'A' })
  await replies[0]()
  expect(list).toMatchObject({ rows: [], finished: true })
  seen.value = false
  changed('room')
  await nextTick()
  expect(asked).toHaveLength(1)
  for (const times of [2, 3, 3]) {
    seen.value = true
    await nextTick()
    expect(asked).toHaveLength(times)
    await replies[times - 1](times === 2 ? '请求失败' : undefined)
    seen.value = false
    await nextTick()
  }
})
