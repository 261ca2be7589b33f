// The way from one report to the next, through the list that it was opened from.
import type { WorkOrderRecord } from '@/api/work-order'
import type { Stepped } from '@/components/usePagedList'
import { on } from '@/platform/events'
import { toast } from '@/platform/feedback'

export function useSteps(list?: Stepped<WorkOrderRecord>) {
  /** The ids of all that the list has held: what is answered may leave it, but not the way back. */
  const way = new Set<string>()
  const lengthen = () => list?.rows.forEach(({ id }) => way.add(String(id)))
  lengthen()
  /** So many answers were given, and by the time that the list was loaded: those behind may have moved up since. */
  let [answers, known] = [0, 0]
  on('changed work order', () => void answers++)

  /** The report before or behind another one. Where there is none, it says so. */
  return async function from(id: string, by: -1 | 1): Promise<string | undefined> {
    const ids = [...way]
    const found = ids[ids.indexOf(id) + by]
    if (found) return found
    if (by < 0 || !list || list.finished)
      return void toast(way.size < 2 ? '只有一条数据' : by < 0 ? '已经是第一条了' : '已经是最后一条了')
    const [{ rows }, now] = [list, answers]
    await (now > known ? list.reload() : list.more())
    // The list has said why it could not be loaded.
    if (list.rows === rows) return
    known = now
    lengthen()
    return from(id, by)
  }
}
