// Goes from one work order to the next in the list from which it was opened.
import type { WorkOrderRecord } from '@/api/work-order'
import type { RecordSequence } from '@/components/usePagedList'
import { on } from '@/platform/events'
import { toast } from '@/platform/feedback'

export function useNextWorkOrder(list?: RecordSequence<WorkOrderRecord>) {
  /**
   * The ids of all work orders that have been in the list. "Previous" must also find those that were answered and
   * removed.
   */
  const way = new Set<string>()
  const lengthen = () => list?.rows.forEach(({ id }) => way.add(String(id)))
  lengthen()
  /**
   * How many work orders have been answered so far, and how many when the list was last loaded. Each answer can move
   * the following work orders up to an earlier page. Then loading only the next page would miss some.
   */
  let [answers, known] = [0, 0]
  on('changed work order', () => void answers++)

  /** Returns the id of the previous or the next work order. If there is none, tells the operator. */
  return async function from(id: string, by: -1 | 1): Promise<string | undefined> {
    const ids = [...way]
    const found = ids[ids.indexOf(id) + by]
    if (found) return found
    if (by < 0 || !list || list.finished)
      return void toast(way.size < 2 ? '只有一条数据' : by < 0 ? '已经是第一条了' : '已经是最后一条了')
    const [{ rows }, now] = [list, answers]
    await (now > known ? list.reload() : list.loadMore())
    // Loading has failed, and the list has shown why.
    if (list.rows === rows) return
    known = now
    lengthen()
    return from(id, by)
  }
}
